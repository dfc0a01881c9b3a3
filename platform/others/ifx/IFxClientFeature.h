#pragma once

#include <vector>

#include "hwx/IFxInterface.h"
#include "qn/node/QNxNodeSet.h"

class ClientFeatureElementDef;
class LHxEntry;
class QNxFragment;
class TQxCustomGraphicsGroupDLNode;
class UloIDed;

// All about the features that add-ins define: nodes of a part that are grouped as elements. What is null or of another
// kind has no client feature, and nothing happens to it.
class IFxClientFeature : public IFxInterface {
 public:
  using Node = UloRef<QNxNode>;
  using Entry = UloRef<LHxEntry>;
  using Filter = bool (*)(const Node& input, const Node& user);
  enum EFlag : uint32_t { E_Visible = 2, E_Editable = 4, E_Highlight = 8 };

  virtual bool IsClientFeature(const UloRef<UloIDed>& object) = 0;
  virtual bool IsPartClientFeature(const Node& node) = 0;
  virtual bool IsAssemblyClientFeature(const Node& node) = 0;
  virtual bool IsClientFeatureEntry(const UloRef<UloIDed>& object) = 0;
  virtual bool IsClientFeatureCopier(const UloRef<UloIDed>& object) = 0;
  virtual Node GetClientFeatureCopier(const Node& node) = 0;
  virtual UloRef<UloIDed> GetReferencedObject(const UloRef<UloIDed>& object) = 0;  // what a copier stands for

  // Whose element a node is
  virtual Node GetParentClientFeature(const Node& node) = 0;
  virtual Node GetTopClientFeature(const Node& node) = 0;  // of a client feature without owner, itself
  virtual Node GetTopClientFeatureWithFlag(const Node& node, uint32_t flag) = 0;  // as far up as the flag is on
  virtual Node GetBrowserClientFeature(const Node& node) = 0;                     // the nearest above it in the browser

  // The parts that a client feature consists of; all of these append.
  virtual void GetElements(const Node& feature, QNxNodes& elements) = 0;
  virtual void GetNestedClientFeatures(const Node& feature, QNxNodeSet& nested) = 0;
  virtual void GetAllClientFeatures(const UloRef<QNxFragment>& fragment, QNxNodeSet& features) = 0;
  virtual void CollectDependents(const Node& feature, QNxNodeSet& nodes, bool withConsumed, bool featuresOnly) = 0;
  virtual bool GetClientGraphics(const Node& feature, std::vector<UloRef<TQxCustomGraphicsGroupDLNode>>& graphics) = 0;

  // Flags of an element, and its owner
  virtual bool IsElementVisible(const Node& node, Node& owner) = 0;
  virtual bool IsElementEditable(const Node& node, Node& owner) = 0;
  virtual bool IsElementHighlightedWithFeature(const Node& node, Node& owner) = 0;
  virtual bool IsSuppressedByClientFeature(const Node& node, Node& owner) = 0;
  // The same while entries are built: as the entry of the client feature knows them. Answer the client feature that
  // decides, null for none.
  virtual Node GetElementVisibility(const Entry& feature, const Entry& child, bool& visible) = 0;
  virtual Node GetElementEditability(const Entry& feature, const Entry& child, bool& editable) = 0;
  virtual Node GetElementHighlighting(const Entry& feature, const Entry& child, bool& highlighted) = 0;
  virtual bool IsSketchEntryInClientFeatureEntry(const Entry& feature, const Entry& sketch) = 0;

  // Making and changing
  virtual bool CanCreateClientFeature(const UloRef<QNxFragment>& fragment,
                                      const std::vector<ClientFeatureElementDef>& elements) = 0;
  virtual bool IsContiguous(QNxNodeSet nodes, Node& first, Node& last) = 0;
  virtual bool InsertElement(const Node& feature, const Node& element, const Node& before, bool visible, bool editable,
                             bool highlight) = 0;
  virtual bool RemoveElement(const Node& feature, const Node& element) = 0;
  virtual bool ReleaseElement(const Node& feature, const Node& node, Filter filter) = 0;  // to the top level
  virtual bool CanRelease(const Node& node) = 0;  // it needs nothing that the client feature lists before it
  virtual bool IsDependencyAllowed(const Node& node, const Node& featureOrCopier) = 0;

  // Sketches that only a client feature uses stand below it.
  virtual bool IsConsumed(const Node& feature, const Node& node) = 0;
  virtual bool Consume(const Node& consumer, const Node& sketch) = 0;
  virtual bool Release(const Node& feature, const Node& sketch) = 0;
  virtual bool IsClientFeatureGroup(const QNxNodes& nodes) = 0;  // a client feature alone or with one of its elements

  // The nodes that are deleted, or suppressed, together with these
  virtual bool ExtendDeleteSet(const QNxNodeSet& nodes, QNxNodeSet& more, bool withConsumed, bool keepParameters) = 0;
  virtual bool PropagateSuppression(const QNxNodeSet& nodes, QNxNodeSet& more, bool suppress) = 0;
  virtual void PropagateUnsuppression(const Node& node, QNxNodeSet& more) = 0;
  virtual void ToggleParameterVisible(const Node& parameter, bool visible) = 0;
  virtual void StopObservingEntry(const Node& node, const QNxNodeSet& nodes) = 0;  // when it is one of them
};
