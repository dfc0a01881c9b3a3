#include "Main/Derived/KVxDerivedLink.h"

#include <algorithm>
#include <deque>
#include <map>
#include <optional>
#include <set>

#include "Main/Derived/DerivedSource.h"
#include "Main/Derived/KVxSrvRootDPNode.h"
#include "Main/Document/KVxPartDoc.h"
#include "Main/ShrinkWrap/OccurrenceRows.h"
#include "Main/ShrinkWrap/Simplify.h"
#include "gz/GZxRenderingStyle.h"
#include "gz/OWxStylesManager.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxResultMessageParent.h"
#include "others/ufr/UFRx.h"
#include "others/xt/XTxFFColorUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxBaseFeatUtil.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/node/QNxAttributes.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxKnownNodes.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/units/QNxUnitUtil.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/UloTransaction.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/FeatureVerbs.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/cut/Operations.h"
#include "zo/entities/Bodies.h"
#include "zo/stored/Fingerprint.h"

namespace {
constexpr HWxSource Fail{"Main\\KVxDerivedLink"};
constexpr uint32_t kNoPart = 0xE04BF211, kNothing = 0xE04BF212, kNotSaved = 0xE04BF213, kNoSource = 0xE04BF214,
                   kBadScale = 0xE04BF21E, kCircle = 0xE04BF21F, kEdited = 0xA04BF207, kNotFollowed = 0xA04BF208,
                   kSourceBehind = 0xA04BF296;
constexpr uint32_t kGone = 0xE04BF03A, kNoAssembly = 0xE04BF290, kNoBodies = 0xE04BF291, kInAssembly = 0xE04BF292,
                   kNoWrap = 0xE04BF293;
const SourceKey kAllSolids = {DerivedSource::kSeveral};
constexpr uint32_t kMarks = QNxDerivedCollector::kUpdatePending | QNxDerivedCollector::kUnresolved |
                            QNxDerivedCollector::kCyclic;  // of links that don't follow

using Link = UloRef<QNxDerivedCollector>;
using Ids = std::vector<uint32_t>;

// The links of a part that are on. Only parts that refer to files are looked through.
std::vector<Link> LinksOf(const UloRef<QNxPart>& part) {
  std::vector<Link> links;
  std::vector<uint32_t> files;
  if (const UFRxRep* rep = part ? UFRx::RepOf(part) : nullptr) rep->GetRefdDocFileIDs(files, true, true, false);
  if (files.empty()) return links;
  for (const auto& [id, node] : part->GetFragment()->NodesById()) {
    const Link link(node);
    const bool isOn = link && !link->IsLinkBroken() && !link->IsLinkSuppressed();
    if (isOn && link->FindAttribute<QNxDerivedSourceAttribute>()) links.push_back(link);
  }
  return links;
}

// A component with the parts in it and what they take over from, also by way of others. All are open as long as it
// lives.
class Origins {
 public:
  explicit Origins(const UloRef<QNxComponent>& component) : all_{component} {
    const HWxResultSuspendUserMessages quiet;  // of files that are missing further on
    for (size_t i = 0; i < all_.size(); ++i) {
      const UloRef<QNxAssembly> assembly(all_[i]);
      for (const QNxPlacedPart& placed : assembly ? assembly->GetParts() : std::vector<QNxPlacedPart>())
        Add(placed.part);
      for (const Link& link : LinksOf(UloRef<QNxPart>(all_[i]))) Add(sources_.emplace_back(*link).Component());
    }
  }
  bool Have(const UloRef<QNxComponent>& component) const { return std::ranges::find(all_, component) != all_.end(); }
  // The files whose parts have not yet taken over what they come from
  std::wstring OutOfDate() const {
    std::wstring files;
    for (const UloRef<QNxComponent>& component : all_) {
      if (!KVxDerivedLink::IsAnyOutOfDate(UloRef<QNxPart>(component))) continue;
      files += (files.empty() ? L"" : L", ") + UFRx::FileNameAndExt(SVxDocUtil::DocumentOf(component)->GetPathName());
    }
    return files;
  }

 private:
  void Add(const UloRef<QNxComponent>& component) {
    if (component && !Have(component)) all_.push_back(component);
  }

