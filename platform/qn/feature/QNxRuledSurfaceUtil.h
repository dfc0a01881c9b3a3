#pragma once

#include <utility>
#include <vector>

#include "zo/handles/ZOxENTITY.h"

// Edges, each with the face beside it from which a ruled surface sets out, in the order in which they were picked.
using QNxEdgeFaces = std::vector<std::pair<ZOxEDGE, ZOxFACE>>;

struct QNxRuledSurfaceUtil {
  enum SweepType : int { E_AlongVector, E_FromPath };  // from edges, or from a path

  // Chooses the face for another edge: one that its neighbours have already. Null when they tell nothing.
  static ZOxFACE FindFace(const ZOxEDGE& edge, const QNxEdgeFaces& known);
  // Adds each edge with the first of the faces that lies beside it; an edge that is there keeps its face.
  template <class Edges, class Faces>
  static void CombineEdgeFacesToMap(const Edges& edges, const Faces& faces, QNxEdgeFaces& known) {
    for (const auto& edge : edges) {
      if (!faces.empty()) Add(ZOxEDGE(edge), {faces.begin(), faces.end()}, known);
    }
  }

 private:
  static void Add(const ZOxEDGE& edge, const std::vector<ZOxENTITY>& faces, QNxEdgeFaces& known);
};
