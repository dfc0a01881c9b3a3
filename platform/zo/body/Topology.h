#pragma once

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "zo/body/Entity.h"
#include "zo/body/Marks.h"

namespace zox {

enum class SurfaceKind : std::uint8_t { Plane, Cylinder, Cone, Sphere, Torus, Revolution, Spline };
enum class CurveKind : std::uint8_t { None, Line, Circle, Ellipse, Spline };

// Entities that stand side by side in their list
struct IndexRange {
  std::uint32_t first = 0;
  std::uint32_t count = 0;

  std::uint32_t End() const { return first + count; }
};

struct Lump {
  EntityName name = 0;
  IndexRange shells;
  bool closed = false;  // a solid: every edge lies between two faces
};

struct Shell {
  EntityName name = 0;
  std::uint32_t lump = kNoIndex;
  IndexRange faces;
};

struct Face {
  EntityName name = 0;
  std::uint32_t shell = kNoIndex;
  IndexRange loops;
  SurfaceKind kind = SurfaceKind::Spline;
};

struct Loop {
  EntityName name = 0;
  std::uint32_t face = kNoIndex;
  IndexRange coedges;
  bool external = true;
};

// The use of an edge by a loop, or by a wire: then there is no loop.
struct Coedge {
  EntityName name = 0;
  std::uint32_t loop = kNoIndex;
  std::uint32_t edge = kNoIndex;
  std::uint32_t partner = kNoIndex;  // next coedge on the edge, round in a ring; none when it is the only one
  bool reversed = false;             // runs against its edge
};

struct Edge {
  EntityName name = 0;
  std::uint32_t coedge = kNoIndex;  // the first one
  std::uint32_t start = kNoIndex;
  std::uint32_t end = kNoIndex;
  CurveKind kind = CurveKind::None;
  bool hasTwins = false;  // other edges have the same faces around them; only a number tells it from those
};

struct Vertex {
  EntityName name = 0;
};

struct Wire {
  EntityName name = 0;
  IndexRange coedges;
  bool closed = false;
};

// The entities of a body, and how they hang together. Seams and the degenerate edges of the kernel are left out: the
// wall of a cylinder has two loops of one edge each, a sphere has none.
struct TopologyLinks {
  std::vector<Lump> lumps;
  std::vector<Shell> shells;
  std::vector<Face> faces;
  std::vector<Loop> loops;
  std::vector<Coedge> coedges;
  std::vector<Edge> edges;
  std::vector<Vertex> vertices;
  std::vector<Wire> wires;
  std::vector<std::pair<EntityName, EntityName>> origins;  // {piece, face it was split from}, sorted
  // {part, the face that has it}: faces that lie flush are one, which is its own first part, see Parts.h. Their
  // outlines have the same order.
  std::vector<std::pair<EntityName, EntityName>> joined;

  std::uint32_t StartOf(const Coedge& coedge) const {
    return coedge.reversed ? edges[coedge.edge].end : edges[coedge.edge].start;
  }
  std::uint32_t EndOf(const Coedge& coedge) const {
    return coedge.reversed ? edges[coedge.edge].start : edges[coedge.edge].end;
  }
  std::uint32_t FaceOf(const Coedge& coedge) const {
    return coedge.loop == kNoIndex ? kNoIndex : loops[coedge.loop].face;
  }
};

struct KernelBody;  // the kernel's shapes, see Kernel.h

// The shape of one body at one moment. Never changes once it is published, so it is shared freely between feature
// steps, copies and threads. An operation makes a new one, which shares what it left untouched.
class Topology {
 public:
  Topology(std::shared_ptr<const TopologyLinks> links, std::shared_ptr<const KernelBody> kernel,
           std::shared_ptr<const Marks> marks);
  // Shows the same entities in another place, or with other marks.
  Topology(const Topology& like, std::shared_ptr<const KernelBody> kernel, std::shared_ptr<const Marks> marks);
  ~Topology();

  const std::vector<Lump>& Lumps() const { return links_->lumps; }
  const std::vector<Shell>& Shells() const { return links_->shells; }
  const std::vector<Face>& Faces() const { return links_->faces; }
  const std::vector<Loop>& Loops() const { return links_->loops; }
  const std::vector<Coedge>& Coedges() const { return links_->coedges; }
  const std::vector<Edge>& Edges() const { return links_->edges; }
  const std::vector<Vertex>& Vertices() const { return links_->vertices; }
  const std::vector<Wire>& Wires() const { return links_->wires; }

  EntityName Name(EntityKind kind, std::uint32_t index) const;  // 0: the body itself
  // Index of the entity with this name, kNoIndex when there is none. A right hint makes it one comparison.
  // That of a part finds the face that has it.
  std::uint32_t Find(EntityKind kind, EntityName name, std::uint32_t hint = kNoIndex) const;
  EntityName Origin(EntityName piece) const;  // the face that it was split from, 0 when it is whole
  // Whether the face is this one or a piece of it, split off at any time.
  bool ComesFrom(EntityName face, EntityName ancestor) const;

  bool IsWire() const { return Faces().empty() && !Wires().empty(); }
  bool IsSolid() const;  // has a lump, and all are closed

  const Marks& GetMarks() const { return *marks_; }
  std::shared_ptr<const Topology> WithMarks(Marks marks) const;

  const std::shared_ptr<const TopologyLinks>& Links() const { return links_; }
  const KernelBody& Kernel() const { return *kernel_; }
  const std::shared_ptr<const KernelBody>& SharedKernel() const { return kernel_; }
  const std::shared_ptr<const Marks>& SharedMarks() const { return marks_; }

 private:
  struct NameIndex;

  std::shared_ptr<const TopologyLinks> links_;
  std::shared_ptr<const KernelBody> kernel_;
  std::shared_ptr<const Marks> marks_;
  std::shared_ptr<NameIndex> index_;
};

using TopologyPtr = std::shared_ptr<const Topology>;

}  // namespace zox
