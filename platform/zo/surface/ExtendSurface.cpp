/*
 * Grows a sheet over free edges by making a band of new faces beside them and sewing the band on.
 * Extending first collects the picked edges, because the near points recorded with them later tell
 * which side of a cut to keep. The band then gets a given width, or wider ones are tried until a
 * cut at the goal succeeds. Joining sews, names, checks for crossings and hands the old edge
 * numbers on. The band, its far points and its width are those of the latest attempt, and
 * numbering relies on that width to find the edges that moved.
 */
#include "zo/surface/ExtendSurface.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <algorithm>

#include "zo/cut/Split.h"
#include "zo/names/Names.h"
#include "zo/names/Naming.h"
#include "zo/surface/Crossing.h"
#include "zo/surface/NaturalStrip.h"
#include "zo/surface/Strips.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\ExtendSurface"};

// Keeps references to the sheet and the extension, so both have to outlive it.
class Extending {
 public:
  Extending(FeatureName feature, const Topology& sheet, const Extension& how)
      : feature_(feature), sheet_(sheet), how_(how) {}

  // An unknown name leaves both indices at kNoIndex. It can't match a picked edge, so it gets past
  // the test for repeats and is refused together with edges that have a partner.
  HWxResult Add(EntityName name) {
    const std::uint32_t edge = sheet_.Find(EntityKind::Edge, name);
    const std::uint32_t coedge = edge == kNoIndex ? kNoIndex : sheet_.Edges()[edge].coedge;
    if (std::ranges::find(edges_, edge, &StripEdge::edge) != edges_.end()) return {};  // picked twice
    if (coedge == kNoIndex || sheet_.Coedges()[coedge].partner != kNoIndex) return Fail(E_BadInput, 35);
    edges_.push_back({edge, sheet_.Links()->FaceOf(sheet_.Coedges()[coedge])});
    // Three points for each edge, a little off its ends, so that none lies on a corner where the
    // neighbouring strip begins.
    for (const double share : kShares) near_.push_back(ToPoint(FrameOf(edges_.back(), share).point));
    return {};
  }

  HWxResult ByDistance(TopologyPtr& extended) {
    HWX_TRY(MakeBand(how_.distance));
    return Join(*band_, extended);
  }

  // Makes the band longer until all of it reaches the goal: too long a one would have no room, or fold.
  HWxResult UpToGoal(TopologyPtr& extended) {
    double width = 0;
    for (const WrgPoint3d& point : near_) {
      const TopoDS_Vertex vertex = BRepBuilderAPI_MakeVertex(gp_Pnt(point.x, point.y, point.z));
      // The near point that is farthest from the goal sets the first width, with a fifth to spare:
      // distances of 10 and 15 give 18.
      width = std::max(width, 1.2 * BRepExtrema_DistShapeShape(vertex, how_.goal->Kernel().shape).Value());
    }
    if (width < 1e-5) return Fail(E_NoEffect, 55);  // the edges lie on it
    TopologyPtr cut;
    // Eight widths at most, each twice the last: from 18 they go up to 2304. A band that can't be
    // made ends the search with its error, while a failed cut only leads to the next width. By the
    // end of the loop width has been doubled once more, so width_ is the one that belongs to the
    // band.
    for (int attempt = 0; attempt < 8 && !cut; ++attempt, width *= 2) {
      HWX_TRY(MakeBand(width));
      Attempt([&] { return CutOff(cut); });
    }
    return cut ? Join(*cut, extended) : Fail(E_NoEffect, 61);
  }

 private:
  static constexpr double kShares[] = {0.05, 0.5, 0.95};

  static WrgPoint3d ToPoint(const gp_Pnt& point) { return {point.X(), point.Y(), point.Z()}; }
  EdgeFrame FrameOf(const StripEdge& strip, double share) const {
    return {EdgeInFace(sheet_, strip), sheet_.Kernel().faces[strip.face], share};
  }