  std::deque<DerivedSource> sources_;
  std::vector<UloRef<QNxComponent>> all_;
};

// The file of the source
UloRef<QNxComponentDef> Define(const UloRef<QNxFragment>& fragment, const UloRef<QNxComponent>& source) {
  const HWxPathLocation path{HWxPath(SVxDocUtil::DocumentOf(source)->GetPathName())};
  const UloRef<UFRxInstance> file(UFRx::RepOf(fragment)->AddInstance(path));
  return Ulo::New<QNxComponentDef>(Ulo::SegmentOf(fragment), source, file);
}

// Gives the part copies of the parameters of its source that an expression names and the part doesn't have.
void BringParameters(const std::wstring& text, const UloRef<QNxPart>& source, const UloRef<QNxComponentDef>& definition,
                     const UloRef<QNxFragment>& fragment) {
  for (const UloRef<QNxScalar>& named : QNxUnitUtil::GetDrivingParameters(text, source->GetFragment())) {
    if (fragment->FindVariable(named->GetName())) continue;
    const UloRef<QNxReal> copy = QNxParamUtil::Derive(UloRef<QNxReal>(named), fragment, named->GetName());
    Ulo::New<QNxDerivedFromAttribute>(Ulo::SegmentOf(copy), copy, named->GetNodeId());
    copy->DependOn(QNx::Make<QNxDerivedParameterCopier>(fragment, definition, UloRef<QNxTransform>()));
  }
}

// The place of what is derived. Any scale but 1 is a parameter that drives it.
HWxResult MakePlace(const UloRef<QNxPart>& part, const KVxSrvRootDPNode& chosen,
                    const UloRef<QNxComponentDef>& definition, UloRef<QNxTransform>& place) {
  const UloRef<QNxFragment> fragment = part->GetFragment();
  const std::wstring& text = chosen.GetTrnScale();
  place = QNx::Make<QNxTransform>(fragment, chosen.GetPlace());
  if (text.empty() || text == L"1") return {};
  BringParameters(text, chosen.GetSrcRoot(), definition, fragment);
  UloRef<QNxReal> scale;
  HWX_TRY(FeatureVerbs::SetParameter(SVxDocUtil::DocumentOf(part), fragment, text, QNxUnitConstant(), scale));
  if (!(scale->GetValue() > 0)) return Fail(kBadScale, 104);
  QNx::Make<QNxDerivedScaler>(fragment, scale, chosen.GetPlace(), place);
  return {};
}

template <class Collector, class Copier>
UloRef<Collector> AddLink(const UloRef<QNxFragment>& fragment, const UloRef<QNxComponentDef>& definition,
                          const UloRef<QNxTransform>& place, uint8_t options) {
  const auto copier = QNx::Make<Copier>(fragment, definition, place);
  copier->SetOptions(options);
  return QNx::Make<Collector>(fragment, copier);
}

void ShowLink(const Link& link) {
  QNxBrowserUtil::MakeBrowserVisible(link, nullptr,
                                     UFRx::FileNameAndExt(DerivedSource::FileOf(*link)->PathLoc().DocPath()), nullptr,
                                     QNxBrowserUtil::eAfter);
}

// Notes what the user left out, and the kinds of which new bodies follow.
bool NoteChoice(const Link& derived, const KVxSrvRootDPNode& root) {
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
  if (!chosen.empty()) Ulo::New<Attribute>(Ulo::SegmentOf(derived), derived, chosen, omitted, kinds);
  return !chosen.empty();
}

// Puts the bodies in their places, and all solids together when they are to be joined.
HWxResult Arrange(const Link& derived, std::vector<SourceBody>& bodies) {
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
  first->key = kAllSolids;
  first->shape = all.Topology();
  return {};
}

// A solid whose hidden faces have gone is a surface, and a surface that was closed since is a solid.
void TakeType(const UloRef<QNxFeature>& feature, const SourceBody& source) {
  const UloRef<QNxDerivedOccFeature> occurrence(feature);
  if (occurrence)
    occurrence->SetOccState(source.isBox ? QNxDerivedOccFeature::kBoundingBox : QNxDerivedOccFeature::kNone);
  const UloRef<QNxBody> input = feature->State<QNxBody>(QNxBase::kInput),
                        result = feature->State<QNxBody>(QNxBase::kResult);
  if (input->GetType() == source.type) return;
  for (const UloRef<QNxBody>& body : {input, result}) body->SetType(source.type);
  if (const auto shown = TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(result)) shown->SetType(source.type);
  if (source.type == OWx::eSurface) Ulo::New<QNxSurfaceFeatureAttr>(Ulo::SegmentOf(feature), feature, 1u);
  else feature->DeleteAttribute(feature->FindAttribute<QNxSurfaceFeatureAttr>());
  QNxNodeEvent::Raise(result);
  QNxNodeEvent::Raise(feature);
}

// Whether the body is no longer the one that came in last.
bool IsEdited(const UloRef<QNxFeature>& feature) {
  const uint64_t last = feature->FindAttribute<QNxDerivedFromAttribute>()->GetFingerprint();
  const zox::TopologyPtr present = feature->State<QNxBody>(QNxBase::kInput)->Present();
  return present && last && zox::Fingerprint(*present) != last;
}

// The feature has the body as its input from now on; none: it has nothing to bring in.
void BringIn(const UloRef<QNxFeature>& feature, const SourceBody* source) {
  const UloRef<QNxDerivedFromAttribute> from = feature->FindAttribute<QNxDerivedFromAttribute>();
  const UloRef<QNxBody> input = feature->State<QNxBody>(QNxBase::kInput);
  const zox::TopologyPtr present = input->Present();
  zox::TopologyPtr shape = source ? source->shape : nullptr;
  if (shape && !feature->CountsInputs()) shape = QNxBaseFeatUtil::NamedFor(input, *shape);
  const uint64_t fingerprint = shape ? zox::Fingerprint(*shape) : 0;
  if (IsEdited(feature)) {
    if (fingerprint != from->GetFingerprint()) (void)HWxWarning(kEdited, {feature->GetBrowserLabel()});
    return;
  }
  if (source) TakeType(feature, *source);
  if (present && shape && fingerprint == from->GetFingerprint() &&
      present->GetMarks().Records() == shape->GetMarks().Records()) {
    return;  // nor is anything computed that stands on it
  }
  input->SetModelerBody(shape ? zox::make_body(shape) : ZOxBODY());
  from->SetFingerprint(fingerprint);
  feature->MarkEdited(true);
}

HWxResult AddBase(const Link& derived, const SourceBody& source, UloRef<QNxFeature>& feature) {
  const UloRef<QNxPart> part(derived->GetFragment()->GetContainer());
  const SmartPtr<RQxBaseCreateRequest> request =
      new RQxBaseCreateRequest(zox::make_body(source.shape), part, source.type == OWx::eSolid, false, false);
  HWX_TRY(request->Execute(KVxPartDoc::Of(derived)));
  feature = request->GetFeature();
  const UloRef<QNxTransform> place = derived->GetDerivedCopier()->GetTransform();
  if (QNxDerivedScaler::Drives(place)) feature->SetState(QNxBase::kPlace, place);
  derived->AddChild(feature);
  QNxBrowserUtil::AppendNestedBrowserChild(derived, feature);
  return {};
}

// Gives a feature the colour of the whole body, unless the user has given it another one here.
void TakeColor(const UloRef<QNxFeature>& feature, const SourceBody& source) {
  const auto nameOf = [](const auto& style) { return style ? style->GetStyleName() : std::wstring(); };
  const UloRef<QNxDerivedFromAttribute> from = feature->FindAttribute<QNxDerivedFromAttribute>();
  const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(feature->State<QNxBody>(QNxBase::kResult));
  const std::wstring color = nameOf(source.color);
  if (!node || color == from->GetColor() || nameOf(node->GetColor()) != from->GetColor()) return;
  const UloRef<OWxLocalStylesManager> styles = SVxDocUtil::DocumentOf(feature)->GetLocalStylesManager();
  node->SetColor(UloRef<GZxRenderingStyle>(styles->CopyStyle(source.color)));
  from->SetColor(color);
}

void TakeIn(const UloRef<QNxFeature>& feature, const SourceBody& source) {
  Ulo::New<QNxDerivedFromAttribute>(Ulo::SegmentOf(feature), feature, source.key.back());
  BringIn(feature, &source);
  TakeColor(feature, source);
}

// The features of a link, by what they bring in
using Features = std::map<SourceKey, UloRef<QNxFeature>>;

// The features of an assembly stand below the rows of its occurrences.
Features FeaturesOf(const Link& link) {
  Features features;
  for (const UloRef<QNxNode>& child : link->GetChildren()) {
    const UloRef<QNxDerivedOccDataCollector> row(child);
    const UloRef<QNxFeature> feature(row ? UloRef<QNxNode>(row->GetDerivedOccFeature()) : child);
    const auto from = feature ? feature->FindAttribute<QNxDerivedFromAttribute>() : nullptr;
    if (!from || from->IsSourceLost()) continue;
    SourceKey key;
    if (row) key = row->GetDerivedOccFeature()->GetOcc()->GetPath().Instances();
    const bool isBox = row && row->GetDerivedOccFeature()->GetState() == QNxDerivedOccFeature::kBoundingBox;
    key.push_back(isBox ? DerivedSource::kSeveral : from->GetSourceId());  // files may name the first body in it
    features[key] = feature;
  }
  return features;
}

// The keys of all that was taken over so far, also when the user has deleted its feature.
std::set<SourceKey> TakenBy(const Link& link) {
  if (const auto wrap = link->FindAttribute<KVxShrinkWrapAttribute>()) {
    return {wrap->GetTaken().begin(), wrap->GetTaken().end()};
  }
  std::set<SourceKey> taken;
  for (const uint32_t id : link->FindAttribute<QNxDerivedSourceAttribute>()->GetTaken()) taken.insert({id});
  return taken;
}

void NoteTaken(const Link& link, const std::set<SourceKey>& taken, uint64_t shape, uint64_t noted) {
  Ids ids;
  if (const auto wrap = link->FindAttribute<KVxShrinkWrapAttribute>()) {
    wrap->SetTaken({taken.begin(), taken.end()});
  } else {
    for (const SourceKey& key : taken) ids.push_back(key.back());
  }
  const auto known = link->FindAttribute<QNxDerivedSourceAttribute>();
  // Files that are missing now noted nothing, and what came from them is known as it was.
  known->SetTaken(std::move(ids), shape, std::max(noted, known->GetNoted()));
}

// Forgets the sources of bodies that the part knows by ids which mean other bodies now.
void ForgetLost(const Link& link, const DerivedSource& source) {
  const auto known = link->FindAttribute<QNxDerivedSourceAttribute>();
  const auto areLost = [&](const SourceKey& way) {
    return QNxKnownNodes::AreLost(source.Component(), way, known->GetNoted());
  };
  for (const auto& [key, feature] : FeaturesOf(link)) {
    if (!areLost(key)) continue;
    BringIn(feature, nullptr);
    feature->FindAttribute<QNxDerivedFromAttribute>()->SetSourceLost();
  }
  for (const UloRef<QNxReal>& copy : DerivedSource::ParametersOf(*link)) {
    const auto from = copy->FindAttribute<QNxDerivedFromAttribute>();
    if (areLost({from->GetSourceId()})) from->SetSourceLost();
  }
  std::set<SourceKey> taken = TakenBy(link);
  std::erase_if(taken, areLost);
  Ids omitted = known->GetOmitted();
  if (std::erase_if(omitted, [&](uint32_t id) { return areLost({id}); })) known->SetOmitted(std::move(omitted));

  const auto wrap = link->FindAttribute<KVxShrinkWrapAttribute>();
  ShrinkWrapOptions options = wrap ? wrap->GetOptions() : ShrinkWrapOptions();
  for (std::vector<QNxPassiveOccPath>* paths : {&options.excluded, &options.boxes}) {
    std::erase_if(*paths, [&](const QNxPassiveOccPath& path) { return areLost(path.Instances()); });
  }
  std::erase_if(options.kept, [&](const KeptFace& face) { return areLost(face.body); });
  if (wrap && options != wrap->GetOptions()) wrap->SetOptions(options);
  NoteTaken(link, taken, known->GetShape(), QNxKnownNodes::Note(source.Component()));
}

// Whether the user has changed the body that the feature brings in, or made something of it.
bool IsUsed(const UloRef<QNxFeature>& feature) {
  if (IsEdited(feature)) return true;
  const UloRef<QNxBody> result = feature->State<QNxBody>(QNxBase::kResult);
  return result->GetChangers().size() > 1 || !result->GetReaders().empty() || !result->Users().empty();
}

using Present = std::map<SourceKey, const SourceBody*>;

// Gives the features that are there the bodies of today. One whose source is missing waits for it. When the user has
// just left it out and nothing was made of it, its row is handed back instead.
void Refresh(const Features& features, const DerivedSource& source, const Present& present, QNxNodes* leftOut) {
  for (const auto& [key, feature] : features) {
    const auto body = present.find(key);
    if (body != present.end()) {
      BringIn(feature, body->second);
      TakeColor(feature, *body->second);
    } else if (source.LacksFileOf(key)) {
      continue;
    } else if (leftOut && !IsUsed(feature)) {
      leftOut->push_back(UloRef<QNxDerivedOccFeature>(feature)->GetOccCollector());
    } else {
      BringIn(feature, nullptr);
    }
  }
}

// A body that the source has used up was not there when the user chose. Should it come back, it comes as new.
void DropUsedUp(const DerivedSource& source, uint32_t kinds, const Features& features, std::set<SourceKey>& taken) {
  QNxNodeSet dropped;
  for (const auto& [key, feature] : features) {
    const bool isSurface = feature->State<QNxBody>(QNxBase::kInput)->GetType() == OWx::eSurface;
    const bool comesAsNew =
        kinds & (isSurface ? QNxDerivedSourceAttribute::kSurfaces : QNxDerivedSourceAttribute::kSolids);
    if (!comesAsNew || IsUsed(feature) || !source.HasUsedUp(key)) continue;
    dropped.Add(feature);
    taken.erase(key);
  }
  if (!dropped.IsEmpty()) QNxFeatureUtil::DeleteNodes(dropped, false);
}

// Makes features for the bodies that were not taken yet; at first, for all of them.
HWxResult AddNew(const Link& derived, const std::vector<SourceBody>& bodies, bool isFirst, const QNxNodes& leaving,
                 std::set<SourceKey>& taken) {
  std::optional<OccurrenceRows> rows;
  if (const UloRef<QNxDerivedAssembly> assembly(derived); assembly) rows.emplace(assembly, leaving);
  for (const SourceBody& body : bodies) {
    if (!taken.insert(body.key).second && !isFirst) continue;  // also one whose feature the user has deleted
    UloRef<QNxFeature> feature;
    if (rows) feature = rows->Add(body);
    else HWX_TRY(AddBase(derived, body, feature));
    TakeIn(feature, body);
  }
  return {};
}

// A copy whose source has gone is the user's from then on.
void FollowParameters(const Link& link, const DerivedSource& source) {
  for (const UloRef<QNxReal>& copy : DerivedSource::ParametersOf(*link)) {
    const uint32_t id = copy->FindAttribute<QNxDerivedFromAttribute>()->GetSourceId();
    const UloRef<QNxReal> original(source.Component()->GetFragment()->GetNode(id));
    QNxParamUtil::EditDerivedParameter(original, copy);
    copy->SetDerivedParameter(!!original);
  }
}

// Takes the present bodies over. The rows of those that the user has just left out go to `leftOut`.
HWxResult TakeOver(const Link& derived, bool isFirst, QNxNodes* leftOut = nullptr) {
  const DerivedSource source(*derived);
  if (!source.Component()) {
    const UloRef<UFRxInstance> file = DerivedSource::FileOf(*derived);
    return Fail(kNoSource, 21, file ? file->PathLoc().DocPath() : std::wstring());
  }
  const UloRef<QNxDerivedAssembly> assembly(derived);
  const UloRef<QNxPart> part(derived->GetFragment()->GetContainer());
  if (!isFirst && Origins(source.Component()).Have(part)) {  // since the link was made, and both would grow each time
    return Fail(assembly ? kInAssembly : kCircle, 22, DerivedSource::FileOf(*derived)->PathLoc().DocPath());
  }
  if (!isFirst) ForgetLost(derived, source);
  FollowParameters(derived, source);
  derived->SetDerivedFlag(QNxDerivedCollector::kUpdatePending, true);  // meanwhile its row doesn't ask the source
  std::vector<SourceBody> bodies;
  HWX_TRY(source.Take(bodies));
  HWX_TRY(assembly ? Simplify(bodies, derived->FindAttribute<KVxShrinkWrapAttribute>()->GetOptions())
                   : Arrange(derived, bodies));
  if (assembly && bodies.empty() && (isFirst || leftOut)) return Fail(kNoBodies, 23);
  for (const SourceBody& body : bodies) XTxFFColorUtil::CopyStyles(*body.shape, body.source, derived);

  const Features features = FeaturesOf(derived);
  Present present;
  for (const SourceBody& body : bodies) present[body.key] = &body;
  Refresh(features, source, present, leftOut);
  std::set<SourceKey> taken = TakenBy(derived);
  if (leftOut) {  // when it is wanted again it comes as new
    std::erase_if(taken, [&](const SourceKey& key) {
      const auto feature = features.find(key);
      return !present.contains(key) && !source.LacksFileOf(key) &&
             (feature == features.end() || !IsUsed(feature->second));
    });
  }
  DropUsedUp(source, derived->FindAttribute<QNxDerivedSourceAttribute>()->GetKinds(), features, taken);
  HWX_TRY(AddNew(derived, bodies, isFirst, leftOut ? *leftOut : QNxNodes(), taken));
  NoteTaken(derived, taken, DerivedSource::ShapeOf(*derived), QNxKnownNodes::Note(source.Component()));
  derived->SetDerivedFlag(kMarks, false);
  return {};
}

using NamedPaths = std::vector<std::pair<std::wstring, QNxPassiveOccPath>>;

NamedPaths PathsIn(const ShrinkWrapOptions& options) {
  NamedPaths paths;
  for (const QNxPassiveOccPath& path : options.excluded) paths.emplace_back(L"Excluded Occurrence", path);
  for (const QNxPassiveOccPath& path : options.boxes) paths.emplace_back(L"Boxes Occurrence", path);
  for (const KeptFace& face : options.kept) {
    if (!face.body.empty()) paths.emplace_back(L"Kept Body", SourceKey(face.body.begin(), face.body.end() - 1));
  }
  return paths;
}

// Whether the assembly has all occurrences that the options name. Those named before may have gone since.
HWxResult CheckPaths(const UloRef<QNxAssembly>& assembly, const ShrinkWrapOptions& options,
                     const ShrinkWrapOptions& before = {}) {
  const NamedPaths known = PathsIn(before);
  for (const auto& named : PathsIn(options)) {
    if (!assembly->IsGone(named.second) || std::ranges::find(known, named) != known.end()) continue;
    std::wstring text = named.first + L" =";
    for (const uint32_t instance : named.second.Instances()) text += L' ' + std::to_wstring(instance);
    return Fail(kGone, 24, text);
  }
  return {};
}

std::wstring SourceName(const QNxDerivedCollector& link) {
  const UloRef<UFRxInstance> file = DerivedSource::FileOf(link);
  return file ? UFRx::FileNameAndExt(file->PathLoc().DocPath()) : std::wstring();
}

// Brings a link up to date. One that can't follow keeps what it has; its row is marked, and the user is told why.
void Follow(const Link& link) {
  HWxResultMessageParent messages;
  UloTransaction::Child taking;
  const HWxResult taken = TakeOver(link, false);
  if (taken.IsOk()) return taking.Commit();
  taking.Abort();
  messages.AbortMessages();
  const bool isCircle = taken == kCircle || taken == kInAssembly;
  link->SetDerivedFlag(isCircle             ? QNxDerivedCollector::kCyclic
                       : taken == kNoSource ? QNxDerivedCollector::kUnresolved
                                            : QNxDerivedCollector::kUpdatePending,
                       true);
  (void)HWxWarning(kNotFollowed, {SourceName(*link), taken.Text()});
}

void TellIfBehind(const Link& link, const DerivedSource& source) {
  if (!source.Component() || link->IsDerivedFlagOn(QNxDerivedCollector::kCyclic)) return;
  const std::wstring behind = Origins(source.Component()).OutOfDate();
  if (!behind.empty()) (void)HWxWarning(kSourceBehind, {SourceName(*link), behind});
}
}  // namespace

