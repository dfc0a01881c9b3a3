/*
 * Creates the contents of a new part document. CreateInitialData makes the segments one after
 * another and puts the root objects into them, handing earlier objects to later ones: the part
 * goes into its scene node, and the entry manager gets the part as well. CreateOriginFolder adds
 * the base planes, axes and point and leaves them in initData_ for later use. A segment that
 * cannot be created ends the work with false.
 */
#include "Main/Document/KVxDocRequest.h"
#include "Main/Document/KVxInitData.h"
#include "Main/Document/KVxPartDoc.h"
#include "Main/Representations/KVxFlatPatternMgrs.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "Main/Segments/KVxAppData.h"
#include "Main/Segments/KVxQuickLookupTables.h"
#include "gz/GZxPreferences.h"
#include "gz/OWxStylesManager.h"
#include "gz/SVxApp.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxStringResource.h"
#include "lh/KVxEntryManager.h"
#include "lh/LHxArrangement.h"
#include "others/xj/XJxBOM.h"
#include "others/xt/XTxBodyManager.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/units/QNxUnitManager.h"
#include "tq/KVxPartNode.h"
#include "tq/YLxObjectNodes.h"
#include "zo/handles/UloKernelEntityContainer.h"
#include "zo/handles/ZOxBrepComponent.h"

int KVxPartDoc::OnNewDocument() { return YLxSceneDoc::OnNewDocument() != 0; }

// The order of the segments follows from what the objects need: the part takes the B-rep segment,
// so brep_ comes before rv_, and the entry manager takes the part, so rv_ comes before browser_.
bool KVxPartDoc::CreateInitialData() {
  if (!graphics_.Create(0).IsOk()) return false;
  UloRef<TQxGroupNode> sceneRoot = sceneRoot_.Make();
  if (!result_.Create(0).IsOk()) return false;
  bodyManager_.Make();
  if (!brep_.Create(2).IsOk()) return false;
  Ulo::New<QuickLookupTablesInitializer>(brep_.Segment())->Attach(brep_.Segment());
  bodyContainer_.Make();
  brepComponent_.Make();

  if (!rv_.Create(0).IsOk()) return false;
  UloRef<QNxPart> part = part_.Make(HWxUtil::LoadHWxMessage(0x604B601B), brep_.Segment(), ZOxBODY(), false, false);
  UloRef<KVxPartNode> partNode = rootPartNode_.Make(part);
  sceneRoot->AddChild(partNode);
  AnnounceToleranceList();

  if (!browser_.Create(0).IsOk()) return false;
  UloRef<LHxDocManager> browserMgr = browserMgr_.Make();
  defaultArrangement_ = Ulo::New<LHxArrangement>(browser_.Segment(), browserMgr, L"KvDefault");
  entryManager_.Make(part);
  CreateOriginFolder(partNode);
  TQx::MakeChild<YLxCOGNode>(partNode, part);
  // WantsBaseSketch is asked once, so the two flags agree.
  sketching_ = createBaseSketch_ = WantsBaseSketch();

  if (!CreateApplicationData()) return false;
  if (!designView_.Create(0).IsOk()) return false;
  // Controlled initialization, which CreateNewDocument turns on, keeps the new-part request from
  // being processed even while transcripting is on.
  if (SVxApp::Get()->TranscriptingOn() && !ControlledInitialization()) {
    (void)ProcessNoTxnRequest(new KVxNewPartRequest);
  }
  CreateEditInContextAttrib(GetSceneRoot());
  return true;
}

bool KVxPartDoc::WantsBaseSketch() {
  // The preference is a negative one: when it is set, there is no base sketch.
  return AllowBaseSketchCreate() &&
         !SVxUtil::GetPreferences()->GetSketchPreferences().IsFlagOn(GZxSketchPreferences::E_NoBaseSketch);
}

bool KVxPartDoc::CreateApplicationData() {
  if (!app_.Create(0).IsOk()) return false;
  appData_.Make();
  // InitializeOnOpen makes the manager in the same way for a file that comes without a usable one.
  unitMgr_.Set(QNxUnitManager::Make(app_.Segment()));
  localStyles_.Make();
  bom_.Make();
  representations_.Make();
  orientations_.Make();
  bendOrders_.Make();
  SetRenderAsMaterial(true);
  return true;
}

// Takes the place of any earlier data, which is deleted.
void KVxPartDoc::AddInitData(const UloRef<QNxBrowserFolder>& folder, const QNxNodes& nodes) {
  initData_ = std::make_unique<KVxInitData>(folder, nodes);
}

// The list gets seven nodes in a fixed order: three planes, three axes, then the point. Whatever
// goes by position in it depends on that order.
void KVxPartDoc::CreateOriginFolder(const UloRef<KVxPartNode>& partNode) {
  const UloRef<QNxFragment> fragment = QNxFragment::Of(GetPart());
  const WrgPoint3d origin;
  const WrgVector3d axes[] = {WrgVector3d::kXAxis, WrgVector3d::kYAxis, WrgVector3d::kZAxis};
  QNxNodes nodes;
  // The empty std::type_identity argument carries just the class of the scene node, so that a
  // plain call can choose it.
  auto add = [&]<class SceneNode>(std::type_identity<SceneNode>, const auto& feature) {
    feature->MarkAsBaseGeometry(true);
    nodes.push_back(feature);
    TQx::MakeChild<SceneNode>(partNode, feature);
  };

  UloRef<QNxBrowserFolder> folder = QNx::Make<QNxBrowserFolder>(fragment);
  for (const WrgVector3d& normal : axes) {
    // A normal along X gives the YZ plane, along Y the XZ plane and along Z the XY plane.
    UloRef<QNxPlane> plane = QNx::Make<QNxPlane>(fragment, WrgPlane(origin, normal));
    plane->SetAutoResizable(true);
    add(std::type_identity<YLxWorkplaneNode>(), plane);
  }
  for (const WrgVector3d& direction : axes) {
    // Reaches one direction vector to either side, so the origin lies in the middle of the axis.
    UloRef<QNxLine3> axis = QNx::Make<QNxLine3>(fragment, WrgLineSeg3d(origin - direction, origin + direction));
    axis->SetAutoResizable(true);
    add(std::type_identity<YLxWorkaxisNode>(), axis);
  }
  add(std::type_identity<YLxWorkpointNode>(), QNx::Make<QNxPoint3>(fragment, origin));

  QNxNodeUtil::UnsetBehindFlag(nodes);
  AddInitData(folder, nodes);
}
