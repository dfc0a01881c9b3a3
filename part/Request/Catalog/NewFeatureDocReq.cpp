/*
 * Makes a new catalog-feature document and shows a template in it. _Execute creates the document,
 * takes over the units of the source part, places the template on a base body if it asks for one,
 * and then builds the scene with outlines of the source features. PopulateNewFeatureDocument has
 * to run before BuildScene, which uses its matrices, its result and the attributes it puts on the
 * part. A feature that can't be placed does not fail the request but is flagged in the scene. The
 * context gives just the features to record and to outline; the template is found by its GUID.
 */
#include "Request/Catalog/NewFeatureDocReq.h"

#include "Main/Document/KVxFeatureDoc.h"
#include "gz/GZxDocTemplate.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/IFxTranscriptRegistrationUtil.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxResultMessageParent.h"
#include "others/ifx/IFxPunchToolUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/compute/HWxHospital.h"
#include "qn/feature/QNxPattern.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxFormInWork.h"
#include "qn/part/QNxSettings.h"
#include "qn/units/QNxUnitManager.h"
#include "tq/KVxBodyNode.h"
#include "tq/KVxInstanceNodes.h"
#include "tq/KVxPartNode.h"
#include "tq/KVxSingleFeatureOutline.h"
#include "tq/TQxPrimAttributes.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxSceneNodeUtil.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloDatabase.h"
#include "yl/YLxLine.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/TemplatePlacement.h"
#include "zo/entities/Bodies.h"

namespace {
constexpr HWxSource Fail{"Request\\KVxFeatureDocRequest"};
constexpr uint32_t kNoDocument = 0xE04B5DD0;

void TakeOverUnits(KVxPartDoc* source, KVxPartDoc* made) {
  const UloRef<QNxUnitManager> from = source->GetUnitMgr(), to = made->GetUnitMgr();
  if (!from || !to) return;
  const UloRef<QNxUnitSystem> units = from->System()->CurrentUnitSystem(), own = to->System()->CurrentUnitSystem();
  // Copies the units for indexes 0 to 4 one by one into the document's own system, so the two
  // documents share no unit system. If either system is missing, nothing is copied.
  for (size_t dimension = 0; units && own && dimension < 5; ++dimension) own->SetUnit(units->Unit(dimension));
  const auto settings = source->GetModelingSettings(), ownSettings = made->GetModelingSettings();
  if (settings && ownSettings) ownSettings->SetOption(settings->GetOption());
}

void AddOutline(const UloRef<TQxDisplayList>& list, const UloRef<QNxFeature>& feature, const WrgMatrix3d& matrix) {
  if (const UloRef<QNxPattern> pattern(feature); pattern) {
    // Starts at 2, so the first occurrence is not added by the pattern. With 4 occurrences and 2
    // participating features, occurrences 2, 3 and 4 add 3 x 2 = 6 outlines.
    for (uint32_t number = 2; number <= pattern->GetOccurrenceCount(); ++number) {
      // A participant may be a pattern itself; the recursion then multiplies its transforms onto
      // this one, with the outer pattern on the left.
      const WrgMatrix3d place = matrix * pattern->GetOccurrenceTransform(number, true);
      for (const UloRef<QNxNode>& participant : pattern->GetParticipants()) {
        if (const UloRef<QNxFeature> one(participant); one) AddOutline(list, one, place);
      }
    }
    return;
  }
  const UloRef<QNxPart> part = QNxFormInWork::Of(feature);
  const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(part);
  const auto outline = node ? node->GetFeatureOutline(feature) : nullptr;
  // A feature whose part has no scene node, or that has no outline there, is passed over.
  if (outline) outline->AddTo(list, matrix);
}

// A punch is drawn with its tool.
void ShowPunchTool(const UloRef<QNxPart>& part, const UloRef<KVxPartNode>& node) {
  auto* punches = Ulo::StaticInterfaceSet()->Find<IFxPunchToolUtil>(HWxGuidForIFxPunchToolUtil());
  const auto placed = part->FindAttribute<QNxPrimaryInstanceAttribute>();
  const bool isPlaced = placed && placed->GetFeatureRef();
  // Without the interface, the instance attribute or a feature in it there is no tool, and the
  // scene stays as it is.
  const UloRef<QNxBody> tool = punches && isPlaced ? punches->GetToolBody(placed->GetFeatureRef()) : UloRef<QNxBody>();
  if (!tool) return;
  if (const ZOxBODY shape = tool->GetModelerBody(); shape) zox::set_render_attrib(shape);
  UloSegment* segment = Ulo::SegmentOf(node);
  const UloRef<DYxBodyNode> shown(Ulo::New<DYxBodyNode>(segment, node, tool));
  node->AddChild(shown);
  const UloRef<TQxPrimAttrStack> edges = shown->GetDisplayList()->GetAttributes(2, true);
  edges->Push(UloRef<TQxPrimAttribute>(Ulo::New<TQxColorSchemeLineStylePrimAttr>(segment, HQxLineStyle{1}, 1, 1)));
  edges->Push(UloRef<TQxPrimAttribute>(Ulo::New<TQxDepthPriorityPrimAttr>(segment, 3, 1)));
  YLxSceneNodeUtil::MakeNodeUserVisible(shown);
}

// The cube on whose top the features stand.
HWxResult MakeBase(GZxSceneDoc* document, const UloRef<QNxPart>& part, double size, bool isStepped) {
  // With size 100 the cube is centred at z = -50 and reaches from -100 to 0, so its top lies in
  // the plane z = 0.
  ZOxBODY base, step;
  HWX_TRY(zox::make_cuboid(size, size, size, base, {0, 0, -size / 2}));
  if (isStepped) {
    // For size 100 the step is a cube of 99 centred at z = 49.5. It stands on the top of the base,
    // which is left free 0.5 wide on each side.
    const double upper = 0.99 * size;
    HWX_TRY(zox::make_cuboid(upper, upper, upper, step, {0, 0, upper / 2}));
    HWX_TRY(zox::unite(step, base));
  }
  const SmartPtr<RQxBaseCreateRequest> request = new RQxBaseCreateRequest(base, part, true);
  return request->Execute(document);
}
}  // namespace

