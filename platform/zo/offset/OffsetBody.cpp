/*
 * Moves the faces of a solid body along their normals, lump by lump, and puts the lumps together
 * again. OffsetBody lays the distances out with one entry per face, and the later steps look them
 * up by the face's place in the body. A lump with only plain faces goes to MovePlainFaces. For
 * others MoveFreeForms goes shell by shell: ShellOffset makes a solid of each, trying splines as a
 * skin before the kernel's own offset, and the voids are cut out of the outer solid last. The
 * caller's result is set only once all lumps have succeeded.
 */
#include "zo/offset/OffsetBody.h"

#include <BRepClass3d.hxx>
#include <BRepOffset_MakeOffset.hxx>
#include <BRep_Builder.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Solid.hxx>
#include <algorithm>
#include <cmath>
#include <numeric>
#include <vector>

#include "zo/body/Kernel.h"
#include "zo/body/Moments.h"
#include "zo/body/Settle.h"
#include "zo/cut/Operations.h"
#include "zo/cut/Pieces.h"
#include "zo/names/Naming.h"
#include "zo/offset/FacesCross.h"
#include "zo/offset/MayMoveSplines.h"
#include "zo/offset/RunOffset.h"
#include "zo/offset/cells/MoveByCells.h"
#include "zo/offset/skins/MoveSkin.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\OffsetBody"};
constexpr double kLeastVolume = 1e-9;

// The shell goes in as it is, so it has to be closed already, and the way it faces decides which
// side is the inside.
TopoDS_Solid SolidOf(const TopoDS_Shape& shell) {
  BRep_Builder builder;
  TopoDS_Solid solid;
  builder.MakeSolid(solid);
  builder.Add(solid, shell);
  return solid;
}

// The one solid of an answer that may be a solid or its shell
TopoDS_Solid OnlySolid(const TopoDS_Shape& shape) {
  if (shape.IsNull()) return {};
  TopExp_Explorer solid(shape, TopAbs_SOLID), shell(shape, TopAbs_SHELL);
  // Shells count wherever they lie, within a solid or alone. An answer with a hollow in it has two
  // and gives a null solid, just as one without a shell does.
  if (!shell.More()) return {};
  const TopoDS_Solid only = solid.More() ? TopoDS::Solid(solid.Current()) : SolidOf(shell.Current());
  shell.Next();
  return shell.More() ? TopoDS_Solid() : only;
}

// Offsets the solid within one shell of a body, with the distances of its faces by their order in the body.
class ShellOffset {
 public:
  // Holds a reference to the body and a view of the distances, so both have to outlive it.
  ShellOffset(FeatureName feature, const Topology& body, std::span<const double> distances, EOffset ids)
      : feature_(feature), body_(body), distances_(distances), ids_(ids) {}