  // Starts afresh on each call, since UpToGoal may call it several times. Natural strips go into
  // the compound first, and the edges that they leave over are handed to MakeStrips together, so
  // that those strips can be fitted to each other.
  HWxResult MakeBand(double width) {
    far_.clear();
    width_ = width;
    Naming naming(feature_);
    BRep_Builder builder;
    TopoDS_Compound faces;
    builder.MakeCompound(faces);
    std::vector<NaturalStrip> natural;
    std::vector<StripEdge> straight;
    HWX_TRY(MakeNaturalStrips(sheet_, edges_, width, natural, straight));
    for (const NaturalStrip& strip : natural) {
      builder.Add(faces, strip.face);
      naming.DeriveFrom(sheet_, EntityKind::Edge, sheet_.Edges()[strip.edge.edge].name, strip.face);
      for (const gp_Pnt& point : strip.far) far_.push_back(ToPoint(point));
    }
    for (const StripEdge& edge : straight) {
      for (const double share : kShares) {
        const EdgeFrame frame = FrameOf(edge, share);
        // For straight strips the far points are reckoned from the edge, not read from the faces
        // made later: with a width of 10 each lies 10 outwards from its place on the edge.
        far_.push_back(ToPoint(frame.point.Translated(frame.out * width)));
      }
    }
    TopologyPtr strips;
    if (!straight.empty()) {
      StripForm form;
      form.width = width;
      form.followsEdges = how_.followsEdges;
      HWX_TRY(MakeStrips(feature_, sheet_, straight, form, strips));
      for (const TopoDS_Face& face : strips->Kernel().faces) builder.Add(faces, face);
      // The strips went into the compound unchanged, so each face is its own image.
      naming.FollowImages(*strips, [](const TopoDS_Shape& face) { return face; });
    }
    return naming.Publish(faces, band_);
  }

  // Leaves what lies between the edges and the goal. Fails when some of it doesn't end there.
  HWxResult CutOff(TopologyPtr& cut) const {
    std::vector<SheetRegion> regions;
    // The order matters: near points come first, so the first near_.size() entries of chosen are
    // the parts at the edges, and the rest are those at the far side. Two edges give six of each.
    for (const WrgPoint3d& point : near_) regions.push_back({point});
    for (const WrgPoint3d& point : far_) regions.push_back({point});
    DividedSheet divided;
    HWX_TRY(DivideSheet(feature_, *band_, *how_.goal, regions, divided));
    const std::span near = std::span(divided.chosen).first(near_.size());
    const auto isNear = [&](std::size_t part) { return std::ranges::find(near, part) != near.end(); };
    // A part that holds both a near and a far point runs past the goal uncut. The band is then too
    // short or goes by beside the goal, and UpToGoal tries a wider one.
    if (std::ranges::any_of(std::span(divided.chosen).subspan(near_.size()), isNear)) return Fail(E_NoEffect, 127);
    Naming naming(feature_);
    BRep_Builder builder;
    TopoDS_Compound faces;
    builder.MakeCompound(faces);
    for (std::size_t i = 0; i < divided.faces.size(); ++i) {
      if (!isNear(divided.faces[i].part)) continue;
      // The division may have given a piece a name of its own. Going back through its origins
      // finds the name that the band has for it, or ends with none.
      EntityName name = divided.body->Faces()[i].name;
      while (name && band_->Find(EntityKind::Face, name) == kNoIndex) name = divided.body->Origin(name);
      builder.Add(faces, divided.body->Kernel().faces[i]);
      naming.Keep(divided.body->Kernel().faces[i], name);
    }
    naming.FollowImages(*band_, [](const TopoDS_Shape&) { return TopoDS_Shape(); });  // for what its faces come from
    return naming.Publish(faces, cut);
  }

