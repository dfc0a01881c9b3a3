#include "Interfaces/KVQNxIFxShrinkWrapUtil.h"

#include <tbb/parallel_for.h>

#include <algorithm>
#include <set>

#include "Main/ShrinkWrap/KVxRootDANode.h"
#include "Main/ShrinkWrap/KVxShrinkWrapFeatureValidator.h"
#include "Request/ShrinkWrapReq.h"
#include "gz/GZxPreferences.h"
#include "gz/GZxSelectionSetMgr.h"
#include "gz/SVxDocUtil.h"
#include "gz/SVxUtil.h"
#include "lh/KVxEntryBase.h"
#include "others/oq/OQxAssmDoc.h"
#include "qn/body/QNxBody.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxPart.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxSceneTagMap.h"
#include "yl/feature/FeaturePreview.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "zo/Bodies.h"
#include "zo/Geometry.h"
#include "zo/Measure.h"

namespace {
using zox::SmallFeature;

constexpr wchar_t kDetect[] = L"OQxShrinkwrapDetectFeatureSelectionSet",
                  kPreserve[] = L"OQxShrinkwrapPreserveFeatureSelectionSet";

bool IsOf(const ZOxFACE& face, const ZOxBODY& body) { return face && face.Record() == body.Record(); }

bool Has(const SmallFeature& feature, const ZOxFACE& face) {
  return std::ranges::find(feature.faces, face.Index()) != feature.faces.end();
}

SmartPtr<GZxChangeRequest> RequestOf(const KVxRootDANode& node) {
  if (node.GetDA()) return new KVxEditShrinkWrapRequest(node.GetDA(), node.Options());
  return new KVxShrinkWrapRequest(node.GetSrcPath(), node.Options());
}

// Holes count as cuts when they are asked for with them.
bool IsMeasured(const SmallFeature& feature, uint32_t kinds, bool includeHoles) {
  if (kinds & IFxShrinkWrapUtil::kOneHole) return feature.kind == SmallFeature::Hole;
  if (kinds & IFxShrinkWrapUtil::kOneRound) return feature.kind == SmallFeature::Round;
  if (kinds & IFxShrinkWrapUtil::kOneChamfer) return feature.kind == SmallFeature::Chamfer;
  const bool isOther = !feature.IsBlend() && (includeHoles || feature.kind != SmallFeature::Hole);
  return (kinds & IFxShrinkWrapUtil::kOneCutLoop) && isOther && feature.isCut;
}

double BoxVolumeOf(const zox::Topology& body, const SmallFeature& feature) {
  BBox box;
  for (const uint32_t face : feature.faces) box.AddBox(zox::BoxOf(body, zox::EntityKind::Face, face));
  const WrgVector3d size = box.Max() - box.Min();
  return size.x * size.y * size.z;
}

double SizeOf(const zox::Topology& body, const SmallFeature& feature, uint32_t kinds) {
  constexpr double kNoLimit = -1;  // of cuts for a hole
  if (feature.IsBlend()) return std::max(feature.size, feature.other);
  if (feature.kind != SmallFeature::Hole) return BoxVolumeOf(body, feature);
  return kinds == IFxShrinkWrapUtil::kOneCutLoop ? kNoLimit : 2 * feature.size;
}
}  // namespace

OQxAssmDoc* KVQNxIFxShrinkWrapUtil::Source() const {
  return node_ ? dynamic_cast<OQxAssmDoc*>(SVxDocUtil::DocumentOf(node_->GetSrcRoot())) : nullptr;
}

void KVQNxIFxShrinkWrapUtil::SetNode(KVxRootDANode* node) {
  if (node) node_ = node;
}

