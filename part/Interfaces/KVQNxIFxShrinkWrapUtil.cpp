/*
 * Recognizes small features in the solid bodies of an assembly that is to be shrink-wrapped, marks
 * their faces in a detect and a preserve selection set, and previews the bodies that would result.
 * Rebind finds, counts and registers the features; the selection methods then move face groups in
 * and out of the preserve set and record the choice on the node, and Bind either shows a preview
 * or carries out the change. These steps share node_, through which the source document and both
 * sets are found, so SetNode comes before other work on a node. Features are cached per body and
 * filtered by the node's options on reading, so new options need no new recognition.
 */
#include "Interfaces/KVQNxIFxShrinkWrapUtil.h"

#include <algorithm>
#include <set>
#include <utility>

#include "Main/ShrinkWrap/KVxRootDANode.h"
#include "Main/ShrinkWrap/KVxShrinkWrapFeatureValidator.h"
#include "Main/ShrinkWrap/RemoveFeatures.h"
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
#include "tq/KVxInstanceNodes.h"
#include "tq/TQxSceneTagMap.h"
#include "yl/feature/FeaturePreview.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "zo/body/Measure.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Geometry.h"
#include "zo/handles/BodyRecord.h"

namespace {
using zox::SmallFeature;

constexpr wchar_t kDetect[] = L"OQxShrinkwrapDetectFeatureSelectionSet",
                  kPreserve[] = L"OQxShrinkwrapPreserveFeatureSelectionSet";

// Faces and bodies belong together when they have the same record; a null face belongs to no body.
bool IsOf(const ZOxFACE& face, const ZOxBODY& body) { return face && face.Record() == body.Record(); }

// A feature lists its faces by index within the body, so the face must come from that same body:
// index 5 of another body would match just as well.
bool Has(const SmallFeature& feature, const ZOxFACE& face) {
  return std::ranges::find(feature.faces, face.Index()) != feature.faces.end();
}

// A node that already has a derived assembly gets an edit request, another one a request that
// starts from the source path. The preview and the real run both take their request from here and
// so work with the same options.
SmartPtr<GZxChangeRequest> RequestOf(const KVxRootDANode& node) {
  if (node.GetDA()) return new KVxEditShrinkWrapRequest(node.GetDA(), node.Options());
  return new KVxShrinkWrapRequest(node.GetSrcPath(), node.Options());
}

// The body's id follows the instances that lead to its part: a path through instances 3 and 7 to
// body 12 gives 3, 7, 12. The same body placed twice therefore has two keys.
SourceKey KeyOf(const QNxOccurrencePath& path, const UloRef<QNxBody>& body) {
  SourceKey key = path.Instances();
  key.push_back(body->GetNodeId());
  return key;
}

// Measures the box around the feature's faces, not the feature itself: faces that span 2 by 3 by 4
// give 24, and a flat feature in a coordinate plane gives 0.
double FeatureBoxVolume(const zox::Topology& body, const SmallFeature& feature) {
  BBox box;
  for (const uint32_t face : feature.faces) box.AddBox(zox::BoxOf(body, zox::EntityKind::Face, face));
  const WrgVector3d size = box.Max() - box.Min();
  return size.x * size.y * size.z;
}

// A blend with the sizes 2 and 3 measures 3, and a hole of size 4 measures 8. The kinds are
// compared as a whole, so the value for no limit comes back for a hole only when cut loops are the
// one kind asked for.
double SizeOf(const zox::Topology& body, const SmallFeature& feature, uint32_t kinds) {
  constexpr double kNoLimit = -1;  // of cuts for a hole
  if (feature.IsBlend()) return std::max(feature.size, feature.other);
  if (feature.kind != SmallFeature::Hole) return FeatureBoxVolume(body, feature);
  return kinds == IFxShrinkWrapUtil::kOneCutLoop ? kNoLimit : 2 * feature.size;
}
}  // namespace

OQxAssmDoc* KVQNxIFxShrinkWrapUtil::Source() const {
  return node_ ? dynamic_cast<OQxAssmDoc*>(SVxDocUtil::DocumentOf(node_->GetSrcRoot())) : nullptr;
}

