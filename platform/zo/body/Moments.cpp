#include "zo/body/Moments.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box2d.hxx>
#include <Geom2dAdaptor_Curve.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Vertex.hxx>
#include <algorithm>
#include <cmath>
#include <deque>
#include <math.hxx>
#include <math_Vector.hxx>
#include <numbers>
#include <optional>
#include <span>

#include "zo/body/ParameterSurface.h"

namespace zox {
namespace {

// Green's theorem in the parameters of the face: the integral over it is that along its border of du times the integral
// across it, from a line with constant v up to the border.

constexpr int kMostPoints = 19;       // for a full turn
constexpr int kRough = 4, kFine = 7;  // points where a formula has no exact number of them
constexpr double kNear = 1e-7;

// Points and weights after Gauss, between 0 and 1
struct Points {
  int count = 0;
  std::array<double, kMostPoints> at{}, weight{};
};

const Points& PointsOf(int count) {
  static const std::array<Points, kMostPoints + 1> all = [] {
    std::array<Points, kMostPoints + 1> made;
    for (int n = 1; n <= kMostPoints; ++n) {
      math_Vector at(1, n), weight(1, n);
      math::GaussPoints(n, at);
      math::GaussWeights(n, weight);
      made[n].count = n;
      for (int i = 0; i < n; ++i) made[n].at[i] = (1 + at(i + 1)) / 2, made[n].weight[i] = weight(i + 1) / 2;
    }
    return made;
  }();
  return all[count];
}

// Enough for circular functions
int PointsFor(double angle) { return std::min(kMostPoints, 7 + static_cast<int>(2 * std::abs(angle))); }

void Add(Moments& sum, const Moments& more, const Moments& less = {}) {
  for (std::size_t i = 0; i < sum.area.size(); ++i) {
    sum.area[i] += more.area[i] - less.area[i];
    sum.space[i] += more.space[i] - less.space[i];
  }
}

// A place on the border, and how fast it goes on in u
struct Foot {
  double u = 0, v = 0, du = 0;
};

// An edge in the parameters of its face
class Border {
 public:
  Border(const TopoDS_Edge& edge, const TopoDS_Face& face, const ParameterSurface& surface);
  // What is missing between an end of the edge and its vertex: a gap would weigh by its distance from the base. None
  // when they meet.
  static std::optional<Border> Gap(const Border& border, const TopoDS_Edge& edge, bool isLast);

  double First() const { return first_; }  // not before the last one when nothing tells where it runs
  double Last() const { return last_; }
  bool IsReversed() const { return isReversed_; }
  int Count() const { return count_; }  // of points along it; 0 if no number is exact
  Foot At(double t) const;
  gp_Pnt2d DrawnAt(double t) const;    // roughly
  std::vector<double> Pieces() const;  // where they begin, and the end

 private:
  Border(const Border& beside, const Foot& from, const Foot& to);
  Foot FootOf(const gp_Pnt& point, const gp_Vec& along, const Foot& start) const;
  double Find(double from, double to, int way, double knot) const;

