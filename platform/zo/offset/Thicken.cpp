/*
 * Builds solids or sheets from picked faces of a body by moving copies of them along their
 * normals. Thicken checks the input, copies the body and picks a route: all faces in one go, flat
 * walls made one by one and then joined, or for a centred plate a moved sheet that is thickened in
 * turn. A Thickening does one such run: it splits the faces into shells, offsets each by MoveSkin
 * or by the kernel, and collects the names in one Naming before this publishes the shapes.
 */
#include "zo/offset/Thicken.h"

#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepFill.hxx>
#include <BRepGProp_Face.hxx>
#include <BRepLib.hxx>
#include <BRepOffset_MakeOffset.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <NCollection_DataMap.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Solid.hxx>
#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include "hwx/HWxResultMessageParent.h"
#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"
#include "zo/body/Parts.h"
#include "zo/body/Settle.h"
#include "zo/cut/Pieces.h"
#include "zo/names/Naming.h"
#include "zo/offset/FacesCross.h"
#include "zo/offset/FlatWalls.h"
#include "zo/offset/FlushWall.h"
#include "zo/offset/RunOffset.h"
#include "zo/offset/skins/MoveSkin.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Thicken"};

// One run over one set of faces. It keeps a reference to the body and a span of the faces, so both
// must outlive it, and each face must be found in the body: Thicken turns unknown names away
// before it makes one.
class Thickening {
 public:
  Thickening(FeatureName feature, const Topology& body, std::span<const FaceDistance> faces, bool walls)
      : feature_(feature),
        body_(body),
        faces_(faces),
        distances_(body.Faces().size()),
        names_(body.Faces().size()),
        walls_(walls) {
    for (const FaceDistance& face : faces) {
      const std::uint32_t index = body.Find(EntityKind::Face, face.face);
      distances_[index] = face.distance;
      names_[index] = face.face;
    }
  }

  HWxResult Make(TopologyPtr& made) const {
    Naming naming(feature_);
    BRep_Builder builder;
    TopoDS_Compound all;
    builder.MakeCompound(all);
    TopoDS_Compound chosen;
    builder.MakeCompound(chosen);
    for (const FaceDistance& face : faces_) builder.Add(chosen, ShapeOf(face));
    for (const TopoDS_Shell& shell : ShellsOf(chosen)) {
      TopoDS_Shape part;
      HWX_TRY(Offset(shell, naming, part));
      builder.Add(all, part);
    }
    HWxResultMessageParent scope;
    const HWxResult published = naming.Publish(all, made);
    // An invalid result is put down to a tip only if one of the faces has one; any other failure
    // goes on as it came.
    if (published == E_InvalidResult && std::ranges::any_of(faces_, [&](const auto& face) { return HasTip(face); })) {
      scope.AbortMessages();
      return Fail(E_TooThickForTip, 70);
    }
    HWX_TRY(published);
    return UniteMeetingLumps(feature_, made);
  }

  // Works on the first face only, so it is called on a run with just one. The near side gets the
  // plain name of the face and the far side the same with 1, as Offset does for source and image,
  // so both routes name a wall alike.
  HWxResult MakeFlush(FlushWall& wall, TopologyPtr& made) const {
    const std::uint32_t index = body_.Find(EntityKind::Face, faces_.front().face);
    TopoDS_Shape solid;
    HWX_TRY(wall.Make(solid));
    Naming naming(feature_);
    naming.DeriveFrom(body_, EntityKind::Face, names_[index], wall.near);
    naming.DeriveFrom(body_, EntityKind::Face, names_[index], wall.far, 1);
    for (const auto& [edge, side] : wall.sides) naming.DeriveFrom(body_, EntityKind::Edge, NameOfRim(edge), side);
    return naming.Publish(solid, made);
  }

