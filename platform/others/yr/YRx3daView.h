#pragma once

#include <map>

#include "others/yr/YRx3DAnnotation.h"
#include "qn/node/QNxAttribute.h"

class GZxSceneDoc;
class TQxSceneNode;
class TQxScenePath;
class YLx3daViewNode;

// Stands for a folder of the browser.
QNX_PLAIN_CLASS(YRx3daViewBrowserRep, YRx3daNode, 0)

class YRx3daView : public YRx3daNode {
  ULO_PERSISTENT(YRx3daView, YRx3daNode, 0)
 public:
  using YRx3daNode::YRx3daNode;

  void PassivateMaps() {}  // writes its maps back into the stored form; here they are kept in it
  // The folder of a type in the browser; null when the view has none.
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
  // The view that holds the annotations of a component; null without annotations.
  UloRef<YRx3daView> Get3daView(GZxSceneDoc* document) const;
  UloRef<YRx3daView> Get3daView(const UloRef<QNxObject>& componentOrAnnotation) const;
  UloRef<TQxSceneNode> Get3daViewNode(const UloRef<QNxObject>& component) const;
  // The node of the view above that of an annotation
  UloRef<YLx3daViewNode> Get3daViewNodeWithoutDC(const UloRef<TQxSceneNode>& node) const;
  // The path from the node of a view down to that of an annotation; false when there is none.
  bool Find3daSceneNode(const UloRef<YLx3daViewNode>& view, const UloRef<QNxObject>& annotation,
                        TQxScenePath& path) const;
};

struct YRx3dAnnotationUtil {
  // Tells the commands of the host whether annotations scale with the view. There are no such commands here.
  static void NotifyAutoScaleUpdateUI(const UloRef<QNxObject>& component) {}
};