  const ParameterSurface& surface_;
  std::optional<BRepAdaptor_Curve> curve_;
  std::optional<Geom2dAdaptor_Curve> drawn_;  // in the parameters; on planes there is no need of it
  std::optional<std::pair<Foot, Foot>> gap_;  // a straight line in the parameters
  double first_ = 0, last_ = 0;
  bool isReversed_;
  int count_ = 0;
};

Border::Border(const TopoDS_Edge& edge, const TopoDS_Face& face, const ParameterSurface& surface)
    : surface_(surface), isReversed_(edge.Orientation() == TopAbs_REVERSED) {
  if (!BRep_Tool::Degenerated(edge)) {
    curve_.emplace(edge);
    first_ = curve_->FirstParameter();
    last_ = curve_->LastParameter();
  }
  if (surface.Kind() == GeomAbs_Plane) {
    if (!curve_) return;
    const GeomAbs_CurveType type = curve_->GetType();
    if (type == GeomAbs_Line) count_ = 2;
    if (type == GeomAbs_Circle || type == GeomAbs_Ellipse) count_ = PointsFor(last_ - first_);
    return;
  }
  const Handle(Geom2d_Curve) drawn = BRep_Tool::CurveOnSurface(edge, face, first_, last_);
  if (drawn.IsNull()) {
    last_ = first_;
    return;
  }
  drawn_.emplace(drawn, first_, last_);
  const bool isTurn = surface.Kind() == GeomAbs_Cylinder || surface.Kind() == GeomAbs_Cone ||
                      surface.Kind() == GeomAbs_Sphere || surface.Kind() == GeomAbs_Torus;
  if (!isTurn || drawn_->GetType() != GeomAbs_Line) return;
  const gp_Dir2d way = drawn_->Line().Direction();
  if (std::abs(way.X()) < 1e-12) count_ = 2;
  if (std::abs(way.Y()) < 1e-12) count_ = PointsFor(last_ - first_);
}

Border::Border(const Border& beside, const Foot& from, const Foot& to)
    : surface_(beside.surface_), gap_({from, to}), last_(1), isReversed_(beside.isReversed_), count_(2) {}

std::optional<Border> Border::Gap(const Border& border, const TopoDS_Edge& edge, bool isLast) {
  const TopoDS_Vertex vertex = isLast ? TopExp::LastVertex(edge) : TopExp::FirstVertex(edge);
  if (!border.curve_ || vertex.IsNull()) return {};
  const double end = isLast ? border.last_ : border.first_;
  const gp_Pnt point = BRep_Tool::Pnt(vertex);
  constexpr double kLeast = 1e-9;
  if (border.curve_->Value(end).Distance(point) < kLeast) return {};
  const Foot there = border.At(end), foot = border.FootOf(point, {}, there);
  return isLast ? Border(border, there, foot) : Border(border, foot, there);
}

gp_Pnt2d Border::DrawnAt(double t) const {
  if (drawn_) return drawn_->Value(t);
  const Foot foot = At(t);
  return {foot.u, foot.v};
}

// The curve in the parameters may depart from the edge, and differently on both sides of it: between the foots of the
// edge itself faces leave no gap.
Foot Border::At(double t) const {
  if (gap_) {
    const auto& [from, to] = *gap_;
    return {from.u + t * (to.u - from.u), from.v + t * (to.v - from.v), to.u - from.u};
  }
  gp_Pnt at;
  gp_Vec along;
  if (curve_) curve_->D1(t, at, along);
  if (surface_.Kind() == GeomAbs_Plane) return FootOf(at, along, {});
  gp_Pnt2d drawn;
  gp_Vec2d drawnAlong;
  drawn_->D1(t, drawn, drawnAlong);
  const Foot start{drawn.X(), drawn.Y(), drawnAlong.X()};
  return curve_ ? FootOf(at, along, start) : start;
}

// The place of a point next to the start, and how fast one that goes on that way does so in u
Foot Border::FootOf(const gp_Pnt& at, const gp_Vec& along, const Foot& start) const {
  if (surface_.Kind() == GeomAbs_Plane) {
    const gp_Ax3& axes = surface_.Plane().Position();
    const gp_XYZ from = at.XYZ() - axes.Location().XYZ();
    return {from.Dot(axes.XDirection().XYZ()), from.Dot(axes.YDirection().XYZ()),
            along.XYZ().Dot(axes.XDirection().XYZ())};
  }
  Foot foot = start;
  constexpr int kMostSteps = 6;
  for (int step = 0; step < kMostSteps; ++step) {
    const ParameterSurface::Spot spot = surface_.At(foot.u, foot.v);
    const double uu = spot.alongU.Dot(spot.alongU), vv = spot.alongV.Dot(spot.alongV),
                 uv = spot.alongU.Dot(spot.alongV), size = uu * vv - uv * uv;
    if (!(size > 1e-12 * uu * vv)) return start;
    const auto inParameters = [&](const gp_XYZ& way) {
      const double u = way.Dot(spot.alongU), v = way.Dot(spot.alongV);
      return gp_XY((u * vv - v * uv) / size, (v * uu - u * uv) / size);
    };
    const gp_XY move = inParameters(at.XYZ() - spot.at);
    foot = {foot.u + move.X(), foot.v + move.Y(), inParameters(along.XYZ()).X()};
    if (move.X() * move.X() * uu + move.Y() * move.Y() * vv < kNear * kNear) return foot;
  }
  return start;
}

double Border::Find(double from, double to, int way, double knot) const {
  const auto past = [&](double t) { return (way ? DrawnAt(t).Y() : DrawnAt(t).X()) - knot; };
  double before = past(from), after = past(to);
  const double near = 1e-9 * (to - from);
  for (int step = 0; step < 50 && to - from > near && before * after < 0; ++step) {
    const double share = std::clamp(before / (before - after), 0.01, 0.99), middle = from + share * (to - from);
    const double there = past(middle);
    if (before * there <= 0) {
      to = middle, after = there;
    } else {
      from = middle, before = there;
    }
  }
  return std::abs(before) < std::abs(after) ? from : to;
}

std::vector<double> Border::Pieces() const {
  std::vector<double> ends{first_};
  if (count_ == 0) {
    const Knots own = curve_ ? Knots(*curve_) : Knots();
    for (const double knot : own.Between(first_, last_)) ends.push_back(knot);
  }
  ends.push_back(last_);
  if (surface_.Kind() == GeomAbs_Plane || count_ > 0) return ends;
  const std::size_t count = ends.size();
  for (std::size_t i = 1; i < count; ++i) {
    const double from = ends[i - 1], to = ends[i];
    const gp_Pnt2d start = DrawnAt(from), end = DrawnAt(to);
    for (const double knot : surface_.KnotsInU().Between(start.X(), end.X())) ends.push_back(Find(from, to, 0, knot));
    for (const double knot : surface_.KnotsInV().Between(start.Y(), end.Y())) ends.push_back(Find(from, to, 1, knot));
  }
  std::ranges::sort(ends);
  return ends;
}

// A stretch of the border, with its places for each number of points
class Piece {
 public:
  Piece(const Border& border, double from, double to) : border_(&border), from_(from), to_(to) {}