  // Makes the new solid. A void is a solid of its own, and outwards is into it.
  HWxResult Make(const TopoDS_Shape& shell, IndexRange faces, bool isVoid, TopologyPtr& made) const {
    // The shell of a void faces away from the material, into the void. Reversed, it bounds the
    // void as if that were filled.
    const TopoDS_Solid whole = SolidOf(isVoid ? shell.Reversed() : shell);
    const std::span moved = distances_.subspan(faces.first, faces.count);
    if (std::ranges::all_of(moved, [](double distance) { return distance == 0; })) {
      Naming naming(feature_);
      naming.FollowImages(body_, [](const TopoDS_Shape& face) { return face; });
      return naming.Publish(whole, made);
    }
    std::vector<std::uint32_t> all(faces.count);
    std::iota(all.begin(), all.end(), faces.first);
    const auto isSpline = [](const Face& face) { return face.kind == SurfaceKind::Spline; };
    if (std::ranges::any_of(std::span(body_.Faces()).subspan(faces.first, faces.count), isSpline)) {
      const LostRounds lost(body_, all, distances_);
      // Rounds that get lost are left out of the check of the splines, but MoveSkin still gets all
      // faces, along with what is known of those rounds.
      const std::vector<std::uint32_t> rest = lost.Without(all);
      if (!lost.AreKnown() || !MayMoveSplines(body_, rest, distances_)) return Fail(E_InvalidResult, 78);
      MovedSkin skin;
      const HWxResult alone = MoveSkin(body_, all, distances_, skin, lost);
      // This one code is final. After other failures of MoveSkin the kernel's offset below still
      // has its turn.
      if (alone == E_InvalidResult) return Fail(E_InvalidResult, 94);
      if (alone.IsOk()) {
        // The skin moved by the body's own distances and faces as it did in the body, so a void
        // has to be reversed here once more.
        HWX_TRY(Accept(SolidOf(isVoid ? skin.shell.Reversed() : skin.shell), all, skin.images, made));
        return FacesCross(skin.shell) ? Fail(E_InvalidResult, 102) : HWxResult();
      }
    }
    BRepOffset_MakeOffset make;
    // The general offset is 0, so a face that gets no distance of its own below stays in its
    // place.
    make.Initialize(whole, 0, 1e-6, BRepOffset_Skin, true, false, GeomAbs_Intersection);
    for (std::uint32_t i = faces.first; i < faces.End(); ++i) {
      // Distances point out of the material, but the solid of a void faces the other way, so the
      // sign turns. A round void of radius 5 with distance 1 is offset by -1 and shrinks to 4, as
      // the material grows into it.
      if (distances_[i] != 0) make.SetOffsetOnFace(body_.Kernel().faces[i], isVoid ? -distances_[i] : distances_[i]);
    }
    HWX_TRY(RunOffset(body_, all, distances_, make));
    const TopoDS_Solid solid = OnlySolid(make.Shape());
    if (solid.IsNull()) return Fail(E_KernelFailed, 81);
    return Accept(
        solid, all, [&](const TopoDS_Shape& face) { return make.Generated(face); }, made);
  }

 private:
  // Takes a solid that is sound, and names it.
  HWxResult Accept(const TopoDS_Solid& solid, std::span<const std::uint32_t> faces, const FaceImages& images,
                   TopologyPtr& made) const {
    Tighten(solid);
    // Negated, so that a volume that is not a number fails like one that is too small.
    if (!(VolumeIn(solid) > kLeastVolume)) return Fail(E_InvalidResult, 85);
    Naming naming(feature_);
    for (const std::uint32_t i : faces) {
      // A face may have several images, and each of them is named after it.
      for (const TopoDS_Shape& image : images(body_.Kernel().faces[i])) {
        const bool keeps = ids_ == EOffset::Moved || distances_[i] == 0;
        const EntityName name = body_.Faces()[i].name;
        keeps ? naming.Keep(image, name) : naming.Derive(image, name, EntityKind::Face);
      }
    }
    naming.FollowImages(body_, [](const TopoDS_Shape&) { return TopoDS_Shape(); });  // for its marks
    return naming.Publish(solid, made);
  }

  FeatureName feature_;
  const Topology& body_;
  std::span<const double> distances_;
  EOffset ids_;
};

}  // namespace

// By shells
static HWxResult MoveFreeForms(FeatureName feature, const Topology& body, std::uint32_t lump,
                               std::span<const double> distances, EOffset ids, TopologyPtr& moved) {
  const ShellOffset shells(feature, body, distances, ids);
  TopExp_Explorer solid(body.Kernel().shape, TopAbs_SOLID);  // they stand in the order of our lumps
  for (std::uint32_t i = 0; i < lump; ++i) solid.Next();
  const TopoDS_Shell outer = BRepClass3d::OuterShell(TopoDS::Solid(solid.Current()));
  // The iterator and the body's list of shells run in step: next goes up once per shell, outer or
  // void, so both must have the same order.
  std::uint32_t next = body.Lumps()[lump].shells.first;
  std::vector<TopologyPtr> voids;
  for (TopoDS_Iterator shell(solid.Current()); shell.More(); shell.Next()) {
    // IsSame ignores orientation, so the outer shell is recognised whichever way it faces.
    const bool isVoid = !shell.Value().IsSame(outer);
    HWX_TRY(shells.Make(shell.Value(), body.Shells()[next++].faces, isVoid, isVoid ? voids.emplace_back() : moved));
  }
  // By now moved holds the outer solid, for the voids went into their own list.
  return voids.empty() ? HWxResult() : Combine(feature, EBoolean::Subtract, *moved, voids, moved);
}

