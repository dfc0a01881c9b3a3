/*
 * Colours mesh features in the active view by the name of a style, or by one of two fixed words
 * for the colour of the part or of the facets. _Execute checks the part, the document and the
 * name, finds the style, and hands ColorInActiveView two callbacks, one for the design view and
 * one for the scene node.
 */
#include "Request/Mesh/MeshColorReq.h"

#include "Main/Document/KVxPartDoc.h"
#include "Request/Appearance/ColorInView.h"
#include "gz/GZxRenderingStyle.h"
#include "gz/GZxStylesCollection.h"
#include "gz/OWxStylesManager.h"
#include "qn/part/QNxPart.h"
#include "tq/TQxMeshNodes.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/YLxInterfaces.h"
#include "yl/YLxVelmorUtil.h"

namespace {
constexpr HWxSource Fail{"Request/MeshColorReq"};
constexpr uint32_t kCannotColor = 0xE04B29C7, kNoStyle = 0xE04B29C9, kNoPart = 0xE04B5E0A;
constexpr uint32_t kReset = 0x604BA910;

UloRef<GZxRenderingStyle> FindStyle(GZxSceneDoc* document, const std::wstring& name) {
  return UloRef<GZxRenderingStyle>(
      YLxVelmorUtil::GetStyleByAnyName(document, OWxStylesManager::c_RenderingCollection, name));
}
}  // namespace

HWxResult KVxMeshColorChangeReq::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  if (!UloRef<QNxPart>(document->GetDesignUnit())) return Fail(kNoPart, 101);
  return YLxChildRequest::InitFromTranscript(document, line);
}

HWxResult KVxMeshColorChangeReq::_Execute(GZxSceneDoc* document) {
  const UloRef<QNxPart> part(document->GetDesignUnit());
  if (!part || !dynamic_cast<KVxPartDoc*>(document) || meshes_.empty()) return Fail(kCannotColor, 111);
  const bool asFeature = color_ == kAsFeature, asPart = color_ == kAsPart;
  // The two fixed words and the reset text are no names of styles, so they skip the check. It is
  // also passed over when the part offers no IFxStandardUtil.
  if (!asFeature && !asPart && color_ != HWxUtil::LoadHWxMessage(kReset)) {
    auto* styles = FindInterface<IFxStandardUtil>(Ulo::InterfaceSet(part), HWxGuidForIFxStandardUtil());
    if (styles && !styles->IsStyleExisting(part, color_)) return Fail(kNoStyle, 112);
  }

  // Only facets with colours of their own can show them.
  const auto nodeOf = [asFeature](const UloRef<QNxMeshFeature>& mesh) {
    const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<TQxMeshFeatureNode>(mesh);
    return node && (!asFeature || node->HasDifferentFacetColor()) ? node : UloRef<TQxMeshFeatureNode>();
  };
  const auto looks = document->GetLocalStylesManager()->GetStylesCollection(OWxStylesManager::c_RenderingCollection);
  UloRef<GZxRenderingStyle> style;
  if (looks && !asPart) {
    // For the part's colour the style stays null, and the design view gets an empty name.
    style = asFeature ? UloRef<GZxRenderingStyle>(looks->GetDefaultStyle()) : FindStyle(document, color_);
  }
  return ColorInActiveView(
      document, meshes_,
      [&](const auto& mesh, const auto& view, auto& modifier) {
        const std::wstring name = asPart ? std::wstring() : color_;
        // Both callbacks go through nodeOf, so a mesh without a node, or without facet colours
        // when those are asked for, is left as it is in both.
        return nodeOf(mesh) && YLxDesignViewUtil::SetMeshFeatureColor(document, mesh, name, view, modifier);
      },
      [&](const UloRef<QNxMeshFeature>& mesh) {
        if (const auto node = nodeOf(mesh)) node->SetColor(style, asFeature);
      });
}
