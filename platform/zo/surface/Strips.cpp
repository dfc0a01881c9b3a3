/*
 * Builds a band of a given width along each requested edge and sews the bands into one sheet. A
 * request becomes a strip, which samples its far side from the edge's frame. Then the strip ends
 * are settled vertex by vertex, where neighbours are mitred, cut or joined by a corner face. Only
 * after that are the bands made, because they are built on the far ends that this step may have
 * moved. Corner faces and bands gather in one list, which is sewn and named at the end.
 */
#include "zo/surface/Strips.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepFill_Generator.hxx>
#include <BRepGProp_Face.hxx>
#include <BRepTools.hxx>
#include <BRepTools_WireExplorer.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <GC_MakeCircle.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <GeomLib_IsPlanarSurface.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Plane.hxx>
#include <TColgp_HArray1OfPnt.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Wire.hxx>
#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include "zo/body/Reach.h"
#include "zo/names/Naming.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Strips"};

// A strip: its edge, and the far side.
class Strip {
 public:
  struct End {
    EdgeFrame frame;
    gp_Vec direction;
    gp_Pnt far;
  };

  Strip(const TopoDS_Edge& edge, const TopoDS_Face& face, const StripForm& form)
      : edge_(edge), face_(face), form_(form), ends_{EndAt(0), EndAt(1)} {
    // Straight refers to the far side, not to the edge: the sampled far points must lie within
    // kNearest of the line between the ends. The cross product is that distance times the length
    // of `across`, hence the factor on the right. A far side that closes on itself is not
    // straight.
    const gp_Vec across(ends_[0].far, ends_[1].far);
    isStraight_ = across.Magnitude() > kNearest;
    for (int i = 1; isStraight_ && i < kSteps; ++i) {
      const gp_Vec to(ends_[0].far, EndAt(double(i) / kSteps).far);
      isStraight_ = to.Crossed(across).Magnitude() < kNearest * across.Magnitude();
    }
  }

  // Move the ends of straight strips only. A curved far edge also runs through points from EndAt,
  // which know nothing of the move.
  End& At(std::size_t end) { return ends_[end]; }
  const TopoDS_Edge& Edge() const { return edge_; }
  const TopoDS_Face& Face() const { return face_; }
  bool IsStraight() const { return isStraight_; }
  TopoDS_Vertex Vertex(std::size_t end) const {
    return end == 0 ? TopExp::FirstVertex(edge_, true) : TopExp::LastVertex(edge_, true);
  }

  // Whether the strip runs against its edge somewhere, or lies along it.
  bool IsFolded() const {
    // The cross product tells to which side the strip leaves its edge. Comparing neighbours in 64
    // short steps lets a strip twist gradually without being taken for a fold.
    gp_Vec side = ends_[0].direction.Crossed(ends_[0].frame.along);
    for (int i = 1; i <= 4 * kSteps; ++i) {
      const End end = EndAt(0.25 * i / kSteps);
      const gp_Vec next = end.direction.Crossed(end.frame.along);
      if (next.Dot(side) <= 0) return true;  // it changes sides on the way
      side = next;
    }
    gp_Pnt last = ends_[0].far;
    for (int i = 1; i <= kSteps; ++i) {
      const End end = EndAt(double(i) / kSteps);
      const EdgeFrame middle(edge_, face_, (i - 0.5) / kSteps);
      if (end.direction.Crossed(end.frame.along).Magnitude() < 1e-4) return true;
      // The far side must advance the same way as the edge. If an edge of radius 3 has a strip of
      // width 5 towards its centre, the far points lie 2 beyond the centre and run backwards.
      if (!isStraight_ && gp_Vec(last, end.far).Dot(middle.along) <= 0) return true;
      last = end.far;
    }
    // This uses the ends as they are now, so it must run after the corners are cut: a strip whose
    // length is used up by its cuts is refused.
    return isStraight_ && gp_Vec(ends_[0].far, ends_[1].far).Dot(ends_[0].frame.along) <= kNearest;
  }

