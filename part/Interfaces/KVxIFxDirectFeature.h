/*
 * Gives two kinds of feature, direct and partition, the same two services: collecting them from a
 * fragment, and testing whether the children of one lie in two given sets. The template does the
 * work by converting a node to its Kind, which yields a null reference for a node of another kind.
 * The two final classes supply the GUID, the Kind and the method names that their interface asks
 * for, so a change in the template reaches both.
 */
#pragma once

#include <algorithm>

#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxDirectFeature.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxDirectFeature.h"
#include "ulo/UloInterfaceOf.h"

// Base of the interfaces to features of one kind
template <class Interface, class Kind>
class KVxFeaturesOf : public UloInterfaceOf<Interface> {
 public:
  using UloInterfaceOf<Interface>::UloInterfaceOf;

 protected:
  // Gives true for a node that is not of this Kind and for a feature without children. A child may
  // be in either set: with children a and b, a in the first set and b in the second is enough.
  static bool AllChildrenIn(const UloRef<QNxNode>& node, const QNxNodeSet& first, const QNxNodeSet& second) {
    const UloRef<Kind> feature(node);
    return !feature || std::ranges::all_of(feature->GetChildren(), [&](const UloRef<QNxNode>& child) {
      return first.Contains(child) || second.Contains(child);
    });
  }
  // Adds to the end of the list and does not clear it. It looks no deeper than the nodes that
  // count as top level in the browser, and keeps their order.
  static void Append(const UloRef<QNxFragment>& fragment, std::vector<UloRef<Kind>>& features) {
    QNxNodes nodes;
    QNxBrowserUtil::GetTopLevelBrowserNodes(fragment, nodes);
    for (const UloRef<QNxNode>& node : nodes) {
      if (const UloRef<Kind> feature(node); feature) features.push_back(feature);
    }
  }
};

class KVxIFxDirectFeature final : public KVxFeaturesOf<IFxDirectFeature, QNxDirectFeature> {
 public:
  KVxIFxDirectFeature() : KVxFeaturesOf(HWxGuidForIFxDirectFeature()) {}
  bool IsDirectFeature(const UloRef<QNxNode>& node) override { return !!UloRef<QNxDirectFeature>(node); }
  void GetDirectFeatures(const UloRef<QNxFragment>& fragment,
                         std::vector<UloRef<QNxDirectFeature>>& features) override {
    Append(fragment, features);
  }
  bool AreChildrenIn(const UloRef<QNxNode>& node, const QNxNodeSet& first, const QNxNodeSet& second) override {
    return AllChildrenIn(node, first, second);
  }
};

class KVxIFxPartitionFeature final : public KVxFeaturesOf<IFxPartitionFeature, QNxPartitionFeature> {
 public:
  KVxIFxPartitionFeature() : KVxFeaturesOf(HWxGuidForIFxPartitionFeature()) {}
  bool IsPartitionFeature(const UloRef<QNxNode>& node) override { return !!UloRef<QNxPartitionFeature>(node); }
  void GetPartitionFeatures(const UloRef<QNxFragment>& fragment,
                            std::vector<UloRef<QNxPartitionFeature>>& features) override {
    Append(fragment, features);
  }
  bool ChildrenInNodeSets(const UloRef<QNxNode>& node, const QNxNodeSet& first, const QNxNodeSet& second) override {
    return AllChildrenIn(node, first, second);
  }
};
