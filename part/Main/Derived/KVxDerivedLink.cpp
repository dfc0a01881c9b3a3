#include "Main/Derived/KVxDerivedLink.h"

#include <algorithm>
#include <cstring>

#include "Main/Document/KVxInit.h"
#include "Main/Document/KVxPartDoc.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxRenderingStyle.h"
#include "gz/OWxStylesManager.h"
#include "gz/SVxDocUtil.h"
#include "gz/SVxUtil.h"
#include "others/ufr/UFRx.h"
#include "others/xt/XTxFFColorUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloFile.h"
#include "yl/YLxVelmorUtil.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/Bodies.h"

namespace {
constexpr HWxSource Fail{"Main\\KVxDerivedLink"};
constexpr uint32_t kNoSource = 0xE04BF214;
constexpr uint32_t kAllSolids = 0;
const wchar_t* const kShapeValue = L"Shape";

using Derived = UloRef<QNxDerivedPart>;
using Ids = std::vector<uint32_t>;

bool Contains(const Ids& ids, uint32_t id) { return std::ranges::find(ids, id) != ids.end(); }

// Parts with a link that is on. Only those that refer to files are looked through.
QNxDerivedPartVec LinksOf(const UloRef<QNxPart>& part) {
  QNxDerivedPartVec links;
  std::vector<uint32_t> files;
  if (const UFRxRep* rep = part ? UFRx::RepOf(part) : nullptr) rep->GetRefdDocFileIDs(files, true, true, false);
  if (files.empty()) return links;
  UloRef<QNxDerivedAssembly> assembly;
  KVxInit::GetDerivedComponents(part, links, assembly);
  std::erase_if(links, [](const Derived& link) {
    return link->IsLinkBroken() || link->IsLinkSuppressed() || !link->FindAttribute<QNxDerivedSourceAttribute>();
  });
  return links;
}

UloRef<UFRxInstance> FileOf(const Derived& derived) {
  const UloRef<QNxComponentDef> definition = derived->GetCompDef();
  return definition ? definition->GetUFRxInstance() : nullptr;
}

UloRef<QNxPart> OpenSource(const Derived& derived) {
  const UloRef<UFRxInstance> file = FileOf(derived);
  if (file && !file->Unresolved()) SVxUtil::GetDocManager()->OpenDocument(file->PathLoc().DocPath());
  const UloRef<QNxComponentDef> definition = derived->GetCompDef();
  return UloRef<QNxPart>(definition ? definition->GetComponent() : nullptr);
}

// Null for a file that doesn't say it.
uint64_t ShapeInFile(const std::wstring& path) {
  UloFile::Properties values;
  uint64_t shape = 0;
  if (!UloFile::ReadValues(HWxPath::OnDisk(path).string(), values).IsOk()) return 0;
  const auto stored = values.find(kShapeValue);
  if (stored != values.end() && stored->second.size() == sizeof shape) {
    std::memcpy(&shape, stored->second.data(), sizeof shape);
  }
  return shape;
}

struct SourceBody {
  uint32_t id;
  ZOxBODY body;
  UloRef<GZxRenderingStyle> color;  // null for that of the part
};

UloRef<KVxBodyNode> SceneOf(const UloRef<QNxBody>& body) {
  return TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(body);
}

// The bodies as they come into the derived part.
class SourceBodies {
 public:
  explicit SourceBodies(const Derived& derived)
      : attribute_(derived->FindAttribute<QNxDerivedSourceAttribute>()), copier_(derived->GetDerivedCopier()) {}

  HWxResult Take(const UloRef<QNxPart>& source) {
    for (const UloRef<QNxBody>& body : source->GetBodies()) {
      const ZOxBODY shape = body->GetModelerBody();
      if (!shape || !IsWanted(body)) continue;
      ZOxBODY copy;
      HWX_TRY(zox::copy_body(shape, copy, ZOxScratchPartition::GetScratchPartition()));
      XTxFFColorUtil::CopyColors(shape, copy);
      HWX_TRY(zox::transform_body(copier_->GetTransform()->GetTransform(), copy));
      HWX_TRY(Add(body, copy));
    }
    return {};
  }
  const std::vector<SourceBody>& Taken() const { return taken_; }

 private:
  bool IsWanted(const UloRef<QNxBody>& body) const {
    using Attribute = QNxDerivedSourceAttribute;
    const uint32_t kind = body->GetType() == OWx::eSurface ? Attribute::kSurfaces : Attribute::kSolids;
    if (Contains(attribute_->GetOmitted(), body->GetNodeId())) return false;
    return (attribute_->GetKinds() & kind) || Contains(attribute_->GetTaken(), body->GetNodeId());
  }
  HWxResult Add(const UloRef<QNxBody>& body, const ZOxBODY& copy) {
    const bool isJoined = !copier_->IncludesBodies() && body->GetType() == OWx::eSolid;
    const uint32_t id = isJoined ? kAllSolids : body->GetNodeId();
    const auto same = std::ranges::find(taken_, id, &SourceBody::id);
    if (same != taken_.end()) return zox::unite(copy, same->body);
    taken_.push_back({id, copy, SceneOf(body) ? SceneOf(body)->GetColor() : nullptr});
    return {};
  }

