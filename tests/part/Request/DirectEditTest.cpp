/*
 * Checks edits that change the shape of a finished body directly: faces and bodies are moved,
 * turned, scaled, raised or deleted, and the volume and box are compared with figures worked out
 * by hand. A MakeStep fills a DirectData with a mode and picks and returns the inner request; Run
 * wraps it in a KVxCreateDirectRequest, which adds the step to the edit that the part already has,
 * or begins one. EditAgain reads a step back into a fresh model and sends the matching edit
 * request. Steps are addressed by their place in the edit, so the order in which a test makes them
 * matters.
 */
#include <numbers>

#include "Request/CopyPaste/CopyPasteFeatureRequest.h"
#include "Request/Delete/DeleteRequest.h"
#include "Request/DeleteFace/DelFaceRequest.h"
#include "Request/DirectEdit/DirectRequest.h"
#include "Request/MoveBodies/TransformRequest.h"
#include "Request/PushFace/PushFaceRequest.h"
#include "Request/Split/SplitRequest.h"
#include "Request/SuppressReq.h"
#include "Request/Thicken/ThickenRequest.h"
#include "qn/feature/QNxFaceOrigin.h"
#include "qn/node/QNxNamedNodes.h"
#include "qn/units/QNxReal.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "ulo/UloDatabase.h"
#include "yl/browser/RQxShowHideRequest.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/RollUtil.h"
#include "yl/feature/SketchPlaceRequests.h"
#include "yl/feature/SketchRequests.h"
#include "yl/select/YLxDirectSelection.h"
#include "yl/select/YLxWorkGeometrySelection.h"

namespace {
constexpr double kPi = std::numbers::pi;
// The block holds 10 · 6 · 4 = 240, the hole takes π · 1² · 4 and the boss adds 2 · 2 · 1. Lengths
// are in cm, and the expected volumes are written as differences from this.
constexpr double kVolume = 240 - 4 * kPi + 4;

// A block of 10 × 6 × 4 about the origin that somebody else has made, with a hole of radius 1 at (2, 0) and a boss of
// 2 × 2 × 1 at (-3, 0).
ZOxBODY Imported() {
  ZOxBODY body = Block(10, 6, 4), hole, boss;
  // The cylinder sticks out of the block at both ends, which lie at z = ±2, so the hole goes right
  // through.
  EXPECT_OK(zox::make_cylinder(1, 10, hole, {2, 0, -5}));
  // The cuboid reaches from z = 1 to 3. Its lower half is inside the block, so only a height of 1
  // is added.
  EXPECT_OK(zox::make_cuboid(2, 2, 2, boss, {-3, 0, 2}));
  EXPECT_OK(zox::subtract(hole, body));
  EXPECT_OK(zox::unite(boss, body));
  return body;
}

// Takes the first solid body, so a body that a test adds has to come behind the imported one for
// the checks to hold.
UloRef<QNxBody> BodyOf(KVxPartDoc* document) { return document->GetPart()->GetSolidBodies().front(); }
SmartPtr<GZxSelection> PickAt(KVxPartDoc* document, const WrgPoint3d& at) {
  return Picks::Of(document->GetPart(), FaceAt(BodyOf(document), at));
}

// Returns the first node that converts to the wanted type, or an empty reference. Which one is
// meant is only clear while the part has a single drawn line or circle.
template <class Geometry>
UloRef<Geometry> DrawnIn(KVxPartDoc* document) {
  for (const auto& [id, node] : document->GetPart()->GetFragment()->NodesById()) {
    if (const UloRef<Geometry> drawn(node); drawn) return drawn;
  }
  return {};
}

// Makes the request of a step and fills its model.
using MakeStep = std::function<GZxChangeRequest*(KVxPartDoc* document, DirectData& data)>;

// Picks all five faces of the boss, the top at z = 3 and the sides halfway up at z = 2.5. Healing
// closes the top of the block where the boss stood, so the body loses exactly the 4 that the boss
// added.
GZxChangeRequest* DeleteBoss(KVxPartDoc* document, DirectData& data) {
  data.SetDirectMode(DirectData::E_DeleteFace);
  DelFaceData& faces = *data.GetDelFaceData();
  faces.SetHeal(true);
  for (const WrgPoint3d& at : {WrgPoint3d(-3, 0, 3), {-4, 0, 2.5}, {-2, 0, 2.5}, {-3, 1, 2.5}, {-3, -1, 2.5}}) {
    faces.AddFace(FaceAt(BodyOf(document), at));
  }
  return new RQxCreateDelFaceRequest(&faces);
}

// The end face at x = 5 measures 6 × 4, so an offset of 1 cm adds 24.
GZxChangeRequest* RaiseEnd(KVxPartDoc* document, DirectData& data) {
  data.SetDirectMode(DirectData::E_Size);
  ThickenFacesOffset& end = *data.GetThickenData()->GetThickenFacesOffsetSets().front();
  end.SetFaces({FaceAt(BodyOf(document), {5, 0, 0})});
  end.SetOffset(L"1 cm");
  return new RQxCreateThickenRequest(data.GetThickenData());
}

// Until it reaches as far as something else
MakeStep RaiseTop(const std::function<SmartPtr<GZxSelection>(KVxPartDoc*)>& until) {
  // Captures by value, as the returned step is run long after the parameters are gone.
  return [=](KVxPartDoc* document, DirectData& data) {
    data.SetDirectMode(DirectData::E_Size);
    ThickenData& thicken = *data.GetThickenData();
    thicken.GetThickenFacesOffsetSets().front()->SetFaces({FaceAt(BodyOf(document), {4, 2, 2})});
    // No offset is typed: how far the face goes follows from this reference, which is looked up
    // only when the step runs.
    thicken.SetReferenceSel(until(document));
    return new RQxCreateThickenRequest(&thicken);
  };
}

// The mode and the body are set before fill is called, so fill can still take them back, as the
// refused case without any body does.
MakeStep OnBody(DirectData::EDirectMode mode, const std::function<void(KVxPartDoc*, DirectData&)>& fill) {
  return [=](KVxPartDoc* document, DirectData& data) {
    data.SetDirectMode(mode);
    data.GetMoveBodyData()->SetBodies({BodyOf(document)});
    fill(document, data);
    return new RQxCreateTransformRequest(data.GetMoveBodyData());
  };
}

// The same for one face. The point has to lie on the face as it is before the step moves it.
MakeStep OnFace(DirectData::EDirectMode mode, const WrgPoint3d& at,
                const std::function<void(KVxPartDoc*, DirectData&)>& fill) {
  return [=](KVxPartDoc* document, DirectData& data) {
    data.SetDirectMode(mode);
    data.GetMoveFaceData()->GetFaceSet()->Add(PickAt(document, at));
    fill(document, data);
    return new KVxPushFaceCreateReq(data.GetMoveFaceData());
  };
}

// Each test begins with a part whose only feature is the finished body; the hole and the boss have
// no features of their own that could be changed instead. The static helpers take the document as
// a parameter, so they can be used in the callbacks of the replay and undo checks, while
// ExpectBody looks at the fixture's own part.
struct DirectEdit : testing::Test {
  DirectEdit() { EXPECT_OK(part->ProcessChangeRequest(new RQxBaseCreateRequest(Imported(), part->GetPart(), true))); }

  // Behind the steps that there are
  static HWxResult Run(KVxPartDoc* document, const MakeStep& make) {
    DirectData data(document->GetPart());
    // Names the edit that is there, so that the new step joins it. On the first run Whole gives an
    // empty reference, and a new edit is begun.
    data.SetDirectFeature(Whole(document));
    // The call of make completes data before the outer request is built around it. Both requests
    // are processed before data goes out of scope.
    return document->ProcessChangeRequest(new KVxCreateDirectRequest(make(document, data), &data));
  }
  // "OK" in the dialog without any change
  static HWxResult EditAgain(KVxPartDoc* document, size_t place) {
    const UloRef<QNxFeature> step = Step(document, place);
    DirectData data(document->GetPart());
    // The read also fills in the mode, on which the choice of the request below depends, so it has
    // to come first.
    HWX_TRY(document->ProcessNoTxnRequest(new KVxDirectReadDataRequest(&data, step)));
    const auto edit = [&]() -> GZxChangeRequest* {
      // The kind of step decides both the request and the part of data that goes with it. Moving,
      // turning and scaling a body share the transform request and end in the default branch.
      switch (data.GetDirectMode()) {
        case DirectData::E_MoveFace:
        case DirectData::E_RotateFace:
          return new KVxPushFaceEditReq(data.GetMoveFaceData(), step);
        case DirectData::E_Size:
          return new RQxThickenEditDataRequest(data.GetThickenData(), step);
        case DirectData::E_DeleteFace:
          return new RQxDelFaceEditDataRequest(data.GetDelFaceData(), step);
        default:
          return new RQxTransformEditDataRequest(data.GetMoveBodyData(), step);
      }
    };
    return document->ProcessChangeRequest(new KVxEditDirectRequest(edit(), &data));
  }
  // Looks at the top level of the browser only and stops at the first direct edit; empty if there
  // is none. The places given to Step count within this one.
  static UloRef<QNxDirectFeature> Whole(KVxPartDoc* document) {
    QNxNodes rows;
    QNxBrowserUtil::GetTopLevelBrowserNodes(document->GetPart()->GetFragment(), rows);
    for (const UloRef<QNxNode>& row : rows) {
      if (const UloRef<QNxDirectFeature> whole(row); whole) return whole;
    }
    return {};
  }
  static UloRef<QNxFeature> Step(KVxPartDoc* document, size_t place) {
    // There has to be an edit with more than place steps. Places count from 0.
    return UloRef<QNxFeature>(Whole(document)->GetChildren().at(place));
  }
  // Volume and box complete each other: a body that was moved keeps its volume, and a hole that
  // was widened inside the block keeps the box.
  void ExpectBody(double volume, const WrgPoint3d& lower, const WrgPoint3d& upper) {
    EXPECT_NEAR(MeasuresOf(BodyOf(part)).volume, volume, 1e-5);
    const BBox box = zox::BoxOf(*BodyOf(part)->Present());
    EXPECT_TRUE(box.Min().isEqualTo(lower, {1e-5, 1e-5})) << box.Min().x << ' ' << box.Min().z;
    EXPECT_TRUE(box.Max().isEqualTo(upper, {1e-5, 1e-5})) << box.Max().x << ' ' << box.Max().z;
  }