 private:
  HWxResult Offset(const TopoDS_Shell& shell, Naming& naming, TopoDS_Shape& part) const {
    const std::vector<std::uint32_t> own = FacesOf(shell);
    // This asks about all picked faces, not only those of this shell: a shell at rest beside one
    // that moves takes the routes below.
    if (!walls_ && std::ranges::all_of(faces_, [](const FaceDistance& face) { return face.distance == 0; })) {
      for (const FaceDistance& face : faces_) naming.DeriveFrom(body_, EntityKind::Face, face.face, ShapeOf(face), 1);
      part = shell;  // a copy of the faces, which the kernel doesn't make
      NameBorder(own, naming, [](const TopoDS_Edge& edge) { return edge; });
      return {};
    }
    const auto isSpline = [&](std::uint32_t face) { return body_.Faces()[face].kind == SurfaceKind::Spline; };
    if (std::ranges::any_of(own, isSpline)) {
      HWxResult alone;
      // The result is kept beside the attempt because the reason counts. E_InvalidResult, as after
      // FacesCross, ends it here. After another failure, such as the E_BadInput for walls on an
      // edge that closes on itself, the kernel's offset gets its turn.
      if (Attempt([&] { return alone = MoveAlone(shell, own, naming, part); })) return {};
      if (alone == E_InvalidResult) return Fail(E_InvalidResult, 69);
    }
    BRepOffset_MakeOffset make;
    // The first distance is only the default, as each face gets its own below. Intersection makes
    // neighbours extend until they meet instead of being joined by a rounding, and the last
    // argument asks for walls.
    make.Initialize(shell, faces_.front().distance, 1e-6, BRepOffset_Skin, true, false, GeomAbs_Intersection, walls_);
    for (const std::uint32_t face : own) make.SetOffsetOnFace(body_.Kernel().faces[face], distances_[face]);
    HWX_TRY(RunOffset(body_, own, distances_, make));
    part = make.Shape();
    for (const std::uint32_t index : own) {
      const TopoDS_Face& face = body_.Kernel().faces[index];
      const TopTools_ListOfShape& images = make.Generated(face);
      if (images.IsEmpty()) return Fail(E_KernelFailed, 76);
      for (const TopoDS_Shape& image : images) naming.DeriveFrom(body_, EntityKind::Face, names_[index], image, 1);
      naming.DeriveFrom(body_, EntityKind::Face, names_[index], face);
    }
    NameWalls(part, naming);
    NameBorder(own, naming, [&](const TopoDS_Edge& edge) {
      const TopTools_ListOfShape& images = make.Generated(edge);
      return images.IsEmpty() ? TopoDS_Shape() : images.First();
    });
    return {};
  }

  // Makes a solid of the faces and their moved copies, with walls between their free edges.
  HWxResult MoveAlone(const TopoDS_Shell& shell, std::span<const std::uint32_t> own, Naming& naming,
                      TopoDS_Shape& part) const {
    MovedSkin skin;
    HWX_TRY(MoveSkin(body_, own, distances_, skin));
    const auto isRing = [](const auto& border) { return BRep_Tool::IsClosed(border.first); };
    if (walls_ && std::ranges::any_of(skin.borders, isRing)) return Fail(E_BadInput, 109);
    // Sewing turns edges that merely lie on each other, within 1e-5, into shared ones. For a sheet
    // just the moved skin goes in; for a solid also the source, and a ruled wall between each
    // border edge and its moved one.
    BRepBuilderAPI_Sewing sewing(1e-5);
    sewing.Add(skin.shell);
    std::vector<TopoDS_Face> walls;
    if (walls_) {
      sewing.Add(shell);
      // The walls stay in the order of skin.borders, since the naming at the end pairs them by
      // index.
      for (const auto& [before, after] : skin.borders) sewing.Add(walls.emplace_back(BRepFill::Face(before, after)));
    }
    sewing.Perform();
    // Sewing may replace a face or an edge by a new one, and a name must go to what is in the
    // result, so the shapes named below are looked up here first.
    const auto sewn = [&](const TopoDS_Shape& face) {
      return sewing.IsModifiedSubShape(face) ? sewing.ModifiedSubShape(face) : face;
    };
    const std::vector<TopoDS_Shell> shells = ShellsOf(sewing.SewedShape());
    if (shells.size() != 1) return Fail(E_KernelFailed, 122);
    part = shells.front();
    if (walls_) {
      TopoDS_Solid solid;
      BRep_Builder().MakeSolid(solid);
      BRep_Builder().Add(solid, shells.front());
      // Turns the shell so that the matter is inside; this fails when the shell is open.
      if (!BRepLib::OrientClosedSolid(solid)) return Fail(E_KernelFailed, 128);
      part = solid;
    }
    Tighten(part);
    if (FacesCross(part, std::abs(faces_.front().distance))) return Fail(E_InvalidResult, 131);
    for (const std::uint32_t index : own) {
      const TopoDS_Face& face = body_.Kernel().faces[index];
      naming.DeriveFrom(body_, EntityKind::Face, names_[index], sewn(skin.images(face).First()), 1);
      if (walls_) naming.DeriveFrom(body_, EntityKind::Face, names_[index], sewn(face));
    }
    NameBorder(own, naming, [&](const TopoDS_Edge& edge) {
      const auto border = std::ranges::find_if(skin.borders, [&](const auto& one) { return one.first.IsSame(edge); });
      return border == skin.borders.end() ? TopoDS_Shape() : sewn(border->second);
    });
    for (std::size_t i = 0; i < walls.size(); ++i) {
      const auto isIt = [&](const TopoDS_Edge& edge) { return edge.IsSame(skin.borders[i].first); };
      const auto at = std::ranges::find_if(body_.Kernel().edges, isIt) - body_.Kernel().edges.begin();
      naming.DeriveFrom(body_, EntityKind::Edge, NameOfRim(static_cast<std::uint32_t>(at)), sewn(walls[i]));
    }
    return {};
  }