KVxNewFeatureDocRequest::KVxNewFeatureDocRequest(const std::wstring& fileName, QNxFeatureExtractionContext* context,
                                                 const HWxGUID& templateGuid)
    : KVxNewFeatureDocRequest() {
  fileName_ = fileName;
  context_ = context;
  templateGuid_ = templateGuid;
}

HWxResult KVxNewFeatureDocRequest::Script(GZxSceneDoc* document) {
  // ownContext_ is set just by InitFromTranscript, so a request that was read from a line writes
  // none again.
  if (ownContext_) return {};
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  YLxLine line;
  UloRef<UloIDed> none;
  HWxGUID database = document->GetUloDb()->GetGuid();
  QNxNodes features = context_ ? context_->GetFeatures() : QNxNodes();
  HWX_TRY(transcript.BeginDocRequest(line.Text(), document));
  HWX_TRY(transcript.PutDocRequestName(line.Text(), kName));
  line(L"FileName", fileName_);
  line(L"GuidWrapperRef", none);
  line(L"DbGuid", database);
  line(L"SelectedFeatures", features);
  HWX_TRY(line.Result());
  HWX_TRY(transcript.EndDocRequest(line.Text()));
  return transcript.WriteLine(line.Text());
}

HWxResult KVxNewFeatureDocRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& text) {
  // Takes the place of any context given before; context_ points into it, so both have to change
  // together.
  ownContext_ = std::make_unique<QNxFeatureExtractionContext>(false);
  context_ = ownContext_.get();
  YLxLine line(text);
  UloRef<UloIDed> none;
  HWxGUID database;
  QNxNodes features;
  line(L"FileName", fileName_);
  line(L"GuidWrapperRef", none);
  line(L"SelectedFeatures", features);
  HWX_TRY(YLxLine::Check(document, [&](YLxLine& check) { check(L"SelectedFeatures", features); }));
  for (const UloRef<QNxNode>& feature : features) context_->AddFeature(feature, false);
  line.Later(L"DbGuid", database);
  // A missing or null GUID leaves none, also when an earlier line had set one, and the new
  // document is then created without a given GUID.
  databaseGuid_.reset();
  if (!database.IsNull()) databaseGuid_ = database;
  return line.Result();
}

