/*
 * Keeps the state of work on one shrink-wrap at a time: the node, its previews, the features found
 * per body and the groups of faces selected for them. The public calls take the node they work on
 * or rely on the one set before, and the private helpers expect that node to be in place. Reset
 * without keepBinding ends the work and clears this state except for the counts, which Rebind
 * starts anew.
 */
#pragma once

#include <map>
#include <memory>

#include "Interfaces/KVxFRFeatureFaceInfo.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxShrinkWrapUtil.h"
#include "qn/part/QNxOccurrence.h"
#include "ulo/UloInterfaceOf.h"
#include "zo/handles/ZOxENTITY.h"
#include "zo/simplify/SmallFeatures.h"

class GZxSelectionSet;
class OQxAssmDoc;
class TQxBodyDLNode;

class KVQNxIFxShrinkWrapUtil final : public UloStaticInterfaceOf<IFxShrinkWrapUtil> {
 public:
  KVQNxIFxShrinkWrapUtil() : UloStaticInterfaceOf(HWxGuidForIFxShrinkWrapUtil()) {}

  bool Bind(KVxRootDANode* node, bool keep) override;
  void Reset(bool keepBinding) override;
  bool Compute(KVxRootDANode* node) override;
  bool Rebind(KVxRootDANode* node) override;
  bool IsRecognizedFeatureFace(KVxRootDANode* node, const ZOxBODY& body, std::vector<ZOxFACE>& faces,
                               const ZOxFACE& seedFace) override;
  void CollectFeatureFaces(KVxRootDANode* node, const std::vector<ZOxFACE>& faces, const UloRef<QNxBody>& body,
                           const std::vector<QNxOccurrencePath>& paths, bool preserve) override;
  void SetNode(KVxRootDANode* node) override;
  void FreeRecognizers() override;
  void SyncPreserveSelections(KVxRootDANode* node) override;
  bool RecognizeFromSeedFace(const ZOxBODY& body, const ZOxFACE& seedFace, uint32_t kinds, bool includeHoles,
                             double& size) override;
  bool GetUserRename() override;
  void SetUserRename(bool renaming) override;
  uint32_t GetFeatureCount(uint32_t kinds) override;
  void ClearSelectionSets(KVxRootDANode* node, bool detect, bool preserve) override;

 private:
  using Paths = std::vector<QNxOccurrencePath>;
  using Bodies = std::map<UloRef<QNxBody>, Paths>;
  // The small features of a body, as long as it has this shape
  struct Recognizer {
    // Compared with the body's present topology; if they differ, the features are out of date and
    // are found again.
    zox::TopologyPtr shape;
    std::vector<zox::SmallFeature> features;
  };
  using FaceInfo = std::shared_ptr<KVxFRFeatureFaceInfo>;

  OQxAssmDoc* Source() const;  // null for an assembly of another kind
  // Null without a source document, and also when the set does not exist and is not to be made.
  SmartPtr<GZxSelectionSet> SelectionSet(bool isPreserve, bool make) const;
  void RemoveAll(bool isPreserve) const;  // from one of the two sets
  bool BuildResultBodies();               // for the preview
  void RefreshPreviews();                 // shows them in the assembly
  void RemovePreviews();

  Bodies FindBodies() const;
  void RecognizeInParallel(const Bodies& bodies);
  // Recognizes on demand and fills the cache, hence not const.
  const std::vector<zox::SmallFeature>& FeaturesOf(const ZOxBODY& body);
  // The small features that would go: all, or those with this face
  std::vector<zox::SmallFeature> ValidFeaturesOf(const ZOxBODY& body, const ZOxFACE& seedFace = {});
  void CountFeatures(const std::vector<zox::SmallFeature>& features);

  std::vector<FaceInfo> FaceInfos() const;  // each once
  void RegisterFeatureFaces(const UloRef<QNxBody>& body, const Paths& paths, const zox::SmallFeature& feature);
  void SelectFeatureFaces(KVxFRFeatureFaceInfo& info) const;
  void RemoveSelections(KVxFRFeatureFaceInfo& info) const;
  // Also tells the node, for the placements listed in the entry.
  void Preserve(KVxFRFeatureFaceInfo& info, bool preserve) const;
  void RefreshPreserveSelections();
  void ForgetDetected();
  void ForgetClosed();

  // Not owned; ClearSelectionSets replaces it for the length of a call.
  KVxRootDANode* node_ = nullptr;
  bool isBound_ = false;  // else the node may be gone by now
  // Needed to delete the nodes that were added to the scene of the source assembly.
  std::vector<UloRef<TQxBodyDLNode>> previews_;
  // Can be filled without a binding, as a seed face is examined without a node.
  std::map<ZOxBODY, Recognizer> recognizers_;
  // The faces of a group lead to the same entry, so use FaceInfos to visit groups. Entries exist
  // only while bound.
  std::map<ZOxFACE, FaceInfo> faceInfos_;
  // Counted per body, not per placement, and current as of the last Rebind.
  std::map<EKind, uint32_t> counts_;
};
