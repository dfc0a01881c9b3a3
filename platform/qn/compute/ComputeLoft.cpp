#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/FacesBeside.h"
#include "qn/compute/LoftForm.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateRow.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxCurvePlace.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxNumber.h"
#include "qn/units/QNxReal.h"
#include "zo/entities/EdgePoints.h"
#include "zo/loft/Loft.h"
#include "zo/wires/Wires.h"

using namespace QNxLoftState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeLoft"};
constexpr uint32_t E_SectionGone = 0xE00D0230;

using Row = UloRef<QNxStateRow>;

// Finds the faces at a section or rail, with which the sides go on.
HWxResult GetFaces(QNxFeatureStep& step, const Row& row, int type, zox::LoftCondition& condition) {
  using EWay = zox::LoftCondition::EWay;
  condition.way = type == QNxLoftTangentTypeEnum::E_Smooth ? EWay::Smooth : EWay::Tangent;
  std::vector<FaceBeside> faces;
  HWX_TRY(GetFacesBeside(step, row->State<QNxWireSet>(QNxLoftSectionState::kProfile), faces));
  for (const auto& [body, face] : faces) condition.faces.push_back({body, face});
  return {};
}

// Reads how the sides set out. Without a weight they do so as they like.
HWxResult GetCondition(QNxFeatureStep& step, const Row& row, zox::LoftCondition& condition) {
  using enum QNxLoftSectionState::EPosition;
  using EWay = zox::LoftCondition::EWay;
  condition.weight = row->Value(kWeight);
  if (!(condition.weight > 0)) return {};
  condition.way = EWay::Angle;
  condition.isFlipped = row->IsTrue(kFlip);
  if (const auto angle = row->State<QNxReal>(kAngle)) condition.angle = angle->GetValue();
  if (const auto plane = row->State<QNxPlane>(kTangentPlane)) condition.normal = plane->GetPlane().normal();
  if (!row->State<QNxWireSet>(kProfile)) {
    condition.way = EWay::Tangent;  // a point has only its plane
    return {};
  }
  const int type = row->Choice(kTangentType);
  return type == QNxLoftTangentTypeEnum::E_Free ? HWxResult() : GetFaces(step, row, type, condition);
}

HWxResult GetSections(QNxFeatureStep& step, zox::LoftForm& form) {
  using enum QNxLoftSectionState::EPosition;
  const std::vector<Row> rows = step.Rows(kSections);
  if (rows.empty()) return Fail(E_SectionGone, 161);
  for (const Row& row : rows) {
    zox::LoftSection& section = form.sections.emplace_back();
    if (const auto wires = row->State<QNxWireSet>(kProfile)) {
      std::vector<zox::TopologyPtr> shapes;
      HWX_TRY(step.GetWires(wires, shapes));
      if (shapes.empty()) return Fail(E_SectionGone, 76);
      HWX_TRY(zox::MakeLoftSection(shapes, section));
    } else {
      const auto point = row->State<QNxPoint3>(kPoint);
      if (!point || point->IsNull()) return Fail(E_SectionGone, 80);
      section.point = point->GetPoint();
    }
    const bool isEnd = row == rows.front() || row == rows.back();
    if (isEnd && !form.isClosed) HWX_TRY(GetCondition(step, row, section.condition));
  }
  return {};
}

// Reads the rails, or the line along which the sections stand.
HWxResult GetGuides(QNxFeatureStep& step, bool isLine, zox::LoftForm& form) {
  using enum QNxLoftSectionState::EPosition;
  const std::vector<Row> rows = step.Rows(kRails);
  for (const Row& row : rows) {
    std::vector<zox::TopologyPtr> wires;
    HWX_TRY(step.GetWires(row->State<QNxWireSet>(kProfile), wires));
    if (wires.size() != 1) return Fail(E_SectionGone, 97);
    if (isLine) {
      form.path = wires.front();
      continue;
    }
    zox::LoftRail& rail = form.rails.emplace_back(wires.front());
    const int type = row->Choice(kTangentType);  // holds whatever the weight
    if (type != QNxLoftTangentTypeEnum::E_Free) HWX_TRY(GetFaces(step, row, type, rail.condition));
  }
  return isLine && !form.path ? Fail(E_SectionGone, 106) : HWxResult();
}