  UloRef<QNxDerivedSourceAttribute> attribute_;
  UloRef<QNxDerivedCopier> copier_;
  std::vector<SourceBody> taken_;
};

// In which the faces of the bodies came. A style that the part has already stays as it is.
void BringStyles(const std::vector<SourceBody>& bodies, const UloRef<QNxPart>& source, const Derived& derived) {
  const UloRef<OWxLocalStylesManager> own = SVxDocUtil::DocumentOf(derived)->GetLocalStylesManager();
  for (const SourceBody& taken : bodies) {
    for (const zox::MarkRecord& mark : taken.body.Topology()->GetMarks().Records()) {
      if (mark.mark != zox::Mark::Colour) continue;
      own->CopyStyle(YLxVelmorUtil::GetStyleByAnyName(SVxDocUtil::DocumentOf(source),
                                                      OWxStylesManager::c_RenderingCollection, mark.value.text));
    }
  }
}

HWxResult AddBody(const Derived& derived, const SourceBody& source) {
  KVxPartDoc* document = KVxPartDoc::Of(derived);
  const UloRef<QNxPart> part(derived->GetFragment()->GetContainer());
  const SmartPtr<RQxBaseCreateRequest> request =
      new RQxBaseCreateRequest(source.body, part, source.body.Topology()->IsSolid(), false, false);
  HWX_TRY(request->Execute(document));
  const UloRef<QNxFeature> feature = request->GetFeature();
  if (const auto node = source.color ? SceneOf(feature->State<QNxBody>(QNxBase::kResult)) : nullptr) {
    node->SetColor(UloRef<GZxRenderingStyle>(document->GetLocalStylesManager()->CopyStyle(source.color)));
  }
  Ulo::New<QNxDerivedFromAttribute>(Ulo::SegmentOf(feature), feature, source.id);
  derived->AddChild(feature);
  QNxBrowserUtil::AppendNestedBrowserChild(derived, feature);
  return {};
}
}  // namespace

HWxResult KVxDerivedLink::Follow(const UloRef<QNxDerivedPart>& derived) {
  const UloRef<QNxPart> source = OpenSource(derived);
  if (!source) return Fail(kNoSource, 21, FileOf(derived) ? FileOf(derived)->PathLoc().DocPath() : std::wstring());
  SourceBodies bodies(derived);
  HWX_TRY(bodies.Take(source));
  BringStyles(bodies.Taken(), source, derived);

  const UloRef<QNxDerivedSourceAttribute> attribute = derived->FindAttribute<QNxDerivedSourceAttribute>();
  Ids taken = attribute->GetTaken();
  for (const UloRef<QNxNode>& child : derived->GetChildren()) {
    const UloRef<QNxDerivedFromAttribute> from = child->FindAttribute<QNxDerivedFromAttribute>();
    const UloRef<QNxBody> input = from ? UloRef<QNxFeature>(child)->State<QNxBody>(QNxBase::kInput) : nullptr;
    if (!input) continue;
    const auto body = std::ranges::find(bodies.Taken(), from->GetSourceId(), &SourceBody::id);
    input->SetModelerBody(body == bodies.Taken().end() ? ZOxBODY() : body->body);  // its feature tells what is gone
    child->MarkEdited(true);
  }
  const bool isFirst = attribute->GetShape() == 0;
  for (const SourceBody& body : bodies.Taken()) {
    const bool isKnown = Contains(taken, body.id);
    if (isKnown && !isFirst) continue;  // also one whose feature the user has deleted
    HWX_TRY(AddBody(derived, body));
    if (!isKnown) taken.push_back(body.id);
  }
  attribute->SetTaken(std::move(taken), QNxDerivedPartUtil::GetShape(source));
  derived->ClearOutOfDate();
  derived->SetDerivedFlag(false);
  return {};
}

HWxResult KVxDerivedLink::FollowAll(const UloRef<QNxPart>& part) {
  for (const Derived& link : LinksOf(part)) {
    if (!link->IsOutOfDate() && !link->IsDerivedFlagOn(QNxDerivedCollector::kUnresolved)) continue;
    if (OpenSource(link)) {
      HWX_TRY(Follow(link));
    } else {
      link->SetDerivedFlag(true);
    }
  }
  return {};
}

bool KVxDerivedLink::DerivesFrom(const UloRef<QNxPart>& part, const UloRef<QNxPart>& source) {
  std::vector<UloRef<QNxPart>> sources{part};
  for (size_t i = 0; i < sources.size(); ++i) {
    for (const Derived& link : LinksOf(sources[i])) {
      const UloRef<QNxPart> next = OpenSource(link);
      if (next == source) return true;
      if (next && std::ranges::find(sources, next) == sources.end()) sources.push_back(next);
    }
  }
  return false;
}

bool KVxDerivedLink::IsAnyOutOfDate(const UloRef<QNxPart>& part) {
  return std::ranges::any_of(LinksOf(part), [](const Derived& link) { return link->IsOutOfDate(); });
}

void KVxDerivedLink::LookForSources(const UloRef<QNxPart>& part) {
  for (const Derived& link : LinksOf(part)) {
    const UloRef<UFRxInstance> file = FileOf(link);
    const bool isMissing = !file || file->Unresolved();
    if (isMissing != link->IsDerivedFlagOn(QNxDerivedCollector::kUnresolved)) link->SetDerivedFlag(isMissing);
    if (isMissing || file->RefdDocument()) continue;  // an open source is asked itself
    const uint64_t shape = ShapeInFile(file->PathLoc().DocPath());
    if (shape && shape != link->FindAttribute<QNxDerivedSourceAttribute>()->GetShape()) link->SetOutOfDate();
  }
}

void KVxDerivedLink::RecordShape(KVxPartDoc* document) {
  const uint64_t shape = document->GetPrimaryPart() ? QNxDerivedPartUtil::GetShape(document->GetPrimaryPart()) : 0;
  std::vector<std::byte> bytes(sizeof shape);
  std::memcpy(bytes.data(), &shape, sizeof shape);
  document->GetUloDb()->SetValue(kShapeValue, std::move(bytes));
}