  HWxResult Join(const Topology& band, TopologyPtr& extended) const {
    BRepBuilderAPI_Sewing sewing(1e-5);
    sewing.Add(sheet_.Kernel().shape);
    sewing.Add(band.Kernel().shape);
    sewing.Perform();
    const std::vector<TopoDS_Shell> shells = ShellsOf(sewing.SewedShape());
    // More shells than before mean that some of the band did not get sewn to the sheet.
    if (shells.size() > sheet_.Shells().size()) return Fail(E_InvalidResult, 147);
    BRep_Builder builder;
    TopoDS_Compound all;
    builder.MakeCompound(all);
    for (const TopoDS_Shell& shell : shells) builder.Add(all, shell);
    Naming naming(feature_);
    // Sewing replaces only faces that it had to change, so the others stand for themselves.
    const auto image = [&](const TopoDS_Shape& face) {
      return sewing.IsModifiedSubShape(face) ? sewing.ModifiedSubShape(face) : face;
    };
    naming.FollowImages(sheet_, image);
    naming.FollowImages(band, image);
    TopologyPtr joined;
    HWX_TRY(naming.PublishCut(all, joined));
    HWX_TRY(RefuseCrossing(*joined));
    // Set last, so that a failure at any step before leaves the caller's result as it was.
    extended = NumberedAsBefore(*joined);
    return {};
  }

  // An edge can have several entries, or none, so the whole list is searched.
  std::vector<EntityName> Beyond(std::uint32_t edge) const {
    std::vector<EntityName> faces;
    for (const auto& [at, face] : sheet_.Kernel().beyond) {
      if (at == edge) faces.push_back(face);
    }
    return faces;
  }

  // A side of what grew, between the edge from which it set out and the one beside that
  struct Side {
    gp_Pnt middle;
    std::vector<EntityName> beyond;  // made of what both edges met
  };
  // Looks at both ends of each picked edge for a free edge that was not picked and has a vertex
  // there. The side that grows at this corner is expected half the width outwards from it. Where
  // two picked edges meet, neither gives a side for the other. Each name beyond the one edge is
  // mixed with each beyond the other, so two and three names make six.
  std::vector<Side> Sides() const {
    std::vector<Side> sides;
    for (const StripEdge& own : edges_) {
      for (const double end : {0., 1.}) {
        const EdgeFrame corner = FrameOf(own, end);
        const auto isThere = [&](std::uint32_t vertex) {
          const bool isEnd = vertex != kNoIndex;
          return isEnd && BRep_Tool::Pnt(sheet_.Kernel().vertices[vertex]).IsEqual(corner.point, kNearest);
        };
        for (std::uint32_t i = 0; i < sheet_.Edges().size(); ++i) {
          const Edge& edge = sheet_.Edges()[i];
          const bool isPicked = std::ranges::find(edges_, i, &StripEdge::edge) != edges_.end();
          if (isPicked || !IsFree(sheet_, i) || !(isThere(edge.start) || isThere(edge.end))) continue;
          Side& side = sides.emplace_back(Side{corner.point.Translated(corner.out * (width_ / 2)), {}});
          for (const EntityName from : Beyond(own.edge)) {
            for (const EntityName beside : Beyond(i)) side.beyond.push_back(Mix(from, beside));
          }
        }
      }
    }
    return sides;
  }