  std::vector<TopoDS_Face> Faces() const {
    const TopoDS_Edge far = FarEdge();
    if (far.IsNull()) return {};
    BRepFill_Generator band;
    band.AddWire(BRepBuilderAPI_MakeWire(edge_));
    band.AddWire(BRepBuilderAPI_MakeWire(far));
    band.Perform();
    std::vector<TopoDS_Face> faces;
    for (TopExp_Explorer face(band.Shell(), TopAbs_FACE); face.More(); face.Next()) {
      faces.push_back(Turned(Flat(TopoDS::Face(face.Current()))));
    }
    return faces;
  }

 private:
  static constexpr int kSteps = 16;

  End EndAt(double share) const {
    const EdgeFrame frame(edge_, face_, share);
    const gp_Vec direction = form_.direction(frame);
    return {frame, direction, frame.point.Translated(direction * form_.width)};
  }

  TopoDS_Edge FarEdge() const {
    const gp_Pnt &start = ends_[0].far, &end = ends_[1].far;
    if (isStraight_) return BRepBuilderAPI_MakeEdge(start, end);
    if (const std::optional<gp_Circ> circle = FarCircle()) {
      // The circle has its parameter 0 at the start. If the ends coincide, the end's parameter
      // says nothing about the length, and a full turn is meant.
      const double last = start.Distance(end) < kNearest ? 2 * M_PI : ElCLib::Parameter(*circle, end);
      return BRepBuilderAPI_MakeEdge(*circle, 0., last);
    }
    return FarSpline();
  }

  // The circle through all far points, from the start on and in their order
  std::optional<gp_Circ> FarCircle() const {
    // The end is not used, because on a closed strip it coincides with the start and the circle
    // would be undetermined.
    const gp_Pnt &start = ends_[0].far, third = EndAt(1 / 3.).far;
    const GC_MakeCircle make(start, third, EndAt(2 / 3.).far);
    if (!make.IsDone()) return {};
    const gp_Pnt centre = make.Value()->Location();
    const gp_Vec toStart(centre, start), normal = make.Value()->Axis().Direction();
    for (int i = 1; i < kSteps; ++i) {
      const gp_Vec to(centre, EndAt(double(i) / kSteps).far);
      if (std::abs(to.Magnitude() - toStart.Magnitude()) > kNearest || std::abs(to.Dot(normal)) > kNearest) return {};
    }
    // On a full circle passed evenly, a tenth of the way is 36 degrees, well below half a turn, so
    // the sign gives the sense of rotation. The normal is chosen so that the parameter grows from
    // the start on.
    const bool runsBack = toStart.Crossed(gp_Vec(centre, EndAt(0.1).far)).Dot(normal) < 0;
    return gp_Circ(gp_Ax2(centre, runsBack ? -normal : normal, toStart), toStart.Magnitude());
  }

  // Makes the far edge through more and more points until it is right between them, too.
  TopoDS_Edge FarSpline() const {
    const bool isClosed = ends_[0].far.Distance(ends_[1].far) < kNearest;
    for (int steps = kSteps; steps <= 256; steps *= 2) {
      // A periodic curve takes its closing point only once but still needs the closing parameter:
      // 16 steps give 16 points and 17 parameters, while an open curve has 17 of each.
      const int count = isClosed ? steps : steps + 1;
      const Handle(TColgp_HArray1OfPnt) points = new TColgp_HArray1OfPnt(1, count);
      const Handle(TColStd_HArray1OfReal) shares = new TColStd_HArray1OfReal(1, steps + 1);
      for (int i = 0; i < count; ++i) points->SetValue(i + 1, EndAt(double(i) / steps).far);
      for (int i = 0; i <= steps; ++i) shares->SetValue(i + 1, double(i) / steps);
      GeomAPI_Interpolate through(points, shares, isClosed, 1e-9);
      through.Perform();
      if (!through.IsDone()) return {};
      const Handle(Geom_BSplineCurve) curve = through.Curve();
      double error = 0;
      // The curve's parameter is the share of the edge, so both can be compared directly, halfway
      // between the points that it was made through. If 256 steps are not enough, there is no far
      // edge and Make fails.
      for (int i = 0; i < steps; ++i) {
        const double share = (i + 0.5) / steps;
        error = std::max(error, curve->Value(share).Distance(EndAt(share).far));
      }
      if (error < 1e-5) return BRepBuilderAPI_MakeEdge(curve);
    }
    return {};
  }

