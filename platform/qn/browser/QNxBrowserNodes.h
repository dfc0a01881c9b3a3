#pragma once

#include <string>
#include <vector>

#include "qn/node/QNxAttribute.h"
#include "qn/node/QNxNode.h"

// The place of a node, or the part, in the browser: its parents and its children in order.
class QNxBrowserInfoAttribute : public QNxAttribute {
  ULO_PERSISTENT(QNxBrowserInfoAttribute, QNxAttribute, 0)
 public:
  explicit QNxBrowserInfoAttribute(const UloRef<QNxObject>& owner) : QNxAttribute(owner) {}

  const std::vector<UloRef<QNxNode>>& GetChildren() const { return children_; }
  const std::vector<UloRef<QNxNode>>& GetParents() const { return parents_; }  // of the top level: the part
  bool IsListed() const { return parents_.size() > hidden_.size(); }
  void AddChild(const UloRef<QNxNode>& child, bool = false);  // as the last one; not when it is there
  bool RemoveChild(const UloRef<QNxNode>& child);

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxAttribute>(this);
    a(parents_);
    a(children_);
    a(hidden_);
  }

 protected:
  QNxBrowserInfoAttribute() = default;
  void OnDelete() override;

 private:
  friend class QNxBrowserOrder;

  UloField<std::vector<UloRef<QNxNode>>> parents_;
  UloField<std::vector<UloRef<QNxNode>>> children_;
  UloField<std::vector<UloRef<QNxNode>>> hidden_;  // the parents that do not list it
};

class QNxBrowserFolder : public QNxNode {
  ULO_PERSISTENT(QNxBrowserFolder, QNxNode, 0)
 public:
  explicit QNxBrowserFolder(const UloRef<QNxFragment>& fragment) : QNxNode(fragment) {}

 protected:
  QNxBrowserFolder() = default;
};

class QNxBodyFolder : public QNxBrowserFolder {
  ULO_PERSISTENT(QNxBodyFolder, QNxBrowserFolder, 0)
 public:
  QNxBodyFolder(const UloRef<QNxFragment>& fragment, int type) : QNxBrowserFolder(fragment), type_(type) {}
  int GetType() const { return type_; }  // OWx::BodyType

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxBrowserFolder>(this);
    a(type_);
  }

 protected:
  QNxBodyFolder() = default;

 private:
  UloField<int> type_;
};

// The end of the part: what stands below it is not computed.
class QNxStopNode : public QNxNode {
  ULO_PERSISTENT(QNxStopNode, QNxNode, 0)
 public:
  explicit QNxStopNode(const UloRef<QNxFragment>& fragment) : QNxNode(fragment) {}

 protected:
  QNxStopNode() = default;
};