  // Tells of the free edges of a sheet what they are copied from. image(edge) answers where one is, or null.
  template <class Image>
  void NameBorder(std::span<const std::uint32_t> own, Naming& naming, Image image) const {
    // A free edge of the sheet has just one of the sheet's faces beside it. With the top of a box
    // picked, its four edges count, as the side faces are struck out. An edge between two picked
    // faces is inside the sheet and passed over. With walls nothing is done, as these stand on the
    // free edges.
    for (std::uint32_t i = 0; i < body_.Edges().size() && !walls_; ++i) {
      std::vector<std::uint32_t> beside = FacesAround(body_, EntityKind::Edge, i);
      std::erase_if(beside, [&](std::uint32_t face) { return std::ranges::find(own, face) == own.end(); });
      if (beside.size() != 1) continue;
      const TopoDS_Shape made = image(body_.Kernel().edges[i]);
      if (!made.IsNull()) naming.Copied(body_, i, beside.front(), made);
    }
  }

  // Names the walls, which the history leaves out, after the edges of the source on which they stand.
  void NameWalls(const TopoDS_Shape& part, Naming& naming) const {
    NCollection_DataMap<TopoDS_Shape, std::uint32_t, TopTools_ShapeMapHasher> edges;
    for (std::uint32_t i = 0; i < body_.Edges().size(); ++i) edges.Bind(body_.Kernel().edges[i], i);
    for (TopExp_Explorer face(part, TopAbs_FACE); face.More(); face.Next()) {
      for (TopExp_Explorer edge(face.Current(), TopAbs_EDGE); edge.More(); edge.Next()) {
        const std::uint32_t* rim = edges.Seek(edge.Current());  // the faces themselves have their names
        if (rim) naming.DeriveFrom(body_, EntityKind::Edge, NameOfRim(*rim), face.Current());
      }
    }
  }

  std::vector<std::uint32_t> FacesOf(const TopoDS_Shell& shell) const {
    TopTools_MapOfShape inside;
    for (TopExp_Explorer face(shell, TopAbs_FACE); face.More(); face.Next()) inside.Add(face.Current());
    std::vector<std::uint32_t> faces;
    for (const FaceDistance& face : faces_) {
      if (inside.Contains(ShapeOf(face))) faces.push_back(body_.Find(EntityKind::Face, face.face));
    }
    return faces;
  }

  // The name of an edge where it lies beside the part that was picked: the plate stays on that.
  EntityName NameOfRim(std::uint32_t edge) const {
    // The first picked face beside the edge that has a place decides; without one the edge's own
    // name serves.
    for (const FaceDistance& face : faces_) {
      const std::uint32_t index = body_.Find(EntityKind::Face, face.face);
      const std::vector<std::uint32_t> beside = FacesAround(body_, EntityKind::Edge, edge);
      if (std::ranges::find(beside, index) == beside.end()) continue;
      const std::optional<WrgPoint3d> place = PlaceOfPart(body_, EntityKind::Face, face.face);
      if (place) return NameAt(body_, EntityKind::Edge, edge, *place);
    }
    return body_.Edges()[edge].name;
  }

