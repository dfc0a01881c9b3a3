/*
 * Turns SAT text into named bodies. The constructor of Reader cuts the text into records and
 * strips what they have in common; Read then follows the references of each body down through
 * lumps, shells, faces, loops and coedges to edges and vertices, and builds kernel shapes on the
 * way back up. Edges and vertices are kept by the index of their record, so that neighbouring
 * faces share them, while the other parts of that tree may be reached only once. After that a body
 * is repaired, placed, scaled and named. Whatever makes no sense throws Damaged, which ends the
 * whole reading.
 */
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_Circle.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <Geom_SphericalSurface.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_ShapeTolerance.hxx>
#include <ShapeBuild_ReShape.hxx>
#include <ShapeFix_Shape.hxx>
#include <TColStd_Array1OfInteger.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TColStd_Array2OfReal.hxx>
#include <TColgp_Array1OfPnt.hxx>
#include <TColgp_Array2OfPnt.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Solid.hxx>
#include <TopoDS_Wire.hxx>
#include <charconv>
#include <cmath>
#include <optional>
#include <span>
#include <unordered_map>

#include "hwx/HWxFile.h"
#include "zo/body/Kernel.h"
#include "zo/body/Reach.h"
#include "zo/names/Naming.h"
#include "zo/stored/SatFile.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\SatFile"};
// Counts from the text are held against this before arrays of that size are made, so a damaged
// number can't ask for endless memory.
constexpr std::size_t kMostPoles = 1 << 22;
// Measured in the lengths of the text, since Read checks it before the body is placed and scaled.
constexpr double kMostGap = 0.1;  // between an edge and its face

// Thrown where the text makes no sense; ReadSat answers for it.
struct Damaged {};
void Require(bool sound) {
  if (!sound) throw Damaged();
}

template <class T>
std::optional<T> ToNumber(std::string_view word) {
  T number{};
  // The whole word has to be the number: 12a, an empty word and a value too large for T give
  // nothing. For a double, inf and nan do pass, which is why Geometry::Number asks for finite
  // ones.
  const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
  if (error != std::errc() || end != word.data() + word.size()) return std::nullopt;
  return number;
}

// The words of the text, between blanks. A text within them is written with its length: @7 unknown.
class Words {
 public:
  explicit Words(std::string_view text) : rest_(text) {}

  std::string_view Next() {
    SkipBlanks();
    const std::string_view word = rest_.substr(0, rest_.find_first_of(" \t\r\n"));
    rest_.remove_prefix(word.size());
    if (word.size() > 1 && word[0] == '@') return Text(word.substr(1));
    return word;
  }
  // Skips a text. In the head of old versions its length stands without the sign.
  void SkipText() {
    // With the sign, Next has taken the text along with its length. Without it, as in 7 unknown,
    // the word is the length alone and the text is still to be taken.
    const std::string_view word = Next();
    if (ToNumber<std::size_t>(word)) Text(word);
  }
  template <class T>
  T Number() {
    const std::optional<T> number = ToNumber<T>(Next());
    Require(number.has_value());
    return *number;
  }

 private:
  void SkipBlanks() { rest_.remove_prefix(std::min(rest_.find_first_not_of(" \t\r\n"), rest_.size())); }
  std::string_view Text(std::string_view length) {
    const std::optional<std::size_t> count = ToNumber<std::size_t>(length);
    // The count must be less than what is left, because one blank stands before the text: for @7
    // unknown, rest_ begins with that blank and needs at least 8 characters.
    Require(count && *count < rest_.size());
    const std::string_view text = rest_.substr(1, *count);
    rest_.remove_prefix(*count + 1);
    // An empty text must not come out as an empty word: that stands for the end of the text, and
    // Record looks at the first character of its words without asking.
    return text.empty() ? std::string_view("@") : text;
  }

  std::string_view rest_;
};

// One line of the text, without what all begin with. Versions differ in what else they hold: references and numbers are
// taken each in their order.
struct Record {
  std::string_view name;
  std::vector<std::string_view> words;

