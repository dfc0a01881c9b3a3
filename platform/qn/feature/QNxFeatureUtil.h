#pragma once

#include <vector>

#include "qn/node/QNxFragment.h"

class QNxBody;
class QNxFeature;
class QNxPart;

class QNxFeatureUtil {
 public:
  using Filter = QNxFragment::Filter;

  // Filters for the connections between nodes
  static bool DependencyFilter(const UloRef<QNxNode>& input, const UloRef<QNxNode>& user);
  static bool DependencyNotAFeature(const UloRef<QNxNode>& input, const UloRef<QNxNode>& user);
  // Accepts a sketch or feature of the browser that may go below its user.
  static bool BrowserConsumptionFilter(const UloRef<QNxNode>& input, const UloRef<QNxNode>& user);

  // Ends the use of nodes by those in `from`, or by all when it is empty. It takes effect when the next update starts:
  // a node that then stands at a state's position stays. Of those cut off the values, parameters, sets, matched
  // entities and identity records that nothing else uses are deleted. False for nodes of another fragment.
  static bool DisconnectNodes(const QNxNodeInput& nodes, const QNxNodeSet& from, QNxNodeSet* = nullptr, bool = true);
  static void CutOff(const UloRef<QNxFragment>& fragment);  // what DisconnectNodes noted

  // Adds the features and sketches that can't live without the nodes; unless both `dependents` and `tryDependents` it
  // only lists them. With consumed sketches those go, too, that only the nodes have used.
  static void ExtendDeleteNodes(QNxNodeSet& nodes, bool dependents, QNxNodeSet& extension, QNxComputeContext* = nullptr,
                                bool consumedSketches = true, bool tryDependents = true);
  // Deletes, and clears what refers to the nodes. `shown` gets the sketches that nothing consumes any more. Geometry
  // that was placed by a node stays where it is; a sketch that lay on it is sick until it lies on something else.
  static void DeleteNodes(const QNxNodeSet& nodes, bool consumedSketches, QNxNodeSet* shown = nullptr,
                          QNxNodeSet* shown3d = nullptr, QNxNodeSet* transposed = nullptr);
  // Deletes a node that is there for its users only when it has none left, and what only it has needed.
  static void DeleteUnused(const UloRef<QNxNode>& node);
  // The bodies that a feature makes, not those that it only changes. When it makes them no more, they end unless others
  // make or know them.
  static std::vector<UloRef<QNxBody>> GetMadeBodies(const UloRef<QNxFeature>& feature);
  static std::vector<UloRef<QNxFeature>> GetMakers(const UloRef<QNxBody>& body);  // also while they fail
  static void DeleteEnded(const std::vector<UloRef<QNxBody>>& bodies);

  // Finds what the node consumes: features and work features below it in the browser; `own`: below nothing else.
  static void GetConsumedFeaturesRecursively(const UloRef<QNxNode>& node, QNxNodeSet& consumed, bool own);
  static QNxNodes GetConsumingSketchesOfSBDef(const UloRef<QNxNode>& definition);  // that show the sketch block
  // The bodies and planes that a feature hides while it is there, without the body that it changes; or those of all
  // features of a part
  static QNxNodeSet GetHidden(const UloRef<QNxFeature>& feature);
  static QNxNodeSet GetHidden(const UloRef<QNxPart>& part);

  // Change the state, raise node event 2 for each node and update the part.
  static HWxResult SuppressFeatures(const QNxNodeSet& nodes, QNxComputeContext* context = nullptr, bool = true);
  static HWxResult UnsuppressFeatures(const QNxNodeSet& nodes);

  // The features that have the node below them in the browser.
  static QNxNodeSet GetConsumerSet(const UloRef<QNxNode>& node);
  // Whether one of the consumers is neither the feature nor taken by it, too.
  static bool IsConsumedByNonSiblingFeat(const QNxNodeSet& consumers, const QNxNodeSet& taken,
                                         const UloRef<QNxNode>& feature);
  static void GetBrowserVisibleDependencies(const UloRef<QNxNode>& parent, QNxNodeSet& nodes, Filter filter);
  // Puts consumed nodes below the feature. One that others have consumed before stays below them, too, or they could
  // not be deleted one by one.
  static void ConsumeFeaturesInBrowser(const UloRef<QNxNode>& feature, const QNxNodeSet& nodes, Filter filter);
  static void SetUnconsumed(const UloRef<QNxNode>& parent, const QNxNodeSet& nodes);
};

class QNxFilletUtil {
 public:
  static bool IsFilletAllG2(const UloRef<QNxFeature>& feature);  // at all its edges
};

class QNxNodeUtil {
 public:
  static void UnsetBehindFlag(const QNxNodes& nodes);  // tells that the nodes are up to date as they are
};
