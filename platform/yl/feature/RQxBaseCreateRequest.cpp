/*
 * Brings bodies into a part as a base feature, either ready ones or a block, cylinder or polygon
 * made here from its size. Constructors, factories or a line set the inputs, ValidateInputs makes
 * the body of a shape and checks that nothing is missing, and _Execute makes the feature, fills
 * its input and registers the references. With several bodies members_ has them all and body_ is
 * the first of them, so a check of body_ serves both cases.
 */
#include "yl/feature/RQxBaseCreateRequest.h"

#include <algorithm>

#include "gz/GZxSceneDoc.h"
#include "hwx/HWxGuidForIFx.h"
#include "qn/body/IFxBodyManagerUtil.h"
#include "qn/body/QNxMultiBody.h"
#include "qn/feature/QNxBaseFeatUtil.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxTranslatorCreateIFOHelper.h"
#include "qn/part/QNxPart.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/feature/BaseFeature.h"
#include "yl/feature/RollUtil.h"
#include "zo/body/KernelCall.h"
#include "zo/body/Reach.h"
#include "zo/cut/Sheets.h"
#include "zo/entities/Bodies.h"
#include "zo/handles/BodyRecord.h"
#include "zo/handles/BodyText.h"
#include "zo/stored/BodyShape.h"
#include "zo/wires/Wires.h"

namespace {
constexpr HWxSource Fail{"yl\\RQxBaseCreateRequest"};
constexpr std::uint32_t kNoBody = 0xE04BF210, kNoPart = 0xE04BF211, kBadSize = 0xE04BF222, kTooFar = 0xE04BF223,
                        kBadShape = 0xE04BF224;
constexpr std::uint32_t kIdentity = 0x604BF210;
constexpr wchar_t kBlock[] = L"Block", kCylinder[] = L"Cylinder", kPolygon[] = L"Polygon";

// A flat surface between corners, which come as coordinates one after the other.
HWxResult MakePolygon(const std::vector<double>& corners, const WrgPoint3d& at, ZOxBODY& made) {
  // Three corners are the least, so nine numbers; 10 numbers fail because the last corner would be
  // incomplete.
  if (corners.size() < 9 || corners.size() % 3) return Fail(kBadShape, 103);
  std::vector<WrgPoint3d> points;
  for (std::size_t i = 0; i < corners.size(); i += 3) {
    points.emplace_back(at.x + corners[i], at.y + corners[i + 1], at.z + corners[i + 2]);
  }
  std::vector<zox::SpaceCurve> sides(points.size());
  for (std::size_t i = 0; i < sides.size(); ++i) {
    sides[i].source = i + 1;
    // The last side returns to the first corner: with 4 points side 3 runs from point 3 to point
    // 0. Callers therefore don't repeat the first corner.
    sides[i].points = {points[i], points[(i + 1) % points.size()]};
  }
  zox::TopologyPtr outline, sheet;
  // The wire and the sheet are tried together; whichever of them fails, the caller gets the same
  // error for a bad shape.
  const bool isArea = zox::Attempt([&] {
    HWX_TRY(zox::MakeWire(1, sides, outline));
    return zox::AreaSheet(1, {&outline, 1}, sheet);
  });
  if (!isArea) return Fail(kBadShape, 104);
  made = zox::make_body(std::move(sheet));
  return {};
}
}  // namespace

RQxBaseCreateRequest::RQxBaseCreateRequest(const ZOxBODY& body, const UloRef<QNxPart>& part, bool solid, bool,
                                           bool update, const UloRef<OYxCollector>&, bool, bool newResultBody, bool,
                                           bool, QNxTranslatorCreateIFOHelper* importHelper, bool, bool)
    : part_(part),
      body_(body),
      solid_(solid),
      newResultBody_(newResultBody),
      update_(update),
      importHelper_(importHelper) {}

RQxBaseCreateRequest::RQxBaseCreateRequest(const UloRef<QNxPart>& part, const wchar_t* shape, std::vector<double> size,
                                           const WrgPoint3d& position)
    : part_(part), shape_(shape), size_(std::move(size)), position_(position) {}

SmartPtr<RQxBaseCreateRequest> RQxBaseCreateRequest::Several(const UloRef<QNxPart>& part, std::vector<ZOxBODY> members,
                                                             bool joinsSolids) {
  // An empty list leaves body_ null, which ValidateInputs reports as kNoBody. The update is off,
  // so _Execute returns without UpdateToEnd.
  const SmartPtr<RQxBaseCreateRequest> request =
      new RQxBaseCreateRequest(members.empty() ? ZOxBODY() : members.front(), part, joinsSolids, false, false);
  request->members_ = std::move(members);
  return request;
}

SmartPtr<RQxBaseCreateRequest> RQxBaseCreateRequest::Block(const UloRef<QNxPart>& part, double x, double y, double z,
                                                           const WrgPoint3d& position) {
  return new RQxBaseCreateRequest(part, kBlock, {x, y, z}, position);
}

SmartPtr<RQxBaseCreateRequest> RQxBaseCreateRequest::Polygon(const UloRef<QNxPart>& part,
                                                             const std::vector<WrgPoint3d>& corners) {
  std::vector<double> coordinates;
  // The corners become one flat list, as MakePolygon and the line's Size take them: 4 corners give
  // 12 numbers.
  for (const WrgPoint3d& corner : corners) coordinates.insert(coordinates.end(), {corner.x, corner.y, corner.z});
  return new RQxBaseCreateRequest(part, kPolygon, std::move(coordinates), {});
}

SmartPtr<RQxBaseCreateRequest> RQxBaseCreateRequest::Cylinder(const UloRef<QNxPart>& part, double radius, double height,
                                                              const WrgPoint3d& position) {
  return new RQxBaseCreateRequest(part, kCylinder, {radius, height}, position);
}

