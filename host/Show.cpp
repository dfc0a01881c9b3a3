/*
 * Prints a design document as text. For an assembly, Show lists the components recursively and
 * multiplies their placements on the way down to the box of each part. For a part it writes the
 * browser rows, then the named parameters, then the bodies with their measures and the mass of the
 * whole. The rows follow the browser tree through a context whose path grows by one entry per
 * level, and a sketch adds lines for what has no row. WarnOfSickFeatures stands apart: it prints
 * no listing but raises warnings and tells whether there were any.
 */
#include "Show.h"

#include <algorithm>
#include <cmath>
#include <iomanip>
#include <ostream>

#include "gz/GZxSceneDoc.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxFormat.h"
#include "hwx/HWxText.h"
#include "hwx/HWxUtil.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxContext.h"
#include "lh/LHxEntry.h"
#include "others/ufr/UFRx.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserCollector.h"
#include "qn/browser/QNxBrowserNodes.h"
#include "qn/compute/HWxHospital.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxProfile.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxReal.h"
#include "qn/units/QNxUnitManager.h"
#include "yl/JUxIFxMassProp.h"
#include "zo/body/Measure.h"
#include "zo/cut/Operations.h"
#include "zo/handles/ZOxENTITY.h"

namespace {
std::string Utf8(const std::wstring& text) { return HWxText::ToUtf8(text); }

// The part of a document in the form that is shown, folded or flat
UloRef<QNxPart> PartOf(GZxSceneDoc* document) { return UloRef<QNxPart>(document->GetDesignUnit()); }

// Whether a row has its reference beside it, for lines may name it. Other rows than the first also stand for the part.
bool IsNamedInLines(const UloRef<UloIDed>& object, bool isFirst) {
  return UloRef<QNxFeature>(object) || UloRef<QNxBody>(object) || UloRef<QNxSketch>(object) ||
         UloRef<QNxGeometry3>(object) || UloRef<QNxBrowserCollector>(object) || UloRef<QNxStopNode>(object) ||
         (isFirst && UloRef<QNxPart>(object));
}

void Append(std::wstring& text, std::size_t column, const std::wstring& more) {
  // Pads to the column but keeps at least two blanks between. For column 32, a text of 10
  // characters grows to 32, while one of 35 grows to 37 and pushes the rest of its line to the
  // right.
  text.resize(std::max(text.size() + 2, column), L' ');
  text += more;
}

// Profiles, paths and single points have no rows, but lines name them.
void ShowInSketch(const UloRef<QNxSketch>& sketch, std::size_t column, std::ostream& out) {
  const auto show = [&](const std::wstring& name, const UloRef<UloIDed>& object) {
    std::wstring text = std::wstring(column, L' ') + name;
    const std::wstring number = SVxUtil::GetTranscriptMgr()->GetNumber(object);
    if (!number.empty()) Append(text, 32, number);
    Append(text, 40, GZxTranscriptMgr::GetPlace(object));
    out << Utf8(text) << '\n';
  };
  for (QNxFragmentIterator at(sketch->GetFragment()); const UloRef<QNxNode> node = at.Next();) {
    const UloRef<QNxWireDriver> driver(node);
    QNxNodeSet sketches;
    if (driver) driver->GetSketches(sketches);
    // A driver may draw on several sketches, so it is listed below each sketch that it uses.
    if (sketches.Contains(sketch)) show(UloRef<QNxProfileBase>(node) ? L"profile" : L"path", node);
  }
  const UloRef<QNxPlanarSketch> planar(sketch);
  if (!planar) return;
  const auto isCurve = [](const UloRef<QNxNode>& user) { return !!UloRef<QNxCurve2>(user); };
  for (const UloRef<QNxGeometry2>& geometry : planar->GetGeometries()) {
    const UloRef<QNxPoint2> point(geometry);
    // Points that a curve uses, such as its ends, are left out; only those that stand alone get a
    // line.
    if (!point || std::ranges::any_of(point->Users(), isCurve)) continue;
    const WrgPoint2d& place = point->GetPosition();
    show(HWx::FormatString16(L"point %g %g", place.x, place.y), geometry);
  }
}

// Rows that hide themselves hide what is below them.
void ShowRows(const LHxContext& context, std::ostream& out) {
  for (const UloRef<LHxEntry>& entry : context.Entries()) {
    const LHxRow row = context.Row(entry);
    if (!row.ShouldDisplay) continue;
    // The length of the path is the depth: rows at the top have 0 and are indented by two blanks,
    // their children by four.
    const std::size_t depth = context.Path().GetEntries().size();
    std::wstring text = std::wstring(2 * depth + 2, L' ') + row.Text;
    const UloRef<QNxNode> node(entry->Subject());
    if (node && node->IsIndirectlySuppressed()) text += L"  [suppressed with something that it needs]";
    const UloRef<QNxDerivedCollector> link(node);
    // The state icon's tooltip normally tells the state. A derived link that is out of date but
    // has no such tooltip falls back on that of its main icon.
    const std::wstring& state =
        row.StateIconTooltip.empty() && link && link->IsOutOfDate() ? row.IconTooltip : row.StateIconTooltip;
    if (!state.empty()) text += L"  [" + state + L']';
    if (IsNamedInLines(entry->Subject(), depth == 0)) {
      const std::wstring number = SVxUtil::GetTranscriptMgr()->GetNumber(entry->Subject());
      if (!number.empty()) Append(text, 32, number);
      Append(text, 40, GZxTranscriptMgr::GetPlace(entry->Subject()));
    }
    out << Utf8(text) << '\n';
    if (const UloRef<QNxSketch> sketch(entry->Subject()); sketch) ShowInSketch(sketch, 2 * depth + 4, out);
    ShowRows(LHxContext(context.Path().Extended(entry)), out);
  }
}

// The owner of a parameter: the first feature, or other row, that is made from it, with all that stands below one row.
std::wstring OwnerOf(const UloRef<QNxNode>& parameter) {
  // Searches the users level by level, as the set grows while it is walked, so a nearer user is
  // met before one further away.
  QNxNodeSet users(parameter->Users());
  for (std::size_t i = 0; i < users.Count(); ++i) {
    const UloRef<QNxNode> user = users.Nodes()[i];
    if (!user) continue;
    const bool isRow = UloRef<QNxFeature>(user) || UloRef<QNxGeometry3>(user);
    const UloRef<QNxNode> top = isRow ? QNxBrowserUtil::GetTopLevelBrowserParent(user) : nullptr;
    // A feature or geometry that the browser doesn't show is passed over, but its own users are
    // still searched. One that is shown gives the label of its topmost row, or its own when it has
    // no parent there.
    if (isRow && user->IsBrowserVisible()) return (top ? top : user)->GetBrowserLabel();
    users.Add(user->Users());
  }
  return {};
}

void ShowParameters(GZxSceneDoc* document, std::ostream& out) {
  const auto parameters = QNxParamUtil::GetNamedParameters(PartOf(document)->GetFragment());
  if (parameters.empty()) return;
  out << "Parameters\n";
  for (const UloRef<QNxScalar>& parameter : parameters) {
    const UloRef<QNxReal> real(parameter);
    if (!real || real->IsInternalParameter()) continue;
    std::wstring typed;
    (void)real->GetDisplayValue(document->GetUnitMgr(), typed);
    const QNxUnitComplex unit = real->GetUnitType().InstanceAllDefaults(document->GetUnitMgr()->CurrentSystem());
    const std::wstring value = unit.ReconstructString(real->GetValue(), QNxUnitComplex::E_ValueAndUnit, 10);
    std::wstring text = L"  " + parameter->GetName() + L" = " + typed;
    // The value is added only when it tells more than what was typed. With the unit mm, a typed
    // "10" that comes to "10 mm" is shown once, while "2 * 5 mm" becomes "= 2 * 5 mm = 10 mm".
    if (typed != value && typed + L' ' + unit.Name() != value) text += L" = " + value;
    if (const std::wstring owner = OwnerOf(parameter); !owner.empty()) Append(text, 32, owner);
    out << Utf8(text) << '\n';
  }
}

// Two corners. Boxes are a little larger than their bodies.
void ShowBox(const BBox& box, const QNxUnitComplex& length, std::ostream& out) {
  auto coordinate = [unit = length.ToInternal()](double value) {
    constexpr double steps = 1e6;
    // Rounds in internal units first and then converts: with a factor of 0.1, 1.23456789 becomes
    // 1.234568 and prints as 12.3457 at the stream's default precision. A tiny negative value
    // rounds to -0, which adding 0.0 turns into 0.
    return std::round(value * steps) / steps / unit + 0.0;  // no -0
  };
  auto point = [&](const WrgPoint3d& at) {
    out << '(' << coordinate(at.x) << ", " << coordinate(at.y) << ", " << coordinate(at.z) << ')';
  };
  point(box.Min());
  out << " to ";
  point(box.Max());
  out << ' ' << Utf8(length.Name()) << '\n';
}

void ShowBodies(GZxSceneDoc* document, std::ostream& out) {
  const QNxUnitSystem* units = document->GetUnitMgr()->CurrentSystem();
  // Area and volume are products of the document's length unit, so all figures follow the user's
  // choice of that unit.
  const QNxUnitComplex length = units->Length(), area({units->Length(), units->Length()}),
                       volume({units->Length(), units->Length(), units->Length()});
  // Exact enough to compare with a value from elsewhere.
  auto in = [](const QNxUnitComplex& unit, double value) {
    return Utf8(unit.ReconstructString(value, QNxUnitComplex::E_ValueAndUnit, 10));
  };

  out << "Bodies\n";
  for (const UloRef<QNxBody>& body : PartOf(document)->GetBodies()) {
    const zox::TopologyPtr shape = body->GetModelerBody().Topology();
    if (!shape) continue;
    zox::Measures measures;
    out << "  " << Utf8(body->GetBrowserLabel()) << '\n';
    // A body that can't be measured shows the reason in place of its figures, and the listing goes
    // on with the next.
    if (const HWxResult measured = zox::Measure(*shape, measures); !measured.IsOk()) {
      out << "    " << Utf8(measured.Text()) << '\n';
      continue;
    }
    // Only a solid encloses a volume; other bodies show just area and box.
    if (shape->IsSolid()) out << "    volume  " << in(volume, measures.volume) << '\n';
    out << "    area    " << in(area, measures.area) << "\n    box     ";
    ShowBox(zox::BoxOf(*shape), units->Length(), out);
  }
  auto* mass = FindInterface<IFxMassProp>(GZx::InterfaceSet(document), HWxGuidForIFxMassProp());
  ZOxMassPropState whole;
  // The mass comes last, so leaving early here drops nothing but the mass section.
  if (!mass || !mass->GetMassProperties({}, whole, HWxGUID(), 0)) return;
  // The mass is divided by 1000 before it is formatted in the document's unit: 2500 goes in as
  // 2.5.
  const double grams = 1000;
  out << "Mass\n  " << in(units->Mass(), whole.mass / grams) << ", density " << whole.density << " g/cm^3\n";
}

// The box of a part's bodies where the part is placed
BBox BoxOf(const UloRef<QNxPart>& part, const WrgMatrix3d& place) {
  BBox box;
  for (const UloRef<QNxBody>& body : part->GetBodies()) {
    zox::TopologyPtr shape = body->GetModelerBody().Topology();
    // Transform puts the moved shape into the same variable, so the box has to be taken after it.
    // Moving the shape rather than its box keeps the box tight when the part is turned. Bodies
    // without a shape, or that fail to move, are left out.
    if (shape && zox::Transform(*shape, place, shape).IsOk()) box.AddBox(zox::BoxOf(*shape));
  }
  return box;
}

// Each has its number before it, by which a shrink-wrap names it.
void ShowComponents(const UloRef<QNxAssembly>& assembly, const WrgMatrix3d& place, const QNxUnitComplex& length,
                    int depth, std::ostream& out) {
  constexpr std::uint32_t kMissing = 0x604B5F5B;
  for (const UloRef<QNxComponentInstance>& instance : assembly->GetInstances()) {
    const UloRef<UFRxInstance> file = instance->GetComponentDef()->GetUFRxInstance();
    // The width applies only to the empty string that follows, which gives two blanks per level.
    out << std::setw(2 * depth) << "" << instance->GetNodeId() << "  "
        << Utf8(UFRx::FileNameAndExt(file->PathLoc().DocPath()));
    const UloRef<QNxComponent> component = instance->GetComponent();
    // The outer placement stands on the left, so a part in a subassembly is placed by top *
    // subassembly * own, and its box is in the coordinates of the top assembly.
    const WrgMatrix3d there = place * instance->GetPlace();
    if (const UloRef<QNxPart> part(component); part) {
      out << "  ";
      ShowBox(BoxOf(part, there), length, out);
    } else if (const UloRef<QNxAssembly> inner(component); inner) {
      out << '\n';
      ShowComponents(inner, there, length, depth + 1, out);
    } else {
      // Reached when the component is neither a part nor an assembly, which includes a null one;
      // its file name is already printed.
      out << "  [" << Utf8(HWxUtil::LoadHWxMessage(kMissing)) << "]\n";
    }
  }
}
}  // namespace