  Part part;
};
}  // namespace

// The cases share one part. Each is undone, replayed, edited without a change, stored and at last
// deleted, so that the next one begins with the imported shape again.
TEST_F(DirectEdit, ChangesABodyWithoutHistory) {
  // For the hole that is moved by 3 cm, the axis goes from x = 2 to the end face at x = 5. Only
  // half of the cylinder still cuts the block there, so 2π of the 4π come back. The boss stays in
  // place, which keeps the box at z = 3.
  const struct {
    const char* name;
    MakeStep make;
    double volume;
    WrgPoint3d lower, upper;
  } cases[] = {
      {"a boss goes", DeleteBoss, kVolume - 4, {-5, -3, -2}, {5, 3, 2}},
      {"a face is raised", RaiseEnd, kVolume + 24, {-5, -3, -2}, {6, 3, 3}},
      {"a hole is widened",
       [](KVxPartDoc* document, DirectData& data) {
         data.SetDirectMode(DirectData::E_Size);
         ThickenFacesOffset& wall = *data.GetThickenData()->GetThickenFacesOffsetSets().front();
         wall.SetFaces({FaceAt(BodyOf(document), {1, 0, 0})});
         // A negative offset goes into the material, so the radius grows from 1 to 1.5. This
         // removes π · (1.5² - 1²) · 4 = 5π.
         wall.SetOffset(L"-5 mm");
         return new RQxCreateThickenRequest(data.GetThickenData());
       },
       kVolume - 5 * kPi,
       {-5, -3, -2},
       {5, 3, 3}},
      {"a face is raised until it is level with another one",
       RaiseTop([](KVxPartDoc* document) {
         // The top of the boss is at z = 3, so the top of the block rises by 1. Its area is 60
         // less π for the hole and 4 for the boss, and afterwards the boss is level with it.
         return PickAt(document, {-3, 0, 3});
       }),
       kVolume + 60 - kPi - 4,
       {-5, -3, -2},
       {5, 3, 3}},
      {"a face goes back to a plane",
       RaiseTop([](KVxPartDoc* document) -> SmartPtr<GZxSelection> {
         // The plane is at z = 0, so the same area of 60 - π - 4 sinks by 2. The boss keeps its
         // own top, and the box still ends at z = 3.
         const UloRef<QNxPlane> plane(YLxWorkFeature::FindInOrigin(document->GetPart(), L"XY Plane"));
         return new YLxWorkplaneSelection(plane, {});
       }),
       kVolume - 2 * (60 - kPi - 4),
       {-5, -3, -2},
       {5, 3, 3}},
      {"a hole is moved until it cuts the end open",
       OnFace(DirectData::E_MoveFace, {1, 0, 0}, [](auto*, DirectData& data) { data.SetMoveX(L"3 cm"); }),
       kVolume + 2 * kPi,
       {-5, -3, -2},
       {5, 3, 3}},
      {"a face is pushed outwards",
       OnFace(DirectData::E_MoveFace, {5, 0, 0},
              [](KVxPartDoc* document, DirectData& data) {
                // With the face as origin, the Z axis of the triad is the normal of the face.
                // MoveZ therefore pushes it towards +x and adds 2 · 24 = 48.
                data.GetTriadData().SetOriginSel(PickAt(document, {5, 0, 0}));
                data.SetMoveZ(L"2 cm");
              }),
       kVolume + 48,
       {-5, -3, -2},
       {7, 3, 3}},
      {"a face is turned about an edge",
       OnFace(DirectData::E_RotateFace, {5, 0, 0},
              [](KVxPartDoc* document, DirectData& data) {
                // The hinge is the lower edge of the end face and runs along y. The face is 4
                // high, so at 45 degrees the wedge reaches 4 further out at the top, to x = 9, and
                // holds 4 · 4 / 2 · 6 = 48.
                const ZOxEDGE edge = EdgeAt(BodyOf(document), {5, 0, -2});
                data.GetTriadData().SetOriginSel(Picks::Of(document->GetPart(), edge));
                data.SetRotateMode(DirectData::E_AboutZ);
                data.SetRotate(L"45 deg");
              }),
       kVolume + 48,
       {-5, -3, -2},
       {9, 3, 3}},
      {"the body is moved along the axes of the part",
       OnBody(DirectData::E_MoveBody,
              [](KVxPartDoc*, DirectData& data) {
                // Without a picked origin the distances count along the axes of the part: x goes
                // from -5..5 to 0..10, and z from -2..3 to -3..2.
                data.SetMoveX(L"5 cm");
                data.SetMoveZ(L"-1 cm");
              }),
       kVolume,
       {0, -3, -3},
       {10, 3, 2}},
      {"along a face",
       OnBody(DirectData::E_MoveBody,
              [](KVxPartDoc* document, DirectData& data) {
                // The same call as for a pushed face, but in this mode the whole body goes along
                // the normal, here by 1 in x.
                data.GetTriadData().SetOriginSel(PickAt(document, {5, 0, 0}));
                data.SetMoveZ(L"1 cm");
              }),
       kVolume,
       {-4, -3, -2},
       {6, 3, 3}},
      {"until its bottom is at a plane",
       OnBody(DirectData::E_MoveBody,
              [](KVxPartDoc* document, DirectData& data) {
                // The origin sits on the bottom at z = -2 and the plane is at z = 0, so the body
                // rises by 2. The distance comes from the reference alone, as none is typed.
                data.GetTriadData().SetOriginSel(PickAt(document, {0, 0, -2}));
                const UloRef<QNxPlane> plane(YLxWorkFeature::FindInOrigin(document->GetPart(), L"XY Plane"));
                data.SetMoveZReferenceSel(SmartPtr<GZxSelection>(new YLxWorkplaneSelection(plane, {})));
                data.SetMoveZReferenceMode(DirectData::E_SnapTo);
              }),
       kVolume,
       {-5, -3, 0},
       {5, 3, 5}},
      {"it is turned about an edge",
       OnBody(DirectData::E_RotateBody,
              [](KVxPartDoc* document, DirectData& data) {
                // A half turn about the upright edge at (5, 3) takes x to 10 - x and y to 6 - y.
                // The box of -5..5 by -3..3 becomes 5..15 by 3..9.
                const ZOxEDGE edge = EdgeAt(BodyOf(document), {5, 3, 0});
                data.GetTriadData().SetOriginSel(Picks::Of(document->GetPart(), edge));
                data.SetRotateMode(DirectData::E_AboutZ);
                data.SetRotate(L"180 deg");
              }),
       kVolume,
       {5, 3, -2},
       {15, 9, 3}},
      {"it is made longer",
       OnBody(DirectData::E_ScaleBody,
              [](KVxPartDoc*, DirectData& data) {
                // Without this the factor for X would hold for all three axes, as in the next
                // case, where a factor of 2 makes the volume 2³ = 8 times as large. Here x alone
                // is stretched, from ±5 to ±7.5.
                data.SetScaleUniform(false);
                data.SetScaleX(L"1.5 ul");
              }),
       1.5 * kVolume,
       {-7.5, -3, -2},
       {7.5, 3, 3}},
      {"it is made larger",
       OnBody(DirectData::E_ScaleBody, [](KVxPartDoc*, DirectData& data) { data.SetScaleX(L"2 ul"); }),
       8 * kVolume,
       {-10, -6, -4},
       {10, 6, 6}},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    const auto run = [&](KVxPartDoc* document) { return Run(document, test.make); };
    ExpectUndone(part, run);
    ExpectReplays(part, run);
    // By now the step has to be in the part exactly once. A push of 2 cm that was left over from
    // the undone run would add 96 instead of 48.
    ExpectBody(test.volume, test.lower, test.upper);
    ExpectReplays(part, [](KVxPartDoc* document) { return EditAgain(document, 0); });
    // An edit without a change has to give the same body, which shows that the inputs of the step
    // were read back as they were given.
    ExpectBody(test.volume, test.lower, test.upper);
    ExpectStored(part);
    // The edit and its only step go together. If anything of them stayed, the next case would
    // start from another shape.
    ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest(QNxNodeSet{Whole(part), Step(part, 0)})));
    ExpectBody(kVolume, {-5, -3, -2}, {5, 3, 3});
  }
}