HWxStringResource RQxBaseCreateRequest::GetRequestIdentity() const { return kIdentity; }

HWxResult RQxBaseCreateRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  HWX_TRY(YLxChildRequest::InitFromTranscript(document, line));
  // A line that tells no part means the design unit of the document.
  if (!part_ && document) part_ = UloRef<QNxPart>(document->GetDesignUnit());
  return {};
}

void RQxBaseCreateRequest::Inputs(YLxLine& line) {
  line.Later(L"Part", part_);
  line.Later(L"Solid", solid_);
  line.Later(L"New Result Body", newResultBody_);
  line.Later(L"Update", update_);
  line.Later(L"Shape", shape_, "Block, Cylinder or Polygon");
  // A shape is written by its size and position instead of its geometry, and a replay makes the
  // body again from these. Only bodies that were handed in go on the line as text.
  if (shape_.empty() && !line.Has(L"Size")) {
    Bodies(line);
  } else {
    line(L"Size", size_);
    line.Later(L"Position", position_, "centre of a block, foot of a cylinder");
  }
}

void RQxBaseCreateRequest::Bodies(YLxLine& line) {
  std::vector<std::wstring> texts;
  if (line.IsWriting()) std::ranges::transform(members_, std::back_inserter(texts), zox::ToText);
  line.IfAny(L"Bodies", texts);
  // Members go under Bodies and a single body under Body, never both, so that reading can tell the
  // two cases apart.
  std::wstring text = line.IsWriting() && members_.empty() ? zox::ToText(body_) : std::wstring();
  line.IfAny(L"Body", text);
  if (!line.IsReading()) return;
  std::ranges::transform(texts, std::back_inserter(members_), zox::BodyFromText);
  // The first member becomes body_ here too, as in Several.
  body_ = members_.empty() ? zox::BodyFromText(text) : members_.front();
}

HWxResult RQxBaseCreateRequest::MakeBody() {
  // Without a shape the body was handed in or read from the line, and there is nothing to make.
  if (shape_.empty()) return {};
  if (!zox::IsNear(position_)) return Fail(kTooFar, 107);
  if (shape_ == kPolygon) {
    // A polygon gives a sheet, so the flag is turned off whatever the caller or the line said.
    solid_ = false;
    return MakePolygon(size_, position_, body_);
  }
  const bool isBlock = shape_ == kBlock;
  if (!isBlock && shape_ != kCylinder) return Fail(kBadShape, 101);
  // The count has to be right before the sizes are used by index below: x, y and z for a block,
  // radius and height for a cylinder.
  if (size_.size() != (isBlock ? 3 : 2)) return Fail(kBadShape, 102);
  if (!std::ranges::all_of(size_, zox::IsLength)) return Fail(kBadSize, 106);
  return isBlock ? zox::make_cuboid(size_[0], size_[1], size_[2], body_, position_)
                 : zox::make_cylinder(size_[0], size_[1], body_, position_);
}

HWxResult RQxBaseCreateRequest::ValidateInputs(GZxSceneDoc*) {
  if (!part_) return Fail(kNoPart, 111);
  HWX_TRY(MakeBody());
  // One null member fails the whole request, so no feature is made from just some of the bodies.
  const bool areAll = std::ranges::all_of(members_, [](const ZOxBODY& member) { return !!member; });
  return body_ && areAll ? HWxResult() : Fail(kNoBody, 112);
}

HWxResult RQxBaseCreateRequest::_Execute(GZxSceneDoc* document) {
  // A shape that hasn't been validated yet gets its body here; one whose body is there isn't made
  // a second time.
  if (!body_) HWX_TRY(ValidateInputs(document));
  RollUtil::ComputeWhatWaits(part_);
  // The last argument must agree with members_, since the input state is treated as a QNxMultiBody
  // below whenever there are members.
  feature_ = MakeBaseFeature(part_, solid_, newResultBody_, importHelper_ != nullptr, !members_.empty());
  const UloRef<QNxBody> input = feature_->State<QNxBody>(QNxBase::kInput),
                        result = feature_->State<QNxBody>(QNxBase::kResult);
  // All members go into the one input, in their order; a single body goes into it directly.
  for (const ZOxBODY& member : members_) QNxBaseFeatUtil::BringIn(UloRef<QNxMultiBody>(input), *member.Topology());
  if (members_.empty()) QNxBaseFeatUtil::BringIn(input, body_);
  part_->MakeBrowserVisible(feature_, {}, {}, QNxBrowserUtil::eAfter);
  CreateBodyUtil::GetBodyNode(part_, result);

  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  const int id = transcript.GetNextRefRequestId();
  // Later lines name these objects by request and number, as in UloRef 12.1. Input 1, feature 2
  // and result 3 must keep their numbers, or recorded lines would mean another object.
  transcript.RegisterRef(id, 1, UloRef<UloIDed>(input));
  transcript.RegisterRef(id, 2, UloRef<UloIDed>(feature_));
  transcript.RegisterRef(id, 3, UloRef<UloIDed>(result));

  // The interface may not be there; the feature is then made without telling it.
  if (auto* bodies = Ulo::StaticInterfaceSet()->Find<IFxBodyManagerUtil>(HWxGuidForIFxBodyManagerUtil())) {
    bodies->FeatureCreated(feature_);
  }
  if (importHelper_) importHelper_->AddBaseFeature(part_, feature_);
  // Without the update the request ends as a success, and bringing the part up to its end is left
  // to the caller.
  return update_ ? RollUtil::UpdateToEnd(part_) : HWxResult();
}