void Show(GZxSceneDoc* document, std::ostream& out) {
  // An assembly is done with here, since what follows works on the bodies and parameters of a
  // part.
  if (const UloRef<QNxAssembly> assembly(document->GetDesignUnit()); assembly) {
    out << "Components\n";
    return ShowComponents(assembly, {}, document->GetUnitMgr()->CurrentSystem()->Length(), 1, out);
  }
  const LHxContext top(LHxAbsPath(document->GetDefaultArrangement()));
  out << "Browser\n";
  ShowRows(top, out);
  ShowParameters(document, out);
  ShowBodies(document, out);
}

bool WarnOfSickFeatures(GZxSceneDoc* document) {
  constexpr std::uint32_t kSick = 0xA04BF204;
  const UloRef<QNxPart> part = PartOf(document);
  bool isAny = false;
  // Without a part the list is empty and the answer is false.
  for (const UloRef<QNxFeature>& feature : part ? part->GetAllFeatures() : std::vector<UloRef<QNxFeature>>()) {
    // A suppressed feature isn't computed on purpose, so it gives no warning.
    if (!feature->IsComatose() || !feature->IsUnsuppressed()) continue;
    const std::wstring reason = HWxHospital::Of(document->GetUloDb())->GetTooltip(feature);
    (void)HWxWarning(kSick, {feature->GetBrowserLabel(), reason});
    // The loop goes on after the first one, so that the user hears of each.
    isAny = true;
  }
  return isAny;
}