// Whatever is picked is told on the line, found again and read back.
TEST_F(DirectEdit, TakesEveryKindOfPick) {
  const SmartPtr<RQxSketchOnWorkplaneReq> sketch =
      new RQxSketchOnWorkplaneReq(part->GetPart(), part.Origin<QNxPlane>(L"XY Plane"));
  ASSERT_OK(part->ProcessChangeRequest(sketch));
  // The line runs along y at x = 8 and the circle has its centre at (3, 10), both clear of the
  // block. There is one of each, because DrawnIn takes the first that it finds.
  ASSERT_OK(part->ProcessChangeRequest(new RQxPolylineReq(sketch->GetSketch(), {{8, 0}, {8, 4}})));
  ASSERT_OK(part->ProcessChangeRequest(new RQxCircByCtrReq(sketch->GetSketch(), nullptr, {3, 10}, {4, 10})));
  using Pick = SmartPtr<GZxSelection>;
  const auto halfTurn = [](const std::function<Pick(KVxPartDoc*)>& pick) {  // about the Z axis of the triad
    return OnBody(DirectData::E_RotateBody, [=](KVxPartDoc* document, DirectData& data) {
      data.GetTriadData().SetOriginSel(pick(document));
      data.SetRotateMode(DirectData::E_AboutZ);
      data.SetRotate(L"180 deg");
    });
  };
  const auto along = [](const std::function<Pick(KVxPartDoc*)>& pick) {  // by 8, the X axis runs along the pick
    return OnBody(DirectData::E_MoveBody, [=](KVxPartDoc* document, DirectData& data) {
      data.GetTriadData().SetAlignmentSel(pick(document));
      data.SetMoveX(L"8 cm");
    });
  };
  const auto until = [](const std::function<Pick(KVxPartDoc*)>& pick) {  // the origin is as far as the pick
    return OnBody(DirectData::E_MoveBody, [=](KVxPartDoc* document, DirectData& data) {
      // Only x changes: the origin ends level with the pick, whose y and z do not count. The line
      // at x = 8 gives -5 + 8 = 3 for the lower corner, the circle with its centre at x = 3 gives
      // -2, and the vertex at x = 5 gives 0.
      data.SetMoveXReferenceSel(pick(document));
      data.SetMoveXReferenceMode(DirectData::E_SnapTo);
    });
  };
  // Where the end of this line is picked, the Z axis of the triad runs along the line. That half
  // turn is about y at x = 8: x goes to 16 - x and z to -z, so the lower corner lands at (11, -3,
  // -3).
  const auto line = [](KVxPartDoc* document) { return DrawnIn<QNxLine2>(document); };
  const auto circle = [](KVxPartDoc* document) { return DrawnIn<QNxArc2>(document); };
  // The point at only serves to find the face; place is where on the face the pick was made.
  const auto face = [](KVxPartDoc* document, const WrgPoint3d& at, const WrgPoint3d& place) -> Pick {
    return new YLxDirectFaceSelection(nullptr, FaceAt(BodyOf(document), at), {}, {}, false, place);
  };
  // The lower corner of the box is enough to tell the picks apart. A half turn about an upright
  // axis through (a, b) brings it to (2a - 5, 2b - 3); for the circle at (3, 10) that is (1, 17).
  const struct {
    const char* name;
    MakeStep make;
    WrgPoint3d lower;
  } cases[] = {
      {"where a face was picked",
       halfTurn([&](auto* in) {
         // On a flat face the axis goes through the picked point (3, 1), which gives 2 · 3 - 5 = 1
         // and 2 · 1 - 3 = -1.
         return face(in, {0, 0, -2}, {3, 1, -2});
       }),
       {1, -1, -2}},
      {"the axis of a hole",
       halfTurn([&](auto* in) {
         // On a round wall the axis of the hole at (2, 0) counts and not the picked point, which
         // would give -3 for x instead of 2 · 2 - 5 = -1.
         return face(in, {1, 0, 0}, {1, 0, 0});
       }),
       {-1, -3, -2}},
      {"the rim of a hole",
       halfTurn([](auto* in) {
         return Picks::Of(in->GetPart(), EdgeAt(BodyOf(in), {1, 0, -2}));
       }),
       {-1, -3, -2}},
      {"a circle",
       halfTurn([&](auto* in) -> Pick { return new NFxDirectSelection(circle(in), {}, {}, false); }),
       {1, 17, -2}},
      {"the end of a line",
       halfTurn([&](auto* in) -> Pick { return new NFxDirectSelection(line(in), {}, {}, false, WrgPoint3d(8, 4, 0)); }),
       {11, -3, -3}},
      {"to a point of an edge",
       along([](auto* in) -> Pick {
         // The edge runs along y, yet the body moves in x, from -5 to 3: given a point of the
         // edge, the direction leads towards that point. The height stays as it was.
         const ZOxEDGE edge = EdgeAt(BodyOf(in), {5, 0, -2});
         return new YLxDirectEdgeSelection(nullptr, edge, {}, {}, true, {}, WrgPoint3d(5, 0, -2));
       }),
       {3, -3, -2}},
      {"the way of an axis",
       along([](auto* in) -> Pick {
         // Moves along y, -3 + 8 = 5. The last argument turns the direction round, so the next
         // case ends at -3 - 8 = -11.
         const UloRef<QNxLine3> axis(YLxWorkFeature::FindInOrigin(in->GetPart(), L"Y Axis"));
         return new YLxWorkAxisVectorSelection(axis, {}, {}, false);
       }),
       {-5, 5, -2}},
      {"against an axis",
       along([](auto* in) -> Pick {
         const UloRef<QNxLine3> axis(YLxWorkFeature::FindInOrigin(in->GetPart(), L"Y Axis"));
         return new YLxWorkAxisVectorSelection(axis, {}, {}, true);
       }),
       {-5, -11, -2}},
      {"upright on a plane",
       along([](auto* in) -> Pick {
         // The normal of this plane is the x direction, so the corner goes from -5 to 3. Turned
         // round, as in the next case, it goes to -13.
         const UloRef<QNxPlane> plane(YLxWorkFeature::FindInOrigin(in->GetPart(), L"YZ Plane"));
         return new YLxWorkPlaneNormalSelection(plane, {}, {}, false);
       }),
       {3, -3, -2}},
      {"down from a plane",
       along([](auto* in) -> Pick {
         const UloRef<QNxPlane> plane(YLxWorkFeature::FindInOrigin(in->GetPart(), L"YZ Plane"));
         return new YLxWorkPlaneNormalSelection(plane, {}, {}, true);
       }),
       {-13, -3, -2}},
      {"until a line",
       until([&](auto* in) -> Pick { return new NFxCurveSelection(line(in)->GetPlanarSketch(), line(in), {}, {}); }),
       {3, -3, -2}},
      {"until its middle",
       until([&](auto* in) -> Pick { return new NFxMidPointSelection(line(in)->GetPlanarSketch(), line(in), {}, {}); }),
       {3, -3, -2}},
      {"until a circle",
       until(
           [&](auto* in) -> Pick { return new NFxCurveSelection(circle(in)->GetPlanarSketch(), circle(in), {}, {}); }),
       {-2, -3, -2}},
      {"until a vertex",
       until([](auto* in) {
         return Picks::Of(in->GetPart(), zox::get_end_vertex(EdgeAt(BodyOf(in), {5, 0, -2})));
       }),
       {0, -3, -2}},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    const auto expect = [&] {
      const WrgPoint3d lower = zox::BoxOf(*BodyOf(part)->Present()).Min();
      EXPECT_TRUE(lower.isEqualTo(test.lower, {1e-5, 1e-5})) << lower.x << ' ' << lower.y << ' ' << lower.z;
    };
    ExpectReplays(part, [&](KVxPartDoc* document) { return Run(document, test.make); });
    expect();
    ExpectReplays(part, [](KVxPartDoc* document) { return EditAgain(document, 0); });
    expect();
    // The sketch stays, as the next case may pick its line or circle.
    ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest(QNxNodeSet{Whole(part), Step(part, 0)})));
  }
  ExpectStored(part);
}

