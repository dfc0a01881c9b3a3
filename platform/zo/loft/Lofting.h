#pragma once

#include <gp_Circ.hxx>
#include <optional>
#include <vector>

#include "zo/loft/Band.h"
#include "zo/loft/LineRun.h"
#include "zo/loft/Loft.h"

namespace zox {

// Computes the sides of a loft from its form, step by step.
class Lofting {
 public:
  // A section as the steps need it: a wire with its outline, or a point
  struct Section {
    const Topology* wire = nullptr;
    gp_Pnt point{};
    const Outline* outline = nullptr;
    bool isRound = false;  // one curve without a corner, as it came

    gp_Pnt Centre() const { return outline ? outline->Centre() : point; }
    gp_Pnt At(std::size_t stretch, double share) const;
  };

  explicit Lofting(const LoftForm& form) : form_(form) {}

  HWxResult Match();                   // finds out what belongs together on the sections
  HWxResult Span();                    // finds how the sides run between them, after Match
  std::vector<double> Places() const;  // of the sections; of a closed loft the first once more

  const std::vector<Section>& Sections() const { return sections_; }
  const std::vector<Band>& Bands() const { return bands_; }
  bool IsRing() const { return outlines_.front().IsClosed(); }  // the sides go round and meet again
  // The centre line, for a loft that has one
  const CentreLine& Line() const { return *line_; }
  std::optional<gp_Circ> Bend() const;  // when the line is an arc
  const LineRun& Run() const { return *run_; }
  double DistanceOf(const LoftPlace& place) const;  // from the first section

 private:
  void StartAtBend();
  HWxResult StandOnLine(std::vector<gp_Ax3>& frames);
  HWxResult FindMeetings(const LoftRail& rail, std::vector<gp_Pnt>& points) const;
  gp_Vec WayAt(std::size_t section) const;
  HWxResult FindTakeoffs(std::array<Takeoff, 2>& takeoffs) const;
  HWxResult SpanAlongLine();
  HWxResult LeadByRails(const std::vector<double>& places);

  const LoftForm& form_;
  std::vector<Section> sections_;
  std::vector<Outline> outlines_;  // of the sections that are no points
  std::vector<Band> bands_;
  std::array<Takeoff, 2> takeoffs_;
  std::vector<std::vector<gp_Pnt>> met_;  // where each rail passes the sections
  std::optional<CentreLine> line_;
  std::optional<LineRun> run_;
};

}  // namespace zox