  // Whether a face ends in a point round which it looks to different sides
  bool HasTip(const FaceDistance& of) const {
    const TopoDS_Face& face = TopoDS::Face(ShapeOf(of));
    const BRepGProp_Face surface(face);
    double u0, u1, v0, v1;
    BRepTools::UVBounds(face, u0, u1, v0, v1);
    const gp_XY middle((u0 + u1) / 2, (v0 + v1) / 2);
    for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next()) {
      // A degenerated edge is a side of the parameter range drawn together in one point. The
      // normals near its two ends tell the cases apart: at the pole of a ball they nearly agree,
      // while on a quarter of a cone with a half angle of 45 degrees they are about 60 degrees
      // apart, far over the limit of 0.1 radians.
      if (!BRep_Tool::Degenerated(TopoDS::Edge(edge.Current()))) continue;
      double from, to;
      const Handle(Geom2d_Curve) way = BRep_Tool::CurveOnSurface(TopoDS::Edge(edge.Current()), face, from, to);
      const auto normalAt = [&](double at) {
        const gp_XY beside = way->Value(at).XY() * 0.999 + middle * 0.001;  // there is none at the point itself
        gp_Pnt point;
        gp_Vec normal;
        surface.Normal(beside.X(), beside.Y(), point, normal);
        return normal;
      };
      if (normalAt(from).Angle(normalAt(to)) > 0.1) return true;
    }
    return false;
  }

  const TopoDS_Shape& ShapeOf(const FaceDistance& face) const {
    return body_.Kernel().faces[body_.Find(EntityKind::Face, face.face)];
  }

  FeatureName feature_;
  const Topology& body_;
  std::span<const FaceDistance> faces_;
  std::vector<double> distances_;  // of all faces of the body
  std::vector<EntityName> names_;  // by which they were picked: of one that lies flush with others, that of its part
  bool walls_;
};

}  // namespace

HWxResult Thicken(FeatureName feature, const Topology& body, std::span<const FaceDistance> faces, EThick way,
                  TopologyPtr& made) {
  if (faces.empty()) return Fail(E_BadInput, 117);
  std::vector<double> distances(body.Faces().size());
  for (const FaceDistance& face : faces) {
    const std::uint32_t at = body.Find(EntityKind::Face, face.face);
    if (at == kNoIndex || !std::isfinite(face.distance)) return Fail(E_BadInput, 119);
    // A wall needs some thickness, while a sheet at distance 0 is a plain copy of the faces.
    if (std::abs(face.distance) < 1e-6 && way != EThick::Sheet) return Fail(E_BadInput, 120);
    distances[at] = face.distance;
  }
  return KernelCall([&]() -> HWxResult {
    TopologyPtr copy;
    HWX_TRY(WritableCopy(body, copy));
    if (way == EThick::Sheet) return Thickening(feature, *copy, faces, false).Make(made);
    if (way != EThick::Centred) {
      const auto together = [&] { return Thickening(feature, *copy, faces, true).Make(made); };
      // Only flat faces are made flush or joined wall by wall. Otherwise all go together, and
      // Flush then acts as Solid.
      if (!AreFlat(*copy, faces)) return together();
      const auto isFlush = [&](const FaceDistance& face) {
        return way == EThick::Flush && FlushWall(*copy, face, faces).IsNeeded();
      };
      const auto alone = [&](const FaceDistance& face, TopologyPtr& wall) -> HWxResult {
        const Thickening one(feature, *copy, {&face, 1}, true);
        FlushWall flush(*copy, face, faces);
        // A flush wall that fails is not the end: the plain wall is made instead.
        return isFlush(face) && Attempt([&] { return one.MakeFlush(flush, wall); }) ? HWxResult() : one.Make(wall);
      };
      if (faces.size() == 1) return alone(faces.front(), made);
      // One run for all is tried only if no walls touch and none needs to be made flush. If it
      // fails, the walls go through JoinFlatWalls, which gets the means to make each alone.
      if (!WallsTouch(*copy, faces) && std::ranges::none_of(faces, isFlush) && Attempt(together)) return {};
      return JoinFlatWalls(feature, *copy, faces, alone, made);
    }

    std::vector<FaceDistance> back, whole;
    for (const FaceDistance& face : faces) {
      // With a distance of 3 the sheet lies at -1.5, and thickening it by 3 ends at +1.5, so the
      // picked face is in the middle.
      back.push_back({face.face, -face.distance / 2});
      // This must be the name that the sheet's face gets from its source by DeriveFrom with 1.
      // Otherwise the call below does not find it and returns E_BadInput.
      whole.push_back({Mix(feature, Mix(face.face, 1), static_cast<std::uint64_t>(EntityKind::Face)), face.distance});
    }
    TopologyPtr sheet;
    HWX_TRY(Thickening(feature, *copy, back, false).Make(sheet));
    return Thicken(feature, *sheet, whole, EThick::Solid, made);
  });
}

}  // namespace zox
