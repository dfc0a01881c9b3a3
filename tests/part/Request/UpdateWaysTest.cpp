/*
 * Checks that a part comes out the same whether an update takes shortcuts or not and whether it
 * runs on one thread or several. AddBlock writes transcript lines for two blocks that share named
 * dimensions. Play then puts the part through a rebuild, four edits and the undos, while Describe
 * turns bodies and failures into text. The text of the plain way is the yardstick for the others.
 * The same part is played repeatedly, so Play has to bring it back to where it started.
 */
#include <tbb/global_control.h>

#include <algorithm>
#include <cmath>
#include <sstream>

#include "Request/RebuildAllReq.h"
#include "hwx/HWxResultMessageParent.h"
#include "hwx/HWxText.h"
#include "qn/body/QNxBody.h"
#include "qn/compute/HWxHospital.h"
#include "qn/part/QNxPart.h"
#include "support/Bodies.h"
#include "support/InLine.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "yl/feature/EditParameterRequest.h"
#include "zo/cut/CutAll.h"
#include "zo/stored/AreEqual.h"

// An update leaves out what it can and does the rest side by side. None of that may be seen in a part.
namespace {
// Both flags switch a shortcut off when true, so true, true, 1 is the plain way.
struct Way {
  const char* name;
  bool cutsAll, followsAll;
  size_t threads;
};

std::wstring At(double x, const wchar_t* rest) { return InLine(x) + rest; }

// A block with a row of pockets and a hole, a rim that is rounded, a pin that stays beside what it cuts, and a boss
// whose height is a quotient. All blocks have their dimensions in common.
void AddBlock(std::vector<std::wstring>& lines, int unit) {
  // A block is 16 long and the next starts 20 further on, so a gap of 4 keeps them apart. A unit
  // adds 28 lines, so numbers from 100 and from 300 can't meet.
  const double x = 20 * unit;
  int number = 100 + 200 * unit;
  const auto add = [&](const std::wstring& line) {
    lines.push_back(line + L" |; " + std::to_wstring(number));
    // Later lines refer to what a line makes by its number plus one: the first line gets 100, the
    // call returns 101, and the block's body is 101.3.
    return std::to_wstring(number++ + 1);
  };
  const auto extrude = [&](const std::wstring& outline, const std::wstring& how) {
    add(LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane")");
    add(outline);
    const std::wstring profile = add(L"NFxProfileCreateReq");
    return add(L"Create Extrusion | Profile = UloRef " + profile + L".1 | " + how);
  };
  const std::wstring body = add(LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 16 6 4 | )"
                                L"Position = Point3 " +
                                At(x + 8, L",3,2")) +
                            L".3";
  const std::wstring ofBody = L" | Bodies = UloRefVect " + body;
  for (int i = 0; i < 4; ++i) {
    std::wstring points;
    for (const auto& [dx, y] : {std::pair(0.3, 1), {1.7, 1}, {1.7, 2}, {0.3, 2}, {0.3, 1}}) {
      points += L' ' + At(x + 2 * i + dx, L" ") + InLine(y);
    }
    // The first pocket of unit 0 defines deep and the other seven refer to it, so unit 0 has to be
    // replayed first. The same goes for bore and rim.
    extrude(L"RQxPolylineReq | Points = DoubleVect" + points,
            (unit + i ? L"Distance = String \"deep\"" : L"Distance = String \"deep = 10 mm\"") +
                (L" | Operation = Int 2" + ofBody));
  }
  extrude(L"RQxCircByCtrReq | Center = DoubleVect " + At(x + 10, L" 3 | Radius = Double 0.5"),
          (unit ? L"Distance = String \"bore\"" : L"Distance = String \"bore = 50 mm\"") +
              (L" | Operation = Int 2" + ofBody));
  add(L"Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @" + At(x + 16, L",3,4") +
      (unit ? L" | Radius0 = String \"rim\"" : L" | Radius0 = String \"rim = 5 mm\""));
  const std::wstring pin =
      add(LR"(RQxBaseCreateRequest | New Result Body = Bool true | Shape = String "Cylinder" | )"
          L"Size = DoubleVect 1 9 | Position = Point3 " +
          At(x + 13, L",3,0"));
  add(L"Create Combine | Blank Body = UloRef " + body + L" | Tool Bodies = UloRefVect " + pin +
      L".3 | Operation = Int 2 | Keep Tool Bodies = Bool true");
  // The height depends on bore: 3000 / 50 gives 60 mm, 3000 / 40 gives 75 mm, and a bore of 0
  // leaves the quotient without a value.
  extrude(L"RQxCircByCtrReq | Center = DoubleVect " + At(x + 8, L" 5 | Radius = Double 0.4"),
          LR"(Distance = String "3000 mm * mm / bore" | Operation = Int 3)" + ofBody);
}