bool KVQNxIFxShrinkWrapUtil::Bind(KVxRootDANode* node, bool keep) {
  if (!node) return false;
  SetNode(node);
  if (!Source()) {
    Reset(false);
    return false;
  }
  if (!keep) {
    const bool isDone = Compute(node);
    Reset(false);
    return isDone;
  }
  std::vector<ZOxBODY> bodies;
  const bool isShown = PreviewBodies(node->GetTrgPart(), RequestOf(*node), bodies).IsOk();
  node->SetPreviewBodies(std::move(bodies));
  return isShown;
}

void KVQNxIFxShrinkWrapUtil::Reset(bool keepBinding) {
  if (!node_) return;
  node_->SetPreviewBodies({});
  for (const bool isPreserved : {false, true}) Empty(isPreserved);
  if (keepBinding) return;
  FreeRecognizers();
  node_ = nullptr;
}

bool KVQNxIFxShrinkWrapUtil::Compute(KVxRootDANode* node) {
  SetNode(node);
  GZxSceneDoc* document = node ? SVxDocUtil::DocumentOf(node->GetTrgPart()) : nullptr;
  if (document) (void)document->ProcessChangeRequest(RequestOf(*node));
  return true;
}

std::map<UloRef<QNxBody>, KVQNxIFxShrinkWrapUtil::Paths> KVQNxIFxShrinkWrapUtil::FindBodies() const {
  std::map<UloRef<QNxBody>, Paths> bodies;
  for (const QNxPlacedPart& placed : node_->GetSrcRoot()->GetParts()) {
    if (node_->Options().Excludes(placed.path)) continue;
    for (const UloRef<QNxBody>& body : placed.part->GetSolidBodies()) {
      if (body->IsVisible() && body->GetModelerBody()) bodies[body].push_back(placed.path);
    }
  }
  return bodies;
}

bool KVQNxIFxShrinkWrapUtil::Rebind(KVxRootDANode* node) {
  if (!node) return false;
  SetNode(node);
  counts_.clear();
  ForgetDetected();
  if (!Source()) return true;

  const std::map<UloRef<QNxBody>, Paths> bodies = FindBodies();
  std::vector<Found*> found;
  for (const auto& [body, paths] : bodies) {
    const ZOxBODY shape = body->GetModelerBody();
    Found& known = found_[shape];
    if (known.shape == shape.Topology()) continue;
    known.shape = shape.Topology();
    found.push_back(&known);
  }
  tbb::parallel_for(size_t{0}, found.size(),
                    [&](size_t i) { found[i]->features = zox::FindSmallFeatures(*found[i]->shape); });

  for (const auto& [body, paths] : bodies) {
    const ZOxBODY shape = body->GetModelerBody();
    for (const SmallFeature& feature : ValidFeaturesOf(shape)) {
      Count(feature);
      if (picked_.contains(ZOxFACE(shape, feature.faces.front()))) continue;  // the user keeps it
      const auto detected = std::make_shared<FeatureFaces>(FeatureFaces{body, {}, paths});
      for (const uint32_t face : feature.faces) picked_[detected->faces.emplace_back(shape, face)] = detected;
      Select(*detected);
    }
  }
  // What would stay anyway needs no more to be kept.
  for (const std::shared_ptr<FeatureFaces>& feature : AllPicked()) {
    if (!feature->isPreserved) continue;
    const bool isThere = std::ranges::all_of(feature->faces, [&](const ZOxFACE& face) {
      return !ValidFeaturesOf(ZOxBODY(ZOxENTITY(face.Record())), face).empty();
    });
    if (!isThere) Preserve(*feature, false);
  }
  return true;
}

const std::vector<SmallFeature>& KVQNxIFxShrinkWrapUtil::FeaturesOf(const ZOxBODY& body) {
  Found& found = found_[body];
  if (found.shape != body.Topology()) found = {body.Topology(), zox::FindSmallFeatures(*body.Topology())};
  return found.features;
}

