/*
 * Builds random rows of flush blocks as transcript lines, replays them, and checks that a plate on
 * one block follows when the height of that block changes. Row writes the lines and also works out
 * the volume to expect, so model and expectation come from the same random numbers. A table of
 * fixed models then does the same for holes and chamfers on faces and edges that were cut and
 * filled again. Positions in the lines are in centimetres, while sizes are texts with a unit, so
 * 40 mm is a height of 4.
 */
#include <algorithm>
#include <cstdlib>
#include <numeric>
#include <random>
#include <sstream>

#include "Request/Thicken/ThickenRequest.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxStream.h"
#include "support/Bodies.h"
#include "support/EditAgain.h"
#include "support/InLine.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/OlderForm.h"
#include "support/Parameters.h"
#include "support/PartFixture.h"
#include "support/StoredForm.h"
#include "yl/feature/RQxBaseCreateRequest.h"

// Blocks side by side in one body, made in any order, with one top and one front. A plate is put on the top of one;
// that becomes higher or lower, and the plate goes with it. Meanwhile it covers the common top.
namespace {
using Lines = std::vector<std::wstring>;

constexpr double kDepth = 6, kHigh = 4, kPlate = 0.1;

// Within can turn out reversed when the two don't meet: {0, 3} within {5, 7} is {5, 3}. Length
// makes that 0, so callers needn't check for overlap.
struct Range {
  double from, to;
  double Length() const { return std::max(0., to - from); }
  Range Within(Range other) const { return {std::max(from, other.from), std::min(to, other.to)}; }
};

class Row {
 public:
  // One seed always gives the same row, as long as the random numbers are drawn in the same order;
  // a further draw in between changes all that follows. The cuts come before the plate, which is
  // put on the piece of the top that they leave round the click.
  explicit Row(unsigned seed) : random_(seed) {
    double x = 0;
    for (int i = 2 + Any(3); i > 0; --i) {
      const double width = 2 + Any(5);
      blocks_.push_back({x, x + width});
      x += width;
    }
    clicked_ = Any(static_cast<int>(blocks_.size()));
    left_ = {0, x};
    AddBlocks();
    if (Any(3) == 0) CutAcross();
    if (Any(3) == 0) CutAlong();
    joins_ = Any(2);
    AddPlate();
  }

  const Lines& GetLines() const { return lines_; }
  // Draws a further random number, so it isn't const and a second call may answer differently.
  bool IsEdited() { return Any(2); }
  bool IsInPieces() const { return slot_.Length() > 0 || groove_.Length() > 0; }
  std::wstring Height() const { return L"h" + std::to_wstring(clicked_); }

  // Of the plate, or of the body that it was joined to
  double Volume(double high) const {
    // At the common height the plate covers the whole connected piece of the top, otherwise only
    // the share of the clicked block. With uncut blocks 3 and 2 wide and the first clicked, it
    // holds 5 * 6 * 0.1 = 3 at 40 mm and 3 * 6 * 0.1 = 1.8 at 60 mm. The exact comparison works
    // because callers pass kHigh itself.
    const Range top = high == kHigh ? left_ : left_.Within(blocks_[static_cast<std::size_t>(clicked_)]);
    const double plate = top.Length() * deep_.Length() * kPlate;
    double all = joins_ ? plate : 0;
    // Each block is a full foot of 0.5 and, above that, what the slot and the groove leave. Only
    // the clicked block has the changed height.
    for (std::size_t i = 0; joins_ && i < blocks_.size(); ++i) {
      const double above = (static_cast<int>(i) == clicked_ ? high : kHigh) - kFoot;
      const double slot = slot_.Within(blocks_[i]).Length(), width = blocks_[i].Length() - slot;
      all += blocks_[i].Length() * kDepth * kFoot + width * (kDepth - groove_.Length()) * above;
    }
    return joins_ ? all : plate;
  }

 private:
  // Keeps the body in one piece: the cuts start at 5 mm, so every block still hangs together with
  // its neighbours below them.
  static constexpr double kFoot = 0.5;  // below the slots

  int Any(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }
  std::wstring Next(int step = 0) const { return std::to_wstring(number_ + step); }