  std::uint32_t Ref(std::size_t which) const {
    for (const std::string_view word : words) {
      // Only references are counted, from 0, and numbers between them are passed over: in $4 0.5
      // $-1 $7, Ref(2) is 7 and Ref(1) is none.
      if (word[0] == '$' && which-- == 0) {
        const std::optional<std::int64_t> number = ToNumber<std::int64_t>(word.substr(1));
        Require(number && *number >= -1 && *number < kNoIndex);
        return static_cast<std::uint32_t>(*number);  // none: kNoIndex
      }
    }
    throw Damaged();
  }
  // Whether the first word that tells a sense says so.
  bool IsReversed() const {
    for (const std::string_view word : words) {
      if (word == "forward" || word == "reversed") return word == "reversed";
    }
    throw Damaged();
  }
};

// The words behind the opening brace of each spline of a text, in their order
using Splines = std::vector<std::span<const std::string_view>>;

// Takes what describes a curve or surface word by word.
class Geometry {
 public:
  explicit Geometry(const Record& record) : words_(record.words) {}

  std::string_view Word() {
    Require(at_ < words_.size());
    return words_[at_++];
  }
  bool Skip(std::string_view word) {
    if (at_ >= words_.size() || words_[at_] != word) return false;
    ++at_;
    return true;
  }
  // Goes to where the spline is described: one that stands in the text already is only named by its number.
  void EnterSpline(const Splines& splines) {
    // Either way the next word is the first behind an opening brace. After { ref 2 the reading
    // goes on in the third spline of the text and doesn't come back, so nothing behind the
    // reference can be read with this object.
    Require(Skip("{"));
    if (!Skip("ref")) return;
    const std::optional<std::size_t> number = ToNumber<std::size_t>(Word());
    Require(number && *number < splines.size());
    words_ = splines[*number];
    at_ = 0;
  }
  void SkipWords() {
    while (at_ < words_.size() && !ToNumber<double>(words_[at_])) ++at_;
  }
  // Skips two bounds: each is open, or its value follows.
  void SkipBounds() {
    for (int i = 0; i < 2; ++i) {
      if (!Skip("I") && Skip("F")) Number();
    }
  }
  double Number() {
    const std::optional<double> number = ToNumber<double>(Word());
    Require(number && std::isfinite(*number) && std::abs(*number) < 1e9);
    return *number;
  }
  int Count(int most) {
    const std::optional<int> count = ToNumber<int>(Word());
    Require(count && *count > 0 && *count <= most);
    return *count;
  }
  gp_XYZ Triple() {
    const double x = Number(), y = Number(), z = Number();
    return {x, y, z};
  }
  gp_Dir Direction() {
    const gp_XYZ direction = Triple();
    Require(direction.Modulus() > 1e-12);
    return direction;
  }
  // Reads whether a spline has weights: `nubs` has none.
  bool IsRational() {
    Skip("full");
    const std::string_view kind = Word();
    Require(kind == "nurbs" || kind == "nubs");
    return kind == "nurbs";
  }

  struct Knots {
    Knots(Geometry& from, int count, int degree) : at(1, count), times(1, count) {
      std::int64_t sum = 0;
      for (int i = 1; i <= count; ++i) {
        at(i) = from.Number();
        // The text counts the first and last knot once less than the kernel does. For degree 3 and
        // the knots 0 3 1 3, times becomes 4 and 4, their sum 8, and there are 8 - 3 - 1 = 4
        // poles.
        times(i) = from.Count(degree + 1) + (i == 1 || i == count ? 1 : 0);
        Require(times(i) <= degree + 1 && (i == 1 || at(i) > at(i - 1)));
        sum += times(i);
      }
      // A sum above twice the degree leaves at least as many poles as the degree, so never zero or
      // fewer.
      Require(sum > 2 * degree && sum < static_cast<std::int64_t>(kMostPoles));
      poles = static_cast<int>(sum) - degree - 1;
    }
    TColStd_Array1OfReal at;
    TColStd_Array1OfInteger times;
    int poles;
  };

 private:
  std::span<const std::string_view> words_;
  std::size_t at_ = 0;
};

struct SurfaceOfFace {
  Handle(Geom_Surface) surface;
  bool looksBack = false;  // the surface of the text has its front where this one has its back
};