// Closed parts are forgotten first, while node_ still leads to the document that holds their
// selections. A null node leaves the present one in place. Another node on the same source root
// takes over what was recognized; one on another root starts afresh.
void KVQNxIFxShrinkWrapUtil::SetNode(KVxRootDANode* node) {
  ForgetClosed();
  if (!node) return;
  // The old node is read only while bound, as it may be gone otherwise.
  if (isBound_ && node_->GetSrcRoot() != node->GetSrcRoot()) Reset(false);  // nothing stays selected there
  node_ = node;
}

// The user may close a part meanwhile; its assembly reads it again.
void KVQNxIFxShrinkWrapUtil::ForgetClosed() {
  // Selections leave the sets before the entries are erased, because the list of them is kept in
  // the entry. Without a binding there are no entries, so node_ is not touched then.
  for (const FaceInfo& info : FaceInfos()) {
    if (!info->GetBody()) RemoveSelections(*info);
  }
  std::erase_if(faceInfos_, [](const auto& known) { return !known.second->GetBody(); });
  std::erase_if(recognizers_, [](const auto& known) { return !known.first.Record()->Wrapper(); });
}

// With keep, the preview is built and the binding stays for further calls. Without it, the change
// is carried out on the document and then previews, selections and cached features are dropped.
bool KVQNxIFxShrinkWrapUtil::Bind(KVxRootDANode* node, bool keep) {
  if (!node) return false;
  SetNode(node);
  if (!Source()) {
    Reset(false);
    return false;
  }
  isBound_ = true;
  if (keep) return BuildResultBodies();
  const bool isDone = Compute(node);
  Reset(false);
  return isDone;
}

// What the preview yields is handed to the node and shown even when it fails, so that an earlier
// preview does not stay on the screen. The source document must exist, which Bind has checked.
bool KVQNxIFxShrinkWrapUtil::BuildResultBodies() {
  std::vector<ZOxBODY> bodies;
  const bool isDone = PreviewBodies(node_->GetTrgPart(), RequestOf(*node_), bodies).IsOk();
  node_->SetPreviewBodies(std::move(bodies));
  RefreshPreviews();
  return isDone;
}

void KVQNxIFxShrinkWrapUtil::RefreshPreviews() {
  RemovePreviews();
  const UloRef<TQxGroupNode> root = Source()->GetSceneRoot();
  // The nodes are remembered as they are added, since RemovePreviews can delete only those it
  // finds in previews_.
  for (const ZOxBODY& body : node_->GetPreviewBodies()) {
    previews_.emplace_back(Ulo::New<TQxBodyDLNode>(Ulo::TransientSegment(), body));
    root->AddChild(previews_.back());
  }
  root->Invalidate(true, 5);
}

void KVQNxIFxShrinkWrapUtil::RemovePreviews() {
  for (const UloRef<TQxBodyDLNode>& preview : previews_) Ulo::Delete(preview);
  previews_.clear();
}

// Previews and selections go while node_ is still set, as the sets are reached through it. When
// the binding is kept, the face entries stay with empty selection lists, and Rebind selects the
// preserved ones again.
void KVQNxIFxShrinkWrapUtil::Reset(bool keepBinding) {
  if (!isBound_) return;
  ForgetClosed();
  node_->SetPreviewBodies({});
  RemovePreviews();
  for (const bool isPreserve : {false, true}) RemoveAll(isPreserve);
  // The sets were emptied as a whole above, so the entries just drop their own lists.
  for (const FaceInfo& info : FaceInfos()) info->ClearSelections();
  if (keepBinding) return;
  FreeRecognizers();
  node_ = nullptr;
  isBound_ = false;
}

bool KVQNxIFxShrinkWrapUtil::Compute(KVxRootDANode* node) {
  SetNode(node);
  // The request goes to the document of the target part, whereas previews and selections live in
  // that of the source assembly.
  GZxSceneDoc* document = node ? SVxDocUtil::DocumentOf(node->GetTrgPart()) : nullptr;
  if (document) (void)document->ProcessChangeRequest(RequestOf(*node));
  return true;
}