HWxResult KVxDerivedLink::Make(const KVxSrvRootDPNode& chosen) {
  const UloRef<QNxFragment> fragment = chosen.GetTrgFragment();
  const UloRef<QNxPart> target(fragment ? fragment->GetContainer() : nullptr), source = chosen.GetSrcRoot();
  if (!target) return Fail(kNoPart, 101);
  const GZxSceneDoc* document = SVxDocUtil::DocumentOf(source);
  if (source == target || !document || document->GetPathName().empty()) return Fail(kNotSaved, 102);
  if (Origins(source).Have(target)) return Fail(kCircle, 103);

  const UloRef<QNxComponentDef> definition = Define(fragment, source);
  UloRef<QNxTransform> place;
  HWX_TRY(MakePlace(target, chosen, definition, place));
  const Link derived = AddLink<QNxDerivedPart, QNxDerivedPartCopier>(
      fragment, definition, place, chosen.AreAllSolids() ? QNxDerivedCopier::kIncludeBodies : 0);
  derived->SetDerivedFlag(QNxDerivedCollector::kMergedFaces, chosen.MergesFaces());
  if (!NoteChoice(derived, chosen)) return Fail(kNothing, 113);
  ShowLink(derived);
  return TakeOver(derived, true);
}

HWxResult KVxDerivedLink::Make(const UloRef<QNxPart>& part, const std::wstring& assembly,
                               const ShrinkWrapOptions& options) {
  if (!part) return Fail(kNoPart, 121);
  const GZxBorrowedDocument document = GZxBorrowedDocument::At(assembly);
  const UloRef<QNxAssembly> source(document.Get() ? document.Get()->GetPrimaryDesignUnit() : nullptr);
  if (!source) return Fail(kNoAssembly, 125, assembly);
  if (Origins(source).Have(part)) return Fail(kInAssembly, 126, assembly);
  HWX_TRY(CheckPaths(source, options));

  const UloRef<QNxFragment> fragment = part->GetFragment();
  const Link derived = AddLink<QNxDerivedAssembly, QNxDerivedAssemblyCopier>(
      fragment, Define(fragment, source), QNx::Make<QNxTransform>(fragment), QNxDerivedCopier::kIncludeBodies);
  derived->SetDerivedFlag(QNxDerivedCollector::kShrinkwrap, true);
  Ulo::New<QNxDerivedSourceAttribute>(Ulo::SegmentOf(derived), derived);
  Ulo::New<KVxShrinkWrapAttribute>(Ulo::SegmentOf(derived), derived, options, std::vector<SourceKey>());
  ShowLink(derived);
  YLxRequestUtil::RegisterRefs({derived});
  return TakeOver(derived, true);
}

