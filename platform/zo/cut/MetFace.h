#pragma once

#include <Bnd_Box.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Pln.hxx>
#include <memory>
#include <optional>
#include <vector>

class BRepTopAdaptor_FClass2d;

namespace zox {

// The space that a tool needs, with a little more around
Bnd_Box SpaceOf(const TopoDS_Shape& tool);

// A face that is asked for many spaces whether it goes through them
class MetFace {
 public:
  struct Wire {
    explicit Wire(const TopoDS_Shape& shape);
    bool ComesNear(const Bnd_Box& space) const;

    TopoDS_Shape shape;  // as its face shows it
    Bnd_Box box;
    std::vector<Bnd_Box> edges;
    mutable std::shared_ptr<BRepTopAdaptor_FClass2d> inside{};  // of the plane, by this wire alone
  };
  using Wires = std::vector<std::shared_ptr<const Wire>>;  // the one around a plane face comes first

  explicit MetFace(const TopoDS_Face& face);
  MetFace(const TopoDS_Face& face, Wires wires);

  const TopoDS_Face& Face() const { return face_; }
  const std::optional<gp_Pln>& Plane() const { return plane_; }  // of a plane face
  const Wires& AllWires() const { return wires_; }

  enum class Meeting { None, Plain, Any };  // Plain: as a plane, and no edge comes near
  Meeting With(const Bnd_Box& space) const;
  bool Contains(const gp_Pnt& point) const;  // of its plane

 private:
  TopoDS_Face face_;
  std::optional<gp_Pln> plane_;
  Wires wires_;
  Bnd_Box box_;
};

}  // namespace zox