HWxResult KVxNewFeatureDocRequest::_Execute(GZxSceneDoc* document) {
  GZxDocTemplate* kind = SVxUtil::GetDocTemplate(kDocument, true);
  made_ = nullptr;
  // Success without a document: who runs the request has to check that there is one before using
  // it.
  if (!kind) return {};
  auto* registration =
      Ulo::StaticInterfaceSet()->Find<IFxTranscriptRegistrationUtil>(HWxGuidForIFxTranscriptRegistrationUtil());
  // The GUID is given just for the creation and withdrawn right after, before a failure can
  // return, so no later document gets it.
  if (databaseGuid_ && registration) registration->GiveGuid(*databaseGuid_);
  GZxSceneDoc* made = kind->CreateNewDocument();
  if (databaseGuid_ && registration) registration->WithdrawGuid();
  made_ = dynamic_cast<KVxFeatureDoc*>(made);
  if (!made_) return Fail(kNoDocument, 242);
  if (made_->InitializeNewDocument() == 0) {
    // The exchange leaves made_ null, so no pointer to the deleted document stays behind.
    delete std::exchange(made_, nullptr);
    return Fail(kNoDocument, 248);
  }
  made_->SetTitle(fileName_);
  // Done before the template is placed, so the units are in place by then. A source that is not a
  // part document leaves the new one with its own.
  if (auto* source = dynamic_cast<KVxPartDoc*>(document)) TakeOverUnits(source, made_);

  const UloRef<QNxTemplate> feature = UloTemplateMgr::Get(false)->GetTemplate(templateGuid_, 0);
  WrgMatrix3d placement, reference;
  bool placed = true;
  // If the GUID leads to no template, the document is kept without a feature, and placed stays
  // true, so no failure is shown.
  if (feature) {
    const HWxHospitalDontAdmitPatients dontAdmit;
    PopulateNewFeatureDocument(made_, feature, made_->GetPart(), placement, reference, placed);
  }
  BuildScene(placement, reference, placed);
  made_->SetModifiedFlag(true);
  return {};
}

void KVxNewFeatureDocRequest::PopulateNewFeatureDocument(GZxSceneDoc* document, const UloRef<QNxTemplate>& made,
                                                         const UloRef<QNxPart>& part, WrgMatrix3d& placement,
                                                         WrgMatrix3d& reference, bool& placed) {
  HWxResultMessageParent messages;
  const auto info = made->FindAttribute<QNxTemplateInfoAttribute>();
  // A base that can't be made does not end the work here; the placement is tried in any case.
  if (info && info->HasBaseBody()) (void)MakeBase(document, part, info->GetSize(), info->HasSteppedBase());

  UloRef<QNxFeature> feature;
  TemplatePlacement place(document, part, made);
  placed = place.Place(feature).IsOk();
  // Place may fail and still leave a feature. That one is kept and made healthy, the messages are
  // dropped, and the caller learns of the failure through placed.
  if (!placed) {
    if (feature) {
      feature->SetHealthy();
      QNxNodeEvent::Raise(feature);
    }
    messages.AbortMessages();
  }
  if (const ZOxBODY body = part->GetStoredSolidBody()->GetModelerBody(); body) zox::set_render_attrib(body);
  Ulo::New<QNxPrimaryGUIDAttribute>(Ulo::SegmentOf(part), part, made->GetGUID());
  // ShowPunchTool finds the feature through this attribute. It is added also when there is no
  // feature, which is why that function checks the reference.
  Ulo::New<QNxPrimaryInstanceAttribute>(Ulo::SegmentOf(part), part, UloRef<QNxNode>(feature));
  placement = reference = WrgMatrix3d();  // its features stay where they were drawn
}

void KVxNewFeatureDocRequest::BuildScene(const WrgMatrix3d& placement, const WrgMatrix3d& reference, bool placed) {
  UloSegment* segment = made_->GetGraphicsSegment();
  const UloRef<TQxGroupNode> root = made_->GetSceneRoot();
  const UloRef<KVxPartNode> part = made_->GetRootPartNode();
  partNode_ = part;
  // The request still succeeds here, but without outlines, punch tool or an update of the views.
  if (!segment || !root || !part) return;
  const UloRef<KVxCatalogIntermediateNode> above(Ulo::New<KVxCatalogIntermediateNode>(segment));
  const UloRef<KVxCatalogFeatureNode> outlines(Ulo::New<KVxCatalogFeatureNode>(segment));
  above->SetMatrix(placement);
  // Takes the outlines from the reference position to the placement. When both matrices are equal,
  // as PopulateNewFeatureDocument leaves them, the product is the identity and the outlines stay
  // where they are.
  outlines->SetMatrix(placement * reference.inverse());
  above->AddChild(outlines);
  for (const UloRef<QNxNode>& node : context_ ? context_->GetFeatures() : QNxNodes()) {
    if (const UloRef<QNxFeature> feature(node); feature) AddOutline(outlines->GetDisplayList(), feature, WrgMatrix3d());
  }
  // The part moves from the root to the new node, beside the outlines, so the placement matrix
  // applies to both: root, then above, then outlines and part.
  root->RemoveChild(part);
  root->AddChild(above);
  above->AddChild(part);
  ShowPunchTool(made_->GetPart(), part);
  made_->UpdateViews();
  outlines->SetPlacementFailed(!placed);
}