// The halves come from the same faces, and are split again behind the step.
TEST_F(DirectEdit, StaysOnItsHalf) {
  const auto split = [this](const UloRef<QNxBody>& body, const wchar_t* plane) {
    PartingLineData data(part->GetPart());
    data.SetSplitMethod(PartingLineData::E_TwoBodies);
    data.SetSplitTool(PartingLineData::E_WorkPlane);
    data.SetBlankBody(body);
    data.SetWorkplane(part.Origin<QNxPlane>(plane));
    return part->ProcessChangeRequest(new KVxPartingLineCreateRequest(&data));
  };
  ASSERT_OK(split(BodyOf(part), L"YZ Plane"));
  // Marks the state after the first split, to which every round below is undone.
  const auto steps = part->GetUloDb()->LastUndoStep();
  std::vector<UloRef<QNxBody>> halves = part->GetPart()->GetSolidBodies();
  // Bodies without a shape are left out, so that two remain and halves[1 - half] is the other one.
  std::erase_if(halves, [](const UloRef<QNxBody>& body) { return body->IsNull(); });
  ASSERT_EQ(halves.size(), 2u);
  for (const size_t half : {0u, 1u}) {
    const UloRef<QNxBody>& body = halves[half];
    // The halves are told apart by where they lie and not by their order in the list. With side as
    // x, the point (side, -3, 0) is on the face y = -3 of the half in question.
    const double side = MeasuresOf(body).centre.x > 0 ? 1 : -1;
    // Looks on the given half only, where PickAt would search the first body of the part.
    const auto pick = [&](const WrgPoint3d& at) { return Picks::Of(part->GetPart(), FaceAt(body, at)); };
    // Three steps that start from the face at y = -3: it is pushed, it is offset, and the half is
    // moved along its normal. Both halves have such a face from the same original, so the step has
    // to remember which body was meant.
    const MakeStep cases[] = {[&](KVxPartDoc*, DirectData& data) -> GZxChangeRequest* {
                                data.SetDirectMode(DirectData::E_MoveFace);
                                data.GetMoveFaceData()->GetFaceSet()->Add(pick({side, -3, 0}));
                                data.GetTriadData().SetOriginSel(pick({side, -3, 0}));
                                data.SetMoveZ(L"1 cm");
                                return new KVxPushFaceCreateReq(data.GetMoveFaceData());
                              },
                              [&](KVxPartDoc*, DirectData& data) -> GZxChangeRequest* {
                                data.SetDirectMode(DirectData::E_Size);
                                ThickenFacesOffset& end = *data.GetThickenData()->GetThickenFacesOffsetSets().front();
                                end.SetFaces({FaceAt(body, {side, -3, 0})});
                                end.SetOffset(L"1 cm");
                                return new RQxCreateThickenRequest(data.GetThickenData());
                              },
                              [&](KVxPartDoc*, DirectData& data) -> GZxChangeRequest* {
                                data.SetDirectMode(DirectData::E_MoveBody);
                                data.GetMoveBodyData()->SetBodies({body});
                                data.GetTriadData().SetOriginSel(pick({side, -3, 0}));
                                data.SetMoveZ(L"1 cm");
                                return new RQxCreateTransformRequest(data.GetMoveBodyData());
                              }};
    for (const MakeStep& make : cases) {
      SCOPED_TRACE(testing::Message() << "half " << half << ", step " << &make - cases);
      const double before = MeasuresOf(halves[1 - half]).volume;
      ASSERT_OK(Run(part, make));
      EXPECT_NEAR(MeasuresOf(halves[1 - half]).volume, before, 1e-5);
      // Volume and centre of each body that has a shape, in the order of the part. Rounding to
      // five decimals lets the lists be compared for equality, and adding 0. turns a negative zero
      // into a plain one.
      const auto places = [this] {
        std::vector<double> all;
        for (const UloRef<QNxBody>& one : part->GetPart()->GetSolidBodies()) {
          if (one->IsNull()) continue;
          const zox::Measures measures = MeasuresOf(one);
          for (const double value : {measures.volume, measures.centre.x, measures.centre.y}) {
            all.push_back(std::round(value * 1e5) / 1e5 + 0.);
          }
        }
        return all;
      };
      // In the second round the half is cut once more behind the step. Editing the step then also
      // has to redo that later split, and each piece must come out in the same place of the list.
      for (const bool isSplit : {false, true}) {
        if (isSplit) {
          ASSERT_OK(split(body, L"XY Plane"));
        }
        const std::vector<double> made = places();
        EXPECT_OK(EditAgain(part, 0));
        EXPECT_EQ(places(), made);
      }
      while (part->GetUloDb()->LastUndoStep() > steps) ASSERT_TRUE(part->Undo());
    }
  }
}

TEST_F(DirectEdit, RefusesWhatGivesNoStep) {
  const auto work = [](KVxPartDoc* document, const wchar_t* plane) {
    const UloRef<QNxPlane> found(YLxWorkFeature::FindInOrigin(document->GetPart(), plane));
    return SmartPtr<GZxSelection>(new YLxWorkplaneSelection(found, {}));
  };
  // In this order: a mode for faces with a request for bodies, an angle in place of a distance, a
  // plane parallel to the X axis, two modes that need a reference and get none, a factor of zero,
  // and no body at all.
  const MakeStep cases[] = {
      OnBody(DirectData::E_MoveFace, [](auto*, DirectData& data) { data.SetMoveX(L"1 cm"); }),
      OnBody(DirectData::E_MoveBody, [](auto*, DirectData& data) { data.SetMoveX(L"1 deg"); }),
      OnBody(DirectData::E_MoveBody,
             [&](KVxPartDoc* document, DirectData& data) {  // along a plane one never comes to it
               data.SetMoveXReferenceSel(work(document, L"XY Plane"));
               data.SetMoveXReferenceMode(DirectData::E_SnapTo);
             }),
      OnBody(DirectData::E_MoveBody,
             [](auto*, DirectData& data) { data.SetMoveXReferenceMode(DirectData::E_MeasureFrom); }),
      OnBody(DirectData::E_RotateBody, [](auto*, DirectData& data) { data.SetRotateMode(DirectData::E_Parallel); }),
      OnBody(DirectData::E_ScaleBody, [](auto*, DirectData& data) { data.SetScaleX(L"0 ul"); }),
      OnBody(DirectData::E_MoveBody, [](auto*, DirectData& data) { data.GetMoveBodyData()->ClearBodies(); }),
  };
  for (const MakeStep& make : cases) {
    SCOPED_TRACE(&make - cases);
    // The refusal is checked inside and then handed on, so that ExpectUndone sees the failed
    // result as well.
    ExpectUndone(part, [&](KVxPartDoc* document) {
      const HWxResult result = Run(document, make);
      EXPECT_EQ(result.Code(), 0xE04B6401u);
      return result;
    });
  }
}

TEST(DirectEditLine, TellsWhatWasPicked) {
  // Follows the types that are told together with a plane. Of these, 15 is the one that is
  // accepted.
  const std::wstring plane = LR"(Origin KVxTrnscrptDEWorkGeometry0 = String "XY Plane" | )";
  // An error of 0 means that the line is taken. Type 17 passes though nothing follows it, while 4,
  // 8 and 16 are refused when they stand alone, and so is a line without any type.
  const struct {
    std::wstring pick;
    uint32_t error;
  } cases[] = {{L"", 0xE04B6405},
               {L"4 | ", 0xE04B6405},
               {L"8 | ", 0xE04B6405},
               {L"12 | " + plane, 0xE04B6405},
               {L"13 | " + plane, 0xE04B6405},
               {L"15 | " + plane, 0},
               {L"16 | ", 0xE04B6405},
               {L"17 | ", 0}};  // of a later release
  for (const auto& test : cases) {
    SCOPED_TRACE(&test - cases);
    // The line below says that there is an origin selection. With an empty pick the record that
    // should follow is left out altogether.
    const std::wstring record = test.pick.empty() ? L"" : L"KVxTrnscrptDESelectionType0 = Int " + test.pick;
    Part part;
    // The first three lines make a box of 10 × 6 × 4. The last two belong together: the move of
    // the body, and the direct data with a turn of 90 degrees and the origin under test.
    const HWxResult result = Replay(
        part,
        {L"RQxPolylineReq | Points = DoubleVect 0 0 10 0 10 6 0 6 0 0 |; 10", L"NFxProfileCreateReq |; 11",
         LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "4 cm" | Operation = Int 1 |; 12)",
         L"Create Move Bodies | Moved bodies = UloRefVect 13.2 | Move Count = Uint32 1 | Move Type0 = Uint32 3 |; 20",
         L"Create Direct Data | Direct Feature Collector = UloRef null | Direct Mode = Int 5 | "
         L"Direct Triad has origin selection = Bool true | " +
             record +
             L"Direct Triad has alignment selection = Bool false | Direct Triad transform mode = Int 1 | "
             L"Direct Triad is aligned to x = Bool true | Direct Rotate mode = Int 2 | "
             LR"(Direct Rotate angle = String "90 deg" | Direct Rotate has reference = Bool false |; child)"});
    EXPECT_EQ(result.IsOk() ? 0 : result.Code(), test.error);
  }
}

