/*
 * Colours a feature or single picked faces, or takes that colour away again, both live and when a
 * transcript is replayed. The data comes from the caller's FFColorData or is rebuilt from the line
 * by InitFromTranscript; CheckInputs then brings the fields for the line up to date. _Execute
 * finds the faces of the feature, resolves the style, changes or makes the QNxFFColor node,
 * colours picked faces and aligns the texture, and only then updates the part and redraws. The
 * steps share input_, isReset_ and style_: isReset_ must be known before ResolveStyle, and style_
 * before AlignTexture.
 */
#include "Request/Appearance/FaceColorReq.h"

#include "gz/GZxRenderingStyle.h"
#include "gz/GZxSceneDoc.h"
#include "gz/GZxStylesCollection.h"
#include "gz/OWxStylesManager.h"
#include "gz/SVxApp.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxFlatPatternUtil.h"
#include "others/ifx/IFxPatternUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/IFxFeatExtLibUtil.h"
#include "qn/feature/QNxBaseFeatUtil.h"
#include "qn/feature/QNxFaceOrigin.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/units/QNxValueState.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloNotifier.h"
#include "yl/YLxInterfaces.h"
#include "yl/YLxRequestUtil.h"
#include "yl/YLxUtil.h"
#include "yl/YLxVelmorUtil.h"
#include "yl/feature/FeatureEventUtil.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "zo/entities/Bodies.h"

namespace {
constexpr HWxSource Fail{"Request/FaceColorReq"};
constexpr uint32_t kNoPart = 0xE04B5E0A, kCannotColor = 0xE04B29C7, kNoStyle = 0xE04B29C9;
constexpr uint32_t kAsPart = 0x604BA910;  // names the colour that takes the feature's own away
constexpr uint32_t kEmboss = 0x6004007E;
// The first build of each kind counts as new: 170030001 already wrote references, and 170006000 is
// already checked, while 170005999 is not.
constexpr uint32_t kFirstWithReferences = 170030001, kFirstWithChecks = 170006000;  // builds that wrote transcripts

// Can be null, so callers test it before use.
IFxFeatExtLibUtil* Kinds() { return Ulo::StaticInterfaceSet()->Find<IFxFeatExtLibUtil>(HWxGuidForIFxFeatExtLibUtil()); }

// The faces of a pattern are those of the node that stands for it.
UloRef<QNxFeature> MakerOfFaces(const UloRef<QNxFeature>& feature) {
  if (!Kinds() || !Kinds()->IsPattern(feature)) return feature;
  auto* patterns = Ulo::StaticInterfaceSet()->Find<IFxPatternUtil>(HWxGuidForIFxPatternUtil());
  // Null when the pattern interface is not there; FacesOf then finds no faces.
  return UloRef<QNxFeature>(patterns ? patterns->NodeFor(feature) : nullptr);
}

// The bodies that became of what the feature made.
std::vector<ZOxBODY> BodiesOf(const UloRef<QNxPart>& part, const UloRef<QNxFeature>& feature) {
  // A set, so that a body is visited once even if several outputs ended up in it: outputs 4 and 7
  // that both became body 9 give only 9.
  std::set<uint32_t> ids;
  for (const UloRef<QNxBody>& body : feature->GetOutputBodies()) {
    if (body) QNxFeatureFaces::GetActiveSuccessorBodies(part, body->GetNodeId(), ids);
  }
  std::vector<ZOxBODY> bodies;
  for (const uint32_t id : ids) {
    for (const ZOxBODY& body : part->GetBody(id)->GetModelerBodies()) bodies.push_back(body);
  }
  return bodies;
}

std::vector<ZOxFACE> FacesOf(const UloRef<QNxPart>& part, const UloRef<QNxFeature>& feature) {
  const UloRef<QNxFeature> maker = MakerOfFaces(feature);
  std::vector<ZOxFACE> faces;
  // The bodies are found through the feature itself, but the faces are asked for under its maker,
  // which differs for a pattern.
  for (const ZOxBODY& body : BodiesOf(part, feature)) {
    if (maker) QNxFeatureFaces::GetFeatureFaces(maker, body, faces);
  }
  return faces;
}

// An emboss has a colour among its states, too.
void ResetEmboss(const UloRef<QNxFeature>& feature, const std::wstring& name) {
  if (!Kinds() || !Kinds()->IsOfKind(HWxUtil::LoadHWxMessage(kEmboss), feature)) return;
  const UloRef<QNxBool> isDefault = feature->State<QNxBool>(QNxEmbossState::kDefaultColor);
  // An emboss that has the default colour already is left alone, so that it isn't marked as edited
  // for nothing.
  if (!isDefault || isDefault->GetValue()) return;
  isDefault->SetValue(true);
  isDefault->MarkEdited(true);
  if (const auto color = feature->State<QNxString>(QNxEmbossState::kColor)) {
    color->SetSimpleValue(name);
    color->MarkEdited(true);
  }
}

void Detach(const ZOxENTITY& face, const std::wstring& name) {
  FFColorInfo* info = nullptr;
  FFColorInfo::make(E_FeatureColor, name, info);
  // Takes over the raw pointer that make handed out, so the info is freed when the function ends,
  // after the detaching.
  const std::unique_ptr<FFColorInfo> own(info);
  XTxFFColorUtil::DetachFFColorAttrib(face, info);
}

// The faces that look different now. Those of a part that shows its base feature are marked there.
std::vector<ZOxFACE> FacesToRedraw(const UloRef<KVxPartNode>& node, const UloRef<QNxFeature>& feature,
                                   const std::vector<ZOxFACE>& faces, const FFColorInfo& info, bool isReset) {
  // Without a scene node, or when the node doesn't colour base feature faces, the faces are
  // redrawn as they are and nothing is marked.
  if (!node || !node->ColorsBaseFeatureFaces()) return faces;
  std::vector<ZOxFACE> redrawn;
  for (const ZOxFACE& face : faces) {
    ZOxFACE matching;
    if (!QNxBaseFeatUtil::GetMatchingFace(feature, face, false, matching)) {
      // A face without a match still has to be redrawn, so it goes in as it is. The result
      // therefore has one entry for each face given.
      redrawn.push_back(face);
      continue;
    }
    redrawn.push_back(matching);
    if (isReset) {
      Detach(matching, info.GetColorName());
    } else {
      FFColorInfo* own = nullptr;
      FFColorInfo::make(E_FeatureColor, info.GetColorName(), own);
      // The temporary owner lives to the end of the whole statement, so the info is freed only
      // after the call has returned.
      XTxFFColorUtil::AttachFFColorAttrib(matching, std::unique_ptr<FFColorInfo>(own).get(), {}, true);
    }
  }
  return redrawn;
}

// AlignTexture gives turned faces this name, and ChangeNodes knows them again by it; both must
// build it the same way.
std::wstring Rotated(const std::wstring& name) { return name + YLxFaceColorReq::c_strRotateStyleSuffix; }
}  // namespace

