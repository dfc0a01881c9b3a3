#include "Main/Derived/KVxDerivedLink.h"

#include <algorithm>
#include <deque>

#include "Main/Derived/DerivedSource.h"
#include "Main/Derived/KVxSrvRootDPNode.h"
#include "Main/Document/KVxInit.h"
#include "Main/Document/KVxPartDoc.h"
#include "gz/GZxRenderingStyle.h"
#include "gz/OWxStylesManager.h"
#include "gz/SVxDocUtil.h"
#include "others/ufr/UFRx.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxBaseFeatUtil.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxSceneTagMap.h"
#include "yl/YLxVelmorUtil.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/Bodies.h"
#include "zo/Fingerprint.h"
#include "zo/Operations.h"

namespace {
constexpr HWxSource Fail{"Main\\KVxDerivedLink"};
constexpr uint32_t kNoPart = 0xE04BF211, kNothing = 0xE04BF212, kNotSaved = 0xE04BF213, kNoSource = 0xE04BF214,
                   kBadScale = 0xE04BF21E, kCircle = 0xE04BF21F, kEdited = 0xA04BF207;
constexpr uint32_t kAllSolids = 0;

using Derived = UloRef<QNxDerivedPart>;
using Ids = std::vector<uint32_t>;

bool Contains(const Ids& ids, uint32_t id) { return std::ranges::find(ids, id) != ids.end(); }

// Those of a part that are on. Only parts that refer to files are looked through.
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

bool IsFileMissing(const Derived& derived) {
  const UloRef<UFRxInstance> file = DerivedSource::FileOf(*derived);
  return !file || file->Unresolved();
}

// Whether a part takes something over from another one, also by way of others.
bool DerivesFrom(const UloRef<QNxPart>& part, const UloRef<QNxPart>& source) {
  std::deque<DerivedSource> sources;  // open until all are known
  std::vector<UloRef<QNxPart>> parts{part};
  for (size_t i = 0; i < parts.size(); ++i) {
    for (const Derived& link : LinksOf(parts[i])) {
      const UloRef<QNxPart> next = sources.emplace_back(*link).Part();
      if (next == source) return true;
      if (next && std::ranges::find(parts, next) == parts.end()) parts.push_back(next);
    }
  }
  return false;
}

// What the user left out, and the kinds of which new bodies follow.
bool NoteChoice(const Derived& derived, const KVxSrvRootDPNode& root) {
  using Attribute = QNxDerivedSourceAttribute;
  Ids omitted, chosen;
  uint32_t kinds = 0;
  for (const auto& [type, kind] : {std::pair(KVxSrvRootDPNode::E_Solids, Attribute::kSolids),
                                   std::pair(KVxSrvRootDPNode::E_Surfaces, Attribute::kSurfaces)}) {
    const JUxBaseDerivedNode* folder = root.GetFolder(type);
    if (folder->IsOn()) kinds |= kind;
    for (const auto& child : folder->Children()) {
      (child->IsOn() ? chosen : omitted).push_back(child->GetSource()->GetNodeId());
    }
  }
  if (!chosen.empty()) Ulo::New<Attribute>(Ulo::SegmentOf(derived), derived, chosen, omitted, kinds, uint64_t{0});
  return !chosen.empty();
}

// Puts the bodies in their places, and all solids together when they are to be joined.
HWxResult Arrange(const Derived& derived, std::vector<SourceBody>& bodies) {
  for (SourceBody& body : bodies) HWX_TRY(zox::Transform(*body.shape, body.place, body.shape));
  if (derived->GetDerivedCopier()->IncludesBodies()) return {};
  const auto isSolid = [](const SourceBody& body) { return body.type == OWx::eSolid; };
  const auto first = std::ranges::find_if(bodies, isSolid);
  if (first == bodies.end()) return {};
  const bool mergesFaces = derived->IsDerivedFlagOn(QNxDerivedCollector::kMergedFaces);
  const ZOxBODY all = zox::make_body(first->shape);
  for (auto next = std::find_if(first + 1, bodies.end(), isSolid); next != bodies.end();
       next = std::find_if(next, bodies.end(), isSolid)) {
    HWX_TRY((mergesFaces ? zox::unite(zox::make_body(next->shape), all)
                         : zox::unite_with_seams(zox::make_body(next->shape), all)));
    next = bodies.erase(next);
  }
  first->id = kAllSolids;
  first->shape = all.Topology();
  return {};
}

// In which the faces of the bodies came. A style that the part has already stays as it is.
void BringStyles(const std::vector<SourceBody>& bodies, const UloRef<QNxPart>& source, const Derived& derived) {
  const UloRef<OWxLocalStylesManager> own = SVxDocUtil::DocumentOf(derived)->GetLocalStylesManager();
  for (const SourceBody& body : bodies) {
    for (const zox::MarkRecord& mark : body.shape->GetMarks().Records()) {
      if (mark.mark != zox::Mark::Colour) continue;
      own->CopyStyle(YLxVelmorUtil::GetStyleByAnyName(SVxDocUtil::DocumentOf(source),
                                                      OWxStylesManager::c_RenderingCollection, mark.value.text));
    }
  }
}

// The feature has the body as its input from now on; none: it has nothing to bring in.
void BringIn(const UloRef<QNxFeature>& feature, const SourceBody* source) {
  const UloRef<QNxDerivedFromAttribute> from = feature->FindAttribute<QNxDerivedFromAttribute>();
  const UloRef<QNxBody> input = feature->State<QNxBody>(QNxBase::kInput);
  const zox::TopologyPtr present = input->Present();
  const bool isEdited = present && from->GetFingerprint() && zox::Fingerprint(*present) != from->GetFingerprint();
  zox::TopologyPtr shape = source ? source->shape : nullptr;
  if (shape && !feature->CountsInputs()) shape = QNxBaseFeatUtil::NamedFor(input, *shape);
  const uint64_t fingerprint = shape ? zox::Fingerprint(*shape) : 0;
  if (isEdited) {
    if (fingerprint != from->GetFingerprint()) (void)HWxWarning(kEdited, {feature->GetBrowserLabel()});
    return;
  }
  input->SetModelerBody(shape ? zox::make_body(shape) : ZOxBODY());
  from->SetFingerprint(fingerprint);
  feature->MarkEdited(true);
}

HWxResult AddFeature(const Derived& derived, const SourceBody& source) {
  KVxPartDoc* document = KVxPartDoc::Of(derived);
  const UloRef<QNxPart> part(derived->GetFragment()->GetContainer());
  const SmartPtr<RQxBaseCreateRequest> request =
      new RQxBaseCreateRequest(zox::make_body(source.shape), part, source.type == OWx::eSolid, false, false);
  HWX_TRY(request->Execute(document));
  const UloRef<QNxFeature> feature = request->GetFeature();
  Ulo::New<QNxDerivedFromAttribute>(Ulo::SegmentOf(feature), feature, source.id);
  BringIn(feature, &source);
  const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(feature->State<QNxBody>(QNxBase::kResult));
  if (source.color && node) {
    node->SetColor(UloRef<GZxRenderingStyle>(document->GetLocalStylesManager()->CopyStyle(source.color)));
  }
  derived->AddChild(feature);
  QNxBrowserUtil::AppendNestedBrowserChild(derived, feature);
  return {};
}

// Takes the present bodies over; at first, all of them are new.
HWxResult TakeOver(const Derived& derived, bool isFirst) {
  const DerivedSource source(*derived);
  if (!source.Part()) {
    const UloRef<UFRxInstance> file = DerivedSource::FileOf(*derived);
    return Fail(kNoSource, 21, file ? file->PathLoc().DocPath() : std::wstring());
  }
  std::vector<SourceBody> bodies;
  HWX_TRY(source.Take(bodies));
  HWX_TRY(Arrange(derived, bodies));
  BringStyles(bodies, source.Part(), derived);

  for (const UloRef<QNxNode>& child : derived->GetChildren()) {
    const UloRef<QNxDerivedFromAttribute> from = child->FindAttribute<QNxDerivedFromAttribute>();
    if (!from) continue;
    const auto body = std::ranges::find(bodies, from->GetSourceId(), &SourceBody::id);
    BringIn(UloRef<QNxFeature>(child), body == bodies.end() ? nullptr : &*body);
  }
  const UloRef<QNxDerivedSourceAttribute> attribute = derived->FindAttribute<QNxDerivedSourceAttribute>();
  Ids taken = attribute->GetTaken();
  for (const SourceBody& body : bodies) {
    const bool isKnown = Contains(taken, body.id);
    if (isKnown && !isFirst) continue;  // also one whose feature the user has deleted
    HWX_TRY(AddFeature(derived, body));
    if (!isKnown) taken.push_back(body.id);
  }
  attribute->SetTaken(std::move(taken), QNxDerivedPartUtil::GetShape(source.Part()));
  derived->ClearOutOfDate();
  derived->SetDerivedFlag(false);
  return {};
}
}  // namespace