// Each is a feature of its own, though none is listed.
TEST_F(DirectEdit, StepsAreChangedOneByOne) {
  ASSERT_OK(Run(part, DeleteBoss));
  ASSERT_OK(Run(part, RaiseEnd));
  ASSERT_OK(Run(part, OnBody(DirectData::E_MoveBody, [](auto*, DirectData& data) { data.SetMoveY(L"3 cm"); })));
  ASSERT_EQ(Whole(part)->GetChildren().size(), 3u);
  // The boss took away 4 and the raised end added 24. The body now reaches x = 6, has moved from y
  // = -3..3 to 0..6 and, without the boss, ends at z = 2.
  ExpectBody(kVolume - 4 + 24, {-5, 0, -2}, {6, 6, 2});
  EXPECT_EQ(ShownTree(part).find("Thicken"), std::string::npos);
  // Steps come and change in front of what follows the edit.
  const UloRef<QNxPart> owner = part->GetPart();
  // This block comes behind the edit and stands clear of the body at x = 20. The next step has to
  // join the same edit nevertheless, as the places used below rely on it.
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(owner, 1, 1, 1, {20, 0, 0})));
  ASSERT_OK(Run(part, OnBody(DirectData::E_MoveBody, [](auto*, DirectData& data) { data.SetMoveZ(L"2 cm"); })));
  ExpectBody(kVolume - 4 + 24, {-5, 0, 0}, {6, 6, 4});

  // Reads a step, lets change alter the model and choose the inner request, and sends both. The
  // read has to come first, or it would overwrite the alteration.
  const auto edit = [](KVxPartDoc* document, size_t place,
                       const std::function<GZxChangeRequest*(DirectData&)>& change) {
    DirectData data(document->GetPart());
    HWX_TRY(document->ProcessNoTxnRequest(new KVxDirectReadDataRequest(&data, Step(document, place))));
    return document->ProcessChangeRequest(new KVxEditDirectRequest(change(data), &data));
  };
  // The places are now 0 for the deleted boss, 1 for the raised end, 2 for the move in y and 3 for
  // the move in z.
  ExpectReplays(part, [&](KVxPartDoc* document) {
    return edit(document, 2, [&](DirectData& data) {
      EXPECT_EQ(data.GetDirectMode(), DirectData::E_MoveBody);
      // The distance comes back as the text that was given, unit included.
      EXPECT_EQ(data.GetMoveY(), L"3 cm");
      data.SetMoveY(L"4 cm");
      return new RQxTransformEditDataRequest(data.GetMoveBodyData(), Step(document, 2));
    });
  });
  // One more cm in y, from 0..6 to 1..7. The move in z that was made after it still holds.
  ExpectBody(kVolume - 4 + 24, {-5, 1, 0}, {6, 7, 4});
  ExpectReplays(part, [&](KVxPartDoc* document) {
    return edit(document, 1, [&](DirectData& data) {
      EXPECT_EQ(data.GetDirectMode(), DirectData::E_Size);
      data.GetThickenData()->GetThickenFacesOffsetSets().front()->SetOffset(L"2 cm");
      return new RQxThickenEditDataRequest(data.GetThickenData(), Step(document, 1));
    });
  });
  // The end now comes out by 2 instead of 1, which adds 48 instead of 24 and brings x to 7, and
  // both moves are applied to the new shape.
  ExpectBody(kVolume - 4 + 48, {-5, 1, 0}, {7, 7, 4});

  // Suppressing and deleting go through a request that also names the edit. The set deleted
  // repeats the steps that go for good, and stays empty for a step that is only suppressed.
  const auto modify = [](KVxPartDoc* document, GZxChangeRequest* change, const QNxNodeSet& deleted = {}) {
    DirectData data(document->GetPart());
    data.SetDirectFeature(Whole(document));
    return document->ProcessChangeRequest(new KVxModifyDirectRequest(change, &data, deleted));
  };
  ExpectReplays(part, [&](KVxPartDoc* document) {
    // The step at 0 removes the boss, so suppressing it brings the boss back: the volume grows by
    // 4 and the top, moved up by 2, is at z = 5.
    SuppressData boss(QNxNodeSet{Step(document, 0)});
    return modify(document, new RQxSuppressRequest(&boss));
  });
  ExpectBody(kVolume + 48, {-5, 1, 0}, {7, 7, 5});
  ExpectReplays(part, [&](KVxPartDoc* document) {
    const QNxNodeSet raised{Step(document, 1)};
    return modify(document, new RQxDeleteRequest(raised), raised);
  });
  // One step of four is gone. The suppressed one still counts.
  EXPECT_EQ(Whole(part)->GetChildren().size(), 3u);
  ExpectBody(kVolume, {-5, 1, 0}, {5, 7, 5});
  ExpectStored(part);
}

// A rounded edge stands on what the steps make.
TEST_F(DirectEdit, LaterFeaturesFollowTheSteps) {
  const auto push = [](const wchar_t* distance) {
    // The face is picked at x = 5, where it is before the push.
    return OnFace(DirectData::E_MoveFace, {5, 0, 0}, [=](KVxPartDoc* document, DirectData& data) {
      data.GetTriadData().SetOriginSel(PickAt(document, {5, 0, 0}));
      data.SetMoveZ(distance);
    });
  };
  ASSERT_OK(Run(part, push(L"2 cm")));
  ASSERT_OK(Run(part, DeleteBoss));
  // The edge lies where the pushed end at x = 7 meets the top at z = 2. The push decides where it
  // is, so the fillet has to find its edge again whenever that step changes.
  ASSERT_OK(
      Replay(part, {LR"(Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @7,0,2 | Radius0 = String "5 mm" |; 90)"}));
  // Rounding an edge of length l with radius r takes off (1 - π / 4) · r² · l. With r = 0.5 and l
  // = 6 that is about 0.32, whatever the length of the body.
  const double kPlain = kVolume - 4 - (1 - kPi / 4) * 0.25 * 6;
  const auto expect = [&](double volume, double end) { ExpectBody(volume, {-5, -3, -2}, {end, 3, 2}); };
  expect(kPlain + 48, 7);
  const auto modify = [&](GZxChangeRequest* change, const QNxNodeSet& deleted = {}) {
    DirectData data(part->GetPart());
    data.SetDirectFeature(Whole(part));
    return part->ProcessChangeRequest(new KVxModifyDirectRequest(change, &data, deleted));
  };
  {
    DirectData data(part->GetPart());
    ASSERT_OK(part->ProcessNoTxnRequest(new KVxDirectReadDataRequest(&data, Step(part, 0))));
    EXPECT_EQ(data.GetMoveZ(), L"2 cm");
    data.SetMoveZ(L"1 cm");
    ASSERT_OK(part->ProcessChangeRequest(
        new KVxEditDirectRequest(new KVxPushFaceEditReq(data.GetMoveFaceData(), Step(part, 0)), &data)));
  }
  // A push of 1 cm adds 24, and the rounding has followed the edge from x = 7 to 6.
  expect(kPlain + 24, 6);
  // The same model serves to suppress the step and to bring it back.
  SuppressData pushed(QNxNodeSet{Step(part, 0)});
  ASSERT_OK(modify(new RQxSuppressRequest(&pushed)));
  expect(kPlain, 5);
  ASSERT_OK(modify(new RQxUnsuppressRequest(&pushed)));
  expect(kPlain + 24, 6);
  // The set goes to both requests: the inner one deletes the step, and the outer one is told which
  // steps go.
  const QNxNodeSet first{Step(part, 0)};
  ASSERT_OK(modify(new RQxDeleteRequest(first), first));
  // The face is back at x = 5, and the fillet has to survive the loss of the step that had moved
  // its edge.
  expect(kPlain, 5);
  ExpectStored(part);
}

// The edit is listed below the bodies of the steps that it still has.
TEST_F(DirectEdit, StandsBelowItsBodies) {
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 1, 1, 1, {20, 0, 0})));
  // Each body gets a step of its own, all in the same edit, so that the edit has to be listed
  // below both of them.
  for (const UloRef<QNxBody>& body : part->GetPart()->GetSolidBodies()) {
    ASSERT_OK(Run(part, [&](KVxPartDoc*, DirectData& data) {
      data.SetDirectMode(DirectData::E_MoveBody);
      data.GetMoveBodyData()->SetBodies({body});
      data.SetMoveY(L"1 cm");
      return new RQxCreateTransformRequest(data.GetMoveBodyData());
    }));
  }
  // Counts how often the name of the edit occurs in the shown tree. Going on from at + 1 keeps the
  // search from finding the same place again.
  const auto countRows = [this] {
    const std::string tree = ShownTree(part);
    size_t count = 0;
    for (size_t at = tree.find("Direct Edit1"); at != tree.npos; at = tree.find("Direct Edit1", at + 1)) ++count;
    return count;
  };
  EXPECT_EQ(countRows(), 3u) << "in the order of the part, too";
  DirectData data(part->GetPart());
  data.SetDirectFeature(Whole(part));
  const QNxNodeSet first{Step(part, 0)};
  ASSERT_OK(part->ProcessChangeRequest(new KVxModifyDirectRequest(new RQxDeleteRequest(first), &data, first)));
  // The first body has lost its step and with it the row below it. The row below the other body
  // and the one in the order of the part remain.
  EXPECT_EQ(countRows(), 2u);
}