  using Row = std::array<Foot, kMostPoints>;

  const Row& Feet(int count) {
    for (auto& [known, feet] : feet_) {
      if (known == count) return feet;
    }
    auto& [known, feet] = feet_.emplace_back(count, Row());
    const Points& points = PointsOf(count);
    const double length = (to_ - from_) * (border_->IsReversed() ? 1 : -1);
    for (int i = 0; i < count; ++i) {
      feet[i] = border_->At(from_ + (to_ - from_) * points.at[i]);
      feet[i].du *= length;
    }
    return feet;
  }
  Piece Half(int which) const {
    const double middle = (from_ + to_) / 2;
    return which ? Piece(*border_, middle, to_) : Piece(*border_, from_, middle);
  }
  int Count() const { return border_->Count(); }

 private:
  const Border* border_;
  double from_, to_;
  std::deque<std::pair<int, Row>> feet_;
};

// What lies between a line with constant v and a piece of the border, or another such line
struct Field {
  double base = 0;
  std::optional<double> end;
  double from = 0, to = 1;  // the share of the way across
};

class FaceMoments {
 public:
  FaceMoments(const TopoDS_Face& face, const gp_Pnt& about);

  Moments Sum();

 private:
  struct Open {  // may need more points
    std::size_t piece;
    Field field;
    Moments rough;
    double area, space;  // what the last points changed
  };

  void AddLoop(const TopoDS_Shape& wire);
  double ChooseBase(std::size_t firstBorder);
  void AddPiece(const Border& border, double from, double to, double base);
  void AddField(Piece& piece, const Field& field);
  Moments Integrate(Piece& piece, const Field& field, int along, int across) const;
  Moments Refine(Piece& piece, const Field& field, const Moments& rough, int halvings) const;
  bool IsAllowed(double area, double space) const {
    return std::abs(area) <= allowedArea_ && std::abs(space) <= allowedSpace_;
  }

