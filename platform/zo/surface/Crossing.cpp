/*
 * Runs the self-interference checker of Open CASCADE on the sheet's shape and turns whatever it
 * finds into an error.
 */
#include "zo/surface/Crossing.h"

#include <BOPAlgo_CheckerSI.hxx>
#include <BOPDS_DS.hxx>

#include "zo/body/Kernel.h"

namespace {
constexpr HWxSource Fail{"zo\\Crossing"};
}

HWxResult zox::RefuseCrossing(const Topology& sheet) {
  // Needs a pair of faces to compare, so none or one passes at once.
  if (sheet.Faces().size() < 2) return {};
  return KernelCall([&]() -> HWxResult {
    constexpr int kEdgesWithFaces = 4;  // where two faces cross, an edge of one of them ends the cut
    BOPAlgo_CheckerSI checker;
    TopTools_ListOfShape shapes;
    shapes.Append(sheet.Kernel().shape);
    checker.SetArguments(shapes);
    checker.SetNonDestructive(true);
    checker.SetLevelOfCheck(kEdgesWithFaces);
    checker.Perform();
    // A checker that fails counts as a crossing too.
    const bool isSound = !checker.HasErrors() && checker.DS().Interferences().IsEmpty();
    return isSound ? HWxResult() : Fail(E_InvalidResult, 27);
  });
}