TEST_F(DirectEdit, LiesOnTheBedOfAPrinter) {
  const MakeStep snap = [](KVxPartDoc* document, DirectData& data) {
    data.SetDirectMode(DirectData::E_MoveBody);
    TransformData& moves = *data.GetMoveBodyData();
    moves.SetBodies({BodyOf(document)});
    // Comes before the direction is filled in, because it puts a new first move in place of the
    // one that was there.
    moves.ReplaceFirstMove(TransformMove::kSnapToBed);
    moves.GetMove(0)->GetDirectionSelSet()->Add(PickAt(document, {5, 0, 0}));
    // Called after the face has been added, so that the direction takes account of it.
    moves.GetMove(0)->UpdateDirection();
    return new RQxCreateTransformRequest(&moves);
  };
  ExpectUndone(part, [&](KVxPartDoc* document) {
    const HWxResult result = Run(document, snap);
    EXPECT_EQ(result.Code(), 0xE04B6401u) << "there is no printer";
    return result;
  });
  // Puts a printer into the part by way of a change request. The same snap that was refused before
  // has to succeed afterwards.
  struct AddPrinter : GZxChangeRequest {
    HWxResult _Execute(GZxSceneDoc* document) override {
      QNx::Make<QNx3DPrinterDevice>(static_cast<KVxPartDoc*>(document)->GetPart()->GetFragment(), 30, 30, 30);
      return {};
    }
  };
  ASSERT_OK(part->ProcessChangeRequest(new AddPrinter));
  DirectData preview(part->GetPart());
  // Only the model is wanted here. The request is held so that it is released in the end, but it
  // is not run.
  const SmartPtr<GZxChangeRequest> step = snap(part, preview);
  TransformMove& move = *preview.GetMoveBodyData()->GetMove(0);
  move.UpdateTransformMatrix(part->GetPart()->GetFragment(), part->GetUnitMgr());
  // The middle of the picked end face has to land at the origin, and thus at z = 0.
  EXPECT_TRUE((move.GetTransformMaxtrix() * WrgPoint3d(5, 0, 0)).isEqualTo({0, 0, 0}, {1e-6, 1e-6}));
  ExpectReplays(part, [&](KVxPartDoc* document) { return Run(document, snap); });
  const BBox box = zox::BoxOf(*BodyOf(part)->Present());
  // The body stands on its end, so its length of 10 runs from z = 0 to 10.
  EXPECT_NEAR(box.Min().z, 0, 1e-6);
  EXPECT_NEAR(box.Max().z, 10, 1e-6);
}

// The face moves like that of another cylinder, and what lies beside it follows.
TEST(DirectEditOfFillets, GivesThemAnotherRadius) {
  // Position is the middle of the block, which therefore reaches from (0, 0, 0) to (10, 6, 4).
  const std::wstring block =
      LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 10 6 4 | Position = Point3 5,3,2 |; 1)";
  const auto fillet = [](const std::wstring& edges, const std::wstring& radius) {
    return L"Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect " + edges + L" | Radius0 = String \"" + radius +
           L"\" |; 90";
  };
  // The outline is an L, whose inner corner at (2, 2) becomes the edge to be rounded.
  const std::vector<std::wstring> angle{
      L"RQxPolylineReq | Points = DoubleVect 0 0 10 0 10 2 2 2 2 6 0 6 0 0 |; 10", L"NFxProfileCreateReq |; 11",
      LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "40 mm" | Operation = Int 1 |; 12)"};
  // A cylinder of radius 3, crossed by a bore of radius 1 at a height of 3. The rim of the bore
  // passes through (0, 3, 4), where it is picked.
  const std::vector<std::wstring> bored{
      L"RQxCircByCtrReq | Center = DoubleVect 0 0 | Radius = Double 3 |; 10",
      L"NFxProfileCreateReq |; 11",
      LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "60 mm" | Operation = Int 1 |; 12)",
      LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XZ Plane" |; 20)",
      L"RQxCircByCtrReq | Center = DoubleVect 0 3 | Radius = Double 1 |; 21",
      L"NFxProfileCreateReq |; 22",
      LR"(Create Extrusion | Profile = UloRef 23.1 | Distance = String "60 mm" | Operation = Int 2 | )"
      LR"(Bodies = UloRefVect 13.2 |; 23)"};
  // The field by is the offset of the rounded face and now the radius that must result. On an
  // outer edge they add up, 10 + 5 = 15; on the inner edge the sign is reversed, and -5 also leads
  // to 15. An offset of -10 would leave a radius of 0, and one of 60 asks for 70 mm on a block
  // that is 60 mm wide.
  const struct {
    const char* name;
    std::vector<std::wstring> start;
    std::wstring edges;
    const wchar_t *radius, *by, *now;  // null: refused
  } cases[] = {
      {"an outer edge", {block}, L"@0,0,2", L"10 mm", L"5 mm", L"15 mm"},
      {"a smaller radius", {block}, L"@0,0,2", L"10 mm", L"-5 mm", L"5 mm"},
      {"none", {block}, L"@0,0,2", L"10 mm", L"-10 mm", nullptr},
      {"more than there is room for", {block}, L"@0,0,2", L"10 mm", L"60 mm", nullptr},
      {"a rim that goes round the corners",
       {block, fillet(L"@0,0,2 @10,0,2 @0,6,2 @10,6,2", L"10 mm")},
       L"@5,0,4",
       L"5 mm",
       L"2 mm",
       L"7 mm"},
      {"an inner edge", angle, L"@2,2,2", L"10 mm", L"-5 mm", L"15 mm"},
      {"the rim of a bore in a round wall", bored, L"@0,3,4", L"3 mm", L"1 mm", L"4 mm"},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    // The second part is built with the new radius from the start and supplies the volumes that
    // the edited one has to reach.
    Part part, other;
    std::vector<std::wstring> lines = test.start;
    lines.push_back(fillet(test.edges, test.radius));
    ASSERT_OK(Replay(part, lines));
    std::vector<ZOxFACE> rounded;
    // The fillet is the last feature. Its faces are asked for on the present body, and the first
    // is enough for the pick, even where the rim has several.
    QNxFeatureFaces::GetFeatureFaces(part->GetPart()->GetAllFeatures().back(), BodyOf(part)->GetModelerBody(), rounded);
    DirectData data(part->GetPart());
    data.SetDirectMode(DirectData::E_Size);
    ThickenFacesOffset& size = *data.GetThickenData()->GetThickenFacesOffsetSets().front();
    size.SetFaces({rounded.front()});
    size.SetOffset(test.by);
    const HWxResult done = part->ProcessChangeRequest(
        new KVxCreateDirectRequest(new RQxCreateThickenRequest(data.GetThickenData()), &data));
    EXPECT_EQ(done.IsOk(), test.now != nullptr);
    // For a refused offset there is no radius from which the other part could be built.
    if (!test.now) continue;
    lines.back() = fillet(test.edges, test.now);
    ASSERT_OK(Replay(other, lines));
    ExpectVolumes(part, Volumes(other), 1e-5);
  }
}

