/*
 * Declares the interface object through which callers classify client features, walk to their
 * parents and elements, and create, change or take them apart. The object is built without a
 * document and has no fields, so a call has nothing but its arguments to work from. Questions
 * about how a feature shows its elements come in two forms, one for a single node and one for a
 * pair of browser entries. Results that do not fit the return value go into reference parameters.
 */
#pragma once

#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxClientFeature.h"
#include "ulo/UloInterfaceOf.h"

// Keeps nothing: all answers come from the data model.
class KVxIFxClientFeature final : public UloInterfaceOf<IFxClientFeature> {
 public:
  // The GUID passed to the base has to be the one for this same interface, since lookups by GUID
  // cast what they find to the interface type.
  KVxIFxClientFeature() : UloInterfaceOf(HWxGuidForIFxClientFeature()) {}

  bool IsClientFeature(const UloRef<UloIDed>& object) override;
  bool IsPartClientFeature(const Node& node) override;
  bool IsAssemblyClientFeature(const Node& node) override;
  bool IsClientFeatureEntry(const UloRef<UloIDed>& object) override;
  bool IsClientFeatureCopier(const UloRef<UloIDed>& object) override;
  Node GetClientFeatureCopier(const Node& node) override;
  UloRef<UloIDed> GetReferencedObject(const UloRef<UloIDed>& object) override;

  Node GetParentClientFeature(const Node& node) override;
  Node GetTopClientFeature(const Node& node) override;
  Node GetTopClientFeatureWithFlag(const Node& node, uint32_t flag) override;
  Node GetBrowserClientFeature(const Node& node) override;

  void GetElements(const Node& feature, QNxNodes& elements) override;
  void GetNestedClientFeatures(const Node& feature, QNxNodeSet& nested) override;
  void GetAllClientFeatures(const UloRef<QNxFragment>& fragment, QNxNodeSet& features) override;
  // The two flags are both bool, so swapping them still compiles; check the order at each call.
  void CollectDependents(const Node& feature, QNxNodeSet& nodes, bool withConsumed, bool featuresOnly) override;
  bool GetClientGraphics(const Node& feature, std::vector<UloRef<TQxCustomGraphicsGroupDLNode>>& graphics) override;

  // The return value is the answer, and the node that decides it comes back in owner. The
  // overloads for entries below do it the other way round.
  bool IsElementVisible(const Node& node, Node& owner) override;
  bool IsElementEditable(const Node& node, Node& owner) override;
  bool IsElementHighlightedWithFeature(const Node& node, Node& owner) override;
  bool IsSuppressedByClientFeature(const Node& node, Node& owner) override;
  // Here the returned node is the owner and the answer is in the bool parameter. Code that tests
  // the return value learns whether a node came back, not whether the child is visible.
  Node GetElementVisibility(const Entry& feature, const Entry& child, bool& visible) override;
  Node GetElementEditability(const Entry& feature, const Entry& child, bool& editable) override;
  Node GetElementHighlighting(const Entry& feature, const Entry& child, bool& highlighted) override;
  bool IsSketchEntryInClientFeatureEntry(const Entry& feature, const Entry& sketch) override;

  bool CanCreateClientFeature(const UloRef<QNxFragment>& fragment,
                              const std::vector<ClientFeatureElementDef>& elements) override;
  // The set is taken by value, so an implementation can use it up while it looks for the ends
  // without changing the caller's set.
  bool IsContiguous(QNxNodeSet nodes, Node& first, Node& last) override;
  // Three bools in a row: visible, editable, highlight. A mixed-up order compiles without
  // complaint.
  bool InsertElement(const Node& feature, const Node& element, const Node& before, bool visible, bool editable,
                     bool highlight) override;
  bool RemoveElement(const Node& feature, const Node& element) override;
  bool ReleaseElement(const Node& feature, const Node& node, Filter filter) override;
  bool CanRelease(const Node& node) override;
  bool IsDependencyAllowed(const Node& node, const Node& featureOrCopier) override;

  bool IsConsumed(const Node& feature, const Node& node) override;
  bool Consume(const Node& consumer, const Node& sketch) override;
  bool Release(const Node& feature, const Node& sketch) override;
  bool IsClientFeatureGroup(const QNxNodes& nodes) override;

  // The given set is const and further nodes go into a separate one, so the caller can still tell
  // what was asked for from what was added.
  bool ExtendDeleteSet(const QNxNodeSet& nodes, QNxNodeSet& more, bool withConsumed, bool keepParameters) override;
  bool PropagateSuppression(const QNxNodeSet& nodes, QNxNodeSet& more, bool suppress) override;
  void PropagateUnsuppression(const Node& node, QNxNodeSet& more) override;
  void ToggleParameterVisible(const Node& parameter, bool visible) override;
  void StopObservingEntry(const Node& node, const QNxNodeSet& nodes) override;
};
