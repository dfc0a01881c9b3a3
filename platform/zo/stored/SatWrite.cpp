/*
 * Turns solid and sheet bodies from the kernel into the numbered text records of a SAT file, and
 * saves that text to disk. A Writer first reserves a block of record numbers for each kind of
 * record in one body, then writes the blocks in the same order, so a record can refer to one that
 * comes later in the text. The topology links supply the references between records, and the
 * kernel shapes at the same indices supply the geometry. WriteSat chains the bodies by passing on
 * the next free number, and SaveSat puts the result into a file.
 */
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <GeomConvert.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <fstream>

#include "hwx/HWxStream.h"
#include "zo/body/Kernel.h"
#include "zo/stored/SatFile.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\SatFile"};

// Writes the records of one body, which refer to each other by their numbers in the text.
class Writer {
 public:
  // Keeps references to the text and to the body's links and kernel shapes, so all of them must
  // outlive the Writer.
  Writer(std::string& text, const Topology& body, std::uint32_t first)
      : text_(text), links_(*body.Links()), kernel_(body.Kernel()) {
    // No number is written into the text: a record's number is its position. The order of these
    // blocks must therefore match the order in which Write emits records. A cube that starts at 0
    // gets body 0, lump 1, shell 2, faces from 3, surfaces from 9, loops from 15, coedges from 21,
    // edges from 45, curves from 57, vertices from 69, points from 77, and ends at 85.
    std::uint32_t next = first;
    const auto place = [&next](std::size_t count) {
      return std::exchange(next, next + static_cast<std::uint32_t>(count));
    };
    place(1);
    lump_ = place(links_.lumps.size());
    shell_ = place(links_.shells.size());
    face_ = place(links_.faces.size());
    surface_ = place(links_.faces.size());
    loop_ = place(links_.loops.size());
    coedge_ = place(links_.coedges.size());
    edge_ = place(links_.edges.size());
    curve_ = place(links_.edges.size());
    vertex_ = place(links_.vertices.size());
    point_ = place(links_.vertices.size());
    end_ = next;
  }

  // Returns the number after this body's last record, which is where the next body has to start.
  std::uint32_t Write() {
    Begin("body"), Ref(lump_), None(), None(), End();
    WriteShells();
    WriteFaces();
    WriteEdges();
    return end_;
  }

 private:
  void Begin(const char* name) { text_.append(name).append(" $-1 -1 $-1"); }
  void End() { text_ += " #\n"; }
  void Word(const char* word) { (text_ += ' ') += word; }
  void Ref(std::uint32_t record) { (text_ += " $") += std::to_string(record); }
  void None() { Word("$-1"); }
  // Refers to the next record of a range, or to none after its last.
  void Next(std::uint32_t index, std::uint32_t end, std::uint32_t records) {
    // The index counts over the whole body, and end is one past the siblings' last index. With
    // siblings 3 to 5 and end 6, index 4 refers to 5 and index 5 to none.
    index + 1 < end ? Ref(records + index + 1) : None();
  }
  void Number(double number) {
    char digits[32];
    text_ += ' ';
    // Without a format, to_chars gives the shortest digits that read back as the same double,
    // which fit in 32 characters, and it ignores the locale.
    text_.append(digits, std::to_chars(digits, digits + sizeof digits, number + 0.0).ptr);  // no minus before a zero
  }
  void Count(int count) { (text_ += ' ') += std::to_string(count); }
  void Triple(const gp_XYZ& xyz) { Number(xyz.X()), Number(xyz.Y()), Number(xyz.Z()); }
  void Sense(bool reversed) { Word(reversed ? "reversed" : "forward"); }

  void WriteShells();
  void WriteFaces();
  void WriteEdges();
  bool WriteSurface(const TopoDS_Face& face);  // whether the face looks the other way
  void WriteSpline(const Handle(Geom_BSplineSurface) & spline);
  void WriteCurve(const TopoDS_Edge& edge);
  void WriteSpline(const Handle(Geom_BSplineCurve) & spline);
  template <class Spline>
  void Knots(int count, Spline knot);