  const TopoDS_Face face_;  // seen as its surface looks
  const gp_XYZ about_;
  const ParameterSurface inside_, atBorder_;
  int across_ = 0;                      // how many points are exact there; 0 if no number is
  double leastInU_ = 0, leastInV_ = 0;  // what is shorter counts as nothing
  std::deque<Border> borders_;
  std::deque<Piece> pieces_;
  std::vector<Open> open_;
  Moments sum_;
  double allowedArea_ = 0, allowedSpace_ = 0;
};

FaceMoments::FaceMoments(const TopoDS_Face& face, const gp_Pnt& about)
    : face_(TopoDS::Face(face.Oriented(TopAbs_FORWARD))), about_(about.XYZ()), inside_(face_), atBorder_(inside_) {}

Moments FaceMoments::Sum() {
  for (TopoDS_Iterator wire(face_); wire.More(); wire.Next()) AddLoop(wire.Value());
  const auto& [one, x, y, z, xx, yy, zz, xy, yz, zx] = sum_.area;
  const bool isPlain = inside_.Kind() < GeomAbs_BezierSurface;
  allowedArea_ = std::abs(one) * (isPlain ? 1e-11 : 1e-8);
  allowedSpace_ = allowedArea_ * std::sqrt(std::abs((xx + yy + zz) / one));
  for (const Open& open : open_) {
    if (IsAllowed(open.area, open.space)) continue;
    constexpr int kHalvings = 8;
    Add(sum_, Refine(pieces_[open.piece], open.field, open.rough, kHalvings), open.rough);
  }
  return sum_;
}

void FaceMoments::AddLoop(const TopoDS_Shape& wire) {
  const std::size_t first = borders_.size();
  std::vector<Border> gaps;
  for (TopoDS_Iterator edge(wire); edge.More(); edge.Next()) {
    const TopAbs_Orientation way = edge.Value().Orientation();
    if (way != TopAbs_FORWARD && way != TopAbs_REVERSED) continue;
    const TopoDS_Edge& one = TopoDS::Edge(edge.Value());
    const Border& border = borders_.emplace_back(one, face_, atBorder_);
    if (!(border.First() < border.Last())) {
      borders_.pop_back();
      continue;
    }
    for (const bool isLast : {false, true}) {
      if (const std::optional<Border> gap = Border::Gap(border, one, isLast)) gaps.push_back(*gap);
    }
  }
  if (first == borders_.size()) return;
  const double base = ChooseBase(first);
  for (std::size_t i = first; i < borders_.size(); ++i) {
    const std::vector<double> ends = borders_[i].Pieces();
    for (std::size_t k = 1; k < ends.size(); ++k) AddPiece(borders_[i], ends[k - 1], ends[k], base);
  }
  for (const Border& gap : gaps) AddPiece(borders_.emplace_back(gap), gap.First(), gap.Last(), base);
}

// Along the longest edge with constant v, which costs nothing then; else through the middle. On a ball it is the pole
// that the border comes nearest: that makes half a turn there at once, which weighs nothing so near to the base.
double FaceMoments::ChooseBase(std::size_t firstBorder) {
  Bnd_Box2d around, aslant;
  std::optional<double> base;
  double longest = 0;
  for (std::size_t i = firstBorder; i < borders_.size(); ++i) {
    Bnd_Box2d box;
    for (const double share : {0.0, 0.1, 0.37, 0.61, 0.93, 1.0}) {  // uneven: a circle is no line at its quarters
      box.Add(borders_[i].DrawnAt(borders_[i].First() + share * (borders_[i].Last() - borders_[i].First())));
    }
    around.Add(box);
    double u0, v0, u1, v1;
    box.Get(u0, v0, u1, v1);
    const bool isLevel = v1 - v0 <= 1e-8 * (u1 - u0), isUpright = u1 - u0 <= 1e-8 * (v1 - v0);
    if (!isLevel && !isUpright) aslant.Add(box);
    if (!isLevel || u1 - u0 <= longest) continue;
    longest = u1 - u0;
    base = (v0 + v1) / 2;
  }
  double u0, v0, u1, v1;
  if (inside_.Kind() == GeomAbs_Sphere && !aslant.IsVoid()) {
    aslant.Get(u0, v0, u1, v1);
    base = std::copysign(std::numbers::pi / 2, v0 + v1);
    around.Add(gp_Pnt2d(u0, *base));
  }
  around.Get(u0, v0, u1, v1);
  leastInU_ = 1e-9 * (u1 - u0);
  leastInV_ = 1e-9 * (v1 - v0);
  switch (inside_.Kind()) {
    case GeomAbs_Plane:
    case GeomAbs_Cylinder:
    case GeomAbs_Cone:
    case GeomAbs_SurfaceOfExtrusion:
      across_ = 2;
      break;
    case GeomAbs_Sphere:
    case GeomAbs_Torus:
      across_ = std::max(across_, PointsFor(v1 - v0));  // all loops are refined together
      break;
    default:
      break;
  }
  return base.value_or((v0 + v1) / 2);
}

void FaceMoments::AddPiece(const Border& border, double from, double to, double base) {
  if (!(to > from)) return;
  Piece& piece = pieces_.emplace_back(border, from, to);
  const int count = border.Count() ? border.Count() : kRough;
  const std::span feet(piece.Feet(count).data(), count);
  const auto isFlat = [&](const Foot& foot) { return std::abs(foot.du) <= leastInU_; };
  const auto isAtBase = [&](const Foot& foot) { return std::abs(foot.v - base) <= leastInV_; };
  if (std::ranges::all_of(feet, isFlat) || std::ranges::all_of(feet, isAtBase)) return pieces_.pop_back();
  double start = base;
  for (const double knot : inside_.KnotsInV().Between(base, feet[count / 2].v)) {
    AddField(piece, {start, knot});
    start = knot;
  }
  AddField(piece, {start, {}});
}

void FaceMoments::AddField(Piece& piece, const Field& field) {
  const int along = piece.Count();
  const auto integrate = [&](int count) {
    return Integrate(piece, field, along ? along : count, across_ ? across_ : count);
  };
  const Moments sum = integrate(kRough);
  Add(sum_, sum);
  if (along && across_) return;
  const Moments less = integrate(kRough / 2);
  open_.push_back({pieces_.size() - 1, field, sum, sum.area[0] - less.area[0], sum.space[0] - less.space[0]});
}

Moments FaceMoments::Integrate(Piece& piece, const Field& field, int along, int across) const {
  Moments sum;
  const Points &pointsAlong = PointsOf(along), &pointsAcross = PointsOf(across);
  const auto& feet = piece.Feet(along);
  for (int i = 0; i < along; ++i) {
    const double width = field.end.value_or(feet[i].v) - field.base;
    const double start = field.base + field.from * width, length = (field.to - field.from) * width;
    for (int k = 0; k < across; ++k) {
      const ParameterSurface::Spot spot = inside_.At(feet[i].u, start + length * pointsAcross.at[k]);
      const gp_XYZ normal = spot.alongU.Crossed(spot.alongV), at = spot.at - about_;
      const double weight = pointsAlong.weight[i] * feet[i].du * pointsAcross.weight[k] * length;
      const double area = weight * normal.Modulus() * (spot.isFolded ? -1 : 1), space = weight * normal.Dot(at);
      const double x = at.X(), y = at.Y(), z = at.Z();
      const Integrals terms{1, x, y, z, x * x, y * y, z * z, x * y, y * z, z * x};
      for (std::size_t term = 0; term < terms.size(); ++term) {
        sum.area[term] += area * terms[term];
        sum.space[term] += space * terms[term];
      }
    }
  }
  for (std::size_t term = 0; term < sum.space.size(); ++term) sum.space[term] /= term == 0 ? 3 : term < 4 ? 4 : 5;
  return sum;
}

// Takes more points, and where they are too few halves the field in the direction in which they matter.
Moments FaceMoments::Refine(Piece& piece, const Field& field, const Moments& rough, int halvings) const {
  const int along = piece.Count() ? piece.Count() : kFine, across = across_ ? across_ : kFine;
  const Moments fine = Integrate(piece, field, along, across);
  const auto difference = [&](const Moments& a, const Moments& b) {
    return std::max(std::abs(a.area[0] - b.area[0]) / allowedArea_, std::abs(a.space[0] - b.space[0]) / allowedSpace_);
  };
  if (halvings == 0 || !(difference(fine, rough) > 1)) return fine;
  bool isAlong = across_ != 0;
  if (!isAlong && !piece.Count()) {
    const Moments fineAlong = Integrate(piece, field, kFine, kRough);
    isAlong = difference(fineAlong, rough) > difference(fineAlong, fine);
  }
  Moments sum;
  for (const int half : {0, 1}) {
    Field part = field;
    const double middle = (field.from + field.to) / 2;
    if (!isAlong) (half ? part.from : part.to) = middle;
    std::optional<Piece> stretch;
    if (isAlong) stretch = piece.Half(half);
    Piece& one = stretch ? *stretch : piece;
    const Moments start = Integrate(one, part, piece.Count() ? piece.Count() : kRough, across_ ? across_ : kRough);
    Add(sum, Refine(one, part, start, halvings - 1));
  }
  return sum;
}

gp_Pnt CornerOf(const TopoDS_Shape& shape) {
  const TopExp_Explorer corner(shape, TopAbs_VERTEX);
  return corner.More() ? BRep_Tool::Pnt(TopoDS::Vertex(corner.Current())) : gp_Pnt();
}

Moments MomentsOf(const TopoDS_Shape& shape) {
  const gp_Pnt about = CornerOf(shape);  // small gaps between faces weigh by their distance
  Moments moments;
  for (TopExp_Explorer face(shape, TopAbs_FACE); face.More(); face.Next()) {
    AddMoments(TopoDS::Face(face.Current()), about, moments);
  }
  return moments;
}

}  // namespace

void AddMoments(const TopoDS_Face& face, const gp_Pnt& about, Moments& moments) {
  const Moments own = FaceMoments(face, about).Sum();
  const double side = face.Orientation() == TopAbs_REVERSED ? -1 : 1;
  for (std::size_t i = 0; i < own.area.size(); ++i) {
    moments.area[i] += own.area[i];
    moments.space[i] += side * own.space[i];
  }
}

double AreaOf(const TopoDS_Shape& shape) { return MomentsOf(shape).area[0]; }
double VolumeIn(const TopoDS_Shape& shape) { return MomentsOf(shape).space[0]; }

}  // namespace zox