  void Extrude(Range x, Range y, const std::wstring& more) {
    HWxStream<std::wostringstream> points;
    points << x.from << ' ' << y.from << ' ' << x.to << ' ' << y.from << ' ' << x.to << ' ' << y.to << ' ' << x.from
           << ' ' << y.to << ' ' << x.from << ' ' << y.from;
    lines_.push_back(L"RQxPolylineReq | Points = DoubleVect " + points.str() + L" |; " + Next(1));
    lines_.push_back(L"NFxProfileCreateReq |; " + Next(2));
    lines_.push_back(L"Create Extrusion | Profile = UloRef " + Next(3) + L".1 | " + more + L" |; " + Next(3));
    number_ += 10;
  }

  // Each has one beside it that is there already.
  void AddBlocks() {
    // Starts anywhere and grows to the left or the right, so each later block touches one that
    // exists. With four blocks and a start at 2, the next is 1 or 3. Once the right end is reached
    // only the left remains, and the random draw is skipped.
    std::vector<int> order{Any(static_cast<int>(blocks_.size()))};
    for (int left = order.front() - 1, right = order.front() + 1; order.size() < blocks_.size();) {
      const bool isLeft = right == static_cast<int>(blocks_.size()) || (left >= 0 && Any(2));
      order.push_back(isLeft ? left-- : right++);
    }
    for (const int block : order) {
      lines_.push_back(L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; " + Next());
      // Taken before Extrude, which moves number_ on by 10. Later blocks are joined to the first
      // body, whose name therefore stays valid for the whole row.
      const std::wstring body = Next(4) + L".2";
      Extrude(blocks_[static_cast<std::size_t>(block)], {0, kDepth},
              L"Distance = String \"h" + std::to_wstring(block) + L" = 40 mm\" | Operation = Int " +
                  (body_.empty() ? L"1" : L"3 | Bodies = UloRefVect " + body_));
      if (body_.empty()) body_ = body;
    }
  }

  // The plane takes the number two below the sketch, which is free because the steps before ended
  // well short of it. The cut runs upwards from 5 mm for 200 mm, far beyond the tops.
  void Cut(Range x, Range y) {
    lines_.push_back(L"PlaneOffsetPlaneReq | Origin Plane = String \"XY Plane\" | Offset = String \"5 mm\" |; " +
                     Next(-2));
    lines_.push_back(L"RQxSketchOnWorkplaneReq | Plane = UloRef " + Next(-1) + L".1 |; " + Next());
    Extrude(x, y, L"Distance = String \"200 mm\" | Operation = Int 2 | Bodies = UloRefVect " + body_);
  }
  void CutAcross() {
    const Range& block = blocks_[static_cast<std::size_t>(Any(static_cast<int>(blocks_.size())))];
    const double middle = (block.from + block.to) / 2;
    slot_ = {middle - 0.1, middle + 0.1};
    Cut(slot_, {-1, kDepth + 1});
    // A block is at least 2 wide, so its middle is 1 or more from its start and the slot begins at
    // 0.9 or later. The click at 0.7 thus never falls into the slot, and one comparison tells
    // which piece it hits.
    const bool isLeft = Click() < middle;
    isLeft ? left_.to = slot_.from : left_.from = slot_.to;
  }
  void CutAlong() {
    groove_ = {2.8, 3.2};
    Cut({-1, blocks_.back().to + 1}, groove_);
    // The plate is clicked at y = 1, so the piece in front of the groove counts, from 0 to 2.8.
    deep_.to = groove_.from;
  }

  double Click() const { return blocks_[static_cast<std::size_t>(clicked_)].from + 0.7; }
  void AddPlate() {
    // The face is picked by a point on the top at z = 4, so this line belongs after all cuts and
    // before any change of height.
    lines_.push_back(L"Create Thicken Data | Thicken Face Count = IntVect 1 | Thicken Faces = ENTITYVect @" +
                     InLine(Click()) + L",1,4 | Thicken Offset_1 = String \"1 mm\" | Thicken Operation = Int " +
                     (joins_ ? L"3 | Modify ExistingBodies = UloRefVect " + body_ : L"1") +
                     L" | Thicken Reverse = Bool false | Thicken Side = Int 0 | Thicken Auto Face Chain = Bool false | "
                     L"Thicken Is Surf Body = Bool false |; " +
                     Next());
  }

  std::mt19937 random_;
  std::vector<Range> blocks_;
  int clicked_ = 0, number_ = 10;
  std::wstring body_;
  Lines lines_;
  Range left_{0, 0}, deep_{0, kDepth};  // the piece of the top that was clicked
  Range slot_{0, 0}, groove_{0, 0};
  bool joins_ = false;
};

// Goes up, down and back to 40 mm, where the plate must spread over the common top again. The last
// body is the one measured: the plate, or the row if the plate was joined to it.
void ExpectFollows(KVxPartDoc* document, const Row& row) {
  for (const auto& [text, high] : {std::pair(L"60 mm", 6.), std::pair(L"20 mm", 2.), std::pair(L"40 mm", kHigh)}) {
    EXPECT_OK(Edit(document, row.Height().c_str(), text));
    EXPECT_NEAR(Volumes(document).back(), row.Volume(high), 1e-4) << high;
  }
}
}  // namespace

// Also when the dialog was closed without a change, and replayed in a part that has something already.
TEST(FlushBlocks, KeepWhatStandsOnOne) {
  unsigned first = 1, last = 12;
  // The environment variable may hold another range, as two numbers with a space between.
  if (const char* seeds = std::getenv("KELVO_SEEDS")) std::istringstream(seeds) >> first >> last;
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  for (unsigned seed = first; seed <= last; ++seed) {
    SCOPED_TRACE(seed);
    Row row(seed);
    Part part, other;
    transcript.StartRecording();
    ASSERT_OK(Replay(part, row.GetLines()));
    if (row.IsEdited()) {
      const UloRef<QNxFeature> feature = part->GetPart()->GetAllFeatures().back();
      ThickenData data(part->GetPart());
      data.SetFeature(feature);
      // The data is read from the plate's feature and written back unchanged, which must not
      // loosen its tie to the block.
      ASSERT_OK(part->ProcessNoTxnRequest(new RQxThickenReadDataRequest(&data, feature)));
      ASSERT_OK(part->ProcessChangeRequest(new RQxThickenEditDataRequest(&data, feature)));
    }
    transcript.StopRecording();
    // Recording ends before the heights are edited, so the second part gets the model without
    // those edits.
    const Lines recorded = transcript.RecordedLines();
    ExpectFollows(part, row);
    // The small block shifts the numbers that new objects get, so the recorded references can't
    // just be taken literally. It comes first, which leaves the measured body at the end of the
    // list.
    ASSERT_OK(other->ProcessChangeRequest(RQxBaseCreateRequest::Block(other->GetPart(), 1, 1, 1, {99, 0, 0})));
    ASSERT_OK(transcript.ReplayLines(recorded, other));
    ExpectFollows(other, row);
  }
}

// Earlier releases noted less of what was clicked: enough while the top is whole.
TEST(FlushBlocks, KeepWhatStandsOnOneInOlderFiles) {
  for (unsigned seed = 1; seed <= 12; ++seed) {
    SCOPED_TRACE(seed);
    const Row row(seed);
    // Without a slot or groove the plate lies on the whole top, for which the older notes suffice.
    if (row.IsInPieces()) continue;
    Part part;
    ASSERT_OK(Replay(part, row.GetLines()));
    OpenOlder(part, {{L"KvRVSegment", {{"QNxBrepId", 3}}}});
    ExpectFollows(part, row);
  }
}

namespace {
// A block from the ground up. Its feature is number + 4, its body 14.2 if it is the first or joined to that.
Lines Bar(int number, const std::wstring& x, const std::wstring& y, const std::wstring& more) {
  // The corners stay texts, so they appear in the line just as the caller wrote them; "0 10" and
  // "0 6" give x from 0 to 10 and y from 0 to 6.
  const auto next = [number](int step) { return std::to_wstring(number + step); };
  std::wistringstream xs(x), ys(y);
  std::wstring left, right, front, back;
  xs >> left >> right, ys >> front >> back;
  return {L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; " + next(0),
          L"RQxPolylineReq | Points = DoubleVect " + left + L' ' + front + L' ' + right + L' ' + front + L' ' + right +
              L' ' + back + L' ' + left + L' ' + back + L' ' + left + L' ' + front + L" |; " + next(1),
          L"NFxProfileCreateReq |; " + next(2),
          L"Create Extrusion | Profile = UloRef " + next(3) + L".1 | Distance = String " + more + L" |; " + next(3)};
}
const std::wstring kNew = L" | Operation = Int 1", kJoined = L" | Operation = Int 3 | Bodies = UloRefVect 14.2",
                   kCut = L" | Operation = Int 2 | Bodies = UloRefVect 14.2";

Lines HoleAt(const std::wstring& x, const std::wstring& y, const std::wstring& body) {
  // The face is picked at height 4, so the block below the point has to be 40 mm high when the
  // hole is made. References are again one above the line: point 102 is 103.1.
  return {L"PlanarFacePlaneReq | Face = ENTITY @" + x + L',' + y + L",4 |; 100",
          L"RQxSketchOnWorkplaneReq | Plane = UloRef 101.1 |; 101",
          L"RQxPointReq | Position = DoubleVect " + x + L' ' + y + L" |; 102",
          L"Create Hole | Points = UloRefVect 103.1 | Diameter = String \"5 mm\" | Extent = Int 1 | Depth = String "
          L"\"10 mm\" | Tip Angle = String \"180 deg\" | Bodies = UloRefVect " +
              body + L" |; 103"};
}
// A flat-bottomed cylinder 5 mm wide and 10 mm deep: pi * 0.25 * 0.25 * 1 cubic centimetres.
constexpr double kHole = 0.19634954;

// In each model a pocket, notch or joint leaves a top or an edge in pieces that are flush at 40
// mm. Changing a named size then parts them, and the last feature has to stay on its own piece.
const struct {
  const char* name;
  std::vector<Lines> steps;
  std::vector<std::pair<const wchar_t*, const wchar_t*>> sizes;  // the dialog of the last feature is used in between
  // Sum over all bodies after the last size. For the tongue, the sheet has an area of 60 + 16 - 8
  // = 68 and rises to 5, while the tongue of 2 x 1 stays at 4. The chamfer takes half of 0.1 * 0.1
  // along an edge of length 1, which is 0.005.
  double volume;
} kRefilled[] = {
    {"hole in a web that fills a pocket",
     {Bar(10, L"0 10", L"0 6", L"\"40 mm\"" + kNew), Bar(20, L"10 14", L"0 4", L"\"40 mm\"" + kJoined),
      Bar(30, L"3 7", L"2 4", L"\"40 mm\"" + kCut), Bar(40, L"4.5 5.5", L"2 4", L"\"web = 40 mm\"" + kJoined),
      HoleAt(L"5", L"3", L"14.2")},
     {{L"web", L"25 mm"}},
     52 * 4 + 16 * 4 + 2 * 2.5 - kHole},
    {"edge of a tongue in a window",
     {Bar(10, L"0 10", L"0 6", L"\"sheet = 40 mm\"" + kNew),
      Bar(20, L"10 14", L"0 4", L"\"sheet\"" + kJoined),
      Bar(30, L"3 7", L"2 4", L"\"sheet\"" + kCut),
      Bar(40, L"3 5", L"2.5 3.5", L"\"40 mm\"" + kJoined),
      {L"Create Chamfer | Edges = ENTITYVect @5,3,4 | Type = Int 0 | Distance = String \"1 mm\" |; 100"}},
     {{L"sheet", L"50 mm"}},
     68 * 5 + 2 * 4 - 0.005},
    {"hole in a block whose top was joined to another one in pieces",
     {Bar(10, L"0 4", L"0 6", L"\"first = 40 mm\"" + kNew),
      Bar(20, L"4 8", L"0 6", L"\"40 mm\"" + kNew),
      {L"Create Combine | Blank Body = UloRef 24.2 | Tool Bodies = UloRefVect 14.2 | Operation = Int 3 | Keep Tool "
       L"Bodies = Bool false |; 25"},
      Bar(30, L"5 6", L"0 6", L"\"40 mm\" | Operation = Int 2 | Bodies = UloRefVect 24.2"),
      Bar(50, L"-2 0", L"0 6", L"\"40 mm\"" + kNew),
      {L"Create Combine | Blank Body = UloRef 54.2 | Tool Bodies = UloRefVect 24.2 | Operation = Int 3 | Keep Tool "
       L"Bodies = Bool false |; 55"},
      HoleAt(L"2", L"3", L"54.2")},
     {{L"first", L"30 mm"}},
     24 * 3 + 18 * 4 + 12 * 4 - kHole},
    {"edge beside one that comes to light",
     {Bar(10, L"5 10", L"0 4", L"\"40 mm\"" + kNew),
      Bar(20, L"10 12", L"0 2", L"\"beside = 40 mm\"" + kJoined),
      Bar(30, L"5 10", L"4 6", L"\"behind = 40 mm\"" + kJoined),
      Bar(40, L"10 11", L"2 4", L"\"40 mm\"" + kJoined),
      {L"Create Chamfer | Edges = ENTITYVect @10,5,4 | Type = Int 0 | Distance = String \"1 mm\" |; 100"}},
     {{L"beside", L"25 mm"}, {L"behind", L"50 mm"}},
     20 * 4 + 4 * 2.5 + 10 * 5 + 2 * 4 - 0.01},
    {"whole edge, on both pieces that a lower block in a notch leaves",
     {Bar(10, L"0 12", L"0 6", L"\"first = 40 mm\"" + kNew),
      Bar(20, L"1 4", L"0 3", L"\"60 mm\"" + kCut),
      Bar(30, L"1 4", L"0 3", L"\"40 mm\"" + kJoined),
      {L"Create Chamfer | Edges = ENTITYVect @9.5,0,4 | Type = Int 0 | Distance = String \"1 mm\" |; 100"}},
     {{L"first", L"60 mm"}},
     63 * 6 + 9 * 4 - 9 * 0.005},
    {"piece of an edge that becomes whole beside a face with two parts",
     {Bar(10, L"0 12", L"0 6", L"\"first = 40 mm\"" + kNew),
      Bar(20, L"2 5", L"0 4", L"\"60 mm\"" + kCut),
      Bar(30, L"4 5", L"1 2", L"\"40 mm\"" + kJoined),
      Bar(40, L"8 11", L"0 4", L"\"60 mm\"" + kCut),
      Bar(50, L"8 9", L"0 4", L"\"40 mm\"" + kJoined),
      {L"Create Chamfer | Edges = ENTITYVect @5,3,4 | Type = Int 0 | Distance = String \"1 mm\" |; 100"}},
     {{L"first", L"60 mm"}},
     48 * 6 + 5 * 4 - 4 * 0.005},
};
}  // namespace

TEST(FlushBlocks, KeepWhatStandsOnOneAfterCuts) {
  for (const auto& test : kRefilled) {
    SCOPED_TRACE(test.name);
    Lines lines;
    for (const Lines& step : test.steps) lines.insert(lines.end(), step.begin(), step.end());
    Part part;
    ASSERT_OK(Replay(part, lines));
    for (const auto& [size, text] : test.sizes) {
      EXPECT_OK(Edit(part, size, text));
      // Done after each size and not just at the end, so the next size meets a feature that was
      // stored again at the changed height.
      EXPECT_OK(EditAgain(part, part->GetPart()->GetAllFeatures().back()));
    }
    const std::vector<double> volumes = Volumes(part);
    // The start value is a double on purpose: with an integer 0 the sum would be cut to whole
    // numbers at every step.
    EXPECT_NEAR(std::accumulate(volumes.begin(), volumes.end(), 0.), test.volume, 1e-5);
  }
}

TEST(FlushBlocks, AreNotChangedByBeingNamed) {
  const std::wstring block = L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect ";
  Part part;
  ASSERT_OK(Replay(part, {block + L"6 6 4 |; 10", block + L"4 6 4 | Position = Point3 5,0,0 |; 11",
                          L"Create Combine | Blank Body = UloRef 11.3 | Tool Bodies = UloRefVect 12.3 | "
                          L"Operation = Int 3 | Keep Tool Bodies = Bool false |; 12"}));
  const StoredForm before(*part->GetUloDb());
  // Lies between the two stored forms, so anything the lookup of a face wrote into the part would
  // show. The second block spans x = 3 to 7, and a middle beyond 3 fits its own top.
  const ZOxFACE second = FaceAt(part->GetPart()->GetBodies().front(), {5, 1, 2});
  EXPECT_GT(zox::average_point(second).x, 3);
  EXPECT_TRUE(SameForm(before, StoredForm(*part->GetUloDb())));
}