void KVxFFColorChangeReq::Inputs(YLxLine& line) {
  line(L"Feature", feature_);
  line(L"FFColor Type", type_);
  line(L"FFColor Name", name_);
  line(L"Faces", faceIds_);
  line.Later(L"Texture Aligment", alignTexture_);
}

HWxResult KVxFFColorChangeReq::Script(GZxSceneDoc* document) {
  type_ = input_->GetFFColorInfo()->GetType();
  // A reset has no style to refer to, so the name itself is written; InitFromTranscript takes a
  // name that leads to no style as it stands.
  name_ = isReset_ || !style_ ? input_->GetFFColorInfo()->GetColorName() : GZxStyle::GetStyleReference(style_);
  alignTexture_ = input_->AlignsTexture();
  return YLxChildRequest::Script(document);
}

HWxResult KVxFFColorChangeReq::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  const UloRef<QNxPart> part(document->GetDesignUnit());
  if (!part) return Fail(kNoPart, 101);
  const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(part);
  if (node) node->Activate();
  // Keeps CheckInputs from refilling faces_ from the selection, so the faces found through the
  // line stay.
  fromTranscript_ = true;
  // The data needs its part before the line is read, but colour, feature and alignment can be
  // filled in only afterwards, from the fields that reading sets.
  input_ = std::make_unique<FFColorData>();
  input_->SetComponent(part);
  HWX_TRY(YLxChildRequest::InitFromTranscript(document, line));

  // Later lines refer to the style; a name that refers to none is that of a reset.
  UloRef<GZxStyle> style;
  if (SVxUtil::GetTranscriptMgr()->GetReplayTranscriptBuildNumber() >= kFirstWithReferences) {
    const UloRef<OWxLocalStylesManager> styles = document->GetLocalStylesManager();
    if (styles) style = styles->GetStyleByReference(name_);
  }
  FFColorInfo* info = nullptr;
  // The reference is replaced by the style's name here, since the later steps look styles up by
  // name. For older lines name_ is used directly.
  FFColorInfo::make(static_cast<uint16_t>(type_), style ? style->GetStyleName() : name_, info);
  input_->SetFFColorInfo(info);
  // ResolveStyle passes this on as the second name when it looks for the style.
  if (style) input_->SetSecondStyleName(style->GetInternalName());
  input_->SetFeature(feature_);
  input_->SetAlignsTexture(alignTexture_);

  std::vector<ZOxBODY> bodies;
  part->GetModelerBodies(bodies);
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  HWX_TRY(transcript.GetENTITYVect(line, L"Faces", bodies, faces_));
  const TQxScenePath path = TQxScenePath::To(node);
  for (const ZOxENTITY& face : faces_) {
    const UloRef<KVxBodyNode> body = node ? node->GetBodyNode(face, false) : nullptr;
    input_->GetFaceSelectionSet()->Add(
        SmartPtr<GZxSelection>(new KVxFaceSelection(body, ZOxFACE(face), 0, path, {}, {}, WrgVector3d(0, 0, -1), {})));
  }
  return {};
}