// Groups placements by body, so that a shape is examined once however often it is placed: a part
// with two bodies that is placed three times gives two entries with three paths each. Excluded
// placements, hidden bodies and bodies without a modeler body are left out.
KVQNxIFxShrinkWrapUtil::Bodies KVQNxIFxShrinkWrapUtil::FindBodies() const {
  Bodies bodies;
  for (const QNxPlacedPart& placed : node_->GetSrcRoot()->GetParts()) {
    if (node_->Options().Excludes(placed.path)) continue;
    for (const UloRef<QNxBody>& body : placed.part->GetSolidBodies()) {
      if (body->IsVisible() && body->GetModelerBody()) bodies[body].push_back(placed.path);
    }
  }
  return bodies;
}

// Counts and detected entries are cleared first, or a second call would add to those of the first.
// Preserved entries survive and are met again while registering. An assembly without a usable
// source document ends with no counts, which is no failure.
bool KVQNxIFxShrinkWrapUtil::Rebind(KVxRootDANode* node) {
  if (!node) return false;
  SetNode(node);
  counts_.clear();
  ForgetDetected();
  if (!Source()) return true;
  isBound_ = true;
  const Bodies bodies = FindBodies();
  // Fills the cache for the whole assembly, so that the loop below finds the features ready
  // instead of computing them body by body.
  RecognizeInParallel(bodies);
  for (const auto& [body, paths] : bodies) {
    const std::vector<SmallFeature> features = ValidFeaturesOf(body->GetModelerBody());
    CountFeatures(features);
    for (const SmallFeature& feature : features) RegisterFeatureFaces(body, paths, feature);
  }
  RefreshPreserveSelections();
  return true;
}

// The map entries are made here, before the workers start, because a map must not be changed from
// several threads. Later insertions do not move the elements of a std::map, so the collected
// pointers stay valid, and each worker writes just the features of its own entry.
void KVQNxIFxShrinkWrapUtil::RecognizeInParallel(const Bodies& bodies) {
  std::vector<Recognizer*> recognizers;
  for (const auto& [body, paths] : bodies) {
    const ZOxBODY shape = body->GetModelerBody();
    Recognizer& recognizer = recognizers_[shape];
    // Skips shapes that are known already, and also a second body with the same modeler body, so
    // no entry is given to two workers.
    if (recognizer.shape == shape.Topology()) continue;
    recognizer.shape = shape.Topology();
    recognizers.push_back(&recognizer);
  }
  RunBodyWorkers(recognizers.size(),
                 [&](size_t i) { recognizers[i]->features = zox::FindSmallFeatures(*recognizers[i]->shape); });
}

// The reference leads into the cache and lasts until the body changes its topology or its entry is
// erased, so copy the features if they must outlive that.
const std::vector<SmallFeature>& KVQNxIFxShrinkWrapUtil::FeaturesOf(const ZOxBODY& body) {
  Recognizer& recognizer = recognizers_[body];
  if (recognizer.shape != body.Topology()) recognizer = {body.Topology(), zox::FindSmallFeatures(*body.Topology())};
  return recognizer.features;
}

// The size limits are read from the node at each call, which is why nothing is found without a
// node. A seed face of another body gives an empty result.
std::vector<SmallFeature> KVQNxIFxShrinkWrapUtil::ValidFeaturesOf(const ZOxBODY& body, const ZOxFACE& seedFace) {
  if (!node_ || !body || (seedFace && !IsOf(seedFace, body))) return {};
  KVxShrinkWrapFeatureValidator validator;
  ApplySizeWindows(node_->Options(), validator);
  std::vector<SmallFeature> valid;
  for (const SmallFeature& feature : FeaturesOf(body)) {
    if (validator.IsValidFeature(*body.Topology(), feature) && (!seedFace || Has(feature, seedFace)))
      valid.push_back(feature);
  }
  return valid;
}

