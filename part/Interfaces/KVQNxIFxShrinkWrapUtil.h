#pragma once

#include <map>
#include <memory>
#include <utility>

#include "gz/GZxSelectionSet.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxShrinkWrapUtil.h"
#include "qn/part/QNxOccurrence.h"
#include "ulo/UloInterfaceOf.h"
#include "zo/SmallFeatures.h"
#include "zo/ZOxENTITY.h"

class OQxAssmDoc;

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
  using Selection = SmartPtr<GZxSelection>;
  // The faces of a feature, which are selected together wherever its part stands
  struct FeatureFaces {
    UloRef<QNxBody> body;
    std::vector<ZOxFACE> faces;
    std::vector<QNxOccurrencePath> paths;
    std::vector<std::pair<QNxOccurrencePath, Selection>> selections{};
    bool isPreserved = false;
  };
  struct Found {
    zox::TopologyPtr shape;  // in which they were
    std::vector<zox::SmallFeature> features;
  };
  using Paths = std::vector<QNxOccurrencePath>;

  OQxAssmDoc* Source() const;  // null for an assembly of another kind
  SmartPtr<GZxSelectionSet> Picked(bool isPreserved, bool make) const;
  void Empty(bool isPreserved) const;  // of the two sets
  std::map<UloRef<QNxBody>, Paths> FindBodies() const;
  const std::vector<zox::SmallFeature>& FeaturesOf(const ZOxBODY& body);
  // That would go: all, or those with this face
  std::vector<zox::SmallFeature> ValidFeaturesOf(const ZOxBODY& body, const ZOxFACE& seedFace = {});
  void Count(const zox::SmallFeature& feature);
  std::vector<std::shared_ptr<FeatureFaces>> AllPicked() const;
  void Select(FeatureFaces& feature) const;
  void Deselect(FeatureFaces& feature) const;
  void Preserve(FeatureFaces& feature, bool preserve) const;
  void ForgetDetected();

  KVxRootDANode* node_ = nullptr;
  std::map<ZOxBODY, Found> found_;
  std::map<ZOxFACE, std::shared_ptr<FeatureFaces>> picked_;
  std::map<EKind, uint32_t> counts_;
};
