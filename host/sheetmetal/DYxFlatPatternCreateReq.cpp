#include "sheetmetal/DYxFlatPatternCreateReq.h"

#include <cmath>

#include "Main/Representations/KVxForms.h"
#include "browser/model/KVxPartEntry.h"
#include "qn/body/QNxBody.h"
#include "qn/body/QNxBrepId.h"
#include "qn/feature/QNxMatched.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxIFxPart.h"
#include "sheetmetal/FlatPattern.h"
#include "ulo/UloNotifier.h"
#include "wrg/WrgMatrix3d.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/RollUtil.h"
#include "zo/body/Measure.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"

namespace {
constexpr HWxSource Fail{"sheetmetal\\DYxFlatPatternCreateReq"};
constexpr std::uint32_t kNoPart = 0xE04BF260, kNoSheet = 0xE04BF261, kOneOnly = 0xE04BF262, kStays = 0xA04BF260;

// The one solid of the part; null when it isn't one
ZOxBODY SheetOf(const UloRef<QNxPart>& part) {
  std::vector<ZOxBODY> solids;
  part->GetSolidModelerBodies(solids);
  return solids.size() == 1 ? solids.front() : ZOxBODY();
}

// The body that was unfolded before, also when others have come beside it
ZOxBODY SheetOf(const UloRef<QNxPart>& part, const UloRef<DYxFlatPatternConstraint>& unfolds) {
  const UloRef<QNxMatchedFace> start = unfolds->GetStartFace();
  const UloRef<QNxBody> body = start ? start->GetInputBody() : nullptr;
  return body && !body->IsNull() ? body->GetModelerBody() : SheetOf(part);
}

ZOxFACE LargestSide(const ZOxBODY& sheet) {
  ZOxFACE side;
  for (const ZOxFACE& face : zox::get_all_faces(sheet)) {
    if (zox::is_PlanarFace(face) && zox::face_area(face) > zox::face_area(side) + zox::get_resabs()) side = face;
  }
  return side;
}

// The sheet laid flat; null when it is no plane one: that is as large as its largest side is, times its thickness.
ZOxBODY LaidFlat(const ZOxBODY& sheet) {
  const ZOxFACE side = LargestSide(sheet);
  ZOxBODY flat;
  const WrgMatrix3d turn = zox::plane_normal(side).rotateTo(-WrgVector3d::kZAxis);
  const WrgMatrix3d toOrigin = WrgMatrix3d::translation(-zox::plane_point(side).asVector());
  zox::Measures measures;
  if (!side || !zox::copy_body(sheet, flat, ZOxSetActivePartition::Active()).IsOk() ||
      !zox::transform_body(turn * toOrigin, flat).IsOk() || !zox::Measure(*flat.Topology(), measures).IsOk()) {
    return {};
  }
  const BBox box = zox::get_entity_box(flat);
  const double full = zox::face_area(side) * (box.Max().z - box.Min().z);
  return std::abs(full - measures.volume) <= 1e-6 * measures.volume ? flat : ZOxBODY();
}

// The sheet changes as it was before the first feature on it.
void LayAnew(const UloRef<QNxPart>& flatPart, const ZOxBODY& flat) {
  const UloRef<QNxBody> sheet = flatPart->GetStoredSolidBody();
  if (!sheet->GetChangers().empty()) (void)flatPart->Rollback(sheet->GetChangers().front(), true);
  sheet->SetModelerBody(flat);
  flatPart->EndRollback();
  (void)flatPart->UpdateComponent(false, nullptr);  // what fails there is sick, and says so
}

// Lays the flat pattern of a part out anew when the part has changed. While the part is no plane sheet, its flat
// pattern stays as it was and is marked as out of date, and the user is told why.
class FlatPatternKeeper final : public UloObjectObserver {
 public:
  FlatPatternKeeper() {
    static constexpr UloObserveKey allParts{&QNxPart::Meta};
    UloNotifier::NotifyOnEventTo(allParts, UloEventSet::Of({QNx::kComponentUpdate}, UloNotifier::kPost), this);
  }
  bool OnEvent(const UloEvent* event) override {
    const UloRef<QNxPart> part(event->SubjectRef());
    auto* parts = part ? FindInterface<IFxPart>(Ulo::InterfaceSet(part), HWxGuidForIFxPart()) : nullptr;
    const UloRef<QNxPart> flatPart = parts ? parts->GetFlatPatternPart() : nullptr;
    if (!flatPart || flatPart == part) return false;
    const auto unfolds = flatPart->FindAttribute<DYxFlatPatternPartAttribute>()->GetVQKFlatPatternConstraint();
    const ZOxBODY flat = LaidFlat(SheetOf(part, unfolds));
    if (flat) LayAnew(flatPart, flat);
    if (unfolds->IsEdited() == !flat) return false;
    unfolds->MarkEdited(!flat);
    if (!flat) (void)HWxWarning(kStays);
    const UloRef<LHxEntry> entry = KVxPartDoc::Of(part)->GetEntryOf(flatPart);
    if (entry) UloNotifier::NotifyOf(UloEvent(entry, 2), UloNotifier::kPost);  // its icon tells
    return false;
  }
};
const FlatPatternKeeper keeper;

// The face that stays where it is when the part is unfolded.
UloRef<QNxMatchedFace> Name(const UloRef<QNxPart>& part, const ZOxFACE& face) {
  const auto state = QNx::Make<QNxMatchedFace>(part->GetFragment());
  QNx::Make<QNxFaceId>(part->GetFragment(), part->GetBody(face), face, state, 0u, nullptr, NamingVersion_LATEST());
  return state;
}

// Lists both forms of the part below the document.
HWxResult ShowInBrowser(KVxPartDoc* document, const UloRef<QNxPart>& flat) {
  if (!document->IsFlatPatternDocument()) {
    HWX_TRY(document->ActivateSubType(KVxFlatPatternSubTypeCLSID));
    document->DemotePartEntry();
  }
  const UloRef<LHxEntry> top = document->GetBrowserRoot();
  const UloRef<KVxPartEntry> entry(Ulo::New<KVxPartEntry>(Ulo::SegmentOf(top), top, flat, UloRef<LHxEntry>(), false));
  UloNotifier::NotifyOf(QNxPartEvent(document->GetPrimaryPart(), QNx::kRepresentationAdded, entry), UloNotifier::kPost);
  entry->Touch(KVxForms::EntryManagerOf(document, flat).Get(), KVxEntryBase::E_All, nullptr);
  return {};
}

HWxResult LayOut(KVxPartDoc* document, const HWxGUID& guid) {
  const UloRef<QNxPart> folded = document->GetPrimaryPart();
  const ZOxBODY sheet = SheetOf(folded);
  if (!LaidFlat(sheet)) return Fail(kNoSheet, 113);
  const auto form = AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(document, guid);
  const UloRef<QNxBody> flat = form->GetPart()->GetStoredSolidBody();
  flat->SetBrowserLabel(HWxUtil::LoadHWxMessage(0x6026059A));
  YLxRequestUtil::RegisterRefs({form->GetPart(), flat});
  const auto mark = form->GetPart()->FindAttribute<DYxFlatPatternPartAttribute>();
  mark->GetVQKFlatPatternConstraint()->SetStartFace(Name(folded, LargestSide(sheet)));
  return ShowInBrowser(document, form->GetPart());
}
}  // namespace

HWxStringResource DYxFlatPatternCreateReq::GetRequestIdentity() const { return HWxStringResource(0x604BF260); }

HWxResult DYxFlatPatternCreateReq::_Execute(GZxSceneDoc* document) {
  auto* part = dynamic_cast<KVxPartDoc*>(document);
  if (!part) return Fail(kNoPart, 111);
  if (part->GetRepresentationManager()->NumRepresentations() > 1) return Fail(kOneOnly, 112);
  const UloRef<QNxPart> folded = part->GetPrimaryPart();
  // Also while a solid is edited, the whole part is unfolded.
  HWX_TRY(RollUtil::AtEnd(folded, [&] { return LayOut(part, guid_); }));
  return folded->UpdateComponent(false, nullptr);
}