// Rebind calls this once for a body, not for each placement: a body with two holes that is placed
// three times adds 2. What is neither hole, round nor chamfer counts as a cut loop.
void KVQNxIFxShrinkWrapUtil::CountFeatures(const std::vector<SmallFeature>& features) {
  for (const SmallFeature& feature : features) {
    ++counts_[feature.kind == SmallFeature::Hole      ? kHoles
              : feature.kind == SmallFeature::Round   ? kRounds
              : feature.kind == SmallFeature::Chamfer ? kChamfers
                                                      : kCutLoops];
  }
}

// Answers for a single kind, the first in this order that the mask contains. A kind that was not
// counted gets a zero entry by the lookup.
uint32_t KVQNxIFxShrinkWrapUtil::GetFeatureCount(uint32_t kinds) {
  for (const EKind kind : {kHoles, kRounds, kChamfers, kCutLoops}) {
    if (kinds & kind) return counts_[kind];
  }
  return 0;
}

// Faces are appended to what the caller has in the list. With a seed face the result tells whether
// a valid feature contains it; without one it is true even when nothing was found.
bool KVQNxIFxShrinkWrapUtil::IsRecognizedFeatureFace(KVxRootDANode* node, const ZOxBODY& body,
                                                     std::vector<ZOxFACE>& faces, const ZOxFACE& seedFace) {
  if (!node || !body) return false;
  SetNode(node);
  const std::vector<SmallFeature> features = ValidFeaturesOf(body, seedFace);
  for (const SmallFeature& feature : features) {
    for (const uint32_t face : feature.faces) faces.emplace_back(body, face);
  }
  return !seedFace || !features.empty();
}

// Filters by the requested kinds instead of the node's options, so no node is needed. The size
// stays as the caller set it when no feature fits, and with several the last one counts. False
// means that the face is not on this body.
bool KVQNxIFxShrinkWrapUtil::RecognizeFromSeedFace(const ZOxBODY& body, const ZOxFACE& seedFace, uint32_t kinds,
                                                   bool includeHoles, double& size) {
  if (!body || !IsOf(seedFace, body)) return false;
  KVxShrinkWrapFeatureValidator validator;
  SetMeasureFilter(kinds, includeHoles, validator);
  for (const SmallFeature& feature : FeaturesOf(body)) {
    if (Has(feature, seedFace) && validator.IsValidFeature(*body.Topology(), feature))
      size = SizeOf(*body.Topology(), feature, kinds);
  }
  return true;
}

// Unless it is to be made, a missing set comes back as null. The flag also serves as the index of
// the colour, 0 for detected and 1 for preserved features.
SmartPtr<GZxSelectionSet> KVQNxIFxShrinkWrapUtil::SelectionSet(bool isPreserve, bool make) const {
  OQxAssmDoc* document = Source();
  if (!document) return nullptr;
  SmartPtr<GZxSelectionSet> set = document->GetSelectionSetMgr()->Get(isPreserve ? kPreserve : kDetect, make);
  const auto& colors = SVxUtil::GetPreferences()->GetColorSchemePreferences().GetCurrentScheme();
  if (make) set->SetColor(colors[isPreserve]);
  return set;
}

// The drawn set holds the same selections, so they are subtracted from it before this set is
// emptied. The entries keep their own lists, which the caller must clear or discard.
void KVQNxIFxShrinkWrapUtil::RemoveAll(bool isPreserve) const {
  const SmartPtr<GZxSelectionSet> set = SelectionSet(isPreserve, false);
  if (!set || set->IsEmpty()) return;
  Source()->GetDrawSelectionSet()->Subtract(*set);
  set->RemoveAll();
}

// The faces of a feature share one entry, so a hole with two faces is in the map twice but here
// once. The returned pointers keep the entries alive while the caller changes the map.
std::vector<KVQNxIFxShrinkWrapUtil::FaceInfo> KVQNxIFxShrinkWrapUtil::FaceInfos() const {
  std::vector<FaceInfo> all;
  std::set<const KVxFRFeatureFaceInfo*> known;
  for (const auto& [face, info] : faceInfos_) {
    if (known.insert(info.get()).second) all.push_back(info);
  }
  return all;
}