  std::string& text_;
  const TopologyLinks& links_;
  const KernelBody& kernel_;
  // The number of the first record of each block. Adding an index from the links gives the record
  // of that element.
  std::uint32_t lump_, shell_, face_, surface_, loop_, coedge_, edge_, curve_, vertex_, point_, end_;
};

void Writer::WriteShells() {
  for (std::uint32_t i = 0; i < links_.lumps.size(); ++i) {
    Begin("lump"), Next(i, static_cast<std::uint32_t>(links_.lumps.size()), lump_);
    // The body's own record comes directly before the lumps, hence the minus one.
    Ref(shell_ + links_.lumps[i].shells.first), Ref(lump_ - 1), End();
  }
  for (std::uint32_t i = 0; i < links_.shells.size(); ++i) {
    const Shell& shell = links_.shells[i];
    Begin("shell"), Next(i, links_.lumps[shell.lump].shells.End(), shell_);
    None(), Ref(face_ + shell.faces.first), None(), Ref(lump_ + shell.lump), End();
  }
}

void Writer::WriteFaces() {
  // The sense in a face record is known only once its surface has been worked out, yet all face
  // records come before the surfaces. Surface records are therefore collected here and appended
  // after the last face.
  std::string surfaces;
  for (std::uint32_t i = 0; i < links_.faces.size(); ++i) {
    const Face& face = links_.faces[i];
    // WriteSurface appends to text_, so the two strings change places around the call. Both swaps
    // must stay paired, or records land in the wrong block.
    text_.swap(surfaces);
    const bool reversed = WriteSurface(kernel_.faces[i]);
    text_.swap(surfaces);
    Begin("face"), Next(i, links_.shells[face.shell].faces.End(), face_);
    // With an empty range, first would lead to a loop of some other face or past the last one.
    face.loops.count ? Ref(loop_ + face.loops.first) : None();
    Ref(shell_ + face.shell), None(), Ref(surface_ + i), Sense(reversed);
    Word(links_.lumps[links_.shells[face.shell].lump].closed ? "single" : "double out"), End();
  }
  text_ += surfaces;
  for (std::uint32_t i = 0; i < links_.loops.size(); ++i) {
    const Loop& loop = links_.loops[i];
    Begin("loop"), Next(i, links_.faces[loop.face].loops.End(), loop_);
    Ref(coedge_ + loop.coedges.first), Ref(face_ + loop.face), End();
  }
  for (std::uint32_t i = 0; i < links_.coedges.size(); ++i) {
    const Coedge& coedge = links_.coedges[i];
    const IndexRange ring = links_.loops[coedge.loop].coedges;
    Begin("coedge");
    // Next and previous wrap around within the loop. In a ring of coedges 4 to 7, where End() is
    // 8, coedge 4 has next 5 and previous 7, and coedge 7 has next 4 and previous 6.
    Ref(coedge_ + (i + 1 < ring.End() ? i + 1 : ring.first)), Ref(coedge_ + (i > ring.first ? i : ring.End()) - 1);
    coedge.partner == kNoIndex ? None() : Ref(coedge_ + coedge.partner);
    Ref(edge_ + coedge.edge), Sense(coedge.reversed), Ref(loop_ + coedge.loop), None(), End();
  }
}

