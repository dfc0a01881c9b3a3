/*
 * Holds modelling operations to leaving the bodies they are given untouched. A table pairs a name
 * with a function that runs a group of related calls on a body, one of its faces and a few shared
 * tool bodies, and drops the results. The test turns the body into bytes before and after a run
 * and compares the two blocks, so a change counts even where the form still looks the same. The
 * tool bodies live through the whole test and are compared once, at its end.
 */
#include <BRepBuilderAPI_NurbsConvert.hxx>
#include <BRepOffsetAPI_ThruSections.hxx>
#include <gp_Circ.hxx>

#include "Made.h"
#include "Spring.h"
#include "hwx/HWxResultMessageParent.h"
#include "zo/cut/FillVolume.h"
#include "zo/cut/KeepLumps.h"
#include "zo/cut/Sheets.h"
#include "zo/cut/Split.h"
#include "zo/cut/Stretch.h"
#include "zo/cut/WholeSurface.h"
#include "zo/details/Emboss.h"
#include "zo/details/Rib.h"
#include "zo/details/Thread.h"
#include "zo/details/UniformSection.h"
#include "zo/edges/BreakEdges.h"
#include "zo/edges/Chamfer.h"
#include "zo/edges/Fillet.h"
#include "zo/faces/Blends.h"
#include "zo/faces/PartedDraft.h"
#include "zo/faces/ReplaceFace.h"
#include "zo/offset/HollowOut.h"
#include "zo/offset/LiftFaces.h"
#include "zo/offset/OffsetFaces.h"
#include "zo/offset/Thicken.h"
#include "zo/simplify/RemoveFaces.h"
#include "zo/stored/BodyShape.h"
#include "zo/surface/ExtendSurface.h"
#include "zo/surface/RuledSurface.h"
#include "zo/surface/Stitch.h"

using namespace zox;

namespace {

// Turns a body into the bytes it is stored as. The comparisons rest on this giving equal bytes for
// a body that has not changed, however often it is called.
std::vector<std::byte> Stored(const TopologyPtr& body) {
  std::vector<std::byte> block;
  const BodyShape shape(body);
  EXPECT_TRUE(WriteBodies({&shape, 1}, block).IsOk());
  return block;
}

// The loft is solid and, as the second argument keeps its default, not ruled, so one smooth side
// passes through the circles instead of one piece for each pair of them.
TopoDS_Shape Barrel() {
  BRepOffsetAPI_ThruSections loft(true);
  // The first pair spells out its type so that the list has one; the braces after it are converted
  // to that.
  for (const auto& [radius, z] : {std::pair(2., -2.), {2.6, 0.}, {2., 2.}}) {
    loft.AddWire(BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Circ(gp_Ax2({0, 0, z}, gp::DZ()), radius))));
  }
  return loft.Shape();
}

// Bodies round the origin: solids, and a sheet
std::vector<std::pair<const char*, TopologyPtr>> Bodies() {
  // The rod runs from z = -4 to 5 and so sticks out of the block, which ends at -2 and 2. The hole
  // goes right through without faces that coincide.
  const TopoDS_Shape block = Block(6, 6, 4, {-3, -3, -2}), bored = Without(block, Rod(1, 9, {0, 0, -4}));
  const TopologyPtr solid = Published(1, block);
  TopologyPtr sheet;
  // The top and the side at x = 3 meet in an edge. Taken over at distance 0 they give a sheet of
  // two faces with a bend, which has a free border, unlike the solids.
  EXPECT_TRUE(Thicken(2, *solid, std::vector<FaceDistance>{{FaceAt(*solid, 0, 0, 2), 0}, {FaceAt(*solid, 3, 0, 0), 0}},
                      EThick::Sheet, sheet)
                  .IsOk());
  return {{"block", solid},
          {"block with a hole", Published(1, bored)},
          {"rounded block", Published(1, Rounded(block, 0.5))},
          {"splines", Published(1, BRepBuilderAPI_NurbsConvert(bored, true).Shape())},
          {"barrel", Published(1, Barrel())},
          {"coil", Spring(0.6, 0.2)},
          {"sheet", sheet}};
}

// The bodies with which an operation works beside its own
struct Tools {
  // Reaches from (1, 1, 0) to (4, 4, 3), so it lies partly inside the 6 x 6 x 4 block and partly
  // outside, and a union, a difference and an intersection all have something to do.
  TopologyPtr block = Published(11, Block(3, 3, 3, {1, 1, 0})), plane, wire;

  Tools() {
    // The plane is tilted a little: z = 0.1 - 0.1x, which is 0.4 at x = -3 and -0.2 at x = 3. It
    // cuts the block across the middle without being parallel to one of its faces.
    const BBox around(WrgPoint3d(-5, -5, -5), WrgPoint3d(5, 5, 5));
    EXPECT_TRUE(PlaneSheet(12, {0, 0, 0.1}, {0.1, 0, 1}, around, plane).IsOk());
    const WrgPoint2d corners[] = {{0.5, 0.5}, {2, 0.5}, {2, 2}};
    std::vector<PlaneCurve> curves;
    // The remainder leads the third side back to the first corner, which closes the triangle. The
    // wire lies at z = 2, on the top of the block; its first corner is 0.71 from the axis and so
    // above the hole of radius 1 in the bored bodies.
    for (std::size_t i = 0; i < 3; ++i) {
      curves.push_back({.source = i + 1, .start = corners[i], .end = corners[(i + 1) % 3]});
    }
    EXPECT_TRUE(MakeWire(13, curves, WrgMatrix3d::translation({0, 0, 2}), wire).IsOk());
  }
};