  // Makes a line again of a straight edge, for the generator makes splines of them.
  TopoDS_Edge Straightened(const TopoDS_Edge& edge) const {
    const BRepAdaptor_Curve curve(edge);
    // The strip's own edge is left alone, for Turned has to find it again in the finished face.
    if (edge.IsSame(edge_) || curve.GetType() == GeomAbs_Line) return edge;
    const gp_Pnt start = curve.Value(curve.FirstParameter()), end = curve.Value(curve.LastParameter());
    const gp_Vec along(start, end);
    for (int i = 1; i < 8; ++i) {
      const gp_Pnt at = curve.Value(curve.FirstParameter() + (curve.LastParameter() - curve.FirstParameter()) * i / 8);
      if (gp_Vec(start, at).Crossed(along).Magnitude() > 1e-9 * along.Magnitude()) return edge;
    }
    BRepBuilderAPI_MakeEdge line(TopExp::FirstVertex(edge), TopExp::LastVertex(edge));
    return line.IsDone() ? TopoDS::Edge(line.Edge().Oriented(edge.Orientation())) : edge;
  }

  // Makes some flat faces planes again.
  TopoDS_Face Flat(const TopoDS_Face& face) const {
    const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
    // Between two lines even a plane is rebuilt, as its outline may still hold splines.
    const bool isBand = isStraight_ && BRepAdaptor_Curve(edge_).GetType() == GeomAbs_Line;
    if (!isBand && surface->IsKind(STANDARD_TYPE(Geom_Plane))) return face;
    const GeomLib_IsPlanarSurface test(surface, 1e-7);
    if (!test.IsPlanar()) return face;
    TopoDS_Wire outline = BRepTools::OuterWire(face);
    if (isBand) {
      BRepBuilderAPI_MakeWire lines;
      for (BRepTools_WireExplorer edge(outline); edge.More(); edge.Next()) lines.Add(Straightened(edge.Current()));
      if (lines.IsDone()) outline = lines.Wire();
    }
    const BRepBuilderAPI_MakeFace flat(test.Plan(), outline, true);
    return flat.IsDone() ? flat.Face() : face;
  }

  // Turns the strip so that it has the normal of the face at its edge, as far as it goes on with that.
  TopoDS_Face Turned(const TopoDS_Face& made) const {
    const End middle = EndAt(0.5);
    for (TopExp_Explorer own(made, TopAbs_EDGE); own.More(); own.Next()) {
      if (!own.Current().IsSame(edge_)) continue;
      const EdgeFrame frame(TopoDS::Edge(own.Current()), made, 0.5);
      // The wanted normal is the direction crossed with the edge: a strip that leaves along x from
      // an edge along y has to face z.
      const bool isRight = frame.normal.Dot(middle.direction.Crossed(middle.frame.along)) > 0;
      return isRight ? made : TopoDS::Face(made.Reversed());
    }
    return made;
  }

  // These three must stay ahead of ends_: members are initialised in this order, and EndAt reads
  // them to fill it. The form is only referred to and must outlive the strip.
  const TopoDS_Edge edge_;
  const TopoDS_Face face_;
  const StripForm& form_;
  std::array<End, 2> ends_;
  bool isStraight_ = false;
};

// Add all strips before calling Make, since a corner can be settled only when both strips at it
// are known.
class Strips {
 public:
  Strips(const Topology& body, const StripForm& form) : body_(body), form_(form) {}