void Writer::WriteEdges() {
  for (std::uint32_t i = 0; i < links_.edges.size(); ++i) {
    const Edge& edge = links_.edges[i];
    const BRepAdaptor_Curve curve(kernel_.edges[i]);
    // The start vertex goes with the first parameter and the end vertex with the last. The edge
    // itself is written as forward, and the direction in which a loop runs along it is left to the
    // coedge's sense.
    Begin("edge"), Ref(vertex_ + edge.start), Number(curve.FirstParameter());
    Ref(vertex_ + edge.end), Number(curve.LastParameter());
    Ref(coedge_ + edge.coedge), Ref(curve_ + i), Word("forward @7 unknown"), End();
  }
  for (const TopoDS_Edge& edge : kernel_.edges) WriteCurve(edge);
  std::vector<std::uint32_t> edgeAt(links_.vertices.size());
  // A vertex names just one of its edges, and later edges overwrite earlier ones. Edge 0 from
  // vertex 0 to 1 and edge 1 from vertex 1 to 2 give 0, 1, 1.
  for (std::uint32_t i = 0; i < links_.edges.size(); ++i)
    edgeAt[links_.edges[i].start] = edgeAt[links_.edges[i].end] = i;
  for (std::uint32_t i = 0; i < links_.vertices.size(); ++i) {
    Begin("vertex"), Ref(edge_ + edgeAt[i]), Ref(point_ + i), End();
  }
  for (const TopoDS_Vertex& vertex : kernel_.vertices) Begin("point"), Triple(BRep_Tool::Pnt(vertex).XYZ()), End();
}

// For the analytic surfaces the sense comes from comparing directions at a middle point of the
// face, not from its orientation flag, so axes that are left-handed in the kernel do not upset it.
bool Writer::WriteSurface(const TopoDS_Face& face) {
  const BRepAdaptor_Surface surface(face);
  const PointAndNormal middle = MiddleOf(face);
  gp_Vec front;  // to which the surface itself looks
  // Takes the part of the vector to the middle point that is square to the axis. For a Z axis
  // through the origin and the point 3, 4, 5 it gives 3, 4, 0.
  const auto awayFrom = [&](const gp_Ax3& axes) {
    const gp_Vec out(axes.Location(), middle.point);
    return out - gp_Vec(axes.Direction()) * out.Dot(gp_Vec(axes.Direction()));
  };
  // Serves cylinders too, as cones with angle 0, sine 0 and cosine 1. The radial direction is
  // enough for front: a cone's normal also leans along the axis, but that does not change the sign
  // of the product.
  const auto cone = [&](const gp_Ax3& axes, double radius, double angle) {
    Begin("cone-surface"), Triple(axes.Location().XYZ()), Triple(axes.Direction().XYZ());
    Triple(axes.XDirection().XYZ() * radius), Word("1 I I");
    Number(std::sin(angle)), Number(std::cos(angle)), Number(radius), Word("forward I I I I");
    front = awayFrom(axes);
  };
  switch (surface.GetType()) {
    case GeomAbs_Plane: {
      const gp_Ax3 axes = surface.Plane().Position();
      Begin("plane-surface"), Triple(axes.Location().XYZ()), Triple(axes.Direction().XYZ());
      Triple(axes.XDirection().XYZ()), Word("forward_v I I I I");
      front = axes.Direction();
      break;
    }
    case GeomAbs_Cylinder:
      cone(surface.Cylinder().Position(), surface.Cylinder().Radius(), 0);
      break;
    case GeomAbs_Cone: {
      // Its circle of reference lies in the middle of the face: nowhere else is the radius sure to be above zero.
      gp_Cone shape = surface.Cone();
      // The height of the middle point along the axis gives the new centre, and the radius there
      // follows from the slope.
      const gp_Vec up(shape.Location(), middle.point);
      const double height = up.Dot(gp_Vec(shape.Axis().Direction()));
      gp_Ax3 axes = shape.Position();
      axes.SetLocation(shape.Location().Translated(gp_Vec(axes.Direction()) * height));
      const double radius = shape.RefRadius() + height * std::tan(shape.SemiAngle());
      // A negative radius means that the face lies beyond the apex. Turning the X axis and
      // negating the angle describes the same cone with a positive radius. From reference radius
      // 1, angle 45 degrees and height -3 comes radius -2, written as 2 with -45 degrees: one unit
      // further up the radius is 1 in both descriptions.
      if (radius < 0) axes.XReverse();
      cone(axes, std::abs(radius), radius < 0 ? -shape.SemiAngle() : shape.SemiAngle());
      break;
    }
    case GeomAbs_Sphere: {
      const gp_Ax3 axes = surface.Sphere().Position();
      Begin("sphere-surface"), Triple(axes.Location().XYZ()), Number(surface.Sphere().Radius());
      Triple(axes.XDirection().XYZ()), Triple(axes.Direction().XYZ()), Word("forward_v I I I I");
      front = gp_Vec(axes.Location(), middle.point);
      break;
    }
    case GeomAbs_Torus: {
      const gp_Torus torus = surface.Torus();
      const gp_Ax3 axes = torus.Position();
      Begin("torus-surface"), Triple(axes.Location().XYZ()), Triple(axes.Direction().XYZ());
      Number(torus.MajorRadius()), Number(torus.MinorRadius()), Triple(axes.XDirection().XYZ());
      Word("forward_v I I I I");
      // This is the point on the torus's centre circle nearest to the middle point, and front
      // leads from there to the surface. With major radius 10 and minor radius 2, a middle point
      // at 8, 0, 0 gives front -2, 0, 0, towards the axis.
      const gp_Vec out = awayFrom(axes).Normalized() * torus.MajorRadius();
      front = gp_Vec(axes.Location(), middle.point) - out;
      break;
    }
    default: {
      double u1, u2, v1, v2;
      // The underlying surface may be unbounded, and a B-spline has to be finite, so it is cut to
      // the face's parameter range before conversion.
      BRepTools::UVBounds(face, u1, u2, v1, v2);
      const Handle(Geom_Surface) part = new Geom_RectangularTrimmedSurface(BRep_Tool::Surface(face), u1, u2, v1, v2);
      WriteSpline(GeomConvert::SurfaceToBSplineSurface(part));
      // A spline keeps the direction of the kernel's surface, so here the orientation flag
      // decides. WriteSpline has already ended the record, and falling through to End() would end
      // it twice.
      return face.Orientation() == TopAbs_REVERSED;
    }
  }
  End();
  return front.Dot(middle.normal) < 0;
}

