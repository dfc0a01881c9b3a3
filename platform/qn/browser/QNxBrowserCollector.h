#pragma once

#include <vector>

#include "qn/node/QNxAttribute.h"
#include "qn/node/QNxNode.h"

// Groups nodes, on which it depends. Each child knows its collector by an attribute.
class QNxBrowserCollector : public QNxNode {
  ULO_PERSISTENT(QNxBrowserCollector, QNxNode, 0)
 public:
  const std::vector<UloRef<QNxNode>>& GetChildren() const { return children_; }
  // Puts a child before another one, or last.
  void AddChild(const UloRef<QNxNode>& node, const UloRef<QNxNode>& before = nullptr);
  virtual void RemoveChild(const UloRef<QNxNode>& node);
  void EnableAdaptive(bool adaptive) { adaptive ? SetFlag(kAdaptive) : ClearFlag(kAdaptive); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxNode>(this);
    a(children_);
  }

 protected:
  QNxBrowserCollector() = default;
  explicit QNxBrowserCollector(const UloRef<QNxFragment>& fragment) : QNxNode(fragment) {}
  void OnDelete() override;
  virtual void Attach(const UloRef<QNxNode>& child);  // makes the attribute of a new child
  bool FollowsInputs() const override { return false; }

 private:
  friend class QNxBrowserCollectorChildAttribute;

  void Forget(const UloRef<QNxNode>& child);

  UloField<std::vector<UloRef<QNxNode>>> children_;
};

// Leads from a child to its collector.
class QNxBrowserCollectorChildAttribute : public QNxAttribute {
  ULO_PERSISTENT(QNxBrowserCollectorChildAttribute, QNxAttribute, 0)
 public:
  QNxBrowserCollectorChildAttribute(const UloRef<QNxNode>& child, const UloRef<QNxBrowserCollector>& collector)
      : QNxAttribute(child), parent_(collector) {}
  UloRef<QNxBrowserCollector> GetParent() const { return parent_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxAttribute>(this);
    a(parent_);
  }

 protected:
  QNxBrowserCollectorChildAttribute() = default;
  void OnDelete() override;

 private:
  UloField<UloRef<QNxBrowserCollector>> parent_;
};