std::vector<SmallFeature> KVQNxIFxShrinkWrapUtil::ValidFeaturesOf(const ZOxBODY& body, const ZOxFACE& seedFace) {
  if (!node_ || !body || (seedFace && !IsOf(seedFace, body))) return {};
  const KVxShrinkWrapFeatureValidator validator(node_->Options());
  std::vector<SmallFeature> valid;
  for (const SmallFeature& feature : FeaturesOf(body)) {
    if (validator.IsValidFeature(*body.Topology(), feature) && (!seedFace || Has(feature, seedFace)))
      valid.push_back(feature);
  }
  return valid;
}

void KVQNxIFxShrinkWrapUtil::Count(const SmallFeature& feature) {
  ++counts_[feature.kind == SmallFeature::Hole      ? kHoles
            : feature.kind == SmallFeature::Round   ? kRounds
            : feature.kind == SmallFeature::Chamfer ? kChamfers
                                                    : kCutLoops];
}

uint32_t KVQNxIFxShrinkWrapUtil::GetFeatureCount(uint32_t kinds) {
  for (const EKind kind : {kHoles, kRounds, kChamfers, kCutLoops}) {
    if (kinds & kind) return counts_[kind];
  }
  return 0;
}

bool KVQNxIFxShrinkWrapUtil::IsRecognizedFeatureFace(KVxRootDANode* node, const ZOxBODY& body,
                                                     std::vector<ZOxFACE>& faces, const ZOxFACE& seedFace) {
  SetNode(node);
  const std::vector<SmallFeature> features = ValidFeaturesOf(body, seedFace);
  for (const SmallFeature& feature : features) {
    for (const uint32_t face : feature.faces) faces.emplace_back(body, face);
  }
  return node && body && (!seedFace || !features.empty());
}

bool KVQNxIFxShrinkWrapUtil::RecognizeFromSeedFace(const ZOxBODY& body, const ZOxFACE& seedFace, uint32_t kinds,
                                                   bool includeHoles, double& size) {
  if (!body || !IsOf(seedFace, body)) return false;
  for (const SmallFeature& feature : FeaturesOf(body)) {
    if (Has(feature, seedFace) && IsMeasured(feature, kinds, includeHoles))
      size = SizeOf(*body.Topology(), feature, kinds);
  }
  return true;
}

SmartPtr<GZxSelectionSet> KVQNxIFxShrinkWrapUtil::Picked(bool isPreserved, bool make) const {
  OQxAssmDoc* document = Source();
  if (!document) return nullptr;
  SmartPtr<GZxSelectionSet> set = document->GetSelectionSetMgr()->Get(isPreserved ? kPreserve : kDetect, make);
  const auto& colors = SVxUtil::GetPreferences()->GetColorSchemePreferences().GetCurrentScheme();
  if (make) set->SetColor(colors[isPreserved]);
  return set;
}

void KVQNxIFxShrinkWrapUtil::Empty(bool isPreserved) const {
  const SmartPtr<GZxSelectionSet> set = Picked(isPreserved, false);
  if (!set || set->IsEmpty()) return;
  Source()->GetDrawSelectionSet()->Subtract(*set);
  set->RemoveAll();
}

std::vector<std::shared_ptr<KVQNxIFxShrinkWrapUtil::FeatureFaces>> KVQNxIFxShrinkWrapUtil::AllPicked() const {
  std::vector<std::shared_ptr<FeatureFaces>> all;
  std::set<const FeatureFaces*> known;
  for (const auto& [face, feature] : picked_) {
    if (known.insert(feature.get()).second) all.push_back(feature);
  }
  return all;
}

void KVQNxIFxShrinkWrapUtil::Select(FeatureFaces& feature) const {
  const SmartPtr<GZxSelectionSet> set = Picked(feature.isPreserved, true);
  if (!set) return;
  const auto shown = TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(feature.body);
  for (const QNxOccurrencePath& path : feature.paths) {
    for (const ZOxFACE& face : feature.faces) {
      const Selection selection = new KVxFaceSelection(shown, face, 0, TQxScenePath::To(shown),
                                                       zox::average_point(face), {}, {}, zox::get_entity_box(face));
      set->Add(selection);
      Source()->GetDrawSelectionSet()->Add(selection);
      feature.selections.emplace_back(path, selection);
    }
  }
}