SurfaceOfFace ReadSpline(Geometry& from, const Splines& splines) {
  const bool reversed = from.Word() == "reversed";
  from.EnterSpline(splines);
  Require(from.Skip("exactsur"));
  const bool rational = from.IsRational();
  // The kernel takes splines up to degree 25. The order of these reads is that of the text: both
  // degrees, then both knot counts, then the knots of u before those of v.
  const int uDegree = from.Count(25), vDegree = from.Count(25);
  from.SkipWords();  // where it is rational, closed or singular: the poles tell
  const int uKnots = from.Count(kMostPoles), vKnots = from.Count(kMostPoles);
  const Geometry::Knots u(from, uKnots, uDegree), v(from, vKnots, vDegree);
  // Each count alone can be near the limit, so the product is taken in size_t, where it can't
  // overflow.
  Require(static_cast<std::size_t>(u.poles) * v.poles < kMostPoles);
  TColgp_Array2OfPnt poles(1, u.poles, 1, v.poles);
  TColStd_Array2OfReal weights(1, u.poles, 1, v.poles);
  for (int j = 1; j <= v.poles; ++j) {
    for (int i = 1; i <= u.poles; ++i) {
      poles(i, j) = from.Triple();
      weights(i, j) = rational ? from.Number() : 1;
      Require(weights(i, j) > 0);
    }
  }
  const Handle(Geom_BSplineSurface) spline =
      new Geom_BSplineSurface(poles, weights, u.at, v.at, u.times, v.times, uDegree, vDegree);
  if (spline->IsUClosed()) spline->SetUPeriodic();
  if (spline->IsVClosed()) spline->SetVPeriodic();
  // The surface isn't turned round itself: ReadFace settles the side together with the sense of
  // the face.
  return {Handle(Geom_Surface)(spline), reversed};
}

SurfaceOfFace ReadSurface(const Record& record, const Splines& splines) {
  Geometry from(record);
  if (record.name == "spline-surface") return ReadSpline(from, splines);
  const gp_Pnt centre = from.Triple();
  if (record.name == "plane-surface") {
    const gp_Dir normal = from.Direction();
    return {new Geom_Plane(gp_Ax3(centre, normal))};
  }
  if (record.name == "cone-surface") {
    const gp_Dir axis = from.Direction();
    const gp_XYZ major = from.Triple();
    const double ratio = from.Number(), radius = major.Modulus();
    from.SkipBounds();
    // Sine and cosine give the half angle: 0.5 and 0.866 make atan(0.577), which is 30 degrees,
    // and a sine of 0 makes a cylinder. A negative cosine means that the front is inside; the
    // kernel's surface has it outside, so looksBack is set.
    const double sine = from.Number(), cosine = from.Number();
    const bool isRound = std::abs(ratio - 1) < 1e-9, isStraight = std::abs(sine) < 1e-12;
    Require((isRound || (isStraight && ratio > 1e-9 && ratio < 1)) && std::abs(cosine) > 1e-9 && radius > 1e-9);
    const gp_Ax3 axes(centre, axis, major);
    // The kernel has no elliptic cylinder of its own, so the ellipse is drawn out along the axis.
    // An elliptic cone was refused above.
    if (!isRound) {
      const Handle(Geom_Curve) base = new Geom_Ellipse(axes.Ax2(), radius, radius * ratio);
      return {new Geom_SurfaceOfLinearExtrusion(base, axis), cosine < 0};
    }
    if (isStraight) return {new Geom_CylindricalSurface(axes, radius), cosine < 0};
    return {new Geom_ConicalSurface(axes, std::atan(sine / cosine), radius), cosine < 0};
  }
  if (record.name == "sphere-surface") {
    const double radius = from.Number();
    Require(std::abs(radius) > 1e-9);
    const gp_Dir x = from.Direction(), pole = from.Direction();
    // A negative radius marks a hollow sphere, with its front inside. The kernel wants a positive
    // one, so the sign goes into looksBack; the torus does the same with its minor radius.
    return {new Geom_SphericalSurface(gp_Ax3(centre, pole, x), std::abs(radius)), radius < 0};
  }
  Require(record.name == "torus-surface");
  const gp_Dir axis = from.Direction();
  const double major = from.Number(), minor = from.Number();
  Require(major > std::abs(minor) && std::abs(minor) > 1e-9);
  return {new Geom_ToroidalSurface(gp_Ax3(centre, axis, from.Direction()), major, std::abs(minor)), minor < 0};
}

