/*
 * Compares two bodies by steps of rising cost: the pointers and numbers of faces, then the names
 * and points of the vertices, and at last the bytes that both would be stored as.
 */
#include "zo/stored/AreEqual.h"

#include <BRep_Tool.hxx>
#include <algorithm>

#include "zo/body/Kernel.h"
#include "zo/stored/BodyShape.h"

namespace zox {
namespace {

// A failed write gives an empty block, which AreEqual takes for a difference, as two failures
// would otherwise match.
std::vector<std::byte> Stored(const TopologyPtr& body) {
  const BodyShape shape(body);
  std::vector<std::byte> block;
  return WriteBodies({&shape, 1}, block).IsOk() ? block : std::vector<std::byte>();
}

}  // namespace

bool AreEqual(const TopologyPtr& a, const TopologyPtr& b) {
  if (a == b) return true;
  if (NeverEqual::Current() || !a || !b || a->Faces().size() != b->Faces().size()) return false;
  // Vertices tell nearly all differences.
  const std::vector<TopoDS_Vertex>&one = a->Kernel().vertices, &other = b->Kernel().vertices;
  const auto isSame = [](const TopoDS_Vertex& first, const TopoDS_Vertex& second) {
    return BRep_Tool::Pnt(first).IsEqual(BRep_Tool::Pnt(second), 0);
  };
  if (!std::ranges::equal(a->Vertices(), b->Vertices(), {}, &Vertex::name, &Vertex::name)) return false;
  if (!std::ranges::equal(one, other, isSame)) return false;
  const std::vector<std::byte> block = Stored(a);
  return !block.empty() && block == Stored(b);
}

}  // namespace zox