HWxResult KVxFFColorChangeReq::CheckInputs(GZxSceneDoc* document) {
  if (!input_) return {};
  // Taken from the data again, as the caller may have set the feature there and the line is
  // written from the field.
  feature_ = input_->GetFeature();
  if (!fromTranscript_) {
    faces_.clear();
    for (const SmartPtr<GZxSelection>& picked : input_->GetFaceSelectionSet()->Selections()) {
      const auto* face = dynamic_cast<const KVxFaceSelection*>(&*picked);
      if (face) faces_.push_back(face->Face());
    }
  }
  (void)SVxUtil::GetTranscriptMgr()->GetKernelEntityIdVect(faces_, faceIds_);  // while they are there
  return YLxChildRequest::CheckInputs(document);
}

HWxResult KVxFFColorChangeReq::_PreExecute(GZxSceneDoc* document) {
  HWX_TRY(YLxChildRequest::_PreExecute(document));
  // Missing data is no error yet; _Execute reports it with its own message.
  if (!input_ || !input_->GetFeature()) return {};
  return FeatureEventUtil::FireXLayerPreEntityEvent(input_->GetFeature(), FeatureEventUtil::E_Edit);
}

HWxResult KVxFFColorChangeReq::_Execute(GZxSceneDoc* document) {
  const UloRef<QNxPart> part = input_ ? input_->GetComponent() : nullptr;
  if (!part) return Fail(kNoPart, 111);
  const UloRef<QNxFeature> feature = input_->GetFeature();
  if (!feature || !feature->GetOutputBody() || !input_->GetFFColorInfo()) return Fail(kCannotColor, 112);
  FFColorInfo& info = *input_->GetFFColorInfo();
  const UloRef<QNxFragment> fragment = part->GetFragment();
  if (!fragment) return Fail(kCannotColor, 113);

  // Gathered once, before anything is changed, and used for the nodes as well as for the
  // redrawing.
  const Faces ofFeature = FacesOf(part, feature);
  // Compared before ResolveStyle, which may replace the name in info with that of the document's
  // copy.
  isReset_ = info.GetColorName() == HWxUtil::LoadHWxMessage(kAsPart);
  HWX_TRY(ResolveStyle(document));
  // Resetting picked faces leaves the emboss alone, since its state belongs to the feature as a
  // whole.
  if (isReset_ && !ColorsFaces()) ResetEmboss(feature, info.GetColorName());

  QNxNodeSet nodes;
  const auto isColor = [](const UloRef<QNxNode>& input, const UloRef<QNxNode>& user) {
    // Lets through only the pairs of a feature and a colour node that depends on it, so other
    // dependents are never changed or deleted below.
    return UloRef<QNxFeature>(input) && UloRef<QNxFFColor>(user);
  };
  if (!fragment->GetImmediateDependents(feature, nodes, isColor, true).IsOk()) return Fail(kCannotColor, 114);
  UloRef<QNxFFColor> node = ChangeNodes(nodes, ofFeature);
  if (ColorsFaces()) HWX_TRY(ColorPickedFaces());
  const int id = SVxUtil::GetTranscriptMgr()->GetNextRefRequestId();
  // A node is made only if there was none; existing ones were already changed by ChangeNodes. A
  // reset never makes one.
  if (nodes.IsEmpty() && !isReset_) {
    node = QNx::Make<QNxFFColor>(fragment, feature, info.GetType(), info.GetColorName(), 0);
    SVxUtil::GetTranscriptMgr()->RegisterRef(id, 1, node);
  }

  const auto partNode = TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(part);
  // This call also puts the colour on, or takes it off, the matching base feature faces. It must
  // run before AlignTexture, which gives some of these faces the turned colour.
  const Faces redrawn = FacesToRedraw(partNode, feature, ofFeature, info, isReset_);
  if (input_->AlignsTexture()) HWX_TRY(AlignTexture(document, node, redrawn));

  // The result is kept until the end, so that the scene, the flat pattern and the listeners are
  // brought up to date even if the update failed.
  const HWxResult updated = part->UpdateComponent(false, nullptr);
  YLxFaceColorReq::InvalidateSceneBody(partNode, {redrawn.begin(), redrawn.end()});
  if (auto* flat = Ulo::StaticInterfaceSet()->Find<IFxFlatPatternUtil>(HWxGuidForIFxFlatPatternUtil())) {
    flat->Update(part);
  }
  const UloEvent changed(SVxApp::Get(), 0);
  const UloNotifyOf told(changed);
  return updated.IsOk() ? HWxResult() : Fail(kCannotColor, 115);
}