// Reads the spline with which every curve that bounds faces begins, however it was made.
Handle(Geom_Curve) ReadSplineCurve(Geometry& from, const Splines& splines) {
  const bool reversed = from.Word() == "reversed";
  from.EnterSpline(splines);
  from.Word();
  const bool rational = from.IsRational();
  const int degree = from.Count(25);
  from.SkipWords();
  const Geometry::Knots knots(from, from.Count(kMostPoles), degree);
  TColgp_Array1OfPnt poles(1, knots.poles);
  TColStd_Array1OfReal weights(1, knots.poles);
  for (int i = 1; i <= knots.poles; ++i) {
    poles(i) = from.Triple();
    weights(i) = rational ? from.Number() : 1;
    Require(weights(i) > 0);
  }
  const Handle(Geom_BSplineCurve) curve = new Geom_BSplineCurve(poles, weights, knots.at, knots.times, degree);
  // Unlike a surface, a curve is turned round at once, so that its parameters run the way the text
  // means.
  if (reversed) curve->Reverse();
  return Handle(Geom_Curve)(curve);
}

Handle(Geom_Curve) ReadCurve(const Record& record, const Splines& splines) {
  Geometry from(record);
  if (record.name == "intcurve-curve") return ReadSplineCurve(from, splines);
  const gp_Pnt centre = from.Triple();
  const gp_Dir direction = from.Direction();
  if (record.name == "straight-curve") return new Geom_Line(centre, direction);
  Require(record.name == "ellipse-curve");
  const gp_XYZ major = from.Triple();
  const double ratio = from.Number(), radius = major.Modulus();
  Require(radius > 1e-9 && ratio > 1e-9 && ratio < 1 + 1e-9);
  const gp_Ax2 axes(centre, direction, major);
  // A ratio a hair above 1 would make the minor radius of an ellipse the larger one, which the
  // kernel refuses. Close to 1 it becomes a circle, which also has exact parameters. A major axis
  // of length 2 with ratio 0.5 gives the radii 2 and 1.
  if (ratio > 1 - 1e-9) return new Geom_Circle(axes, radius);
  return new Geom_Ellipse(axes, radius, radius * ratio);
}

// Reads a transform. A point is mapped as a row: the first three triples are the images of the axes.
gp_Trsf ReadTransform(const Record& record) {
  Geometry from(record);
  const gp_XYZ x = from.Triple(), y = from.Triple(), z = from.Triple(), by = from.Triple();
  const double scale = from.Number();
  // The triple product is the determinant; its absolute value is taken so that a mirrored
  // placement passes too.
  Require(scale > 1e-9 && std::abs(std::abs(x.Crossed(y).Dot(z)) - 1) < 1e-6);
  gp_Trsf turn, grow;
  // The kernel maps a point as a column, so the images of the axes, which are rows in the text,
  // become the columns here.
  turn.SetValues(x.X(), y.X(), z.X(), 0, x.Y(), y.Y(), z.Y(), 0, x.Z(), y.Z(), z.Z(), 0);
  grow.SetScaleFactor(scale);
  gp_Trsf placed = turn * grow;
  // Set last, because the translation of the text is not affected by its scale.
  placed.SetTranslationPart(by);
  return placed;
}

class Reader {
 public:
  explicit Reader(std::string_view text);

  HWxResult Read(FeatureName feature, std::vector<TopologyPtr>& bodies);

 private:
  const Record& Get(std::uint32_t index, std::string_view name) const {
    Require(index < records_.size() && records_[index].name == name);
    return records_[index];
  }
  // Takes a record that belongs to one other: whoever goes in a circle, or shares one, comes to it again.
  const Record& GetOnce(std::uint32_t index, std::string_view name) {
    const Record& record = Get(index, name);
    // Without this, a list or ring of references that runs into itself would never end.
    Require(!isRead_[index]);
    isRead_[index] = true;
    return record;
  }
  // Calls visit(record) along a list whose members name the next one first.
  template <class Visit>
  void Along(std::uint32_t first, std::string_view name, Visit visit) {
    while (first != kNoIndex) {
      const Record& record = GetOnce(first, name);
      visit(record);
      first = record.Ref(0);
    }
  }
  TopoDS_Shape ReadBody(const Record& body);
  TopoDS_Shape ReadShell(const Record& shell);
  TopoDS_Face ReadFace(const Record& face);
  TopoDS_Wire ReadLoop(const Record& loop, bool reversed);
  TopoDS_Edge ReadEdge(std::uint32_t index);
  TopoDS_Vertex ReadVertex(std::uint32_t index);

