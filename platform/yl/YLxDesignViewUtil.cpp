#include "yl/YLxDesignViewUtil.h"

#include <unordered_map>

#include "gz/GZxDesignViewManager.h"
#include "gz/GZxSceneDoc.h"
#include "gz/IFxDesignViewUtil.h"
#include "hwx/HWxStringResource.h"
#include "qn/QNxBody.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxSceneNodeUtil.h"
#include "ulo/Ulo.h"
#include "ulo/UloStream.h"

ULO_REGISTER(YLxDVColorModifier)

namespace {

struct PlaceHash {
  std::size_t operator()(const std::pair<UloRefBase, UloRefBase>& place) const {
    return std::hash<UloRefBase>()(place.first) * 31 + std::hash<UloRefBase>()(place.second);
  }
};
// By view and subject
using Colors = std::unordered_map<std::pair<UloRefBase, UloRefBase>, UloRef<YLxDVColorModifier>, PlaceHash>;
Colors& AllColors() {
  static auto* colors = new Colors;
  return *colors;
}
}  // namespace

UloRef<YLxDVColorModifier> YLxDVColorModifier::Find(const UloRef<GZxDesignView>& view, const UloRef<QNxNode>& subject) {
  auto found = AllColors().find({view, subject});
  return found == AllColors().end() ? UloRef<YLxDVColorModifier>() : found->second;
}

void YLxDVColorModifier::Appeared() { AllColors()[{view_.Get(), subject_.Get()}] = UloRef<YLxDVColorModifier>(this); }
void YLxDVColorModifier::Vanished() { AllColors().erase({view_.Get(), subject_.Get()}); }

YLxDesignViewUtil::View YLxDesignViewUtil::CreateSystemVisibilityDV(GZxSceneDoc*, GZxDesignViewManager*, bool) {
  // It shows a document as it is, so that one does for all.
  static const View master(Ulo::New<GZxDesignView>(Ulo::TransientSegment(), GZxDesignView::MasterName(), true));
  return master;
}

bool YLxDesignViewUtil::IsEntityVisible(GZxSceneDoc* document, const QNxPassiveOccPath& occurrence,
                                        const UloRef<QNxNode>& node, const View& view) {
  IFxDesignViewUtil* assembly = GZxDesignViewManager::GetDesignViewUtilInterface();
  if (assembly && !assembly->IsEntityVisible(document, occurrence, node, view)) return false;
  return YLxSceneNodeUtil::IsNodeUserVisible(TQxDataUtil::GetSceneTagMap()->GetScene<TQxSceneNode>(node));
}

bool YLxDesignViewUtil::SetBodyColor(GZxSceneDoc* document, const UloRef<QNxBody>& body, const std::wstring& style,
                                     const View& view, Modifier& modifier) {
  return SetMeshFeatureColor(document, body, style, view, modifier);
}

bool YLxDesignViewUtil::SetMeshFeatureColor(GZxSceneDoc*, const UloRef<QNxNode>& mesh, const std::wstring& style,
                                            const View& view, Modifier& modifier) {
  if (!mesh || !view) return false;
  UloRef<YLxDVColorModifier> color = YLxDVColorModifier::Find(view, mesh);
  if (color && color->GetColorName() == style) return false;
  if (color) {
    color->SetColorName(style);
  } else {
    color = UloRef<YLxDVColorModifier>(Ulo::New<YLxDVColorModifier>(Ulo::SegmentOf(view), view, mesh, style));
    view->AddModifier(color);
  }
  modifier = color;
  return true;
}