// Writes knots. The first and the last one count once less than in the kernel.
template <class Knot>
void Writer::Knots(int count, Knot knot) {
  // A cubic with one span has knots 0 and 1, each counted 4 times in the kernel, and is written as
  // 0 3 1 3. Inner knots keep their count.
  for (int i = 1; i <= count; ++i) {
    const auto [at, times] = knot(i);
    Number(at), Count(i == 1 || i == count ? times - 1 : times);
  }
}

void Writer::WriteSpline(const Handle(Geom_BSplineSurface) & spline) {
  // Changes the spline in place, so callers must pass one of their own, such as a fresh conversion
  // result. The record declares both directions open, which a periodic spline would contradict.
  spline->SetUNotPeriodic();
  spline->SetVNotPeriodic();
  double u1, u2, v1, v2;
  spline->Bounds(u1, u2, v1, v2);
  spline->Segment(u1, u2, v1, v2);  // drops knots beyond the ends
  Begin("spline-surface"), Word("forward { exactsur full nurbs");
  Count(spline->UDegree()), Count(spline->VDegree()), Word("both open open none none");
  Count(spline->NbUKnots()), Count(spline->NbVKnots());
  Knots(spline->NbUKnots(), [&](int i) { return std::pair(spline->UKnot(i), spline->UMultiplicity(i)); });
  Knots(spline->NbVKnots(), [&](int i) { return std::pair(spline->VKnot(i), spline->VMultiplicity(i)); });
  // Poles run through U fastest, then V, each followed by its weight. A spline that is not
  // rational gives weight 1 for every pole, so the layout stays the same.
  for (int v = 1; v <= spline->NbVPoles(); ++v) {
    for (int u = 1; u <= spline->NbUPoles(); ++u) Triple(spline->Pole(u, v).XYZ()), Number(spline->Weight(u, v));
  }
  Word("0 } I I I I"), End();
}