// A raised face is the one that it was, and so are the walls beside it: what stands on them stays when it is lowered.
TEST(DirectEditOfSizes, MovesAFaceEitherWay) {
  Part part;
  ASSERT_OK(Replay(
      part, {L"RQxPolylineReq | Points = DoubleVect 0 0 10 0 10 6 0 6 0 0 |; 10", L"NFxProfileCreateReq |; 11",
             LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "40 mm" | Operation = Int 1 |; 12)",
             LR"(Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @0,0,2 | Radius0 = String "10 mm" |; 13)",
             LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
             L"RQxCircByCtrReq | Center = DoubleVect 5 3 | Radius = Double 1 |; 21", L"NFxProfileCreateReq |; 22",
             LR"(Create Extrusion | Profile = UloRef 23.1 | Distance = String "90 mm" | Operation = Int 2 | )"
             LR"(Bodies = UloRefVect 13.2 |; 23)"}));
  // Area seen from above: 10 · 6 less the hole of radius 1 and less the corner that is rounded
  // with radius 1. Both go through the whole height, so the volume is the height times this area.
  const double section = 60 - kPi - (1 - kPi / 4);
  ExpectVolumes(part, {4 * section}, 1e-5);
  // Holds on to the old shape, whose faces are still needed after the body has been given a new
  // one.
  const zox::TopologyPtr before = BodyOf(part)->Present();
  DirectData data(part->GetPart());
  data.SetDirectMode(DirectData::E_Size);
  ThickenFacesOffset& size = *data.GetThickenData()->GetThickenFacesOffsetSets().front();
  size.SetFaces({FaceAt(BodyOf(part), {8, 3, 4})});
  size.SetOffset(L"10 mm");
  ASSERT_OK(part->ProcessChangeRequest(
      new KVxCreateDirectRequest(new RQxCreateThickenRequest(data.GetThickenData()), &data)));
  ExpectVolumes(part, {5 * section}, 1e-5);
  // An equal number shows that the raised top did not get walls of its own on top of the old ones.
  EXPECT_EQ(BodyOf(part)->Present()->Faces().size(), before->Faces().size());
  for (const zox::Face& face : before->Faces()) {
    // Each old face has to be found by its name in the new shape. The chamfer made below picks an
    // edge of the raised top, and the names are what must last when that top is lowered.
    EXPECT_NE(BodyOf(part)->Present()->Find(zox::EntityKind::Face, face.name), zox::kNoIndex);
  }
  ASSERT_OK(Replay(
      part, {LR"(Create Chamfer | Edges = ENTITYVect @10,3,5 | Type = Int 0 | Distance = String "10 mm" |; 30)"}));
  // The extrusion, the fillet and the cut take the places 0 to 2 and the chamfer comes last, so
  // the step is at 3.
  const UloRef<QNxFeature> step = part->GetPart()->GetAllFeatures()[3];
  DirectData read(part->GetPart());
  ASSERT_OK(part->ProcessNoTxnRequest(new KVxDirectReadDataRequest(&read, step)));
  read.GetThickenData()->GetThickenFacesOffsetSets().front()->SetOffset(L"-10 mm");
  ASSERT_OK(part->ProcessChangeRequest(
      new KVxEditDirectRequest(new RQxThickenEditDataRequest(read.GetThickenData(), step), &read)));
  // The offset changes from +10 to -10 mm, which lowers the top from 5 to 3. The chamfer follows
  // and takes 1 · 1 / 2 · 6 = 3 off the edge.
  ExpectVolumes(part, {3 * section - 3}, 1e-5);
}

// A command keeps its model from one "Apply" to the next.
TEST_F(DirectEdit, BeginsAnewAfterAnUndo) {
  DirectData data(part->GetPart());
  // The inner request is made once and used in both rounds, so it has to be held here beyond the
  // first. Only the outer request is new each time.
  const SmartPtr<GZxChangeRequest> step = DeleteBoss(part, data);
  for (int time = 0; time < 2; ++time) {
    ASSERT_OK(part->ProcessChangeRequest(new KVxCreateDirectRequest(step.Get(), &data)));
    ExpectVolumes(part, {kVolume - 4});
    // Takes away the edit that this round has made. The next round has to make it again from the
    // same model.
    ASSERT_TRUE(part->Undo());
  }
}

TEST_F(DirectEdit, AsksForAFactor) {
  // An empty text must not be taken for a factor of some kind; the refusal has to begin with the
  // cause that is checked below.
  const MakeStep scale = OnBody(DirectData::E_ScaleBody, [](KVxPartDoc*, DirectData& data) { data.SetScaleX(L""); });
  const std::string causes = CausesOf([&] { return Run(part, scale); });
  EXPECT_TRUE(causes.starts_with("cause: error 0xE00D0173")) << causes;
}

// A lump goes with all that later steps make of it, and comes back whole in the dialog.
TEST(DeleteFace, TakesALumpWhateverBecomesOfItsFaces) {
  Part part;
  ZOxBODY body = Block(10, 6, 4), second;
  // This cube reaches from x = 18 to 22 and does not touch the block, which ends at 5. The united
  // body has two lumps, of 240 and 64.
  ASSERT_OK(zox::make_cuboid(4, 4, 4, second, {20, 0, 0}));
  ASSERT_OK(zox::unite(second, body));
  ASSERT_OK(part->ProcessChangeRequest(new RQxBaseCreateRequest(body, part->GetPart(), true)));
  ASSERT_OK(Replay(
      part, {LR"(Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @22,2,0 | Radius0 = String "5 mm" |; 90)"}));
  // Taken while the fillet is still the last feature; the deletion comes behind it.
  SuppressData fillet(QNxNodeSet{part->GetPart()->GetAllFeatures().back()});

  DelFaceData data(part->GetPart());
  data.SetDeleteLump(true);
  data.AddFace(FaceAt(BodyOf(part), {22, 0, 0}));
  const SmartPtr<GZxSelectionSet>& picks = data.GetDelFacesSelectionSet();
  data.PropagateToLump(picks->First(), picks, true);
  // The six sides of the cube and the rounding, all reached from the one face that was picked.
  ASSERT_EQ(picks->Selections().size(), 7u);
  const SmartPtr<RQxCreateDelFaceRequest> made = new RQxCreateDelFaceRequest(&data);
  ASSERT_OK(part->ProcessChangeRequest(made));
  ExpectVolumes(part, {240});
  // This takes a face from the lump that the deletion had picked. The lump has to go all the same,
  // so the volume stays at 240.
  ASSERT_OK(part->ProcessChangeRequest(new RQxSuppressRequest(&fillet)));
  ExpectVolumes(part, {240});

  // Rolls the part back to the deletion, so that the lump is there again and its faces can be
  // picked.
  ASSERT_OK(RollbackReq(part->GetPart(), made->GetFeature()).Execute(part));
  DelFaceData read(part->GetPart());
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxDelFaceReadDataRequest(&read, made->GetFeature())));
  // Without the rounding the lump has six faces. The dialog shows these and not the seven that
  // were picked at first.
  EXPECT_EQ(read.GetDelFacesSelectionSet()->Selections().size(), 6u);
  EXPECT_EQ(read.GetFeatureName(), L"Delete Face1");
  ASSERT_OK(part->ProcessChangeRequest(new RQxDelFaceEditDataRequest(&read, made->GetFeature())));
  ExpectVolumes(part, {240});
}

// Edited to move another body, it stands below that.
TEST_F(DirectEdit, LeavesABodyThatItChangesNoMore) {
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 2, 2, 2, {50, 0, 0})));
  ASSERT_OK(Run(part, OnBody(DirectData::E_MoveBody, [](KVxPartDoc*, DirectData& data) { data.SetMoveX(L"1 cm"); })));
  const UloRef<QNxFeature> step = Step(part, 0);
  DirectData data(part->GetPart());
  ASSERT_OK(part->ProcessNoTxnRequest(new KVxDirectReadDataRequest(&data, step)));
  // From here on the step moves the added block and no longer the first body, so its place in the
  // tree has to change.
  data.GetMoveBodyData()->SetBodies({part->GetPart()->GetSolidBodies().back()});
  ASSERT_OK(part->ProcessChangeRequest(
      new KVxEditDirectRequest(new RQxTransformEditDataRequest(data.GetMoveBodyData(), step), &data)));
  // Taken right after the edit. If the edit had left a row in the wrong place, the full update
  // would move it, and the trees would differ.
  const std::string shown = ShownTree(part);
  ASSERT_OK(part->GetPart()->UpdateComponent(true, nullptr));
  EXPECT_EQ(shown, ShownTree(part));
}

namespace {
// Draws direct edits, changes of their steps and deletions at random. Nothing makes the draws fit
// together: a factor of 0 can come up, for instance, so a request may well be refused.
struct RandomDirect : RandomSteps {
  using RandomSteps::RandomSteps;

  // Searches all nodes of the part for direct edits, not just the top level, and notes in
  // lacksFeature_ whether there was none to choose from.
  UloRef<QNxDirectFeature> AnyWhole() {
    std::vector<UloRef<QNxDirectFeature>> wholes;
    for (const auto& [id, node] : part_->GetPart()->GetFragment()->NodesById()) {
      if (const UloRef<QNxDirectFeature> whole(node); whole) wholes.push_back(whole);
    }
    lacksFeature_ = wholes.empty();
    return Any(wholes);
  }
  UloRef<QNxFeature> AnyStep() {
    const UloRef<QNxDirectFeature> whole = AnyWhole();
    return whole ? UloRef<QNxFeature>(Any(whole->GetChildren())) : UloRef<QNxFeature>();
  }
  // Sets the inputs for moving, turning and scaling alike and leaves it to the mode which of them
  // count. Distances are 0 to 2 cm, angles 0 to 135 degrees in steps of 45, and factors 0 to 2.
  void Choose(DirectData& data) {
    data.SetMoveX(std::to_wstring(Below(3)) + L" cm");
    data.SetRotateMode(DirectData::ERotateMode(Below(4)));
    data.SetRotate(std::to_wstring(45 * Below(4)) + L" deg");
    data.SetScaleX(std::to_wstring(Below(3)) + L" ul");
    const ZOxFACE face = AnyFace(AnyBody());
    if (Below(2) && face) data.GetTriadData().SetOriginSel(Picks::Of(part_->GetPart(), face));
    // One time in four the origin is a point in the middle of the face, which replaces the pick of
    // the face if the line above has set one.
    if (Below(4) == 0 && face) {
      const WrgPoint3d place = zox::average_point(face);
      data.GetTriadData().SetOriginSel(
          SmartPtr<GZxSelection>(new YLxDirectFaceSelection(nullptr, face, {}, {}, false, place)));
    }
    if (Below(3) == 0 && face) data.SetMoveZReferenceSel(Picks::Of(part_->GetPart(), face));
    // Four times in five the mode is 0, otherwise 1 or 2. It is drawn whether or not a reference
    // was picked, so the two need not match.
    data.SetMoveZReferenceMode(DirectData::EMoveReferenceMode(Below(5) ? 0 : 1 + Below(2)));
  }

