#pragma once

#include <vector>

#include "qn/feature/QNxFeature.h"
#include "qn/node/QNxAttributes.h"
#include "zo/handles/ZOxENTITY.h"

// Notes on a stitch which edges its last computation left open, two by two, and the gap of each pair.
class QNxKnitBadEdgesAttrib : public QNxValueAttribute<std::vector<uint64_t>, std::vector<double>> {
  QNX_VALUES(QNxKnitBadEdgesAttrib)
  static UloRef<QNxKnitBadEdgesAttrib> CreateQNxKnitBadEdgesAttrib(const UloRef<QNxFeature>& feature);

  std::vector<ZOxEDGE> GetEdges(const ZOxBODY& result) const;
  const std::vector<double>& GetGaps() const { return Get<1>(); }
  void SetPairs(std::vector<uint64_t> edges, std::vector<double> gaps);
};
