/*
 * Puts base features below an object that stands for an imported file, either a new one or one
 * that is already there. Both requests sort the features with `SplitIFOMembers`, register the
 * collectors of the solids, and end in `AddChildrenIntoIFO`, which inserts the members, marks them
 * and updates the part. The request for a new object also chooses its row, gives it an analyst,
 * and can take in a 3D sketch and start a repair of surfaces.
 */
#include "Request/Promote/ImportFileObjectReq.h"

#include <algorithm>
#include <ranges>

#include "Main/Document/KVxPartDoc.h"
#include "Main/EditModes/SurfaceRepairReq.h"
#include "gz/GZxEditContext.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxResultMessageParent.h"
#include "others/dy/DYxBaseFlange.h"
#include "others/dy/DYxIFxFlatPattern.h"
#include "others/wv/WVxDataAnalyst.h"
#include "others/xt/XTxBodyManager.h"
#include "others/xt/XTxPartResultUtil.h"
#include "qn/body/QNxMultiBody.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/IFxFeatExtLibUtil.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxFormInWork.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/FeatureRequest.h"
#include "yl/feature/RollUtil.h"

namespace {
constexpr HWxSource Fail{"Request/SRExMakeImportFileObjectReq"};
constexpr std::uint32_t kNothing = 0xE04B63FE, kNoPart = 0xE04B638C;

// The members of an imported group, in the order in which it lists them
struct Members {
  QNxNodes composites, surfaces, others;

  bool IsEmpty() const { return composites.empty() && surfaces.empty() && others.empty(); }
};

// May add a node to the model, so callers register what they get from it.
UloRef<QNxBaseSolidCollector> GetOrMakeBaseSolidCollector(const UloRef<QNxFeature>& feature) {
  const UloRef<QNxBaseSolidCollector> collector = QNxBaseSolidCollector::Of(feature);
  return collector ? collector : QNxBaseSolidCollector::MakeFor(feature);
}

// Other features than base features of the part are passed over. A solid is represented by its collector, and so is a
// surface that was edited as a solid and has one: listed itself, it would have two rows.
Members SplitIFOMembers(const UloRef<QNxPart>& part, const std::vector<UloRef<QNxFeature>>& features) {
  // Without this interface no feature can be told to be a base feature: all are passed over, and
  // the lists come back empty.
  auto* kinds = FindInterface<IFxFeatExtLibUtil>(Ulo::StaticInterfaceSet(), HWxGuidForIFxFeatExtLibUtil());
  Members members;
  for (const UloRef<QNxFeature>& feature : features) {
    if (!feature || !kinds || !kinds->IsBaseFeature(feature) || QNxFormInWork::Of(feature) != part) continue;
    if (!feature->IsSurfaceFeature()) {
      members.others.push_back(GetOrMakeBaseSolidCollector(feature));
    } else {
      const UloRef<QNxBaseSolidCollector> collector = QNxBaseSolidCollector::Of(feature);
      // A surface whose input is a multi-body is listed as a composite, any other as a single
      // surface.
      QNxNodes& surfaces = feature->State<QNxMultiBody>(QNxBase::kInput) ? members.composites : members.surfaces;
      surfaces.push_back(collector ? UloRef<QNxNode>(collector) : UloRef<QNxNode>(feature));
    }
  }
  return members;
}

bool IsModeled(const UloRef<QNxNode>& node) {
  return UloRef<QNxFeature>(node) || UloRef<QNxBaseSolidCollector>(node) || UloRef<QNxSketch3d>(node) ||
         UloRef<DYxBaseFlangeFeature>(node);
}

// The last object above the end of the part; else the first feature. That of a flat pattern unfolds the part, and stays
// in front of all others.
UloRef<QNxNode> FindIFOAnchor(const UloRef<QNxPart>& part) {
  // With rows A, file 1, B, file 2 and the end of the part between B and file 2, the search from
  // below skips file 2 and gives file 1. Without such an object it gives the first modeled row, or
  // null if there is none.
  QNxNodes nodes, modeled;
  QNxBrowserUtil::GetTopLevelBrowserNodes(part->GetFragment(), nodes);
  for (const UloRef<QNxNode>& node : nodes | std::views::reverse) {
    if (UloRef<QNxImportFileObjectCollector>(node) && QNxBrowserUtil::IsAnyNodeAboveStopNode(node)) return node;
  }
  std::ranges::copy_if(nodes, std::back_inserter(modeled), IsModeled);
  auto* flat = FindInterface<IFxFlatPattern>(Ulo::InterfaceSet(part), HWxGuidForIFxFlatPattern());
  // In a flat pattern the first modeled row is the one that unfolds the part, so the second one
  // becomes the anchor.
  const std::size_t first = flat && flat->IsFlatPatternPart(part->GetFragment()) ? 1 : 0;
  return first < modeled.size() ? modeled[first] : nullptr;
}

void MarkIFOMember(const UloRef<QNxFeature>& feature) {
  if (const auto isChecked = feature->State<QNxBool>(QNxBase::kChecked)) isChecked->SetValue(true);
}

void AddSketch3DIntoIFO(const UloRef<QNxImportFileObjectCollector>& object, const UloRef<QNxSketch3d>& sketch) {
  QNxBrowserUtil::AppendNestedBrowserChild(object, sketch, false);
  object->AddChild(sketch);
  sketch->MarkEdited(true);
}

// The insertion has to come first, since the loop goes through the features that the object then
// holds. The part is updated last, when all of them are marked as edited.
HWxResult AddChildrenIntoIFO(const UloRef<QNxPart>& part, const UloRef<QNxImportFileObjectCollector>& object,
                             const Members& members, const std::vector<UloRef<QNxFeature>>& features) {
  object->InsertChildren(part, members.composites, members.surfaces, members.others);
  const UloRef<XTxBodyManager> manager = XTxPartResultUtil::GetBodyManager(Ulo::DatabaseOf(part), true);
  for (const UloRef<QNxFeature>& feature : object->GetBaseFeatures()) {
    // The object may hold features from before; only those of this request are marked. Going by
    // the object also leaves out features that the split passed over.
    if (std::ranges::find(features, feature) == features.end()) continue;
    MarkIFOMember(feature);
    if (manager) manager->AddBaseFeature(object->GetNodeId(), feature->GetNodeId());
    feature->MarkEdited(true);
  }
  QNxNodeEvent::Raise(object);
  return RollUtil::UpdateToEnd(part);
}
}  // namespace