// A style of a library is copied into the document before it is used there.
HWxResult KVxFFColorChangeReq::ResolveStyle(GZxSceneDoc* document) {
  FFColorInfo& info = *input_->GetFFColorInfo();
  const GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  // Only a replay of an early transcript skips the check for the style; live requests are checked
  // whatever the build number.
  const bool isOld = transcript.IsReplaying() && transcript.GetReplayTranscriptBuildNumber() < kFirstWithChecks;
  if (!isReset_ && !isOld) {
    const UloRef<QNxPart>& part = input_->GetComponent();
    auto* styles = FindInterface<IFxStandardUtil>(Ulo::InterfaceSet(part), HWxGuidForIFxStandardUtil());
    if (styles && !styles->IsStyleExisting(part, info.GetColorName())) return Fail(kNoStyle, 121);
  }
  const UloRef<OWxLocalStylesManager> local = document->GetLocalStylesManager();
  const UloRef<GZxStylesCollection> looks = local->GetStylesCollection(OWxStylesManager::c_RenderingCollection);
  if (looks) style_ = looks->GetStyleByName(info.GetColorName(), input_->GetSecondStyleName(), 2);
  // Tried only when the rendering styles know neither name, or there is no such collection.
  if (!style_) {
    style_ = YLxVelmorUtil::GetStyleByAnyName(document, OWxStylesManager::c_RenderingCollection, info.GetColorName());
  }
  const UloRef<GZxRenderingStyle> own(local->CopyStyle(style_));
  // The copy's name goes into info, because the nodes and faces coloured later take their name
  // from there. Without a copy the name stays.
  if (own) info.SetColorName(own->GetStyleName());
  return {};
}