  HWxResult Add(const StripEdge& strip) {
    const TopoDS_Edge edge = EdgeInFace(body_, strip);
    if (edge.IsNull()) return Fail(E_BadInput, 197);
    strips_.emplace_back(edge, body_.Kernel().faces[strip.face], form_);
    ids_.push_back(strip.source ? strip.source : body_.Edges()[strip.edge].name);
    return {};
  }

  HWxResult Make(FeatureName feature, TopologyPtr& made) {
    HWX_TRY(ShapeEnds());
    for (std::size_t i = 0; i < strips_.size(); ++i) {
      if (strips_[i].IsFolded()) return Fail(E_InvalidResult, 204);
      const std::vector<TopoDS_Face> faces = strips_[i].Faces();
      if (faces.empty()) return Fail(E_KernelFailed, 206);
      for (const TopoDS_Face& face : faces) pieces_.push_back({face, ids_[i], EntityKind::Edge});
    }
    BRepBuilderAPI_Sewing sewing(kNearest);
    for (const Piece& piece : pieces_) sewing.Add(piece.face);
    sewing.Perform();
    Naming naming(feature);
    for (const Piece& piece : pieces_) {
      const auto name = [&](const TopoDS_Shape& face) {
        // A strip can be named after a source that is no edge of this body; such names, like those
        // of vertices, are derived without the body.
        const bool isOfBody = piece.kind == EntityKind::Edge && body_.Find(piece.kind, piece.id) != kNoIndex;
        isOfBody ? naming.DeriveFrom(body_, piece.kind, piece.id, face) : naming.Derive(face, piece.id, piece.kind);
      };
      name(piece.face);
      // Sewing may replace a face by a changed one, which then needs the same name.
      if (sewing.IsModifiedSubShape(piece.face)) name(sewing.ModifiedSubShape(piece.face));
    }
    return naming.Publish(sewing.SewedShape(), made);
  }

 private:
  struct Piece {
    TopoDS_Face face;
    EntityName id;
    EntityKind kind;
  };
  using StripEnd = std::pair<std::size_t, std::size_t>;

  // Counts the strip ends at each vertex: a lone one may follow the next edge, two form a corner,
  // and three or more stay as they are. A closed edge counts twice at its vertex, so a strip can
  // meet itself.
  HWxResult ShapeEnds() {
    for (std::uint32_t vertex = 0; vertex < body_.Vertices().size(); ++vertex) {
      std::vector<StripEnd> ends;
      for (std::size_t strip = 0; strip < strips_.size(); ++strip) {
        for (const std::size_t end : {0, 1}) {
          if (strips_[strip].Vertex(end).IsSame(body_.Kernel().vertices[vertex])) ends.emplace_back(strip, end);
        }
      }
      if (ends.size() == 1 && form_.followsEdges) FollowEdge(strips_[ends[0].first], ends[0].second);
      if (ends.size() == 2) HWX_TRY(ShapeCorner(ends[0], ends[1], body_.Vertices()[vertex].name));
    }
    return {};
  }

