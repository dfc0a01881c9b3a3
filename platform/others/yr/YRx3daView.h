#pragma once

#include <map>

#include "qn/QNxAttribute.h"
#include "qn/QNxNode.h"
#include "qn/QNxPlainClass.h"

class GZxSceneDoc;
class TQxSceneNode;

// 3D annotations of a part. They are made by a module of their own; without it a part has no view for them, and the
// classes serve to tell such nodes apart.
class YRx3daNode : public QNxNode {
  ULO_PERSISTENT(YRx3daNode, QNxNode, 0)
 public:
  explicit YRx3daNode(const UloRef<QNxFragment>& fragment) : QNxNode(fragment) {}

 protected:
  YRx3daNode() = default;
};
QNX_PLAIN_CLASS(YRx3DAnnotation, YRx3daNode, 0)
QNX_PLAIN_CLASS(YRx3daToleranceFeature, YRx3daNode, 0)
QNX_PLAIN_CLASS(YRx3daDRF, YRx3daNode, 0)
QNX_PLAIN_CLASS(YRx3daViewBrowserRep, YRx3daNode, 0)

class YRx3daView : public YRx3daNode {
  ULO_PERSISTENT(YRx3daView, YRx3daNode, 0)
 public:
  using YRx3daNode::YRx3daNode;

  void PassivateMaps() {}
  // The node that stands for a folder of the browser; null when the view has none of the type.
  UloRef<YRx3daViewBrowserRep> GetBrowserRep(int folderType) const {
    const auto found = browserReps_->find(folderType);
    return found == browserReps_->end() ? UloRef<YRx3daViewBrowserRep>() : found->second;
  }
  void SetBrowserRep(int folderType, const UloRef<YRx3daViewBrowserRep>& rep) { browserReps_.Put(folderType, rep); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<YRx3daNode>(this);
    a(browserReps_);
  }

 protected:
  YRx3daView() = default;

 private:
  UloField<std::map<int, UloRef<YRx3daViewBrowserRep>>> browserReps_;
};

// Ties a component to its view.
class YRx3daViewAttr : public QNxAttribute {
  ULO_PERSISTENT(YRx3daViewAttr, QNxAttribute, 0)
 public:
  YRx3daViewAttr(const UloRef<QNxObject>& component, const UloRef<YRx3daView>& view)
      : QNxAttribute(component), view_(view) {}
  const UloRef<YRx3daView>& GetView() const { return view_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxAttribute>(this);
    a(view_);
  }

 private:
  YRx3daViewAttr() = default;

  UloField<UloRef<YRx3daView>> view_;
};

class YLx3daFrameworkUtility {
 public:
  // Null for a component without annotations.
  UloRef<YRx3daView> Get3daView(GZxSceneDoc* document) const;
  UloRef<YRx3daView> Get3daView(const UloRef<QNxObject>& componentOrAnnotation) const;
  UloRef<TQxSceneNode> Get3daViewNode(const UloRef<QNxObject>& component) const;
};

struct YRx3dAnnotationUtil {
  // Without annotations there are none to scale.
  static void NotifyAutoScaleUpdateUI(const UloRef<QNxObject>& component) {}
};