// Answers the node that keeps the colour from now on; null when there is none.
UloRef<QNxFFColor> KVxFFColorChangeReq::ChangeNodes(const QNxNodeSet& nodes, const Faces& ofFeature) const {
  const std::wstring& name = input_->GetFFColorInfo()->GetColorName();
  UloRef<QNxFFColor> kept;
  for (const UloRef<QNxNode>& one : nodes) {
    const UloRef<QNxFFColor> node(one);
    kept = node;
    if (ColorsFaces()) {
      // Picked faces leave the node's own colour as it is; the node only notes that some faces
      // have one of their own. A reset doesn't take that note back.
      if (!isReset_) node->SetFFColorType(node->GetFFColorType() | QNxFFColor::kFaces);
      continue;
    }
    // Faces that were turned to align their texture had the old colour.
    for (const ZOxFACE& face : ofFeature) {
      XTxFFColorData color;
      // Only faces with exactly the turned name of the node's old colour are cleared, so colours
      // that were picked for faces survive. It has to happen before SetColorName below changes
      // that name.
      if (XTxFFColorUtil::GetFFColorData(E_FaceColor, face, color) && color.name == Rotated(node->GetColorName())) {
        (void)XTxFFColorUtil::ClearFaceColor(face);
      }
    }
    // Only the bit for faces is kept. On a reset, a node with just that bit stays untouched, one
    // without it is deleted, and one with both loses its name and keeps the bit. A new colour
    // keeps the bit and adds kFeature.
    const uint16_t faces = node->GetFFColorType() & QNxFFColor::kFaces;
    if (isReset_ && node->GetFFColorType() == faces) continue;
    if (isReset_ && !faces) {
      Ulo::Delete(node);
      // The deleted node must not be handed to the caller, which would still set its type.
      kept = nullptr;
      continue;
    }
    node->SetColorName(isReset_ ? std::wstring() : name);
    node->SetFFColorType(isReset_ ? faces : faces | QNxFFColor::kFeature);
    node->MarkEdited(true);
  }
  if (isReset_ && !ColorsFaces()) {
    for (const ZOxFACE& face : ofFeature) Detach(face, name);
    // A base feature would take them over again.
    const UloRef<QNxFeature>& feature = input_->GetFeature();
    const UloRef<QNxBody> cameWith =
        feature->GetTemplateGUID() == QNxBase::g_guid ? feature->State<QNxBody>(QNxBase::kInput) : nullptr;
    if (cameWith) XTxFFColorUtil::DetachFFColorAttribs(cameWith, E_FeatureColor);
  }
  return kept;
}

HWxResult KVxFFColorChangeReq::ColorPickedFaces() const {
  const std::wstring& name = input_->GetFFColorInfo()->GetColorName();
  for (const ZOxENTITY& face : faces_) {
    // The colour is set together with the id of the feature, while clearing needs only the face.
    // The first face that fails ends the request.
    const HWxResult result = isReset_ ? XTxFFColorUtil::ClearFaceColor(face)
                                      : XTxFFColorUtil::SetFaceColor(face, name, input_->GetFeature()->GetNodeId());
    if (!result.IsOk()) return Fail(kCannotColor, 131);
  }
  return {};
}

// Faces whose surface runs the other way show the colour turned by a right angle, so that its texture goes on evenly.
HWxResult KVxFFColorChangeReq::AlignTexture(GZxSceneDoc* document, const UloRef<QNxFFColor>& node,
                                            const Faces& faces) const {
  Faces inconsistent;
  zox::get_uv_inconsistent_faces(faces, inconsistent);
  // After a reset there is no colour left to turn.
  if (inconsistent.empty() || isReset_) return {};
  const std::wstring name = Rotated(input_->GetFFColorInfo()->GetColorName());
  for (const ZOxFACE& face : inconsistent) {
    if (!XTxFFColorUtil::SetFaceColor(face, name, input_->GetFeature()->GetNodeId()).IsOk()) {
      return Fail(kCannotColor, 141);
    }
  }
  // Turned faces now have a colour of their own, and the bit makes a later ChangeNodes keep the
  // node's note of it.
  if (node) node->SetFFColorType(node->GetFFColorType() | QNxFFColor::kFaces);

  const auto looks = document->GetLocalStylesManager()->GetStylesCollection(OWxStylesManager::c_RenderingCollection);
  // The turned style is made once for each name; if it is there already, it is used as it is.
  if (!looks || looks->GetStyleByName(name, 2)) return {};
  const UloRef<GZxRenderingStyle> turned(GZxRenderingStyle::CreateStyle(looks.Segment(), name, 0, style_));
  looks->AddStyle(turned);
  // Added to the rotation the style already has: one at 30 degrees becomes 120.
  turned->SetTextureRotation(turned->GetTextureRotation() + 90);
  return {};
}
