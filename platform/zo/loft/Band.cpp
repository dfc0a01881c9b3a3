/*
 * Turns the stretches of a loft's outlines into bands: the curves of one stretch on all sections,
 * brought to one spline form and kept as rows of weighted poles. MakeBands converts each stretch
 * to a curve from 0 to 1, has EvenSpeeds match the speeds at smooth corners, and then lets BandOf
 * merge the curves, so speeds have to be settled before poles are read. A null outline passes
 * through as null curves and empty rows. Surface reads `along`, which MakeBands leaves empty, so
 * that has to be filled first.
 */
#include "zo/loft/Band.h"

#include <BSplCLib.hxx>
#include <GeomConvert.hxx>
#include <GeomFill_Profiler.hxx>
#include <Geom_BSplineCurve.hxx>
#include <algorithm>
#include <cmath>
#include <numeric>
#include <optional>

namespace zox {
namespace {

using Curve = Handle(Geom_BSplineCurve);

constexpr double kSame = 1e-9, kParallel = 1e-6;

double SpeedAt(const Curve& curve, double parameter) {
  gp_Pnt point;
  gp_Vec way;
  curve->D1(parameter, point, way);
  return way.Magnitude();
}

// The curve run through with other speeds at its ends. It has no weights, which would have to agree with those of the
// curves beside it.
Curve Paced(const Curve& curve, double start, double end) {
  constexpr int kDegree = 5, kSpans = 32;
  // Together with the loop, 0 and 1 each stand six times, degree + 1, so that the curve starts and
  // ends on its outer poles. That makes 43 knots and 43 - 6 = 37 poles.
  std::vector<double> knots(kDegree, 0);
  for (int i = 0; i <= kSpans; ++i) knots.push_back(static_cast<double>(i) / kSpans);
  knots.insert(knots.end(), kDegree, 1);
  // Maps the range of the curve onto itself; it never runs back, whatever the speeds.
  const auto pace = [&](double x) {
    const double inside = x * (1 - x);
    // The slope is `start` at 0 and `end` at 1. With both 1 this gives x back; with 2 and 1, x =
    // 0.5 goes to (0.25 + 0.5) / 1.25 = 0.6.
    return (x * x + start * inside) / (1 + (start + end - 2) * inside);
  };
  const auto pointAt = [&](double x) {
    const gp_Pnt point = curve->Value(pace(x));
    return Row{point.X(), point.Y(), point.Z()};
  };
  // Holds for the ends only: `pace` leaves 0 and 1 where they are, so by the chain rule the slope
  // there is the curve's own times the factor.
  const auto slopeAt = [&](double x, double factor) {
    gp_Pnt point;
    gp_Vec way;
    curve->D1(x, point, way);
    way *= factor;
    return Row{way.X(), way.Y(), way.Z()};
  };
  const std::vector<Row> rows = PolesFor(kDegree, knots, pointAt, {slopeAt(0, start), slopeAt(1, end)});
  TColgp_Array1OfPnt poles(1, static_cast<int>(rows.size()));
  for (int i = 1; i <= poles.Length(); ++i) {
    const Row& row = rows[static_cast<std::size_t>(i) - 1];
    poles(i) = gp_Pnt(row[0], row[1], row[2]);
  }
  TColStd_Array1OfReal distinct(1, kSpans + 1);
  TColStd_Array1OfInteger times(1, kSpans + 1);
  times.Init(1);
  // Has to describe the same knots as the flat list above: 6 + 31 + 6 = 43.
  times(1) = times(kSpans + 1) = kDegree + 1;
  for (int i = 0; i <= kSpans; ++i) distinct(i + 1) = static_cast<double>(i) / kSpans;
  return new Geom_BSplineCurve(poles, distinct, times, kDegree);
}

Curve CurveOf(const Stretch& stretch) {
  Curve curve = GeomConvert::CurveToBSplineCurve(stretch.Trimmed(), Convert_QuasiAngular);
  TColStd_Array1OfReal knots(1, curve->NbKnots());
  curve->Knots(knots);
  const double from = knots.First(), length = knots.Last() - from;
  // Knots 2, 3, 6 become 0, 0.25, 1. EvenSpeeds and Shares count on the ends being 0 and 1.
  for (double& knot : knots) knot = (knot - from) / length;
  knots.ChangeLast() = 1;
  curve->SetKnots(knots);
  // BandOf divides by the first weight. A curve with weights 1 and 2 at its ends would keep 2 at
  // its last corner, where the next band starts with 1, and the two rows would no longer agree
  // there. Such a curve is replaced by one without weights.
  const bool isEven = std::abs(curve->Weight(1) / curve->Weight(curve->NbPoles()) - 1) < kSame;
  return isEven ? curve : Paced(curve, 1, 1);
}

// The curves of one stretch on all sections
using Curves = std::vector<Curve>;

// Whether the curves have the same weights; those that differ between the sections would tell on the speeds in between.
bool HaveSameWeights(const Curves& curves) {
  const Curve* known = nullptr;
  for (const Curve& curve : curves) {
    if (curve.IsNull()) continue;
    if (!known) known = &curve;
    if (curve->IsRational() != (*known)->IsRational() || curve->NbPoles() != (*known)->NbPoles()) return false;
    for (int i = 1; i <= curve->NbPoles(); ++i) {
      // Compares ratios to the first weight, so 1, 0.7, 1 and 2, 1.4, 2 are the same.
      if (std::abs(curve->Weight(i) / curve->Weight(1) - (*known)->Weight(i) / (*known)->Weight(1)) > kSame)
        return false;
    }
  }
  return true;
}

// Whether all sections run in one direction there. Then so does every mixture of them, whatever their speeds.
bool AreParallelAt(const std::vector<const Outline*>& outlines, std::size_t corner) {
  std::optional<gp_Vec> known;
  for (const Outline* outline : outlines) {
    if (!outline) continue;
    const Stretch& stretch = outline->Stretches()[corner];
    const gp_Vec way = stretch.WayAt(stretch.from);
    if (!known) known = way;
    // The angle runs from 0 to π, so opposite directions don't count as parallel.
    if (way.Angle(*known) > kParallel) return false;
  }
  return true;
}

// Evens the speeds at corners where two stretches go on smoothly on every section. Their sides do so in between, too,
// when the speeds on both sides of the corner have one ratio everywhere.
void EvenSpeeds(const std::vector<const Outline*>& outlines, const BandForm& form, std::vector<Curves>& stretches) {
  struct Pace {
    double start = 1, end = 1;
    bool isPlain = false;
  };
  // A stretch can get its start from one corner and its end from another. Both are gathered first,
  // so that each curve is measured as it came and run through only once.
  std::vector<std::vector<Pace>> paces(stretches.size(), std::vector<Pace>(outlines.size()));
  std::vector<bool> arePlain;
  for (const Curves& curves : stretches) arePlain.push_back(form.isPlain || !HaveSameWeights(curves));
  for (std::size_t after = 0; after < stretches.size(); ++after) {
    const auto isSmooth = [&](const Outline* outline) { return !outline || outline->IsSmoothAt(after); };
    if (!std::ranges::all_of(outlines, isSmooth)) continue;
    // The corner where stretch `after` begins; at corner 0 the last stretch comes before it.
    const std::size_t before = (after + stretches.size() - 1) % stretches.size();
    // Then all ratios are taken as 1, which makes every factor 1 and leaves the speeds at this
    // corner alone.
    const bool isEven = form.isFree && !form.isPlain && AreParallelAt(outlines, after);
    std::vector<double> ratios;
    double sum = 0, count = 0;
    for (std::size_t i = 0; i < outlines.size(); ++i) {
      const bool counts = outlines[i] && !isEven;
      ratios.push_back(counts ? SpeedAt(stretches[before][i], 1) / SpeedAt(stretches[after][i], 0) : 1);
      if (outlines[i]) sum += std::log(ratios.back()), ++count;
    }
    for (std::size_t i = 0; i < outlines.size(); ++i) {
      // The target is the geometric mean of the ratios, and each side of the corner takes half of
      // the correction. Ratios 1 and 4 have the mean 2; the factors √2 and √0.5 change them to 1 ·
      // 2 and 4 · 0.5.
      const double factor = std::sqrt(std::exp(sum / count) / ratios[i]);
      paces[before][i].isPlain = paces[before][i].isPlain || arePlain[before];
      paces[after][i].isPlain = paces[after][i].isPlain || arePlain[after];
      if (!outlines[i] || std::abs(factor - 1) < kSame) continue;
      paces[before][i].end = factor;
      paces[after][i].start = 1 / factor;
    }
  }
  for (std::size_t k = 0; k < stretches.size(); ++k) {
    for (std::size_t i = 0; i < outlines.size(); ++i) {
      const auto& [start, end, hasNoWeights] = paces[k][i];
      // Curves without weights stay as they are, unless their speed changes. Null outlines have no
      // curve to ask.
      const bool hasToBePlain = hasNoWeights && outlines[i] && stretches[k][i]->IsRational();
      if (start != 1 || end != 1 || hasToBePlain) stretches[k][i] = Paced(stretches[k][i], start, end);
    }
  }
}

// Knots each once, with how often they count
struct Knots {
  explicit Knots(const std::vector<double>& flat) {
    // Wraps the memory of `flat` without copying it, so `flat` must not be empty. 0, 0, 0, 0.5, 1,
    // 1, 1 gives the values 0, 0.5, 1 and the times 3, 1, 3.
    const TColStd_Array1OfReal all(flat.front(), 1, static_cast<int>(flat.size()));
    const int count = BSplCLib::KnotsLength(all);
    values.Resize(1, count, false);
    times.Resize(1, count, false);
    BSplCLib::Knots(all, values, times);
  }
  TColStd_Array1OfReal values{1, 1};
  TColStd_Array1OfInteger times{1, 1};
};

Band BandOf(const Curves& curves, bool isFine) {
  GeomFill_Profiler profiler;
  for (const Curve& curve : curves) {
    if (curve.IsNull()) continue;
    if (isFine) {
      curve->IncreaseDegree(std::max(3, curve->Degree()));
      // Gives more poles to move without changing the shape. A knot that is already there isn't
      // added again. The curves are handles, so the caller's curves change, too.
      for (int i = 1; i < 8; ++i) curve->InsertKnot(i / 8.0, 1, kSame, false);
    }
    profiler.AddCurve(curve);
  }
  profiler.Perform(kSame);
  Band band;
  band.degree = profiler.Degree();
  TColStd_Array1OfReal knots(1, profiler.NbKnots()), weights(1, profiler.NbPoles());
  TColStd_Array1OfInteger times(1, profiler.NbKnots());
  TColgp_Array1OfPnt poles(1, profiler.NbPoles());
  profiler.KnotsAndMults(knots, times);
  for (int i = 1; i <= knots.Length(); ++i)
    band.knots.insert(band.knots.end(), static_cast<std::size_t>(times(i)), knots(i));
  int index = 0;
  for (const Curve& curve : curves) {
    Row& row = band.rows.emplace_back();
    // The empty row keeps rows in step with outlines, while `index` counts just the curves that
    // the profiler got. Poles() reads the first row and gives 0 while that is empty.
    if (curve.IsNull()) continue;
    profiler.Poles(++index, poles);
    profiler.Weights(index, weights);
    for (int i = 1; i <= poles.Length(); ++i) {
      const double weight = weights(i) / weights(1);
      row.insert(row.end(), {poles(i).X() * weight, poles(i).Y() * weight, poles(i).Z() * weight, weight});
    }
  }
  return band;
}

}  // namespace

gp_Pnt PointOf(const double* row) { return {row[0] / row[3], row[1] / row[3], row[2] / row[3]}; }

gp_Vec SlopeOf(const double* row, const double* slope) {
  // The quotient rule: (P·w)' = P'·w + P·w', solved for P'. For x·w = 2, w = 2 with slopes 4 and
  // 1, x is 1 and its slope (4 - 1) / 2 = 1.5.
  return (gp_Vec(slope[0], slope[1], slope[2]) - gp_Vec(PointOf(row).XYZ()) * slope[3]) / row[3];
}

RowSpline Band::CurveOf(const Row& row) const {
  RowSpline curve{degree, knots, {}};
  for (auto pole = row.begin(); pole != row.end(); pole += 4) curve.poles.emplace_back(pole, pole + 4);
  return curve;
}

std::vector<double> Band::Shares(const Row& row, const std::function<double(double)>& valueAt,
                                 const std::array<double, 2>& slopes) const {
  const std::size_t count = Poles(), order = static_cast<std::size_t>(degree);
  std::vector<double> shares;
  for (auto first = knots.begin() + 1; shares.size() < count; ++first) {
    // Each pole takes the value at the mean of its `degree` inner knots. For degree 2 and knots 0,
    // 0, 0, 0.5, 1, 1, 1 these are 0, 0.25, 0.75, 1.
    shares.push_back(valueAt(std::accumulate(first, first + degree, 0.0) / degree));
  }
  const auto step = [&](std::size_t knot, std::size_t end, std::size_t inside) {
    // How far the pole next to an end has to differ from the end pole for a slope of 1. In a cubic
    // with a single span and equal weights it is 1/3, so a slope of 3 adds 1.
    return (knots[knot + 1] - knots[knot]) / degree * row[4 * end + 3] / row[4 * inside + 3];
  };
  shares[1] = shares[0] + slopes[0] * step(order, 0, 1);
  shares[count - 2] = shares[count - 1] - slopes[1] * step(count - 1, count - 1, count - 2);
  return shares;
}

// The third pole from an end is the last one that tells on the second derivative there.
std::vector<double> Band::BendShares(const Row& row, bool atEnd) const {
  const auto valueAt = [atEnd](double x) {
    if (atEnd) x = 1 - x;
    // Near 0 this is x² / 2, which has the second derivative 1; the cube keeps the other end flat.
    return x * x * std::pow(1 - x, 3) / 2;
  };
  std::vector<double> shares = Shares(row, valueAt, {0, 0});
  const std::size_t third = atEnd ? Poles() - 3 : 2, end = atEnd ? Poles() - 1 : 0;
  Row alone(row.size());
  // Only this pole's part of the numerator. The two poles before it have shares of 0, so its
  // second derivative, divided by the weight at the end, is all that counts there. Needs degree 2
  // at least.
  alone[4 * third] = row[4 * third + 3];
  // Keeps the second derivative 0 at the other end. It has to come before the next line: with five
  // poles both are the same pole, and the wanted bend must win.
  shares[Poles() - 1 - third] = 0;
  shares[third] = row[4 * end + 3] / CurveOf(alone).At(atEnd, 2)[0];
  return shares;
}

Handle(Geom_BSplineSurface) Band::Surface() const {
  const Knots across(knots), onWay(along.knots);
  const auto width = static_cast<int>(Poles()), length = static_cast<int>(along.poles.size());
  TColgp_Array2OfPnt poles(1, width, 1, length);
  TColStd_Array2OfReal weights(1, width, 1, length);
  for (int v = 1; v <= length; ++v) {
    const double* pole = along.poles[static_cast<std::size_t>(v) - 1].data();
    for (int u = 1; u <= width; ++u, pole += 4) {
      // The surface takes plain points and weights apart, while `along` holds them multiplied.
      poles(u, v) = PointOf(pole);
      weights(u, v) = pole[3];
    }
  }
  return new Geom_BSplineSurface(poles, weights, across.values, onWay.values, across.times, onWay.times, degree,
                                 along.degree);
}

std::vector<Band> MakeBands(const std::vector<const Outline*>& outlines, const BandForm& form) {
  // At least one outline must not be null, and all others need as many stretches as this one.
  const auto known = std::ranges::find_if(outlines, [](const Outline* outline) { return outline != nullptr; });
  std::vector<Curves> stretches((*known)->Stretches().size());
  for (const Outline* outline : outlines) {
    for (std::size_t k = 0; k < stretches.size(); ++k) {
      stretches[k].push_back(outline ? CurveOf(outline->Stretches()[k]) : nullptr);
    }
  }
  EvenSpeeds(outlines, form, stretches);
  std::vector<Band> bands;
  for (const Curves& curves : stretches) bands.push_back(BandOf(curves, form.isFine));
  return bands;
}

}  // namespace zox
