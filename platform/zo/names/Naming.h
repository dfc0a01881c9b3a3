#pragma once

#include <NCollection_IndexedDataMap.hxx>
#include <functional>
#include <span>
#include <type_traits>

#include "zo/body/Kernel.h"

class BRepTools_History;

namespace zox {

class FarParts;

// Gives names to all entities but faces and the edges of wires, from which they derive.
void DeriveNames(TopologyLinks& links);

// A body whose shape is made anew with all entities in their old order: they keep their names and marks. The outlines
// of parts are reshaped like the whole.
HWxResult Reshaped(const Topology& body, const std::function<TopoDS_Shape(const TopoDS_Shape&)>& reshape,
                   TopologyPtr& reshaped);

// The tools, with other names for faces that share one with the blank or a tool before (DistinctNames), for no two
// faces of a body may. Features of the present release name what they put together beforehand.
std::vector<TopologyPtr> WithDistinctNames(FeatureName feature, const Topology& blank,
                                           std::span<const TopologyPtr> tools);

// A copy for the operations that write into the shape they are given: offsets, lofts, prisms, revolutions and meshes.
// It has the same names and the same curves and surfaces; those are copied, too, for an operation that changes them.
HWxResult WritableCopy(const Topology& body, TopologyPtr& copy, bool changesGeometry = false);

// Names the entities of an operation's result after what they were made of, and makes the new topology.
class Naming {
 public:
  explicit Naming(FeatureName feature) : feature_(feature) {}

  // Takes the names over by the history of the operation. Of two faces that became one, the name of the body that
  // was followed first stays; so do that body's own marks.
  template <class Operation>
  void Follow(const Topology& source, Operation& operation, bool alsoGenerated = true);
  // Takes the names over from a step without such a history. image(face) answers what became of a face, or of the edge
  // of a wire: a shape, null when it is gone, or a list of shapes.
  template <class Image>
  void FollowImages(const Topology& source, Image image);
  // Names a face, or the edge of a wire, that is in the result as it was, or as a piece of itself.
  void Keep(const TopoDS_Shape& shape, EntityName name);
  // Names faces, or edges of wires, that were made from an entity of a source: those of a prism from its profile's
  // edges.
  void Derive(const TopoDS_Shape& made, EntityName from, EntityKind kind);
  // The same for an entity of a body, whose own name changes with the faces around it. What was made of it comes from
  // what people know it by, too, and is found by that: `from` may be its name at a part of a face.
  void DeriveFrom(const Topology& source, EntityKind kind, EntityName from, const TopoDS_Shape& made,
                  std::uint64_t role = 0);
  // Names a part of the result that was made from nothing that has a name, such as an end cap.
  void Number(const TopoDS_Shape& made, std::uint32_t number) { Derive(made, number, EntityKind::None); }

  // Tells from which edge of a body, beside which face, a free edge of a sheet is copied.
  void Copied(const Topology& source, std::uint32_t edge, std::uint32_t face, const TopoDS_Shape& made);
  // Names a face that takes the place of another one.
  void KeepNameOf(const TopoDS_Shape& face, const TopoDS_Shape& now);
  // Has the parts that were left out of a cut put back into its result. `images` answers what the cut has made of a
  // face.
  void LeftOut(const FarParts& far, std::function<TopTools_ListOfShape(const TopoDS_Shape& face)> images);
  // Accepts an empty result, which is refused otherwise: a cut may take all of a body away.
  void MayLeaveNothing() { mayLeaveNothing_ = true; }

  // Makes the new body after checking what the operation changed. For use inside a KernelCall.
  HWxResult Publish(const TopoDS_Shape& result, TopologyPtr& body) const;
  // Ends every cut: the faces and edges in which the kernel leaves one surface or curve become one again, but not over
  // an edge of `keep` or one that a NoMerge mark holds. A solid that comes out open is refused.
  HWxResult PublishCut(const TopoDS_Shape& cut, TopologyPtr& body, const TopTools_ListOfShape& keep = {}) const;

 private:
  using Names = NCollection_IndexedDataMap<TopoDS_Shape, EntityName, TopTools_ShapeMapHasher>;  // the first name counts