// In a shrink-wrap that is edited, the user may have preserved it before.
void KVQNxIFxShrinkWrapUtil::RegisterFeatureFaces(const UloRef<QNxBody>& body, const Paths& paths,
                                                  const SmallFeature& feature) {
  const ZOxBODY shape = body->GetModelerBody();
  std::vector<ZOxFACE> faces;
  for (const uint32_t face : feature.faces) faces.emplace_back(shape, face);
  // The lookup goes by the first face, so a feature needs at least one. A known entry keeps its
  // state and is selected again only if its list was emptied, otherwise its faces would be in the
  // set twice.
  if (const auto known = faceInfos_.find(faces.front()); known != faceInfos_.end()) {
    if (known->second->GetSelections().empty()) SelectFeatureFaces(*known->second);
    return;
  }
  const auto info = std::make_shared<KVxFRFeatureFaceInfo>(body, faces);
  for (const ZOxFACE& face : faces) faceInfos_[face] = info;
  // One kept face is enough to count the whole feature as kept at that placement.
  const auto isPreserved = [&](const QNxOccurrencePath& path) {
    return std::ranges::any_of(faces, [&](const ZOxFACE& face) {
      return node_->Keeps({KeyOf(path, body), face.Name()});
    });
  };
  // With placements A, B and C of which only B was kept, the entry is a preserved one with just B.
  // If none was kept, it is a detected one with all three.
  info->SetIsPreserveSelection(std::ranges::any_of(paths, isPreserved));
  for (const QNxOccurrencePath& path : paths) {
    if (!info->IsPreserveSelection() || isPreserved(path)) info->AddOccPath(path);
  }
  SelectFeatureFaces(*info);
}

// The entry's flag chooses the set, so it must have its final value by now. The selections are
// stored in the entry as well, as RemoveSelections needs exactly these objects to take them out of
// both sets.
void KVQNxIFxShrinkWrapUtil::SelectFeatureFaces(KVxFRFeatureFaceInfo& info) const {
  const SmartPtr<GZxSelectionSet> set = SelectionSet(info.IsPreserveSelection(), true);
  if (!set) return;
  const auto shown = TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(info.GetBody());
  KVxFRFeatureFaceInfo::Selections selections;
  for (size_t place = 0; place < info.GetOccPaths().size(); ++place) {
    for (const ZOxFACE& face : info.GetFaces()) {
      selections.push_back(new KVxFaceSelection(shown, face, 0, TQxScenePath::To(shown), zox::average_point(face), {},
                                                {}, zox::get_entity_box(face)));
      set->Add(selections.back());
      Source()->GetDrawSelectionSet()->Add(selections.back());
    }
  }
  info.SetSelections(std::move(selections));
}

void KVQNxIFxShrinkWrapUtil::RemoveSelections(KVxFRFeatureFaceInfo& info) const {
  if (const SmartPtr<GZxSelectionSet> set = SelectionSet(info.IsPreserveSelection(), false)) {
    for (const SmartPtr<GZxSelection>& selection : info.GetSelections()) {
      set->Remove(selection);
      Source()->GetDrawSelectionSet()->Remove(selection);
    }
  }
  info.ClearSelections();
}

// The old selections are removed before the flag changes, because the flag tells which set they
// are in. A feature that is released goes into neither set here; the next Rebind can detect it
// again. The node records the choice for each pair of placement and face name, which is what
// RegisterFeatureFaces asks for later.
void KVQNxIFxShrinkWrapUtil::Preserve(KVxFRFeatureFaceInfo& info, bool preserve) const {
  RemoveSelections(info);
  info.SetIsPreserveSelection(preserve);
  if (preserve) SelectFeatureFaces(info);
  for (const QNxOccurrencePath& path : info.GetOccPaths()) {
    for (const ZOxFACE& face : info.GetFaces()) node_->Keep({KeyOf(path, info.GetBody()), face.Name()}, preserve);
  }
}