  std::vector<Record> records_;
  std::vector<bool> isRead_;
  // These point into the words of records_, so the records must not change once the splines are
  // gathered.
  Splines splines_;
  double millimetres_ = 10;  // a unit
  std::unordered_map<std::uint32_t, TopoDS_Edge> edges_;
  std::unordered_map<std::uint32_t, TopoDS_Vertex> vertices_;
  // The faces of the body being read, as they were before the repair and in the order of the text;
  // Read numbers them in this order.
  std::vector<TopoDS_Face> faces_;
  BRep_Builder builder_;
};

Reader::Reader(std::string_view text) {
  Words words(text);
  Require(words.Number<int>() >= 400);  // the version
  for (int i = 0; i < 3; ++i) words.Next();
  for (int i = 0; i < 3; ++i) words.SkipText();
  // A unit of 0 or less says nothing about the length, and the 10 mm stay.
  if (const double unit = words.Number<double>(); unit > 0) millimetres_ = unit;
  words.Next(), words.Next();
  std::string_view word = words.Next();
  for (; !word.starts_with("End-of-"); word = words.Next()) {
    // Next gives an empty word at the end of the text. Reaching it before the closing End-of- mark
    // means that the text was cut short.
    Require(!word.empty());
    if (ToNumber<int>(word)) word = words.Next();  // its own number
    Record record{word, {}};
    for (word = words.Next(); word != "#"; word = words.Next()) {
      Require(!word.empty());
      record.words.push_back(word);
    }
    records_.push_back(std::move(record));
  }
  isRead_.resize(records_.size());
  // Versions differ in how much all records begin with, and in what stands behind their references. A body has three of
  // its own.
  std::size_t common = 0;
  if (const auto body = std::ranges::find(records_, "body", &Record::name); body != records_.end()) {
    std::vector<std::size_t> refs;
    for (std::size_t i = 0; i < body->words.size(); ++i) {
      if (body->words[i][0] == '$') refs.push_back(i);
    }
    Require(refs.size() >= 3);
    // If the words of the body are $-1 -1 -1 $-1 $1 $-1 $2, its references stand at 0, 3, 4, 5 and
    // 6. The third from the end is at 4, so four words are taken off each record, and Ref(0) of
    // the body is then $1.
    common = refs[refs.size() - 3];
  }
  for (Record& record : records_) {
    record.words.erase(record.words.begin(), record.words.begin() + std::min(common, record.words.size()));
    // Taken only after the erase, which moves the words. A brace followed by ref describes nothing
    // new and gets no number, while one nested in another spline does.
    const std::span<const std::string_view> words = record.words;
    for (std::size_t i = 0; i + 1 < words.size(); ++i) {
      if (words[i] == "{" && words[i + 1] != "ref") splines_.push_back(words.subspan(i + 1));
    }
  }
}

TopoDS_Vertex Reader::ReadVertex(std::uint32_t index) {
  TopoDS_Vertex& vertex = vertices_[index];
  if (vertex.IsNull()) {
    const Record& record = Get(index, "vertex");
    builder_.MakeVertex(vertex, Geometry(Get(record.Ref(1), "point")).Triple(), Precision::Confusion());
  }
  return vertex;
}

double ParameterOf(const Handle(Geom_Curve) & curve, const gp_Pnt& point) {
  if (const auto line = Handle(Geom_Line)::DownCast(curve)) return ElCLib::Parameter(line->Lin(), point);
  if (const auto circle = Handle(Geom_Circle)::DownCast(curve)) return ElCLib::Parameter(circle->Circ(), point);
  if (const auto ellipse = Handle(Geom_Ellipse)::DownCast(curve)) return ElCLib::Parameter(ellipse->Elips(), point);
  // The ends are tried first, since a projection finds only points where the curve is square to
  // the line from the point, and an end often isn't. On a closed curve the first end wins for
  // both; ReadEdge sorts that out.
  for (const double end : {curve->FirstParameter(), curve->LastParameter()}) {
    if (curve->Value(end).Distance(point) < 1e-6) return end;
  }
  const GeomAPI_ProjectPointOnCurve nearest(point, curve);
  Require(nearest.NbPoints() > 0);
  return nearest.LowerDistanceParameter();
}