struct Operation {
  const char* name;
  // Runs the operation with a face of the body; what it makes doesn't matter here, nor whether it can.
  std::function<void(const TopologyPtr& body, EntityName face, const Tools& tools)> run;
};

// A group is compared as a whole after its last call, so a failure names the group and not the
// call in it that wrote into the input.
const Operation kOperations[] = {
    {"unite, subtract, intersect",
     [](const TopologyPtr& body, EntityName, const Tools& tools) {
       TopologyPtr made;
       // The body takes both places in turn, since an operation could spare its first argument and
       // still write into the others.
       for (const EBoolean way : {EBoolean::Unite, EBoolean::Subtract, EBoolean::Intersect}) {
         (void)Combine(21, way, *body, {&tools.block, 1}, made);
         (void)Combine(21, way, *tools.block, {&body, 1}, made);
       }
     }},
    {"transform",
     [](const TopologyPtr& body, EntityName, const Tools&) {
       TopologyPtr made;
       (void)Transform(*body, WrgMatrix3d::translation({1, 2, 3}), made);
       (void)Stretch(*body, {{}, {2, 0, 0}, {0, 1, 0}, {0, 0, 1}}, made);
     }},
    {"remove",
     [](const TopologyPtr& body, EntityName face, const Tools&) {
       TopologyPtr made;
       (void)RemoveFaces(21, *body, {&face, 1}, made);
     }},
    {"offset",
     [](const TopologyPtr& body, EntityName face, const Tools&) {
       TopologyPtr made;
       const FaceDistance by{face, 0.1};
       (void)OffsetFaces(21, *body, {&by, 1}, made);
       (void)OffsetBlendedFaces(21, *body, {&by, 1}, made);
       (void)LiftFaces(21, *body, {&by, 1}, made);
     }},
    {"thicken",
     [](const TopologyPtr& body, EntityName face, const Tools&) {
       TopologyPtr made;
       const FaceDistance by{face, 0.1};
       for (const EThick way : {EThick::Solid, EThick::Centred, EThick::Sheet}) {
         (void)Thicken(21, *body, {&by, 1}, way, made);
       }
     }},
    {"hollow out",
     [](const TopologyPtr& body, EntityName face, const Tools&) {
       TopologyPtr made;
       (void)HollowOut(21, *body, {&face, 1}, 0.1, {}, EWallSide::Inside, made);
     }},
    {"draft",
     [](const TopologyPtr& body, EntityName face, const Tools& tools) {
       TopologyPtr made;
       // One rule serves both drafts. The first gets its plane as a point and a direction, the
       // second as a sheet, which is itself an input and is compared at the end of the test.
       DraftRule rule;
       rule.pull = WrgVector3d::kZAxis;
       rule.angle = 0.05;
       rule.blendsAgain = true;
       (void)DraftAboutPlane(21, *body, rule, {&face, 1}, {}, WrgVector3d::kZAxis, made);
       (void)DraftAboutCut(21, *body, rule, {&face, 1}, *tools.plane, made);
     }},
    {"replace",
     [](const TopologyPtr& body, EntityName face, const Tools& tools) {
       TopologyPtr made;
       (void)ReplaceFace(21, *body, face, {&tools.plane, 1}, made);
       (void)ReplaceTogether(21, *body, {&face, 1}, tools.plane, made);
     }},
    {"split",
     [](const TopologyPtr& body, EntityName face, const Tools& tools) {
       TopologyPtr front, back, made;
       DividedSheet divided;
       (void)Split(21, *body, *tools.plane, &front, &back);
       (void)SplitFaces(21, *body, {&face, 1}, *tools.plane, made);
       (void)DivideSheet(21, *body, *tools.plane, {}, divided);
       (void)Trim(21, *body, *tools.plane, std::vector<SheetRegion>{{{0, 0, 2}}}, made);
       (void)UniformSection(21, *body, {}, WrgVector3d::kZAxis, 0.3, made);
       (void)UniformSection(21, *body, {}, WrgVector3d::kZAxis, -0.3, made);
     }},
    {"round, bevel",
     [](const TopologyPtr& body, EntityName, const Tools&) {
       TopologyPtr made;
       // A size that is too large for an edge may be refused halfway, and the body has to be
       // unchanged after that as well.
       for (const double size : {0.1, 1.5}) {
         // Takes the last edge by its index, so a body needs at least one edge here.
         const EdgePlaces edge{static_cast<std::uint32_t>(body->Edges().size() - 1)};
         (void)Fillet(21, *body, std::vector<FilletEdges>{{edge, size}}, made);
         (void)Chamfer(21, *body, std::vector<ChamferEdges>{{edge, size}}, made);
       }
     }},
    {"grow on it",
     [](const TopologyPtr& body, EntityName, const Tools& tools) {
       TopologyPtr made;
       const WrgVector3d down = WrgVector3d::kZAxis * -1;
       (void)Emboss(21, body, {&tools.wire, 1}, down, 0.2, made);
       (void)EmbossToPlane(21, body, {&tools.wire, 1}, down, EToPlane::Both, 0, made);
       // The point (1.25, 0.5, 2) is the middle of the triangle's first side, from (0.5, 0.5) to
       // (2, 0.5), and the x axis is the direction of that side.
       const RibWire wire{tools.wire, {1.25, 0.5, 2}, WrgVector3d::kXAxis};
       const RibRule rule{.normal = WrgVector3d::kZAxis, .flipped = true, .front = 0.1, .back = 0.1};
       (void)GrowRib(21, body, {&wire, 1}, rule, made);
     }},
    {"sheets from it",
     [](const TopologyPtr& body, EntityName face, const Tools&) {
       const std::uint32_t index = body->Find(EntityKind::Face, face);
       TopologyPtr sheet, made;
       // Without the sheet there is nothing to extend or stitch, so the rest of the group is left
       // out for this face too.
       if (!FaceSheet(21, *body, index, sheet).IsOk()) return;
       const BBox around(WrgPoint3d(-5, -5, -5), WrgPoint3d(5, 5, 5));
       (void)WholeSurface(21, *sheet, around, {0, 0, 9}, made);
       (void)Stitch(21, std::vector{body, sheet}, 0.01, false, made);
       std::vector<TopologyPtr> parts;
       (void)PartSheets(21, *body, parts);
       std::vector<EntityName> free;
       std::vector<StripEdge> strips;
       for (const Coedge& coedge : body->Coedges()) {
         // The test for kNoIndex has to come first, as the loop is used as an index right after
         // it.
         if (coedge.loop == kNoIndex || body->Loops()[coedge.loop].face != index) continue;
         strips.push_back({coedge.edge, index});
         // A coedge without a partner lies on the free border of a sheet. For a closed solid the
         // list stays empty, and ExtendSurface is called with no edges.
         if (coedge.partner == kNoIndex) free.push_back(body->Edges()[coedge.edge].name);
       }
       (void)ExtendSurface(21, *body, free, {.distance = 0.3}, made);
       RuledForm form;
       form.distance = 0.3;
       (void)RuleFromEdges(21, *body, strips, form, made);
     }},
    {"fill, keep, measure",
     [](const TopologyPtr& body, EntityName face, const Tools& tools) {
       TopologyPtr made;
       const std::vector<VolumeLimit> limits{{body}, {tools.block}};
       (void)FillVolume(21, limits, made);
       (void)KeepLumps(
           21, *body, [](std::uint32_t) { return true; }, [](std::uint32_t) { return false; }, made);
       // The last three calls make no body but only report on one. They are held to the same rule,
       // as they work on the same shape.
       Measures measures;
       std::vector<EntityPlace> bad;
       std::vector<ThreadedFace> threaded;
       const std::uint32_t index = body->Find(EntityKind::Face, face);
       (void)Measure(*body, measures);
       (void)FindFaults(*body, bad);
       (void)LayThread(*body, {&index, 1}, nullptr, threaded);
     }},
};
}  // namespace