HWxResult KVxDerivedLink::Make(const KVxSrvRootDPNode& chosen) {
  const UloRef<QNxFragment> fragment = chosen.GetTrgFragment();
  const UloRef<QNxPart> target(fragment ? fragment->GetContainer() : nullptr), source = chosen.GetSrcRoot();
  if (!target) return Fail(kNoPart, 101);
  const GZxSceneDoc* document = SVxDocUtil::DocumentOf(source);
  if (source == target || !document || document->GetPathName().empty()) return Fail(kNotSaved, 102);
  if (DerivesFrom(source, target)) return Fail(kCircle, 103);
  if (!(chosen.GetScale() > 0)) return Fail(kBadScale, 104);

  const HWxPathLocation place{HWxPath(document->GetPathName())};
  const UloRef<UFRxInstance> file(UFRx::RepOf(target)->AddInstance(place));
  const UloRef<QNxComponentDef> definition(Ulo::New<QNxComponentDef>(Ulo::SegmentOf(target), source, file));
  const auto transform = QNx::Make<QNxTransform>(fragment, chosen.GetTransformation());
  const auto copier = QNx::Make<QNxDerivedPartCopier>(fragment, definition, transform);
  copier->SetOptions(chosen.AreAllSolids() ? QNxDerivedCopier::kIncludeBodies : 0);
  const auto derived = QNx::Make<QNxDerivedPart>(fragment, copier);
  derived->SetDerivedFlag(QNxDerivedCollector::kMergedFaces, chosen.MergesFaces());
  if (!NoteChoice(derived, chosen)) return Fail(kNothing, 113);
  QNxBrowserUtil::MakeBrowserVisible(derived, nullptr, UFRx::FileNameAndExt(document->GetPathName()), nullptr,
                                     QNxBrowserUtil::eAfter);
  return TakeOver(derived, true);
}

HWxResult KVxDerivedLink::FollowAll(const UloRef<QNxPart>& part) {
  for (const Derived& link : LinksOf(part)) {
    const bool isMissing = IsFileMissing(link);
    const bool wasMissing = link->IsDerivedFlagOn(QNxDerivedCollector::kUnresolved);
    if (isMissing) {
      if (!wasMissing) link->SetDerivedFlag(true);
    } else if (wasMissing || link->IsOutOfDate()) {
      HWX_TRY(TakeOver(link, false));
    }
  }
  return {};
}

bool KVxDerivedLink::IsAnyOutOfDate(const UloRef<QNxPart>& part) {
  return std::ranges::any_of(LinksOf(part), [](const Derived& link) {
    const bool wasMissing = link->IsDerivedFlagOn(QNxDerivedCollector::kUnresolved);
    return (wasMissing || link->IsOutOfDate()) && !IsFileMissing(link);
  });
}

void KVxDerivedLink::LookForSources(const UloRef<QNxPart>& part) {
  for (const Derived& link : LinksOf(part)) {
    const bool isMissing = IsFileMissing(link);
    if (isMissing != link->IsDerivedFlagOn(QNxDerivedCollector::kUnresolved)) link->SetDerivedFlag(isMissing);
  }
}