// Reads an edge; null for one without a curve, such as the tip of a cone.
TopoDS_Edge Reader::ReadEdge(std::uint32_t index) {
  // The entry is made before anything is read. An edge without a curve stays in it as null, so a
  // second coedge gets the same answer.
  const auto [known, isNew] = edges_.try_emplace(index);
  TopoDS_Edge& edge = known->second;
  if (!isNew) return edge;
  const Record& record = Get(index, "edge");
  const std::uint32_t curveAt = record.Ref(3);
  if (curveAt == kNoIndex) return edge;
  Require(curveAt < records_.size());
  const Handle(Geom_Curve) curve = ReadCurve(records_[curveAt], splines_);
  // The curve was made for this edge alone, so turning it changes no other. It has to happen
  // before the parameters are worked out below.
  if (record.IsReversed()) curve->Reverse();
  const TopoDS_Vertex start = ReadVertex(record.Ref(0)), end = ReadVertex(record.Ref(1));
  double first = ParameterOf(curve, BRep_Tool::Pnt(start)), last = ParameterOf(curve, BRep_Tool::Pnt(end));
  const double period = curve->IsPeriodic() ? curve->Period() : 0;
  // One vertex at both ends means once round: a circle that starts at 1.2 runs to 1.2 + 6.283,
  // while a closed curve without a period is taken from its first parameter to its last.
  if (start.IsSame(end)) {
    Require(curve->IsClosed());
    if (!period) first = curve->FirstParameter();
    last = period ? first + period : curve->LastParameter();
  } else if (last < first) {
    // The edge runs across the start of the curve: on a circle from 5.5 to 0.8, last becomes 0.8 +
    // 6.283 = 7.083. Without a period, an end at the joint was found as the first parameter and is
    // moved to the last one. Otherwise last stays too small and is refused below.
    last = period                                                 ? last + period
           : last == curve->FirstParameter() && curve->IsClosed() ? curve->LastParameter()
                                                                  : last;
  }
  Require(last > first);
  builder_.MakeEdge(edge, curve, Precision::Confusion());
  builder_.Add(edge, start.Oriented(TopAbs_FORWARD));
  builder_.Add(edge, end.Oriented(TopAbs_REVERSED));
  builder_.Range(edge, first, last);
  return edge;
}

TopoDS_Wire Reader::ReadLoop(const Record& loop, bool reversed) {
  TopoDS_Wire wire;
  builder_.MakeWire(wire);
  const std::uint32_t first = loop.Ref(1);
  std::uint32_t at = first;
  do {
    const Record& coedge = GetOnce(at, "coedge");
    const TopoDS_Edge edge = ReadEdge(coedge.Ref(3));
    // ReadFace turns a reversed face round as a whole, and its edges with it. They are therefore
    // put in the other way here: a forward coedge of such a face goes in reversed and ends up
    // forward.
    const bool against = coedge.IsReversed() != reversed;
    if (!edge.IsNull()) builder_.Add(wire, edge.Oriented(against ? TopAbs_REVERSED : TopAbs_FORWARD));
    // The ring has to close at its first coedge. One that leads back to a later one meets a record
    // already read and is refused.
    at = coedge.Ref(0);
  } while (at != first);
  wire.Closed(true);
  return wire;
}

TopoDS_Face Reader::ReadFace(const Record& record) {
  const std::uint32_t surfaceAt = record.Ref(4);
  Require(surfaceAt < records_.size());
  const SurfaceOfFace from = ReadSurface(records_[surfaceAt], splines_);
  // Two reversals cancel: a reversed face on a sphere of negative radius keeps the side that the
  // kernel gives it.
  const bool reversed = record.IsReversed() != from.looksBack;
  TopoDS_Face face;
  builder_.MakeFace(face, from.surface, Precision::Confusion());
  Along(record.Ref(1), "loop", [&](const Record& loop) {
    const TopoDS_Wire wire = ReadLoop(loop, reversed);
    // A loop of edges without curves, such as the tip of a cone, bounds nothing and is left out.
    if (wire.NbChildren() > 0) builder_.Add(face, wire);
  });
  if (face.NbChildren() == 0) {  // the whole of a sphere or torus
    Require(from.surface->IsUClosed());
    face = BRepBuilderAPI_MakeFace(from.surface, Precision::Confusion());
  }
  return reversed ? TopoDS::Face(face.Reversed()) : face;
}

