#pragma once

#include <string>
#include <vector>

#include "hwx/HWxResult.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/node/QNxFragment.h"

class GZxSceneDoc;
class QNxBody;
class QNxPart;
class QNxReal;
class QNxSketch;
class QNxWireDriver;
struct QNxUnit;

// The steps of which the making and the editing of features consist.
namespace FeatureVerbs {
// A parameter gets the expression that the user typed; null: it is made, under the name in front of "=" or the next
// free one of a dimension.
HWxResult SetParameter(GZxSceneDoc* document, const UloRef<QNxFragment>& fragment, const std::wstring& text,
                       const QNxUnit& kind, UloRef<QNxReal>& parameter);

// The parameters at a position of a feature: the one that stands there, or all those of its rows.
std::vector<UloRef<QNxReal>> ParametersAt(const UloRef<QNxFeature>& feature, size_t position);

// States that name bodies as the feature finds them.
UloRef<QNxMatchedBody> NameBody(const UloRef<QNxFeature>& feature, const UloRef<QNxBody>& body);
UloRef<QNxBodyStateSet> NameBodies(const UloRef<QNxFeature>& feature, const std::vector<UloRef<QNxBody>>& bodies);

// States that name a face, edge or vertex of a body as the part stands now, and sets of them.
UloRef<QNxFace> NameFace(const UloRef<QNxFeature>& feature, const ZOxFACE& face);
UloRef<QNxEdge> NameEdge(const UloRef<QNxFeature>& feature, const ZOxEDGE& edge);
UloRef<QNxMatchedEntity> NameEntity(const UloRef<QNxFeature>& feature, const ZOxENTITY& entity);
template <class EntitySet>
UloRef<EntitySet> NameEntities(const UloRef<QNxFeature>& feature, const std::vector<ZOxENTITY>& entities) {
  const auto set = QNx::Make<EntitySet>(feature->GetFragment());
  const auto collector = QNx::Make<QNxStateCollector>(feature->GetFragment(), set);
  for (const ZOxENTITY& entity : entities) collector->Add(NameEntity(feature, entity));
  return set;
}

// The sketch stands below the feature from now on, and is hidden unless others share it.
void ConsumeSketch(const UloRef<QNxFeature>& feature, const UloRef<QNxSketch>& sketch);
void ReleaseSketch(const UloRef<QNxFeature>& feature, const UloRef<QNxSketch>& sketch);
// The state at this position becomes the wires of a path or profile, or null, and the feature takes their sketches.
// `states` is the feature, or one of its rows. QNxWireDriver::Of reads it back.
void SetWires(const UloRef<QNxFeature>& feature, const UloRef<QNxInstance>& states, size_t position,
              const UloRef<QNxWireDriver>& driver);

// Hides what the feature hides since its states have changed, and shows what no feature hides any more. What another
// one has listed below it stays as the user shows it.
void HideUsed(const UloRef<QNxFeature>& feature, const QNxNodeSet& hiddenBefore);
// The part's scene node draws the part anew.
void RedrawPart(const UloRef<QNxPart>& part);

// The body manager keeps account of which feature works on which bodies. An edit takes the lists before it changes
// the feature, and reports with them afterwards.
void TellBodyManager(const UloRef<QNxFeature>& feature);
class BodiesBeforeEdit {
 public:
  explicit BodiesBeforeEdit(const UloRef<QNxFeature>& feature);
  void TellBodyManager() const;

 private:
  UloRef<QNxFeature> feature_;
  std::vector<UloRef<QNxBody>> inputs_;
  std::vector<UloRef<QNxBody>> outputs_;
};
}  // namespace FeatureVerbs
