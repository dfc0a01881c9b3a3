/*
 * Carries out the requests that colour whole bodies, set how textures lie on them and take the
 * colours off their faces. Colouring goes through ColorInActiveView, which either records the
 * colour in the design view or paints the scene node, by way of the two callbacks given to it.
 * Texture settings are an attribute for faces on the display list of the body's scene node.
 * Stripping works on the model instead: besides the body it clears the bodies from which a base
 * feature or a freeform would bring the colours back.
 */
#include "Request/Appearance/BodyColorReq.h"

#include "Request/Appearance/ColorInView.h"
#include "gz/OWxStylesManager.h"
#include "others/ufr/UFRx.h"
#include "others/xt/XTxFFColorUtil.h"
#include "qn/feature/QNxBaseFeatUtil.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/node/QNxAttributes.h"
#include "qn/part/QNxPart.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxDisplayList.h"
#include "tq/TQxSceneTagMap.h"

namespace {
constexpr uint32_t kFaces = 1;  // whose attributes a display list is asked for

UloRef<KVxBodyNode> SceneOf(const UloRef<QNxBody>& body) {
  return TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(body);
}

// The attributes of the body's faces; null when they have none.
UloRef<TQxPrimAttrStack> FaceAttributes(const UloRef<KVxBodyNode>& node) {
  return node->HasDisplayList() ? node->GetDisplayList()->GetAttributes(kFaces, false) : nullptr;
}

// Answers whether there was an attribute to remove; the node is invalidated only in that case.
bool RemoveTextureType(const UloRef<KVxBodyNode>& node) {
  const UloRef<TQxPrimAttrStack> attributes = FaceAttributes(node);
  if (!attributes || !attributes->Find(TQxTextureTypePrimAttr::kType)) return false;
  attributes->Remove(TQxTextureTypePrimAttr::kType);
  node->Invalidate(false, 6);
  return true;
}

void SetTextureType(const UloRef<KVxBodyNode>& node, const TQxTextureTypePrimAttr::TextureParameters& parameters) {
  const UloRef<TQxPrimAttrStack> attributes = node->GetDisplayList()->GetAttributes(kFaces, true);
  // An attribute that is there already is filled anew, so repeated requests don't pile up several
  // of them.
  UloRef<TQxTextureTypePrimAttr> texture(attributes->Find(TQxTextureTypePrimAttr::kType));
  if (!texture) {
    texture = UloRef<TQxTextureTypePrimAttr>(Ulo::New<TQxTextureTypePrimAttr>(attributes.Segment(), 1));
    attributes->Push(texture);
  }
  texture->Initialize(parameters);
  node->Invalidate(false, 6);
}

// While it lives, a base feature takes nothing from the body that was brought in, so that both can be changed. The
// feature is up to date afterwards if it was so before.
class BaseFeatureLetsGo {
 public:
  explicit BaseFeatureLetsGo(const UloRef<QNxFeature>& feature) {
    const auto mode = feature ? feature->FindAttribute<QNxRMMFeatureAttribute>() : nullptr;
    // Without a feature, or with the mode off, feature_ stays null and the destructor has nothing
    // to restore.
    if (!mode || !mode->GetMode()) return;
    feature_ = feature;
    // Read before the mode is switched, since the destructor needs the state from before the
    // change.
    wasUpToDate_ = feature->GetFragment()->GetFragmentState(true) == 1;
    QNxBaseFeatUtil::SetRMMMode(feature_, false, true);
  }
  // A copy would restore the mode a second time, and too early.
  BaseFeatureLetsGo(const BaseFeatureLetsGo&) = delete;
  BaseFeatureLetsGo& operator=(const BaseFeatureLetsGo&) = delete;
  ~BaseFeatureLetsGo() {
    if (!feature_) return;
    QNxBaseFeatUtil::SetRMMMode(feature_, true, true);
    if (!wasUpToDate_) return;
    // Comes after the mode is back on, so that the mark left by the switching is cleared as well.
    // A feature that was out of date before keeps its mark.
    feature_->MarkEdited(false);
    if (UFRxComponent* component = UFRx::ComponentOf(feature_)) component->Notfn_ClearShapeChangePending();
  }