  // The sheet with the edge numbers that it had, and with what it was copied from. These alone tell the free edges of
  // one face apart, so later features find theirs whether this one is there or not.
  TopologyPtr NumberedAsBefore(const Topology& joined) const {
    // Finds the old free edges again by position, as sewing makes new edges. Edges that aren't
    // free keep the numbers they have in the joined sheet.
    const std::vector<std::uint32_t> before = NumbersOf(*sheet_.Links());
    std::vector<std::uint32_t> numbers = NumbersOf(*joined.Links());
    const std::vector<bool> none(numbers.size());
    std::vector<bool> isTaken = none, isOld = none;
    auto kernel = std::make_shared<KernelBody>(joined.Kernel());
    kernel->beyond.clear();
    const auto addBeyond = [&](std::size_t edge, const std::vector<EntityName>& faces) {
      for (const EntityName face : faces) kernel->beyond.emplace_back(static_cast<std::uint32_t>(edge), face);
    };
    std::uint32_t next = 0;
    for (const bool picked : {false, true}) {  // what grew is where no other edge is
      for (std::uint32_t i = 0; i < before.size(); ++i) {
        const auto own = std::ranges::find(edges_, i, &StripEdge::edge);
        if (!IsFree(sheet_, i) || (own != edges_.end()) != picked) continue;
        // Raised before the search, so that an edge that isn't found again still reserves its
        // number. Old numbers 3, 7 and 4 leave next at 8, and no new free edge takes over the
        // number of an old one.
        next = std::max(next, before[i] + 1);
        const BRepAdaptor_Curve curve(sheet_.Kernel().edges[i]);
        gp_Pnt middle = curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2);
        // A picked edge is no longer free where it was, so it is sought at the outer border of the
        // band. When a goal has cut the band shorter, the point lies past the new edge, and the
        // nearest one is taken.
        if (picked) middle.Translate(FrameOf(*own, 0.5).out * width_);
        const std::size_t now = NearestFree(joined, middle, isTaken);
        if (now == kNoIndex) continue;
        numbers[now] = before[i];
        isTaken[now] = true;
        isOld[now] = !picked;
        // The number needs an edge that isn't taken yet, but what lay beyond is added to the
        // nearest one even if it is taken, so a merged edge collects the entries of both.
        addBeyond(picked ? NearestFree(joined, middle, none) : now, Beyond(i));  // two that grew may be one
      }
    }
    for (const Side& side : Sides()) {
      const std::size_t now = NearestFree(joined, side.middle, none);
      // A side whose nearest edge is an old one that was not picked adds nothing, so that edge
      // keeps only its own entries.
      if (now != kNoIndex && !isOld[now]) addBeyond(now, side.beyond);
    }
    for (std::size_t i = 0; i < numbers.size(); ++i) {
      if (IsFree(joined, i) && !isTaken[i]) numbers[i] = next++;
    }
    // Sorted by edge and then by face, whatever the order in which edges and sides added them.
    std::ranges::sort(kernel->beyond);
    const TopologyPtr numbered = WithNumbers(joined, std::move(numbers));
    return std::make_shared<const Topology>(*numbered, std::move(kernel), numbered->SharedMarks());
  }

  static bool IsFree(const Topology& body, std::size_t edge) {
    return body.Coedges()[body.Edges()[edge].coedge].partner == kNoIndex;
  }
  static std::size_t NearestFree(const Topology& body, const gp_Pnt& point, const std::vector<bool>& isTaken) {
    const TopoDS_Vertex vertex = BRepBuilderAPI_MakeVertex(point);
    double least = 1e100;
    std::size_t nearest = kNoIndex;
    for (std::size_t i = 0; i < body.Edges().size(); ++i) {
      if (!IsFree(body, i) || isTaken[i]) continue;
      const double distance = BRepExtrema_DistShapeShape(vertex, body.Kernel().edges[i]).Value();
      // A later edge must be nearer by more than 1e-7 to win, so rounding doesn't decide between
      // equals: after 2, a distance of 1.99999999 changes nothing and the lower index stays.
      // Without any candidate the result is kNoIndex.
      if (distance < least - 1e-7) nearest = i, least = distance;
    }
    return nearest;
  }

  FeatureName feature_;
  const Topology& sheet_;
  const Extension& how_;
  std::vector<StripEdge> edges_;
  std::vector<WrgPoint3d> near_, far_;  // three an edge
  double width_ = 0;
  TopologyPtr band_;  // what the sheet grows by
};

}  // namespace

HWxResult ExtendSurface(FeatureName feature, const Topology& sheet, std::span<const EntityName> edges,
                        const Extension& extension, TopologyPtr& extended) {
  // A goal takes the place of the distance, which may then stay 0, but it needs faces to cut with.
  const bool isFar = extension.goal ? !extension.goal->Faces().empty() : extension.distance > 0;
  if (edges.empty() || !isFar || sheet.Faces().empty()) return Fail(E_BadInput, 177);
  if (extension.distance >= kFarthest) return Fail(E_InvalidResult, 178);
  return KernelCall([&]() -> HWxResult {
    Extending extending(feature, sheet, extension);
    // All edges go in before the band is made, since the strips, the near points and the sides
    // depend on the whole set.
    for (const EntityName edge : edges) HWX_TRY(extending.Add(edge));
    return extension.goal ? extending.UpToGoal(extended) : extending.ByDistance(extended);
  });
}

}  // namespace zox
