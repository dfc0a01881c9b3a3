/*
 * Answers from the same steps that compute the sides, without making a body. The corners need only
 * Match; the stations need Match and then Span, since areas and surfaces come from the finished
 * run along the centre line. Both functions gather into a list of their own and hand it over at
 * the end, so after a failure the caller's list is as it was.
 */
#include "zo/loft/LoftPreview.h"

#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <TopoDS_Wire.hxx>
#include <algorithm>

#include "zo/body/Kernel.h"
#include "zo/loft/Lofting.h"
#include "zo/names/Naming.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\LoftPreview"};

WrgPoint3d ToPoint(const gp_Pnt& point) { return {point.X(), point.Y(), point.Z()}; }

}  // namespace

HWxResult FindLoftCorners(const LoftForm& form, std::vector<std::vector<WrgPoint3d>>& corners) {
  return KernelCall([&]() -> HWxResult {
    Lofting lofting(form);
    HWX_TRY(lofting.Match());
    std::vector<std::vector<WrgPoint3d>> found;
    for (const Lofting::Section& section : lofting.Sections()) {
      std::vector<WrgPoint3d>& points = found.emplace_back();
      if (!section.outline) points.push_back(ToPoint(section.point));
      if (!section.outline) continue;
      for (const Stretch& stretch : section.outline->Stretches()) points.push_back(ToPoint(stretch.Start()));
      // The corners are the starts of the stretches, so an open outline of three stretches has a
      // fourth corner at its end.
      if (!section.outline->IsClosed()) points.push_back(ToPoint(section.outline->Stretches().back().End()));
    }
    corners = std::move(found);
    return {};
  });
}

HWxResult FindLoftStations(const LoftForm& form, std::span<const LoftPlace> places,
                           std::vector<LoftStation>& stations) {
  // Line and Run are there only for a form with a path.
  if (!form.path) return Fail(E_LoftPath, 49);
  return KernelCall([&]() -> HWxResult {
    Lofting lofting(form);
    HWX_TRY(lofting.Match());
    HWX_TRY(lofting.Span());
    const double length = lofting.Line().Places().back();
    std::vector<LoftStation> found;
    for (const LoftPlace& place : places) {
      const double distance = lofting.DistanceOf(place);
      // A place may miss the ends by 1e-6 through rounding. One at -5e-7 passes here, and the
      // clamp below takes the surface at 0.
      if (distance < -1e-6 || distance > length + 1e-6) return Fail(E_LoftPath, 58);
      LoftStation& station = found.emplace_back();
      station.point = ToPoint(lofting.Line().At(distance));
      station.distance = distance;
      station.share = distance / length;
      station.naturalArea = lofting.Run().AreaAt(distance, true);
      station.area = lofting.Run().AreaAt(distance, false);
      // Such a station counts as found but keeps an empty outline.
      if (station.area < 1e-12) continue;  // a point
      BRepBuilderAPI_MakeWire outline;
      for (const Band& band : lofting.Bands()) {
        outline.Add(BRepBuilderAPI_MakeEdge(band.Surface()->VIso(std::clamp(distance, 0.0, length))));
      }
      HWX_TRY(Naming(0).Publish(outline.Wire(), station.outline));
    }
    stations = std::move(found);
    return {};
  });
}

}  // namespace zox
