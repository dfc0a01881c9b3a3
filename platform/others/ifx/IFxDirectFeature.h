#pragma once

#include <vector>

#include "hwx/IFxInterface.h"
#include "qn/node/QNxNodeSet.h"

class QNxDirectFeature;
class QNxFragment;
class QNxPartitionFeature;

// Features that consist of others. A node of another kind has all its children in any sets.
class IFxDirectFeature : public IFxInterface {
 public:
  virtual bool IsDirectFeature(const UloRef<QNxNode>& node) = 0;
  virtual void GetDirectFeatures(const UloRef<QNxFragment>& fragment,
                                 std::vector<UloRef<QNxDirectFeature>>& features) = 0;  // appends, in browser order
  virtual bool AreChildrenIn(const UloRef<QNxNode>& node, const QNxNodeSet& first, const QNxNodeSet& second) = 0;
};
class IFxPartitionFeature : public IFxInterface {
 public:
  virtual bool IsPartitionFeature(const UloRef<QNxNode>& node) = 0;
  virtual void GetPartitionFeatures(const UloRef<QNxFragment>& fragment,
                                    std::vector<UloRef<QNxPartitionFeature>>& features) = 0;
  virtual bool ChildrenInNodeSets(const UloRef<QNxNode>& node, const QNxNodeSet& first, const QNxNodeSet& second) = 0;
};
