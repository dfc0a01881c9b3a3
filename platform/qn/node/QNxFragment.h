#pragma once

#include <functional>
#include <map>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "qn/node/IFragmentObject.h"
#include "qn/node/QNxNodeSet.h"
#include "qn/node/QNxObject.h"
#include "ulo/Ulo.h"

class QNxBody;
class QNxComplexTemplate;
class QNxComputeContext;
class QNxDeselTableNode;
class QNxScalar;
class QNxUpdate;
struct XTxFeatureTag;

// The nodes of a part and how they depend on each other. The queries answer direct neighbours in the order in which
// they were connected; what they find is appended to the output.
class QNxFragment : public QNxObject {
  ULO_PERSISTENT(QNxFragment, QNxObject, 0)
 public:
  // Chooses connections for a query: false drops that of a node with one that depends on it; null lets all pass.
  using Filter = bool (*)(const UloRef<QNxNode>& input, const UloRef<QNxNode>& user);

  explicit QNxFragment(const UloRef<QNxComplexTemplate>& container);
  // The fragment of an object: of a node the one it lives in, of a component its own, else null.
  static UloRef<QNxFragment> Of(const UloRef<QNxObject>& object);

  UloRef<QNxComplexTemplate> GetContainer() const { return container_; }

  // Nodes, in the order of their making
  const std::map<uint32_t, UloRef<QNxNode>>& NodesById() const { return nodes_; }
  QNxNodes GetNodes() const;
  QNxNodes GetNodesFrom(uint32_t id) const;  // those made since the next id was this one
  uint32_t GetNextNodeId() const { return nextNodeId_; }
  uint32_t TakeNodeId();  // for something that is no node, but named like one
  UloRef<QNxNode> GetNode(uint32_t id, bool = false) const;
  UloRef<QNxNode> GetNode(const XTxFeatureTag& tag) const;
  void ResetNodeId(const UloRef<QNxNode>& node, uint32_t id);  // does nothing when another node has the id
  void SearchForNodes(const std::function<bool(const UloRef<QNxNode>&)>& accept, QNxNodeOutput found, bool = false);
  const std::vector<UloRef<QNxBody>>& Bodies() const { return bodies_; }
  const std::vector<UloRef<QNxDeselTableNode>>& FamilyTables() const { return tables_; }

  // Order of computation: inputs first, else by chrono id
  HWxResult GetAllNodesSorted(QNxNodes& sorted) const;
  void SortNodesComputeOrder(QNxNodes& nodes) const;
  void SortNodesComputeOrder(QNxNodeSet& nodes) const;

  // Direct neighbours
  HWxResult GetImmediateDependencies(const UloRef<QNxNode>& node, QNxNodeOutput out, Filter filter = nullptr,
                                     bool = true) const;
  HWxResult GetImmediateDependents(const UloRef<QNxNode>& node, QNxNodeOutput out, Filter filter = nullptr,
                                   bool = true) const;
  // of one class exactly
  UloRef<QNxNode> GetImmediateTypePredecessor(const UloRef<QNxNode>& node, const UloMetaType* type,
                                              Filter filter = nullptr, bool = true) const;
  QNxNodes GetImmediateTypePredecessors(const UloRef<QNxNode>& node, const UloMetaType* type, bool = true) const;
  UloRef<QNxNode> GetImmediateTypeSuccessor(const UloRef<QNxNode>& node, const UloMetaType* type) const;
  // of a class or one derived from it
  void GetImmediateKindOfPredecessors(const UloRef<QNxNode>& node, const UloMetaType* type, QNxNodeOutput out,
                                      Filter filter = nullptr, bool = true) const;
  UloRef<QNxNode> GetImmediateKindOfSuccessor(const UloRef<QNxNode>& node, const UloMetaType* type) const;

  // Neighbours at any distance, without the start. A filter that says no also hides what lies behind the node.
  HWxResult GetAllDependencies(const QNxNodeInput& nodes, QNxNodeSet& out, Filter filter = nullptr) const;
  HWxResult GetAllDependents(const QNxNodeInput& nodes, QNxNodeSet& out, Filter filter = nullptr) const;
  // the nearest one of exactly this class
  bool GetFirstTypePredecessor(const UloRef<QNxNode>& node, const UloMetaType* type, UloRef<QNxNode>& found,
                               Filter filter = nullptr, bool = true) const;
  bool GetFirstTypeSuccessor(const UloRef<QNxNode>& node, const UloMetaType* type, UloRef<QNxNode>& found,
                             Filter filter = nullptr, bool = true) const;