  void Edit() {
    DirectData data(part_->GetPart());
    if (Below(2)) data.SetDirectFeature(AnyWhole());
    // AnyWhole sets this when the part has no edit yet. Here that is no obstacle, as the request
    // can begin a new one.
    lacksFeature_ = false;
    data.SetDirectMode(DirectData::EDirectMode(Below(7)));
    Choose(data);
    const ZOxFACE face = AnyFace(AnyBody());
    if (data.GetDirectMode() == DirectData::E_Size) {
      ThickenFacesOffset& faces = *data.GetThickenData()->GetThickenFacesOffsetSets().front();
      if (face) faces.SetFaces({face});
      faces.SetOffset(Below(3) ? L"2 mm" : L"-1 mm");
      // Two times in three there is no reference, and the offset alone tells how far the face
      // goes.
      const ZOxFACE until = Below(3) ? ZOxFACE() : AnyFace(AnyBody());
      if (until) data.GetThickenData()->SetReferenceSel(Picks::Of(part_->GetPart(), until));
      Do(new KVxCreateDirectRequest(new RQxCreateThickenRequest(data.GetThickenData()), &data));
    } else if (data.GetDirectMode() == DirectData::E_DeleteFace) {
      data.GetDelFaceData()->SetHeal(Below(2));
      data.GetDelFaceData()->SetDeleteLump(Below(3) == 0);
      data.GetDelFaceData()->AddFace(face);
      Do(new KVxCreateDirectRequest(new RQxCreateDelFaceRequest(data.GetDelFaceData()), &data));
    } else if (data.GetDirectMode() == DirectData::E_MoveFace || data.GetDirectMode() == DirectData::E_RotateFace) {
      if (face) data.GetMoveFaceData()->GetFaceSet()->Add(Picks::Of(part_->GetPart(), face));
      Do(new KVxCreateDirectRequest(new KVxPushFaceCreateReq(data.GetMoveFaceData()), &data));
    } else {
      data.GetMoveBodyData()->SetBodies({AnyBody()});
      Do(new KVxCreateDirectRequest(new RQxCreateTransformRequest(data.GetMoveBodyData()), &data));
    }
  }

  void EditStep() {
    DirectData data(part_->GetPart());
    const UloRef<QNxFeature> step = AnyStep();
    if (step) (void)part_->ProcessQueryRequest(new KVxDirectReadDataRequest(&data, step));
    // Comes after the read, so the step keeps its mode and what it works on, but gets new amounts.
    Choose(data);
    data.GetDelFaceData()->SetHeal(Below(2));
    // Holds for the modes that move, turn or scale a body. For the others it is replaced below,
    // and the smart pointer lets go of this request.
    SmartPtr<GZxChangeRequest> edit = new RQxTransformEditDataRequest(data.GetMoveBodyData(), step);
    if (data.GetDirectMode() == DirectData::E_DeleteFace) {
      edit = new RQxDelFaceEditDataRequest(data.GetDelFaceData(), step);
    } else if (data.GetDirectMode() == DirectData::E_Size) {
      edit = new RQxThickenEditDataRequest(data.GetThickenData(), step);
    }
    if (data.GetDirectMode() == DirectData::E_MoveFace || data.GetDirectMode() == DirectData::E_RotateFace) {
      edit = new KVxPushFaceEditReq(data.GetMoveFaceData(), step);
    }
    Do(new KVxEditDirectRequest(edit.Get(), &data));
  }

  void Modify() {
    DirectData data(part_->GetPart());
    const UloRef<QNxFeature> step = AnyStep();
    const auto own = step ? step->FindAttribute<QNxDirectFeatureChildAttr>() : nullptr;
    // An attribute of the step leads to the edit that it belongs to. Without a step there is none,
    // and data names no edit.
    if (own) data.SetDirectFeature(UloRef<QNxDirectFeature>(own->GetParent()));
    const QNxNodeSet steps{step};
    // The requests below are given its address, so it has to stay alive until Do has returned.
    SuppressData switched(steps);
    const int way = Below(3);
    // The casts give the branches a common type, which the different request classes would not
    // have by themselves. The steps are named as deleted only when they are in fact deleted, not
    // when they are switched.
    Do(new KVxModifyDirectRequest(way == 0   ? static_cast<GZxChangeRequest*>(new RQxDeleteRequest(steps))
                                  : way == 1 ? static_cast<GZxChangeRequest*>(new RQxSuppressRequest(&switched))
                                             : new RQxUnsuppressRequest(&switched),
                                  &data, way == 0 ? steps : QNxNodeSet()));
  }
};
const RandomStep kRandom[] = {{"direct edit", 3, &RandomDirect::Edit},
                              {"edit step of a direct edit", 2, &RandomDirect::EditStep},
                              {"delete or switch step of a direct edit", 2, &RandomDirect::Modify}};
}  // namespace

TEST_F(DirectEdit, IsCopiedByItsRow) {
  // Without a picked origin this runs along the x axis of the part. It serves twice: the end face
  // goes from x = 5 to 7, then the whole body moves by 2.
  const auto moveX = [](auto*, DirectData& data) { data.SetMoveX(L"2 cm"); };
  ASSERT_OK(Run(part, OnFace(DirectData::E_MoveFace, {5, 0, 0}, moveX)));
  ASSERT_OK(Run(part, OnBody(DirectData::E_MoveBody, moveX)));
  const UloRef<QNxFeature> base = part->GetPart()->GetAllFeatures().front();
  // The row of the edit stands for both of its steps. The base is copied too, since the steps need
  // a body in the other part.
  const KVxPasteBufferItem::Selections rows = {new KVxFeatureSelection(base, TQxScenePath(), {}),
                                               new KVxBrowserCollectorSelection(Whole(part), TQxScenePath(), {})};
  KVxPasteBufferServer& buffer = *KVxPasteBufferServer::PasteBufferServer();
  KVxPasteBufferItem* copied = buffer.AddItemAndObserver(KVxPasteBufferItem::BuildItem(rows), false);
  Part other;
  ASSERT_OK(other->ProcessChangeRequest(new KVxPasteFeatureRequest(copied, KVxPasteBufferItem::eSelected, {})));
  // Comes after the paste, because copied was handed out by this server and is not used any more
  // from here on.
  KVxPasteBufferServer::Shutdown();
  ExpectVolumes(other, {kVolume + 48});
  const auto features = other->GetPart()->GetAllFeatures();
  // The base and the two steps, in the order in which they were made.
  ASSERT_EQ(features.size(), 3u);

  // "OK" without any change
  ExpectReplays(other, [](KVxPartDoc* document) -> HWxResult {
    // In the other part the steps are read and edited with the requests for a plain push and a
    // plain move of bodies, and not through a direct edit.
    const UloRef<QNxFeature> step = document->GetPart()->GetAllFeatures()[1];
    MoveFaceData data(document->GetPart());
    HWX_TRY(document->ProcessNoTxnRequest(new KVxPushFaceReadDataReq(&data, step)));
    return document->ProcessChangeRequest(new KVxPushFaceEditReq(&data, step));
  });
  ExpectReplays(other, [](KVxPartDoc* document) -> HWxResult {
    const UloRef<QNxFeature> step = document->GetPart()->GetAllFeatures()[2];
    TransformData data(document->GetPart());
    HWX_TRY(document->ProcessNoTxnRequest(new RQxTransformReadDataRequest(&data, step)));
    return document->ProcessChangeRequest(new RQxTransformEditDataRequest(&data, step));
  });
  ExpectVolumes(other, {kVolume + 48});
  const BBox box = zox::BoxOf(*BodyOf(other)->Present());
  // The push moved the far end only, so the near end shows the move alone: -5 + 2 = -3.
  EXPECT_TRUE(box.Min().isEqualTo({-3, -3, -2}, {1e-5, 1e-5}));
  ExpectStored(other);
}
