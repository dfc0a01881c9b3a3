#pragma once

#include <BRepFilletAPI_MakeFillet.hxx>
#include <gp_Pnt.hxx>
#include <memory>
#include <optional>
#include <span>

#include "zo/body/Kernel.h"

namespace zox {

enum EEdgeError : std::uint32_t {
  E_EdgeTooWide = 0xE00C0040,  // for the faces beside the edge
  E_EdgeBlocked = 0xE00C0041   // by something that can't step aside
};

// Edges that are broken alike, by their places in the body. Each takes along those in which it goes on smoothly.
using EdgePlaces = std::vector<std::uint32_t>;

// A fillet or a chamfer of the kernel, which sees nothing of a body but the two faces beside each edge.
class EdgeBreaker {
 public:
  virtual ~EdgeBreaker() = default;

  // The operation on a body, with all edges added. There is a list for each set of edges, also an empty one.
  virtual std::unique_ptr<BRepFilletAPI_LocalOperation> On(const Topology& body,
                                                           std::span<const EdgePlaces> edges) const = 0;
  // Whether an edge that follows smoothly can be broken like those of the set.
  virtual bool MayTake(std::size_t set, const Topology& body, std::uint32_t edge) const = 0;
  // How far from its edges the new face reaches on the faces beside them, whose normals enclose this angle.
  virtual double Reach(std::size_t set, double angle) const = 0;
  // The section of the new face along a straight edge between planes; none where it changes along the edge.
  struct Section {
    double reach[2];
    double radius = 0;  // 0: flat
  };
  virtual std::optional<Section> SectionAt(std::size_t set, const Topology& body, std::uint32_t edge,
                                           double angle) const = 0;
  // Does what is left to do with the new faces of a chain.
  virtual HWxResult Finish(FeatureName, std::size_t, const std::vector<EntityName>&, TopologyPtr&) const { return {}; }
};

// Builds one fillet or chamfer at a time: the kernel keeps what it works with in variables of the process.
HWxResult BuildAlone(BRepFilletAPI_LocalOperation& operation);

// Tells the kernel how far fillets may be off. Its own measure fits large ones: a small one would come out in pieces.
void SetPrecision(BRepFilletAPI_MakeFillet& fillet, double leastRadius);

// The first edge on which a point lies; kNoIndex: there is none.
std::uint32_t EdgeAt(const Topology& body, const gp_Pnt& point);

// The name of the new face along an edge. It comes from the whole faces beside that, for a notch may divide the edge,
// or not reach it any more.
EntityName NameOfBroken(FeatureName feature, const Topology& body, std::uint32_t edge);

// Breaks edges of a solid, or between faces of a sheet. Whatever else the new faces would reach (holes, pockets,
// bosses, voids) steps aside, and is put back afterwards; where that can't be done right, it fails. The new faces come
// from the parts beside the edges that are told by the names by which these were picked.
HWxResult BreakEdges(FeatureName feature, const Topology& body, std::vector<EdgePlaces> edges,
                     std::span<const EntityName> picked, const EdgeBreaker& breaker, TopologyPtr& broken);

}  // namespace zox