// Reads the areas that the outline is to have. Those that only tell what there is have no effect.
void GetAreas(QNxFeatureStep& step, zox::LoftForm& form) {
  using enum QNxLoftAreaState::EPosition;
  for (const Row& row : step.Rows(kAreas)) {
    if (!row->IsTrue(kDriving)) continue;
    zox::LoftArea& area = form.areas.emplace_back();
    const auto section = row->State<QNxInt>(kSection);
    area.at.section = section ? section->GetValue() : -1;
    area.at.isShare = row->IsTrue(kByShare);
    area.at.distance = row->Value(area.at.isShare ? kShare : kDistance);
    area.isFactor = !row->IsTrue(kByArea);
    area.area = row->Value(area.isFactor ? kScale : kArea);
    if (area.area == 0) form.areas.pop_back();  // it has none yet, and takes the one that the loft has there
  }
}

// Finds a mapped point: a point itself, or a share of the way along a curve or an edge.
HWxResult FindPoint(QNxFeatureStep& step, const UloRef<QNxState>& on, double share, WrgPoint3d& point) {
  if (const UloRef<QNxPoint3> known(on); known) {
    point = known->GetPoint();
    return {};
  }
  if (const UloRef<QNxCurve2> curve(on); curve && curve->IsWhole() && curve->GetPlanarSketch()) {
    const WrgMatrix3d& sketch = curve->GetPlanarSketch()->GetTransform()->GetTransform();
    point = QNxCurvePlace::On(QNxCurve2Traversal(curve), share).PointIn(sketch);
    return {};
  }
  if (const UloRef<QNxCurve3> curve(on); curve && curve->IsWhole()) {
    zox::TopologyPtr wire;
    const zox::SpaceCurve shape = curve->GetShape();
    HWX_TRY(zox::MakeWire(step.Name(), {&shape, 1}, wire));
    point = zox::PointOnEdge(*wire, 0, share);
    return {};
  }
  QNxFeatureStep::Place place;
  HWX_TRY(step.Find(UloRef<QNxEdge>(on), place));
  point = zox::PointOnEdge(*place.shape, place.entities.front(), share);
  return {};
}

// Reads the points that belong together: a row for each section, and so on for the next ones.
HWxResult GetMapping(QNxFeatureStep& step, zox::LoftForm& form) {
  using enum QNxLoftMapPointState::EPosition;
  const std::vector<Row> rows = step.Rows(kMapPoints);
  if (rows.size() % form.sections.size() != 0) return Fail(E_SectionGone, 160);
  for (std::size_t i = 0; i < rows.size(); ++i) {
    if (i % form.sections.size() == 0) form.mapping.emplace_back();
    const auto share = rows[i]->State<QNxNumber>(kShare);
    HWX_TRY(FindPoint(step, rows[i]->State<QNxState>(kOn), share ? share->GetValue() : 0,
                      form.mapping.back().emplace_back()));
  }
  return {};
}

HWxResult GetForm(QNxFeatureStep& step, zox::LoftForm& form) {
  const int guided = step.Choice(kType);
  form.isSheet = step.Choice(kOperation) == QNxOperationEnum::E_Surface;
  // A loft of two sections can't go round: it stays open until it has a third one.
  form.isClosed = step.IsTrue(kClosed) && step.Rows(kSections).size() > 2;
  form.mergesFaces = step.IsTrue(kMergesFaces) && guided != QNxLoftTypeEnum::E_CentreLine;
  HWX_TRY(GetSections(step, form));
  HWX_TRY(GetGuides(step, guided != QNxLoftTypeEnum::E_Rails, form));
  if (guided == QNxLoftTypeEnum::E_Area) GetAreas(step, form);
  return GetMapping(step, form);
}

}  // namespace

HWxResult GetLoftForm(const UloRef<QNxFeature>& loft, zox::LoftForm& form) {
  QNxFeatureStep step(loft, nullptr);
  return GetForm(step, form);
}

HWxResult ComputeLoft(QNxFeatureStep& step) {
  zox::LoftForm form;
  HWX_TRY(GetForm(step, form));
  zox::TopologyPtr made;
  HWX_TRY(zox::Loft(step.Name(), form, made));
  return LeaveSolidOrSheet(step, kOperation, kSheet, kBodies, made, true);
}
