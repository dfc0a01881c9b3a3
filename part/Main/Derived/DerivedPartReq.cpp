#include "Main/Derived/DerivedPartReq.h"

#include "Main/Derived/KVxDerivedLink.h"
#include "Main/Derived/KVxSrvRootDPNode.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "others/ufr/UFRx.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/compute/QNxSpoiltNodes.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxDerived.h"
#include "qn/sketch/QNxGeometry3.h"

namespace {
constexpr HWxSource Fail{"Request\\MakePart\\DerivedPartReq"};
constexpr uint32_t kNoPart = 0xE04BF211, kNothing = 0xE04BF212, kNoSource = 0xE04BF213, kBadScale = 0xE04BF21E,
                   kCircle = 0xE04BF21F;

// What the user left out, and the kinds of which new bodies follow.
UloRef<QNxDerivedSourceAttribute> MakeSource(const UloRef<QNxDerivedPart>& derived, const KVxSrvRootDPNode& root) {
  using Attribute = QNxDerivedSourceAttribute;
  std::vector<uint32_t> omitted, chosen;
  uint32_t kinds = 0;
  for (const auto& [type, kind] : {std::pair(KVxSrvRootDPNode::E_Solids, Attribute::kSolids),
                                   std::pair(KVxSrvRootDPNode::E_Surfaces, Attribute::kSurfaces)}) {
    const JUxBaseDerivedNode* folder = root.GetFolder(type);
    if (folder->IsOn()) kinds |= kind;
    for (const auto& child : folder->Children()) {
      (child->IsOn() ? chosen : omitted).push_back(child->GetSource()->GetNodeId());
    }
  }
  if (chosen.empty()) return {};
  return UloRef<Attribute>(Ulo::New<Attribute>(Ulo::SegmentOf(derived), derived, chosen, omitted, kinds, uint64_t{0}));
}
}  // namespace

HWxResult RQxDerivedPartRequest::_Execute(GZxSceneDoc*) {
  const UloRef<QNxFragment> fragment = root_->GetTrgFragment();
  const UloRef<QNxPart> target(fragment ? fragment->GetContainer() : nullptr), source = root_->GetSrcRoot();
  if (!target) return Fail(kNoPart, 101);
  const GZxSceneDoc* document = SVxDocUtil::DocumentOf(source);
  if (source == target || !document || document->GetPathName().empty()) return Fail(kNoSource, 102);
  if (KVxDerivedLink::DerivesFrom(source, target)) return Fail(kCircle, 103);
  if (!(root_->GetScale() > 0)) return Fail(kBadScale, 104);

  const HWxPathLocation place{HWxPath(document->GetPathName())};
  const UloRef<UFRxInstance> file(UFRx::RepOf(target)->AddInstance(place));
  const UloRef<QNxComponentDef> definition(Ulo::New<QNxComponentDef>(Ulo::SegmentOf(target), source, file));
  const auto transform = QNx::Make<QNxTransform>(fragment, root_->GetTransformation());
  const auto copier = QNx::Make<QNxDerivedPartCopier>(fragment, definition, transform);
  copier->SetOptions(root_->AreAllSolids() ? QNxDerivedCopier::kIncludeBodies : 0);
  const auto derived = QNx::Make<QNxDerivedPart>(fragment, copier);
  derived->SetDerivedFlag(QNxDerivedCollector::kMergedFaces, root_->MergesFaces());
  if (!MakeSource(derived, *root_)) return Fail(kNothing, 113);
  QNxBrowserUtil::MakeBrowserVisible(derived, nullptr, UFRx::FileNameAndExt(document->GetPathName()), nullptr,
                                     QNxBrowserUtil::eAfter);
  HWX_TRY(KVxDerivedLink::Follow(derived));
  return target->UpdateComponent(false, nullptr);
}

HWxResult KVxUpdateDerivedRequest::_Execute(GZxSceneDoc*) {
  if (!part_) return Fail(kNoPart, 121);
  QNxSpoiltNodes spoilt(part_);
  HWX_TRY(KVxDerivedLink::FollowAll(part_));
  (void)part_->UpdateComponent(false, nullptr);
  spoilt.TellAsWarnings();  // what needs bodies that the sources no longer have
  return {};
}