// The steps of a body share what they have in common, so whatever writes into its input spoils an earlier one.
TEST(Operations, LeaveTheirInputsAsTheyWere) {
  // Made once for all runs, so a change to a tool by whichever operation is still there when the
  // tools are compared at the end.
  const Tools tools;
  const std::vector<TopologyPtr> beside{tools.block, tools.plane, tools.wire};
  std::vector<std::vector<std::byte>> besideBefore;
  for (const TopologyPtr& tool : beside) besideBefore.push_back(Stored(tool));
  HWxResultMessageParent messages;
  for (const auto& [name, body] : Bodies()) {
    std::vector<std::byte> before = Stored(body);
    for (const Operation& operation : kOperations) {
      SCOPED_TRACE(std::string(operation.name) + ": " + name);
      operation.run(body, body->Faces().back().name, tools);  // of the coil, an end
      // The block with its 6 faces is run with its first face as well; the barrel with 3 and the
      // sheet with 2 are run once.
      if (body->Faces().size() > 5) operation.run(body, body->Faces().front().name, tools);
      const std::vector<std::byte> after = Stored(body);
      // Compared inside EXPECT_TRUE, so that a failure doesn't print two long blocks of bytes.
      EXPECT_TRUE(after == before);
      // Goes on from the present state, so an operation that spoils the body is reported once and
      // not again by those that follow it.
      before = after;
    }
  }
  for (std::size_t i = 0; i < beside.size(); ++i) EXPECT_TRUE(Stored(beside[i]) == besideBefore[i]) << i;
  messages.AbortMessages();
}