TopoDS_Shape Reader::ReadShell(const Record& record) {
  TopoDS_Shell shell;
  builder_.MakeShell(shell);
  Require(record.Ref(1) == kNoIndex);  // faces below a part of the shell
  Along(record.Ref(2), "face", [&](const Record& face) {
    faces_.push_back(ReadFace(face));
    builder_.Add(shell, faces_.back());
  });
  Require(shell.NbChildren() > 0);
  return shell;
}

TopoDS_Shape Reader::ReadBody(const Record& body) {
  TopoDS_Compound all;
  builder_.MakeCompound(all);
  Along(body.Ref(0), "lump", [&](const Record& lump) {
    TopoDS_Solid solid;
    builder_.MakeSolid(solid);
    Along(lump.Ref(1), "shell", [&](const Record& shell) { builder_.Add(solid, ReadShell(shell)); });
    builder_.Add(all, solid);
  });
  Require(all.NbChildren() > 0);
  return all;
}

HWxResult Reader::Read(FeatureName feature, std::vector<TopologyPtr>& bodies) {
  for (const Record& record : records_) {
    if (record.name != "body") continue;
    faces_.clear();
    ShapeFix_Shape fix(ReadBody(record));  // adds the seams and the curves in the parameters of the faces
    fix.Perform();
    // A spline that was named by a wrong number leaves its edges far away.
    Require(ShapeAnalysis_ShapeTolerance().Tolerance(fix.Shape(), 1) < kMostGap);
    const std::uint32_t placeAt = record.Ref(2);
    gp_Trsf place;
    if (placeAt != kNoIndex) place = ReadTransform(Get(placeAt, "transform"));
    gp_Trsf unit;
    unit.SetScaleFactor(millimetres_ / 10);
    // The placement comes first and the unit last, so the translation is scaled as well. With a
    // unit of 1 mm the factor is 0.1, as lengths here are in steps of 10 mm.
    place = unit * place;
    TopoDS_Shape shape = fix.Shape();
    Bnd_Box box;
    BRepBndLib::Add(shape, box, false);
    // The box is moved instead of the body, so that one that would end up too far away is refused
    // before its geometry is transformed.
    box = box.Transformed(place);
    for (const gp_Pnt& corner : {box.CornerMin(), box.CornerMax()}) {
      Require(IsNear({corner.X(), corner.Y(), corner.Z()}));
    }
    // ReadSat hands in an empty list, so the size is the place of the body in the text, whatever
    // the caller has already. It keeps apart faces that have the same number in different bodies.
    Naming naming(Mix(feature, bodies.size()));
    std::uint32_t number = 0;
    if (place.Form() == gp_Identity) {
      for (const TopoDS_Face& face : faces_) naming.Number(fix.Context()->Apply(face), ++number);
    } else {
      BRepBuilderAPI_Transform moved(shape, place, true);
      // A face is followed through both steps in turn: the transformation knows only the repaired
      // face, not the one that was read.
      for (const TopoDS_Face& face : faces_) naming.Number(moved.ModifiedShape(fix.Context()->Apply(face)), ++number);
      shape = moved.Shape();
    }
    TopologyPtr made;
    HWX_TRY(naming.Publish(shape, made));
    bodies.push_back(std::move(made));
  }
  return {};
}

}  // namespace

HWxResult ReadSat(FeatureName feature, std::string_view text, std::vector<TopologyPtr>& bodies) {
  return KernelCall([&]() -> HWxResult {
    try {
      // Bodies are gathered here first, so a text that fails halfway leaves the caller's list as
      // it was.
      std::vector<TopologyPtr> read;
      HWX_TRY(Reader(text).Read(feature, read));
      if (read.empty()) return Fail(E_Damaged, 28);
      std::ranges::move(read, std::back_inserter(bodies));
      return {};
    } catch (const Damaged&) {
      return Fail(E_Damaged, 33);
    }
  });
}

HWxResult LoadSat(FeatureName feature, const std::string& path, std::vector<TopologyPtr>& bodies) {
  constexpr std::uintmax_t most = 256 << 20;
  std::string text;
  if (HWxFile::Read(path, most, text) != HWxFile::E_Read) {
    return Fail(E_BadInput, 40, std::wstring(path.begin(), path.end()));
  }
  return ReadSat(feature, text, bodies);
}

}  // namespace zox
