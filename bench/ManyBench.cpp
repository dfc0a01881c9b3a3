// Hundreds of holes, edges and side faces take a time that grows with their number: four times as many take about four
// times as long, and not sixteen times.
#include <benchmark/benchmark.h>

#include <cmath>
#include <string>
#include <vector>

#include "NewPart.h"
#include "gz/GZxTranscriptMgr.h"

namespace {

using Lines = std::vector<std::wstring>;

// Plain numbers are centimetres, so 0.3 is 3 mm.
std::wstring Text(double value) { return std::to_wstring(value); }
// Puts a space before each number, so the result can directly follow a type such as DoubleVect.
std::wstring Numbers(const std::vector<double>& values) {
  std::wstring text;
  for (const double value : values) text += L' ' + Text(value);
  return text;
}

// A plate of 5 mm with room for a square of holes, 10 mm from each other; it is the body 13.2.
Lines Plate(int side) {
  // The centres are at 1 to side, which leaves 1 cm from the outer ones to the edge.
  const double end = side + 1;
  return {L"RQxPolylineReq | Points = DoubleVect" + Numbers({0, 0, end, 0, end, end, 0, end, 0, 0}) + L" |; 10",
          L"NFxProfileCreateReq |; 11",
          L"Create Extrusion | Profile = UloRef 12.1 | Distance = String \"5 mm\" | Operation = Int 1 |; 12",
          L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; 20"};
}

// Cuts outlines out of the plate, which stand in a square.
template <class Outline>
Lines Cut(int side, Outline outline) {
  Lines lines = Plate(side);
  int number = 100;
  for (int x = 1; x <= side; ++x) {
    for (int y = 1; y <= side; ++y) lines.push_back(outline(x, y) + L" |; " + std::to_wstring(number++));
  }
  const std::wstring profile = std::to_wstring(number + 1) + L".1";
  lines.push_back(L"NFxProfileCreateReq |; " + std::to_wstring(number));
  lines.push_back(L"Create Extrusion | Profile = UloRef " + profile +
                  L" | Distance = String \"5 mm\" | Operation = Int 2 | Bodies = UloRefVect 13.2 |; 10000");
  return lines;
}

std::wstring Circle(int x, int y) {
  return L"RQxCircByCtrReq | Center = DoubleVect" + Numbers({1.0 * x, 1.0 * y}) + L" | Radius = Double 0.3";
}
std::wstring Square(int x, int y) {
  const double low = x - 0.3, high = x + 0.3, front = y - 0.3, back = y + 0.3;
  return L"RQxPolylineReq | Points = DoubleVect" +
         Numbers({low, front, high, front, high, back, low, back, low, front});
}

// Expects each edge as a point with a space and an @ before it. The fillet becomes the last line,
// and so the one that Run measures.
Lines Round(Lines lines, const std::wstring& edges) {
  lines.push_back(L"Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect" + edges +
                  L" | Radius0 = String \"1 mm\" |; 20000");
  return lines;
}

// Makes one hole at 1,1 and repeats it side times in both directions, so the pattern is the line
// measured. The distance is in millimetres: 10 matches the room on the plate, while 5 is less than
// the diameter of 6, so neighbours overlap.
Lines PatternOfHoles(int side, double apart, bool areBevelled = false) {
  const std::wstring count = L"Count = String \"" + std::to_wstring(side) + L'"',
                     spacing = L"Spacing = String \"" + Text(apart) + L" mm\"";
  Lines lines = Plate(side);
  lines.push_back(L"RQxPointReq | Position = DoubleVect 1 1 |; 21");
  lines.push_back(
      L"Create Hole | Points = UloRefVect 22.1 | Diameter = String \"6 mm\" | Extent = Int 3 | Flip = Bool true | "
      L"Bodies = UloRefVect 13.2 |; 22");
  // 1.3,1,0.5 is on the upper rim of that first hole. The bevel's line is 25, hence 26.1 in the
  // pattern.
  if (areBevelled)
    lines.push_back(L"Create Chamfer | Distance = String \"1 mm\" | Edges = ENTITYVect @1.3,1,0.5 |; 25");
  lines.push_back(L"Create Rectangular Pattern | Features = UloRefVect 23.1" +
                  std::wstring(areBevelled ? L" 26.1" : L"") + L" | Origin Direction = String \"X Axis\" | " + count +
                  L" | " + spacing + L" | Origin Second Direction = String \"Y Axis\" | Second " + count +
                  L" | Second " + spacing + L" |; 30");
  return lines;
}

Lines HolesOnPoints(int side) {
  Lines lines = Plate(side);
  std::wstring points;
  for (int number = 100; number < 100 + side * side; ++number) {
    // Counts from 0 and fills rows by remainder and whole division: with side 50, place 51 is at
    // 2,2.
    const int place = number - 100;
    lines.push_back(L"RQxPointReq | Position = DoubleVect" + Numbers({1. + place % side, 1. + place / side}) + L" |; " +
                    std::to_wstring(number));
    points += L' ' + std::to_wstring(number + 1) + L".1";
  }
  lines.push_back(
      L"Create Hole | Points = UloRefVect" + points +
      L" | Diameter = String \"6 mm\" | Extent = Int 3 | Flip = Bool true | Bodies = UloRefVect 13.2 |; 10000");
  return lines;
}

Lines Pattern(int side) { return PatternOfHoles(side, 10); }
Lines BevelledHoles(int side) { return PatternOfHoles(side, 10, true); }
// Half of them stand 1 mm lower.
Lines BevelsOverAStep(int side) {
  // Whole division puts the step midway between two columns: with side 40 at 20.5, clear of the
  // holes at 20 and 21 and their bevels, which reach out 0.4.
  const double middle = side / 2 + 0.5, end = side + 1;
  Lines lines = BevelledHoles(side);
  // Goes in after the plate is made and before the sketch for the point, which must remain the
  // last one opened. The first hole stays on the high half, so the edge picked for its bevel is
  // still at z = 0.5.
  lines.insert(lines.begin() + 3,
               {L"FixedPlaneReq | Origin = Point3 0,0,0.4 | X Axis = Point3 1,0,0 | Y Axis = Point3 0,1,0 |; 13",
                L"RQxSketchOnWorkplaneReq | Plane = UloRef 14.1 |; 14",
                L"RQxPolylineReq | Points = DoubleVect" +
                    Numbers({middle, 0, end, 0, end, end, middle, end, middle, 0}) + L" |; 15",
                L"NFxProfileCreateReq |; 16",
                L"Create Extrusion | Profile = UloRef 17.1 | Distance = String \"1 mm\" | Operation = Int 2 | Bodies = "
                L"UloRefVect 13.2 |; 17"});
  return lines;
}
Lines OverlappingHoles(int side) { return PatternOfHoles(side, 5); }
Lines Circles(int side) { return Cut(side, Circle); }
// Picks the upper rim of each hole by the point on it at the largest x.
Lines Rims(int side) {
  std::wstring edges;
  for (int x = 1; x <= side; ++x) {
    for (int y = 1; y <= side; ++y) edges += L" @" + Text(x + 0.3) + L',' + Text(y) + L",0.5";
  }
  return Round(Cut(side, Circle), edges);
}
// Four at each of a quarter as many holes
Lines UprightEdges(int side) {
  // With side 20 there are 10 by 10 square holes and so 400 edges, each picked at half the plate's
  // height.
  std::wstring edges;
  for (int x = 1; x <= side / 2; ++x) {
    for (int y = 1; y <= side / 2; ++y) {
      for (const double left : {-0.3, 0.3}) {
        for (const double front : {-0.3, 0.3}) edges += L" @" + Text(x + left) + L',' + Text(y + front) + L",0.25";
      }
    }
  }
  return Round(Cut(side / 2, Square), edges);
}
Lines Walls(int side) {
  const int count = side * side;
  std::vector<double> points;
  for (int i = 0; i <= count; ++i) {
    // The remainder makes the last point exactly the first, which the rounded cosine and sine of a
    // full turn might miss.
    const double angle = 2 * M_PI * (i % count) / count;
    points.insert(points.end(), {20 * std::cos(angle), 20 * std::sin(angle)});
  }
  return {L"RQxPolylineReq | Points = DoubleVect" + Numbers(points) + L" |; 10", L"NFxProfileCreateReq |; 11",
          L"Create Extrusion | Profile = UloRef 12.1 | Distance = String \"30 mm\" | Operation = Int 1 |; 12",
          L"Create Shell | Thickness = String \"2 mm\" | Type = Int 0 | Blank bodies = UloRefVect 13.2 | "
          L"RemovedFaces = ENTITYVect @0,0,3 |; 40"};
}

// Runs the last line after the others.
void Run(benchmark::State& state, Lines (*make)(int side)) {
  // The number asked for should be a square: 2500 gives side 50, and its quarter 625 gives 25.
  Lines lines = make(static_cast<int>(std::lround(std::sqrt(state.range(0)))));
  for (std::wstring& line : lines) line.insert(0, L"[{}] ");
  const std::wstring last = lines.back();
  lines.pop_back();
  for (auto _ : state) {
    // Only the last line is timed. The inner block ends before the clock resumes, so closing the
    // part is not counted either.
    state.PauseTiming();
    {
      NewPart part;
      GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
      if (!transcript.ReplayLines(lines, part.operator->()).IsOk()) return state.SkipWithError("the part was not made");
      state.ResumeTiming();
      const bool isDone = transcript.ReplayLine(last).IsOk();
      state.PauseTiming();
      if (!isDone) return state.SkipWithError("the line failed");
    }
    state.ResumeTiming();
  }
}

// Registers a quarter of the size and the full size, to be compared with each other. Both should
// be squares, and cases that halve the side need it to be even.
void AddCase(const char* name, Lines (*make)(int side), int most) {
  auto* const run = benchmark::RegisterBenchmark(name, [make](benchmark::State& state) { Run(state, make); });
  run->Arg(most / 4)->Arg(most)->Iterations(1)->Unit(benchmark::kMillisecond);
}
// Its initialiser runs before main, so the cases are registered when the benchmarks start.
const bool areAdded = [] {
  AddCase("Many/holes in a pattern", Pattern, 2500);
  AddCase("Many/bevelled holes in a pattern", BevelledHoles, 2500);
  AddCase("Many/bevelled holes over a step", BevelsOverAStep, 1600);
  AddCase("Many/holes on points", HolesOnPoints, 2500);
  AddCase("Many/overlapping holes", OverlappingHoles, 400);
  AddCase("Many/circles in a cut", Circles, 1600);
  AddCase("Many/upright edges rounded", UprightEdges, 400);
  AddCase("Many/rims rounded", Rims, 400);
  AddCase("Many/side faces hollowed", Walls, 400);
  return true;
}();

}  // namespace