// What a user sees of the part, and what later picks go by.
void Describe(KVxPartDoc* document, std::ostream& out) {
  for (const UloRef<QNxBody>& body : document->GetPart()->GetBodies()) {
    out << body->GetNodeId() << ": " << std::round(MeasuresOf(body).volume * 1e6) / 1e6;
    std::vector<zox::EntityName> ids;
    const zox::TopologyPtr shape = body->Present();
    if (shape) {
      for (const zox::Face& face : shape->Faces()) ids.push_back(face.name);
      for (const zox::Edge& edge : shape->Edges()) ids.push_back(edge.name);
    }
    // Sorted, so that a different order of faces and edges doesn't count as a difference.
    std::ranges::sort(ids);
    for (const zox::EntityName id : ids) out << ' ' << id;
    out << '\n';
  }
  const UloRef<HWxHospital> hospital = document->GetHospital();
  for (const UloRef<UloIDed>& patient : hospital ? hospital->GetPatients() : std::vector<UloRef<UloIDed>>()) {
    out << patient.Id() << ": " << HWxText::ToUtf8(hospital->GetTooltip(patient)) << '\n';
  }
}

// Each edit, and the way back.
std::string Play(KVxPartDoc* document, const Way& way) {
  // These three last until Play returns, so the rebuild, the edits and the undos run under the
  // same settings.
  const zox::CutAll cut(way.cutsAll);
  const zox::NeverEqual follow(way.followsAll);
  const tbb::global_control most(tbb::global_control::max_allowed_parallelism, way.threads);
  std::ostringstream out;
  int done = 0;
  const auto run = [&](const SmartPtr<GZxChangeRequest>& request) {
    HWxResultMessageParent messages;
    const HWxResult result = document->ProcessChangeRequest(request);
    out << std::hex << result.Code() << std::dec << '\n';
    for (const HWxResult& message : messages.Pending()) out << HWxUserMessages::Report("", message);
    messages.AbortMessages();
    Describe(document, out);
    // Counts the requests that succeeded, which is how many steps the loop at the end tries to
    // undo.
    done += result.IsOk();
  };
  run(new KVxRebuildAllRequest(document->GetPart()));
  // On a part at its start, 1 cm is the 10 mm that deep already has, so the first edit changes the
  // text but not the length.
  for (const auto& [name, text] :
       {std::pair(L"deep", L"1 cm"), {L"deep", L"20 mm"}, {L"bore", L"0 mm"}, {L"bore", L"40 mm"}}) {
    run(new RQxEditParameterRequest(name, text));
  }
  for (; done > 0 && document->Undo(); --done) Describe(document, out);
  return out.str();
}
}  // namespace

TEST(UpdateWays, GiveTheSamePart) {
  Part part;
  std::vector<std::wstring> lines;
  for (int unit = 0; unit < 2; ++unit) AddBlock(lines, unit);
  ASSERT_OK(Replay(part, lines));
  const std::string plain = Play(part, {"plain", true, true, 1});
  // Makes sure that the edits reach a failure; otherwise the comparisons below would say nothing
  // about how failures are reported.
  EXPECT_NE(plain.find("can no longer be computed"), std::string::npos);
  for (const Way& way : {Way{"cuts near the tools only", false, true, 1},
                         {"stops at equal results", true, false, 1},
                         {"side by side", true, true, 8},
                         {"all", false, false, 8}}) {
    EXPECT_EQ(Play(part, way), plain) << way.name;
  }
}