  // Parameters by name
  std::wstring GetDimensionName();  // "d0", "d1" and so on; each answer is used up
  uint32_t GetNextDimensionNumber() const { return nextDimension_; }
  const std::unordered_map<std::wstring, UloRef<QNxScalar>>& Variables() const { return variables_; }
  UloRef<QNxScalar> FindVariable(const std::wstring& name) const;
  bool AddVariable(const std::wstring& name, const UloRef<QNxScalar>& variable);  // false when the name is taken
  void RemoveVariable(const std::wstring& name);

  // Labels of the browser
  std::wstring NewLabel(const std::wstring& prefix);  // with the next number that is free
  bool HasLabel(const std::wstring& label) const;

  // The connections are always up to date: these only see to it that the node is computed again.
  void DependencyChange(const UloRef<QNxNode>& node, bool = false);
  void UpdateMaps() {}
  void ForceUpdateMapsAndSolvers() {}

  // Compute just these nodes, in the given order or inputs first.
  HWxResult ComputeSetNoSort(const QNxNodeInput& nodes, QNxComputeContext* context);
  HWxResult ComputeSetWithSort(const QNxNodeInput& nodes, QNxComputeContext* context);
  int GetFragmentState(bool = true) const;  // 3: something waits for the update, 1: nothing does

  // The bodies whose shapes have changed since this was last asked, in the order of their making
  std::vector<UloRef<QNxBody>> TakeChangedBodies();
  // Has the bodies answer as they were before or after the node; null: after the last one.
  void Roll(const UloRef<QNxNode>& node, bool before);
  uint32_t PresentChronoId() const;  // the bodies answer as they are before this place in the order

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxObject>(this);
    a(container_);
    a(nodes_);
    a(nextNodeId_);
    a(nextDimension_);
    a(variables_);
    a(labels_);
    a(labelNumbers_);
    a(bodies_);
    a(tables_);
    a(pending_);
    a(cutOff_);
    a(order_);
    a(present_);
    a(presentIsBefore_);
    a(shown_);
  }

 protected:
  void OnDelete() override;

 private:
  friend class QNxBody;
  friend class QNxBrowserOrder;
  friend class QNxFeature;
  friend class QNxFeatureUtil;
  friend class QNxNode;
  friend class QNxPart;
  friend class QNxUpdate;

  QNxFragment() = default;
  void Add(QNxNode* node);
  void Remove(QNxNode* node);
  void CountLabel(const std::wstring& label, int change);

  UloField<UloRef<QNxComplexTemplate>> container_;
  UloField<std::map<uint32_t, UloRef<QNxNode>>> nodes_;
  UloField<uint32_t> nextNodeId_ = 1;
  UloField<uint32_t> nextDimension_;
  UloField<std::unordered_map<std::wstring, UloRef<QNxScalar>>> variables_;
  UloField<std::unordered_map<std::wstring, uint32_t>> labels_;        // how many nodes have it
  UloField<std::unordered_map<std::wstring, uint32_t>> labelNumbers_;  // the last one by prefix
  UloField<std::vector<UloRef<QNxBody>>> bodies_;
  UloField<std::vector<UloRef<QNxDeselTableNode>>> tables_;  // asked for each time that the part is shown
  UloField<std::unordered_set<UloRef<QNxNode>>> pending_;    // what the next update computes
  UloField<std::vector<std::pair<UloRef<QNxNode>, UloRef<QNxNode>>>> cutOff_;  // {node, its user, null: all users}
  UloField<std::map<uint32_t, UloRef<QNxNode>>> order_;                        // by chrono id
  // The step at which the bodies stand while they are rolled back; null: after the last one
  UloField<UloRef<QNxNode>> present_;
  UloField<bool> presentIsBefore_;
  UloField<std::unordered_set<UloRef<QNxBody>>> shown_;          // their modeler's bodies may stand at another step
  UloField<std::unordered_set<UloRef<QNxBody>>> changedBodies_;  // not stored: a new program shows all bodies anew
  QNxUpdate* update_ = nullptr;                                  // the running one
};

// Walks the nodes of a fragment in the order of their making.
class QNxFragmentIterator {
 public:
  explicit QNxFragmentIterator(const UloRef<QNxFragment>& fragment)
      : nodes_(fragment ? fragment->GetNodes() : QNxNodes()) {}
  // The next node; null at the end.
  UloRef<QNxNode> Next() { return at_ < nodes_.size() ? nodes_[at_++] : UloRef<QNxNode>(); }

 private:
  QNxNodes nodes_;
  size_t at_ = 0;
};

namespace QNx {
// Makes a node in a fragment, beside the fragment itself.
template <class T, class... Args>
UloRef<T> Make(const UloRef<QNxFragment>& fragment, Args&&... args) {
  if (!fragment) return {};
  return UloRef<T>(Ulo::New<T>(Ulo::SegmentOf(fragment), fragment, std::forward<Args>(args)...));
}
}  // namespace QNx