void KVQNxIFxShrinkWrapUtil::Deselect(FeatureFaces& feature) const {
  if (const SmartPtr<GZxSelectionSet> set = Picked(feature.isPreserved, false)) {
    for (const auto& [path, selection] : feature.selections) {
      set->Remove(selection);
      Source()->GetDrawSelectionSet()->Remove(selection);
    }
  }
  feature.selections.clear();
}

void KVQNxIFxShrinkWrapUtil::Preserve(FeatureFaces& feature, bool preserve) const {
  Deselect(feature);
  feature.isPreserved = preserve;
  if (preserve) Select(feature);
  for (const QNxOccurrencePath& path : feature.paths) {
    SourceKey key = path.Instances();
    key.push_back(feature.body->GetNodeId());
    for (const ZOxFACE& face : feature.faces) node_->Keep({key, face.Id()}, preserve);
  }
}

void KVQNxIFxShrinkWrapUtil::CollectFeatureFaces(KVxRootDANode* node, const std::vector<ZOxFACE>& faces,
                                                 const UloRef<QNxBody>& body,
                                                 const std::vector<QNxOccurrencePath>& paths, bool preserve) {
  SetNode(node);
  if (!node || !Source() || !body) return;
  const auto made = std::make_shared<FeatureFaces>(FeatureFaces{body, {}, paths});
  std::erase_if(made->paths, [&](const QNxOccurrencePath& path) { return !node->GetSrcRoot()->FindPart(path); });
  std::set<std::shared_ptr<FeatureFaces>> changed;
  for (const ZOxFACE& face : faces) {
    if (!face) continue;
    std::shared_ptr<FeatureFaces>& feature = picked_[face];
    if (!feature) {
      feature = made;
      made->faces.push_back(face);
    }
    changed.insert(feature);
  }
  for (const std::shared_ptr<FeatureFaces>& feature : changed) Preserve(*feature, preserve);
}

void KVQNxIFxShrinkWrapUtil::ForgetDetected() {
  Empty(false);
  std::erase_if(picked_, [](const auto& picked) { return !picked.second->isPreserved; });
}

void KVQNxIFxShrinkWrapUtil::FreeRecognizers() {
  found_.clear();
  picked_.clear();
}

void KVQNxIFxShrinkWrapUtil::SyncPreserveSelections(KVxRootDANode* node) {
  SetNode(node);
  if (!node || !Source()) return;
  for (const std::shared_ptr<FeatureFaces>& feature : AllPicked()) {
    const auto isExcluded = [&](const QNxOccurrencePath& path) { return node->Options().Excludes(path); };
    if (!feature->isPreserved || std::ranges::none_of(feature->paths, isExcluded)) continue;
    Preserve(*feature, false);
    std::erase_if(feature->paths, isExcluded);
    if (!feature->paths.empty()) Preserve(*feature, true);
  }
}

void KVQNxIFxShrinkWrapUtil::ClearSelectionSets(KVxRootDANode* node, bool detect, bool preserve) {
  SetNode(node);
  if (!node || !Source()) return;
  for (const std::shared_ptr<FeatureFaces>& feature : AllPicked()) {
    if (preserve && feature->isPreserved) Preserve(*feature, false);
    else if (detect && !feature->isPreserved) feature->selections.clear();
  }
  if (detect) Empty(false);
  if (preserve) Empty(true);
}

bool KVQNxIFxShrinkWrapUtil::GetUserRename() { return KVxEntryBase::GetUserRename(); }
void KVQNxIFxShrinkWrapUtil::SetUserRename(bool renaming) { KVxEntryBase::SetUserRename(renaming); }
