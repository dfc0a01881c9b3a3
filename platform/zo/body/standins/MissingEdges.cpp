#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Curve2d.hxx>
#include <Standard_NullObject.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

#include "zo/body/standins/KernelsOwn.h"

// Stands in for the kernel's own function, since the dynamic linker finds it first. Offsets of free-form faces ask for
// the curve of an edge that they have failed to make, and the kernel would read what isn't there. So they end instead.
void BRepAdaptor_Curve::Initialize(const TopoDS_Edge& edge, const TopoDS_Face& face) {
  const auto own = zox::KernelsOwn<"_ZN17BRepAdaptor_Curve10InitializeERK11TopoDS_EdgeRK11TopoDS_Face",
                                   void(BRepAdaptor_Curve*, const TopoDS_Edge&, const TopoDS_Face&)>::Get();
  if (edge.IsNull() || face.IsNull()) throw Standard_NullObject("BRepAdaptor_Curve: no edge");
  own(this, edge, face);
}

// So do fillets that use up a whole face, for its curve in the parameters of a face.
void BRepAdaptor_Curve2d::Initialize(const TopoDS_Edge& edge, const TopoDS_Face& face) {
  const auto own = zox::KernelsOwn<"_ZN19BRepAdaptor_Curve2d10InitializeERK11TopoDS_EdgeRK11TopoDS_Face",
                                   void(BRepAdaptor_Curve2d*, const TopoDS_Edge&, const TopoDS_Face&)>::Get();
  if (edge.IsNull() || face.IsNull()) throw Standard_NullObject("BRepAdaptor_Curve2d: no edge");
  own(this, edge, face);
}