HWxResult KVxDerivedLink::Change(const UloRef<QNxDerivedAssembly>& link, const ShrinkWrapOptions& options,
                                 QNxNodes& leftOut) {
  const auto wrap = link ? link->FindAttribute<KVxShrinkWrapAttribute>() : nullptr;
  if (!wrap || link->IsLinkBroken() || link->IsLinkSuppressed()) return Fail(kNoWrap, 131);
  if (const DerivedSource source(*link); source.Component()) {
    HWX_TRY(CheckPaths(UloRef<QNxAssembly>(source.Component()), options, wrap->GetOptions()));
    ForgetLost(link, source);  // before new ids come
  }
  wrap->SetOptions(options);
  return TakeOver(link, false, &leftOut);
}

void KVxDerivedLink::FollowAll(const UloRef<QNxPart>& part) {
  if (const UFRxRep* files = part ? UFRx::RepOf(part) : nullptr) (void)files->ResolveFiles();
  for (const Link& link : LinksOf(part)) {
    const bool isThere = DerivedSource::IsThere(*link);
    const DerivedSource source(*link);  // only when it is open an assembly knows whether a file in it is missing
    const bool wasMissing = link->IsDerivedFlagOn(QNxDerivedCollector::kUnresolved);
    if (!isThere || wasMissing || link->IsOutOfDate()) Follow(link);
    TellIfBehind(link, source);
  }
}

void KVxDerivedLink::TellWhatIsBehind(const UloRef<QNxPart>& part) {
  for (const Link& link : LinksOf(part)) TellIfBehind(link, DerivedSource(*link));
}

bool KVxDerivedLink::IsAnyOutOfDate(const UloRef<QNxPart>& part) {
  return std::ranges::any_of(LinksOf(part), [](const Link& link) {
    const bool wasMissing = link->IsDerivedFlagOn(QNxDerivedCollector::kUnresolved);
    return (wasMissing || link->IsOutOfDate()) && DerivedSource::IsThere(*link);
  });
}

void KVxDerivedLink::LookForSources(const UloRef<QNxPart>& part) {
  for (const Link& link : LinksOf(part)) {
    const bool isMissing = !DerivedSource::IsThere(*link);
    if (isMissing != link->IsDerivedFlagOn(QNxDerivedCollector::kUnresolved)) link->SetDerivedFlag(isMissing);
  }
}