void Writer::WriteCurve(const TopoDS_Edge& edge) {
  const BRepAdaptor_Curve curve(edge);
  // Circles come through here with ratio 1. The second number is minor over major, so radii 5 and
  // 3 give 0.6. Keeping the kernel's X axis as the major axis keeps angle zero in place, on which
  // the parameters in the edge record depend.
  const auto ellipse = [&](const gp_Ax2& axes, double major, double minor) {
    Begin("ellipse-curve"), Triple(axes.Location().XYZ()), Triple(axes.Direction().XYZ());
    Triple(axes.XDirection().XYZ() * major), Number(minor / major), Word("I I"), End();
  };
  switch (curve.GetType()) {
    case GeomAbs_Line:
      Begin("straight-curve"), Triple(curve.Line().Location().XYZ()), Triple(curve.Line().Direction().XYZ());
      Word("I I"), End();
      break;
    case GeomAbs_Circle:
      ellipse(curve.Circle().Position(), curve.Circle().Radius(), curve.Circle().Radius());
      break;
    case GeomAbs_Ellipse:
      ellipse(curve.Ellipse().Position(), curve.Ellipse().MajorRadius(), curve.Ellipse().MinorRadius());
      break;
    default: {
      double first, last;
      const Handle(Geom_Curve) whole = BRep_Tool::Curve(edge, first, last);
      WriteSpline(GeomConvert::CurveToBSplineCurve(new Geom_TrimmedCurve(whole, first, last)));
    }
  }
}

// Like the surface version, this alters the spline it is given, and it must remove periodicity
// before the record can say open.
void Writer::WriteSpline(const Handle(Geom_BSplineCurve) & spline) {
  spline->SetNotPeriodic();
  spline->Segment(spline->FirstParameter(), spline->LastParameter());
  Begin("intcurve-curve"), Word("forward { exactcur full nurbs"), Count(spline->Degree()), Word("open");
  Count(spline->NbKnots());
  Knots(spline->NbKnots(), [&](int i) { return std::pair(spline->Knot(i), spline->Multiplicity(i)); });
  for (int i = 1; i <= spline->NbPoles(); ++i) Triple(spline->Pole(i).XYZ()), Number(spline->Weight(i));
  Word("0 null_surface null_surface nullbs nullbs I I } I I"), End();
}

}  // namespace

// Refuses a missing body, one without faces and one with wires before anything is written. The
// caller's text is replaced only after the last body is done, so a failure on the way leaves it as
// it was.
HWxResult WriteSat(std::span<const TopologyPtr> bodies, std::string& text) {
  for (const TopologyPtr& body : bodies) {
    if (!body || body->Faces().empty() || !body->Wires().empty()) return Fail(E_BadInput, 12);
  }
  return KernelCall([&]() -> HWxResult {
    // The number after each @ is the length of the string that follows, as in @7 for "SAT 7.0",
    // and must change along with that string.
    std::string made = "700 0 " + std::to_string(bodies.size()) + " 0\n@5 kelvo @7 SAT 7.0 @4 none\n";
    made += "10 9.9999999999999995e-07 1e-10\n";
    std::uint32_t next = 0;
    // Numbering runs on across bodies: if the first takes 0 to 84, the second body's record is 85.
    for (const TopologyPtr& body : bodies) next = Writer(made, *body, next).Write();
    text = std::move(made) + "End-of-SAT-data\n";
    return {};
  });
}

// Writes beside the target and renames at the end, so a write that fails midway never leaves half
// a file under the requested name.
HWxResult SaveSat(const std::string& path, std::span<const TopologyPtr> bodies) {
  std::string text;
  HWX_TRY(WriteSat(bodies, text));
  const std::string unfinished = path + ".part";
  HWxStream<std::ofstream> file(unfinished, std::ios::binary);
  file << text;
  // Closing flushes what is still buffered, so a full disk may show up only here. The stream's
  // state is therefore tested after the close and before the rename.
  file.close();
  if (file && std::rename(unfinished.c_str(), path.c_str()) == 0) return {};
  std::remove(unfinished.c_str());
  return Fail(E_KernelFailed, 31, std::wstring(path.begin(), path.end()));
}

}  // namespace zox