  EntityName NameOfMade(EntityName face) const;  // of what Derive names after a face
  void NameFaces(TopologyLinks& links, const KernelBody& kernel) const;
  void NameParts(TopologyLinks& links, KernelBody& kernel) const;
  std::vector<EntityName> WholesNow(EntityName face) const;
  bool IsPieceOf(EntityName face, EntityName ancestor) const;
  std::vector<TopoDS_Face> LeftOf(const TopoDS_Face& outline, EntityName face,
                                  const std::vector<EntityName>& wholes) const;
  void AddParts(const Names& names, const BRepTools_History& history);
  void NameWireEdges(TopologyLinks& links, const KernelBody& kernel) const;
  void NameBeyond(const TopologyLinks& links, KernelBody& kernel) const;
  HWxResult Check(const TopologyLinks& links, const KernelBody& kernel) const;
  std::shared_ptr<const Marks> CarryMarks(const Topology& result) const;
  // Unites faces and edges as PublishCut does; makes nothing when all stays as it is.
  HWxResult PublishUnited(const TopoDS_Shape& cut, const TopTools_ListOfShape& keep, bool withRings,
                          TopologyPtr& made) const;
  static std::vector<std::uint32_t> HeldEdges(const Topology& source);
  void AddCopies(const Topology& source, BRepTools_History& copies, BRepTools_History& united);
  EntityName NameTogether(EntityName first, EntityName second);
  HWxResult PublishApart(const TopoDS_Shape& cut, TopologyPtr& made) const;

  FeatureName feature_;
  Names names_;
  const FarParts* far_ = nullptr;
  std::function<TopTools_ListOfShape(const TopoDS_Shape& face)> images_;
  std::vector<const Topology*> sources_;
  struct Part {
    EntityName face;         // before it became one with others
    EntityName part, whole;  // as in the links
    TopoDS_Face outline;
  };
  std::vector<Part> parts_;                                  // of the faces that this step has united
  std::vector<std::pair<EntityName, EntityName>> origins_;   // of the faces that it has made, as in the links
  std::vector<std::pair<TopoDS_Shape, EntityName>> beyond_;  // {free edge, face that it met}
  TopTools_ListOfShape held_;                                // edges over which no faces are united
  TopTools_ListOfShape checked_;                             // faces and edges that are copies of the sources' own
  bool mayLeaveNothing_ = false;
};

template <class Operation>
void Naming::Follow(const Topology& source, Operation& operation, bool alsoGenerated) {
  sources_.push_back(&source);
  if constexpr (requires { operation.Build(); }) {
    if (!operation.IsDone()) operation.Build();  // before, the history is silently empty
  }
  const KernelBody& kernel = source.Kernel();
  for (const std::uint32_t edge : HeldEdges(source)) {
    held_.Append(kernel.edges[edge]);
    for (const TopoDS_Shape& modified : operation.Modified(kernel.edges[edge])) held_.Append(modified);
  }
  const auto follow = [&](const TopoDS_Shape& shape, EntityName name, EntityKind kind, bool keeps) {
    if (keeps) {
      if (!operation.IsDeleted(shape)) Keep(shape, name);
      for (const TopoDS_Shape& modified : operation.Modified(shape)) Keep(modified, name);
    }
    if constexpr (requires { operation.Generated(shape); }) {
      if (!alsoGenerated) return;
      for (const TopoDS_Shape& generated : operation.Generated(shape)) Derive(generated, name, kind);
    }
  };
  for (std::size_t i = 0; i < kernel.faces.size(); ++i) {
    follow(kernel.faces[i], source.Faces()[i].name, EntityKind::Face, true);
  }
  const bool wires = !source.Wires().empty();
  if (!wires && !alsoGenerated) return;
  for (std::size_t i = 0; i < kernel.edges.size(); ++i) {
    if (!kernel.edges[i].IsNull()) follow(kernel.edges[i], source.Edges()[i].name, EntityKind::Edge, wires);
  }
  if (!alsoGenerated) return;
  for (std::size_t i = 0; i < kernel.vertices.size(); ++i) {
    follow(kernel.vertices[i], source.Vertices()[i].name, EntityKind::Vertex, false);
  }
}

template <class Image>
void Naming::FollowImages(const Topology& source, Image image) {
  sources_.push_back(&source);
  const KernelBody& kernel = source.Kernel();
  const auto images = [&](const TopoDS_Shape& shape, auto use) {
    if constexpr (std::is_convertible_v<decltype(image(shape)), TopoDS_Shape>) {
      if (const TopoDS_Shape only = image(shape); !only.IsNull()) use(only);
    } else {
      for (const TopoDS_Shape& one : image(shape)) use(one);
    }
  };
  for (std::size_t i = 0; i < kernel.faces.size(); ++i) {
    images(kernel.faces[i], [&](const TopoDS_Shape& face) { Keep(face, source.Faces()[i].name); });
  }
  if (source.Wires().empty()) return;
  for (std::size_t i = 0; i < kernel.edges.size(); ++i) {
    if (kernel.edges[i].IsNull()) continue;
    images(kernel.edges[i], [&](const TopoDS_Shape& edge) { Keep(edge, source.Edges()[i].name); });
  }
}

}  // namespace zox