static HWxResult MovePlainFaces(FeatureName feature, const Topology& body, std::uint32_t lump,
                                std::span<const double> distances, EOffset ids, TopologyPtr& moved) {
  MovedSolid solid;
  HWX_TRY(MoveByCells(body, lump, distances, solid));
  Naming naming(feature);
  // The source is an index among the body's edges or its faces, depending on the kind, so the kind
  // has to be looked at first.
  for (const MovedFace& face : solid.faces) {
    if (face.kind == EntityKind::Edge) {
      naming.Derive(face.face, body.Edges()[face.source].name, EntityKind::Edge);
      continue;
    }
    // A turned face gives up its name even at distance 0. Its new one comes from Mix(id, 1), to
    // tell it from a face derived from the same source without turning.
    const bool keeps = !face.isTurned && (ids == EOffset::Moved || distances[face.source] == 0);
    const EntityName id = body.Faces()[face.source].name;
    keeps ? naming.Keep(face.face, id) : naming.Derive(face.face, face.isTurned ? Mix(id, 1) : id, EntityKind::Face);
  }
  naming.FollowImages(body, [](const TopoDS_Shape&) { return TopoDS_Shape(); });  // for its marks
  return naming.Publish(solid.shape, moved);
}

static std::size_t CountSolids(const TopoDS_Shape& shape) {
  std::size_t count = 0;
  for (TopExp_Explorer solid(shape, TopAbs_SOLID); solid.More(); solid.Next()) ++count;
  return count;
}

HWxResult OffsetBody(FeatureName feature, const Topology& body, double distance, std::span<const FaceDistance> own,
                     EOffset ids, TopologyPtr& offset) {
  if (!body.IsSolid() || !std::isfinite(distance)) return Fail(E_BadInput, 128);
  std::vector<double> distances(body.Faces().size(), distance);
  for (const FaceDistance& single : own) {
    const std::uint32_t face = body.Find(EntityKind::Face, single.face);
    if (face == kNoIndex || !std::isfinite(single.distance)) return Fail(E_BadInput, 132);
    // Of two entries for the same face the later one counts.
    distances[face] = single.distance;
  }
  return KernelCall([&]() -> HWxResult {
    TopologyPtr copy;
    // The distances were laid out by the faces of body but are read with those of the copy, so the
    // copy must keep their order.
    HWX_TRY(WritableCopy(body, copy));
    if (CountSolids(copy->Kernel().shape) != body.Lumps().size()) {
      return Fail(E_BadInput, 151);  // closed sheets are no solids
    }
    std::vector<TopologyPtr> lumps;
    for (std::uint32_t lump = 0; lump < body.Lumps().size(); ++lump) {
      const auto move = HasOnlyPlainFaces(*copy, lump) ? &MovePlainFaces : &MoveFreeForms;
      HWX_TRY(move(feature, *copy, lump, distances, ids, lumps.emplace_back()));
    }
    if (lumps.size() == 1) {
      offset = std::move(lumps.front());
      return {};
    }
    TopologyPtr all;
    HWX_TRY(PutTogether(feature, lumps, all));
    // Lumps were moved without regard to each other: two that stood 3 apart and each grew by 2 now
    // overlap by 1.
    HWX_TRY(UniteMeetingLumps(feature, all));
    offset = std::move(all);
    return {};
  });
}

}  // namespace zox