  HWxResult ShapeCorner(const StripEnd& first, const StripEnd& second, EntityName vertex) {
    Strip::End& a = strips_[first.first].At(first.second);
    Strip::End& b = strips_[second.first].At(second.second);
    if (a.far.Distance(b.far) < kNearest) return {};
    // Where the far edges cross when both go on straight.
    const gp_Vec apart = b.direction - a.direction, &s = a.frame.along, &t = b.frame.along;
    // Solves a.direction + s * u = b.direction + t * v for a width of 1; q vanishes for parallel
    // edges. With directions (1, 0, 0) and (0, 1, 0), s = (0, 1, 0) and t = (-1, 0, 0), c is 0, q
    // is 1, u is 1 and v is -1, so the mitre is (1, 1, 0).
    const double c = s.Dot(t), q = 1 - c * c;
    gp_Vec mitre;
    bool cross = q > 1e-9;
    if (cross) {
      mitre = a.direction + s * ((apart.Dot(s) - c * apart.Dot(t)) / q);
      // Lines in space can miss each other, so the point found on b's line must be the same.
      cross = (mitre - b.direction - t * ((c * apart.Dot(s) - apart.Dot(t)) / q)).Magnitude() < kNearest;
    }
    const gp_Pnt tip = a.frame.point.Translated(mitre * form_.width);
    // At an inner corner the tip lies back along the first strip, seen from its far end. Which way
    // is back depends on the end, hence the sign of s.
    const bool isInner = cross && gp_Vec(a.far, tip).Dot(first.second == 0 ? -s : s) < 0;
    if (!(isInner ? form_.trimsCorners : form_.fillsCorners)) return {};
    if (cross && strips_[first.first].IsStraight() && strips_[second.first].IsStraight()) {
      a.far = b.far = tip;
      return {};
    }
    // Moving the end points cannot cut a curved strip. An outer corner instead gets a face from
    // the vertex to both far ends, by way of the tip if there is one.
    if (isInner) return Fail(E_InvalidResult, 246);
    BRepBuilderAPI_MakePolygon outline;
    outline.Add(a.frame.point);
    outline.Add(a.far);
    if (cross) outline.Add(tip);
    outline.Add(b.far);
    outline.Close();
    const BRepBuilderAPI_MakeFace corner(outline.Wire(), true);
    if (corner.IsDone()) pieces_.push_back({corner.Face(), vertex, EntityKind::Vertex});
    return {};
  }

  static void FollowEdge(Strip& strip, std::size_t end) {
    if (!strip.IsStraight()) return;
    Strip::End& at = strip.At(end);
    const TopoDS_Vertex vertex = strip.Vertex(end);
    for (TopExp_Explorer own(strip.Face(), TopAbs_EDGE); own.More(); own.Next()) {
      const TopoDS_Edge& next = TopoDS::Edge(own.Current());
      if (next.IsSame(strip.Edge()) || BRep_Tool::Degenerated(next)) continue;
      const bool begins = TopExp::FirstVertex(next, true).IsSame(vertex);
      if (!begins && !TopExp::LastVertex(next, true).IsSame(vertex)) continue;
      // Points from the vertex away from the next edge, so the tangent is reversed if that edge
      // begins here.
      const gp_Vec along = EdgeFrame(next, strip.Face(), begins ? 0 : 1).along * (begins ? -1 : 1);
      const double rise = along.Dot(at.direction);
      // Dividing by the rise keeps the width as measured along the direction: width 2 and rise 0.5
      // give a length of 4. At a rise of 0.1 or less the end would be ten widths away or more, so
      // it stays square.
      if (rise > 0.1) at.far = at.frame.point.Translated(along * (gp_Vec(at.frame.point, at.far).Magnitude() / rise));
      return;
    }
  }

  const Topology& body_;
  const StripForm& form_;
  std::vector<Strip> strips_;
  // Parallel to strips_, unlike pieces_, which starts with the corner faces and may hold several
  // faces of one strip.
  std::vector<EntityName> ids_;
  std::vector<Piece> pieces_;
};

}  // namespace

HWxResult MakeStrips(FeatureName feature, const Topology& body, std::span<const StripEdge> edges, const StripForm& form,
                     TopologyPtr& strips) {
  const auto isWrong = [&](const StripEdge& strip) {
    return strip.edge >= body.Edges().size() || strip.face >= body.Faces().size();
  };
  // The negation also refuses a width that is not a number.
  if (edges.empty() || !(form.width > 0) || std::ranges::any_of(edges, isWrong)) return Fail(E_BadInput, 301);
  if (form.width >= kFarthest) return Fail(E_InvalidResult, 302);
  return KernelCall([&]() -> HWxResult {
    TopologyPtr copy;  // the kernel adds curves to the edges that it shares
    HWX_TRY(WritableCopy(body, copy));
    // The strips refer to the copy, which must live until Make is done.
    Strips made(*copy, form);
    for (const StripEdge& edge : edges) HWX_TRY(made.Add(edge));
    return made.Make(feature, strips);
  });
}

}  // namespace zox
