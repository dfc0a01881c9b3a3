#pragma once

#include <span>
#include <vector>

#include "hwx/HWxResult.h"
#include "wrg/WrgPoint3d.h"
#include "zo/body/Topology.h"

// Cuts with a sheet (see Sheets.h), with a face of another body, or with the skin of a solid. All fail with E_NoEffect
// when the tool does not reach through.
namespace zox {

// Makes the two parts of a solid or a sheet: in front of the tool and behind it. Each may have several lumps. Both keep
// the names of the faces that they share. Only those are made that are asked for.
HWxResult Split(FeatureName feature, const Topology& body, const Topology& tool, TopologyPtr* front, TopologyPtr* back);

// Divides faces of a solid or a sheet where the tool meets them; all when none are given. They stay divided. A wire
// that lies on the faces can be the tool, too.
HWxResult SplitFaces(FeatureName feature, const Topology& body, std::span<const EntityName> faces, const Topology& tool,
                     TopologyPtr& divided);

// A part of a sheet that a tool divides. It is found again when sheet and tool have changed: the part next to the
// point, on the same side of the tool.
enum class ESide : std::uint8_t { Any, Front, Back };
struct SheetRegion {
  WrgPoint3d point;
  ESide side = ESide::Any;

  bool operator==(const SheetRegion&) const = default;
  template <class Visit>
  void Members(Visit visit) {
    visit(point);
    visit(side);
  }
};

// A sheet with its parts, from which a trim chooses
struct DividedSheet {
  struct Piece {
    std::size_t part;  // from 0
    ESide side;
  };
  TopologyPtr body;  // with an edge wherever the tool cuts
  std::vector<Piece> faces;
  std::vector<std::size_t> chosen;  // parts that the regions stand for
};
HWxResult DivideSheet(FeatureName feature, const Topology& sheet, const Topology& tool,
                      std::span<const SheetRegion> regions, DividedSheet& divided);

// Takes parts of a sheet away.
HWxResult Trim(FeatureName feature, const Topology& sheet, const Topology& tool, std::span<const SheetRegion> removed,
               TopologyPtr& trimmed);

}  // namespace zox
