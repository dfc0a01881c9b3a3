/*
 * Gathers the solids into which a boolean has cut its arguments in one compound, without making
 * new ones. Each solid is entered with its faces and edges as it comes, and the first part that it
 * may not share with an earlier solid ends the attempt. The caller's shape is written only after
 * all solids have passed.
 */
#include "zo/cut/SideBySide.h"

#include <BOPAlgo_Builder.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAlgoAPI_BooleanOperation.hxx>
#include <BRep_Builder.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <algorithm>

namespace zox {
namespace {

// What two solids may have in common when they only touch
bool MayShare(const TopoDS_Shape& part) {
  if (part.ShapeType() != TopAbs_EDGE) return false;
  const GeomAbs_CurveType type = BRepAdaptor_Curve(TopoDS::Edge(part)).GetType();
  return type == GeomAbs_Line || type == GeomAbs_Circle;
}

}  // namespace

bool PutSideBySide(const BRepAlgoAPI_BooleanOperation& boolean, TopoDS_Shape& united) {
  TopTools_MapOfShape solids;
  TopTools_DataMapOfShapeInteger owners;  // of faces and edges: the number of the last solid that has them
  BRep_Builder builder;
  TopoDS_Compound all;
  builder.MakeCompound(all);
  const auto add = [&](const TopoDS_Shape& solid) {
    // Fails for a solid that came before, as when both arguments give the same piece: there they
    // overlap.
    if (!solids.Add(solid)) return false;
    builder.Add(all, solid);
    const int own = solids.Extent();
    for (const TopAbs_ShapeEnum kind : {TopAbs_FACE, TopAbs_EDGE}) {
      for (TopExp_Explorer part(solid, kind); part.More(); part.Next()) {
        const int* owner = owners.Seek(part.Current());
        // A solid may meet an edge again through another of its faces, which is no conflict, as
        // the number is its own. Shared faces are refused; shared vertices aren't looked at.
        if (owner && *owner != own && !MayShare(part.Current())) return false;
        owners.Bind(part.Current(), own);
      }
    }
    return true;
  };
  for (const TopTools_ListOfShape* arguments : {&boolean.Arguments(), &boolean.Tools()}) {
    for (const TopoDS_Shape& argument : *arguments) {
      for (TopExp_Explorer solid(argument, TopAbs_SOLID); solid.More(); solid.Next()) {
        const TopTools_ListOfShape* parts = boolean.Builder()->Images().Seek(solid.Current());
        // Without images the boolean left the solid whole, so it goes in itself.
        if (parts ? !std::all_of(parts->begin(), parts->end(), add) : !add(solid.Current())) return false;
      }
    }
  }
  united = all;
  return solids.Extent() > 1;
}

}  // namespace zox