constexpr RequestFamily kFamily{Fail};
const RequestFacts SRExMakeIFORequest::facts{kFamily, L"SREMakeImportFileObject", 0x604B62BD, kNothing, kNoPart};
const RequestFacts SRExInsertToIFORequest::facts{kFamily, L"SREInsertToImportFileObject", 0x604B62BE, kNothing,
                                                 kNoPart};

void SRExMakeIFORequest::Inputs(YLxLine& line) {
  line(L"Selected Features", features_);
  line.Later(L"Source File Name", fileName_);
  line.Later(L"EnterIFO", enter_);
}

// A sketch alone is enough to make an object.
HWxResult SRExMakeIFORequest::ValidateInputs(GZxSceneDoc*) {
  return features_.empty() && !sketch_ ? Fail(kNothing, 101) : HWxResult();
}

HWxResult SRExMakeIFORequest::_Execute(GZxSceneDoc* document) {
  HWX_TRY(ValidateInputs(document));
  const UloRef<QNxPart> part = FeatureFrame::PartOf(document);
  if (!part) return Fail(kNoPart, 107);
  const Members members = SplitIFOMembers(part, features_);
  // Features may have been given and all passed over, so the lists are tested as well.
  if (members.IsEmpty() && !sketch_) return Fail(kNothing, 109);

  // Sought before the new object is made, so that the search cannot find that one.
  const UloRef<QNxNode> anchor = FindIFOAnchor(part);
  const bool isObject = !!UloRef<QNxImportFileObjectCollector>(anchor);
  object_ = QNx::Make<QNxImportFileObjectCollector>(part->GetFragment(), fileName_);
  const UloRef<UloIDed> analyst(Ulo::New<WVxDataAnalyst>(Ulo::SegmentOf(object_), object_));
  object_->SetDataAnalyst(analyst);
  // Holds the new object, its analyst and the collectors of the solids, some of which the split
  // may just have made.
  std::vector<UloRef<UloIDed>> known{object_, analyst};
  known.insert(known.end(), members.others.begin(), members.others.end());
  YLxRequestUtil::RegisterRefs(known);
  // The new row goes below the last file object, so that files stay in the order in which they
  // came in. With no such object it goes in front of the anchor feature.
  QNxBrowserUtil::MakeBrowserVisible(object_, nullptr, anchor,
                                     isObject ? QNxBrowserUtil::eAfter : QNxBrowserUtil::eBefore);
  if (const auto manager = XTxPartResultUtil::GetBodyManager(Ulo::DatabaseOf(part), true)) {
    manager->AddIFO(object_->GetNodeId());
  }
  // Goes in before the features, as their insertion ends with the update of the part.
  if (sketch_) AddSketch3DIntoIFO(object_, sketch_);
  HWX_TRY(AddChildrenIntoIFO(part, object_, members, features_));
  // The repair starts only after the object is filled and the part updated. Its result becomes
  // that of this request.
  if (!enter_) return {};
  TQxScenePath path;
  document->GetEditContext()->FillTargetPath(path);
  const SmartPtr<GZxChangeRequest> repairs = new KVxSurfaceRepairRequest(object_, path);
  return repairs->Execute(document);
}

void SRExInsertToIFORequest::Inputs(YLxLine& line) {
  line(L"Inserted Features", features_);
  line(L"Target ImportFileObject", target_);
}

HWxResult SRExInsertToIFORequest::ValidateInputs(GZxSceneDoc*) {
  // Both are needed here: features to insert and an object to hold them.
  return features_.empty() || !target_ ? Fail(kNothing, 139) : HWxResult();
}

HWxResult SRExInsertToIFORequest::_Execute(GZxSceneDoc* document) {
  HWX_TRY(ValidateInputs(document));
  // The target decides on the part, not the document. Features of other parts are then passed over
  // by the split.
  const UloRef<QNxPart> part = QNxFormInWork::Of(target_);
  if (!part) return Fail(kNoPart, 145);
  const Members members = SplitIFOMembers(part, features_);
  if (members.IsEmpty()) return Fail(kNothing, 147);
  // The object has been there before, so only the collectors are registered.
  YLxRequestUtil::RegisterRefs({members.others.begin(), members.others.end()});
  return AddChildrenIntoIFO(part, target_, members, features_);
}