 private:
  UloRef<QNxFeature> feature_;
  bool wasUpToDate_ = false;
};

// The base feature that alone makes the body; null for any other.
UloRef<QNxFeature> BaseFeatureOf(const UloRef<QNxBody>& body) {
  QNxNodes features;
  body->GetFragment()->GetImmediateKindOfPredecessors(body, QNxFeature::Meta(), features, nullptr, true);
  // With two or more features before the body, no single one makes it, so the answer is null just
  // as for none.
  const UloRef<QNxFeature> feature(features.size() == 1 ? features.front() : nullptr);
  return feature && feature->GetTemplateGUID() == QNxBase::g_guid ? feature : UloRef<QNxFeature>();
}
}  // namespace

void RQxBodyColorRequest::Inputs(YLxLine& line) {
  // The line carries a reference and not the style. Reading only fills reference_;
  // InitFromTranscript looks up the style afterwards, as that takes the document.
  if (line.IsWriting()) reference_ = GZxStyle::GetStyleReference(style_);
  line(L"Bodies", bodies_);
  line(L"Color", reference_);
}

HWxResult RQxBodyColorRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  HWX_TRY(YLxChildRequest::InitFromTranscript(document, line));
  const UloRef<OWxLocalStylesManager> styles = document->GetLocalStylesManager();
  // A reference that leads to no style leaves style_ null, which then means taking the colour
  // away.
  style_ = UloRef<GZxRenderingStyle>(styles ? styles->GetStyleByReference(reference_) : nullptr);
  return {};
}

HWxResult RQxBodyColorRequest::_Execute(GZxSceneDoc* document) {
  // The copy has to come before the name is read, because the name recorded in the view must be
  // that of the document's own style. Without a style the name is empty.
  if (style_) style_ = UloRef<GZxRenderingStyle>(document->GetLocalStylesManager()->CopyStyle(style_));
  const std::wstring name = style_ ? style_->GetStyleName() : std::wstring();
  return ColorInActiveView(
      document, bodies_,
      [&](const auto& body, const auto& view, auto& modifier) {
        return YLxDesignViewUtil::SetBodyColor(document, body, name, view, modifier);
      },
      [&](const UloRef<QNxBody>& body) {
        const UloRef<KVxBodyNode> node = SceneOf(body);
        if (!node) return;
        node->SetColor(style_);
        RemoveTextureType(node);
      });
}

void RQxBodyTextureRequest::Inputs(YLxLine& line) {
  // The type goes over the line as a plain number, so it is copied out before and back afterwards.
  // When writing, the copy back changes nothing.
  auto type = static_cast<uint32_t>(parameters_.type);
  line(L"Bodies", bodies_);
  line(L"TextureType", type);
  line(L"TextureAlignment", parameters_.alignment);
  parameters_.type = static_cast<MeshTextureData::TextureMapType>(type);
}

HWxResult RQxBodyTextureRequest::_Execute(GZxSceneDoc*) {
  for (const UloRef<QNxBody>& body : bodies_) {
    const UloRef<KVxBodyNode> node = SceneOf(body);
    if (!node) continue;
    if (parameters_.type == MeshTextureData::E_None) {
      RemoveTextureType(node);
    } else {
      SetTextureType(node, parameters_);
    }
  }
  return {};
}

HWxResult RQxStripBodyColorRequest::_Execute(GZxSceneDoc*) {
  if (!body_) return {};
  const UloRef<QNxFeature> base = BaseFeatureOf(body_);
  // Lives until the function returns, so the mode comes back only after the colours are off the
  // input, the freeform copies and the body.
  const BaseFeatureLetsGo letsGo(base);
  if (const auto input = base ? base->State<QNxBody>(QNxBase::kInput) : nullptr) XTxFFColorUtil::ClearFaceColors(input);
  for (const UloRef<QNxFeature>& step : body_->GetChangers()) {  // a freeform gives the body the colours of its copy
    const bool isFreeform = step->GetTemplateGUID() == QNxVarekFreeform::g_guid;
    const auto copy = isFreeform ? step->State<QNxBody>(QNxFreeformState::kEdited) : nullptr;
    if (copy) XTxFFColorUtil::ClearFaceColors(copy);
  }
  XTxFFColorUtil::ClearFaceColors(body_);
  return {};
}