void KVQNxIFxShrinkWrapUtil::CollectFeatureFaces(KVxRootDANode* node, const std::vector<ZOxFACE>& faces,
                                                 const UloRef<QNxBody>& body, const Paths& paths, bool preserve) {
  SetNode(node);
  if (!node || !Source() || !body) return;
  isBound_ = true;
  // Faces without an entry are put together into one new entry, while known ones bring their whole
  // feature along. If a belongs to a hole with the faces a and d, then collecting a, b and c
  // changes the hole with both its faces and a new entry for b and c.
  std::vector<ZOxFACE> unknown;
  std::ranges::copy_if(faces, std::back_inserter(unknown),
                       [&](const ZOxFACE& face) { return face && !faceInfos_.contains(face); });
  const auto made = std::make_shared<KVxFRFeatureFaceInfo>(body, unknown);
  for (const QNxOccurrencePath& path : paths) {
    if (node->GetSrcRoot()->FindPart(path)) made->AddOccPath(path);
  }
  for (const ZOxFACE& face : unknown) faceInfos_[face] = made;
  // A set, so that an entry is changed once even if several of its faces were given.
  std::set<FaceInfo> changed;
  for (const ZOxFACE& face : faces) {
    if (face) changed.insert(faceInfos_[face]);
  }
  for (const FaceInfo& info : changed) Preserve(*info, preserve);
}

// What would stay anyway needs no more to be kept.
void KVQNxIFxShrinkWrapUtil::RefreshPreserveSelections() {
  // A single face that is in no valid feature is enough to release the entry, for instance after
  // the options have changed so that the feature is no longer removed.
  for (const FaceInfo& info : FaceInfos()) {
    const bool isThere = std::ranges::all_of(info->GetFaces(), [&](const ZOxFACE& face) {
      return !ValidFeaturesOf(ZOxBODY(ZOxENTITY(face.Record())), face).empty();
    });
    if (info->IsPreserveSelection() && !isThere) Preserve(*info, false);
  }
}

// The detect set is emptied as a whole before its entries go, since their selections could not be
// found through them afterwards.
void KVQNxIFxShrinkWrapUtil::ForgetDetected() {
  RemoveAll(false);
  std::erase_if(faceInfos_, [](const auto& known) { return !known.second->IsPreserveSelection(); });
}

// Leaves the selection sets alone, so selections have to be removed beforehand, as Reset does.
void KVQNxIFxShrinkWrapUtil::FreeRecognizers() {
  recognizers_.clear();
  faceInfos_.clear();
}

void KVQNxIFxShrinkWrapUtil::SyncPreserveSelections(KVxRootDANode* node) {
  SetNode(node);
  if (!node || !Source()) return;
  isBound_ = true;
  const auto isExcluded = [&](const QNxOccurrencePath& path) { return node->Options().Excludes(path); };
  for (const FaceInfo& info : FaceInfos()) {
    if (!info->IsPreserveSelection() || std::ranges::none_of(info->GetOccPaths(), isExcluded)) continue;
    // Released with the full list of paths first, so that the node also forgets the excluded ones.
    // With the paths A and B and B excluded, both are released and then A alone is preserved
    // again.
    Preserve(*info, false);
    info->RemoveOccPaths(isExcluded);
    if (!info->GetOccPaths().empty()) Preserve(*info, true);
  }
}

void KVQNxIFxShrinkWrapUtil::ClearSelectionSets(KVxRootDANode* node, bool detect, bool preserve) {
  if (!node) return;
  ForgetClosed();
  // The node is exchanged just for this call, since the sets are found through node_. SetNode
  // would reset the binding if the source root differed.
  KVxRootDANode* const before = std::exchange(node_, node);
  for (const FaceInfo& info : FaceInfos()) {
    // Preserved entries must be released one by one because the node keeps a record of them; for
    // detected ones it is enough to clear the list, as the set is emptied below.
    if (preserve && info->IsPreserveSelection()) Preserve(*info, false);
    else if (detect && !info->IsPreserveSelection()) info->ClearSelections();
  }
  if (detect) RemoveAll(false);
  if (preserve) RemoveAll(true);
  node_ = before;
}

// The flag is held by KVxEntryBase, not by this object.
bool KVQNxIFxShrinkWrapUtil::GetUserRename() { return KVxEntryBase::GetUserRename(); }
void KVQNxIFxShrinkWrapUtil::SetUserRename(bool renaming) { KVxEntryBase::SetUserRename(renaming); }
