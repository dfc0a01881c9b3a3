#pragma once

#include <optional>
#include <set>
#include <span>
#include <vector>

#include "qn/compute/QNxChange.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/compute/QNxFittedCopy.h"
#include "qn/compute/QNxOccurrences.h"
#include "qn/compute/QNxTools.h"
#include "qn/feature/QNxFeatureKinds.h"

// Repeats each feature in the first of these ways that holds:
// - with its tool, which does the same everywhere, and what was done to the faces and edges of that (QNxFinish);
// - with what it changed in its own place, where its bodies are repeated with it, or as much of that is to be seen
//   (QNxChange), if possible in one cut with the feature before it;
// - computed anew on the body that is there, or with all copies in it (QNxFittedCopy).
// Tools that do the same to a body are used at once.
class QNxRepetition {
 public:
  explicit QNxRepetition(QNxFeatureStep& step) : step_(step), pattern_(step.Feature()) {}

  HWxResult Run();

 private:
  using Copy = QNxOccurrences::Copy;
  using Copies = std::vector<Copy>;
  using Original = QNxOccurrences::Original;
  using Known = QNxOccurrences::Known;
  using Shapes = QNxChange::Shapes;
  using Shape = Shapes::value_type;
  // Tools that are used together, and the copies that they make
  struct Batch {
    std::vector<QNxTool> tools;
    Copies copies;
  };
  using Batches = std::vector<Batch>;

  HWxResult Repeat(const Original& original, const std::vector<QNxTool>& tools, const QNxOccurrences& found);
  // A feature that has changed whole bodies does that again when all copies are there, if these don't lie apart from
  // the first one. Then nothing else may have changed the bodies since.
  bool ComesLast(const Original& original, const std::vector<QNxTool>& tools);
  // The body as the copies find it
  zox::TopologyPtr Before(const UloRef<QNxBody>& body);
  HWxResult ChangeWhole(const Original& original, const QNxOccurrences& found);
  zox::TopologyPtr LookAt(const Shapes& shapes, const UloRef<QNxBody>& body);
  // Whether a feature made bodies that another original has taken in, as a combination does with its tools. That
  // repeats all that has become of them.
  static bool IsTakenIn(const UloRef<QNxFeature>& feature, const std::vector<Original>& originals);
  // Has the tool of an earlier original take over what the next one does to it.
  bool FinishTools(const std::vector<Original>& originals, std::vector<std::vector<QNxTool>>& tools);
  HWxResult FindTools(const Original& original, std::vector<QNxTool>& tools);
  // Whether a feature has only marked its bodies, as a thread does.
  static bool OnlyMarks(const UloRef<QNxFeature>& feature);
  // Has tools carry the marks that such a feature gave to what they made. False when it has marked other faces, too.
  static bool CarryMarks(const UloRef<QNxFeature>& feature, std::vector<std::vector<QNxTool>>& all);
  static bool Mark(QNxTool& tool, const UloRef<QNxBody>& body, const zox::Topology& from, zox::MarkRecord record);
  HWxResult Repeat(const Batches& batches);
  HWxResult Repeat(const std::vector<QNxTool>& tools, std::span<const Copy> copies);
  QNxFeatureKind::EFollows Follows(const UloRef<QNxFeature>& feature) const;
  // Whether the feature has changed a body that was there before, and not with a tool that does the same everywhere.
  bool IsFitted(const UloRef<QNxFeature>& feature) const;

  // Uses tools on the bodies:

  HWxResult Find(const UloRef<QNxBody>& body);
  // The bodies as they are seen from the original when that stands in the place of a copy
  BBox SpaceOf(const Original& original);
  HWxResult Use(std::span<const QNxTool> tools, std::span<const Copy> copies);
  // The kernel may fail with all at once where it can use each. What lies in one of them need not lie in the next.
  HWxResult UseGroup(int operation, std::span<const zox::TopologyPtr> group, zox::TopologyPtr& shape) const;
  static HWxResult Place(const zox::TopologyPtr& shape, const Copy& copy, zox::TopologyPtr& placed);

  // Repeats what depends on the body (RepeatFitted.cpp):

  // Has the tools of each copy go as far as the face at which they end is there.
  HWxResult RepeatToEnds(const Original& original, const std::vector<QNxTool>& tools, const QNxOccurrences& found);
  static HWxResult FitTools(QNxFittedCopy& fitted, const Copy& copy, const QNxFeatureStep::Look& look,
                            std::vector<QNxTool>& placed);
  HWxResult RepeatFitted(const Original& original, const std::vector<QNxTool>& tools, const QNxOccurrences& found);
  // Whether each copy of a feature has bodies of its own, which touch the others at most.
  bool HasOwnBodies(const Original& original, const QNxOccurrences& found) const;
  static bool AreApart(const zox::Topology& shape, const WrgMatrix3d& one, const WrgMatrix3d& other);
  // Repeats what a feature has changed without a look at the bodies, which are the same in all places.
  bool RepeatAsItIs(const Original& original, const QNxChange& change);
  // What a copy finds: the original is not there yet, for where a label overlaps its copy, that is no higher.
  static Shapes Around(const Copy& copy, const QNxChange& change, const Shapes& before);
  // Uses what a feature changed in these places, and divides them into those where it does the same and the others.
  // False when it can't be used in all of them at once.
  bool Sort(const QNxChange& change, const Shapes& before, std::span<const Copy> copies, Copies& same, Copies& others);
  // Computes a copy anew. The tools that it finds are `placed`, and used with those of the others.
  HWxResult Fit(QNxFittedCopy& fitted, const QNxChange& change, const Shapes& before, const Copy& copy,
                std::vector<QNxTool>& placed);

  // Repeats something in one cut with what was repeated before it (RepeatWithLatest.cpp):

  // Whether a copy touches the original or another copy
  static bool MeetsOthers(const Copy& copy, const Original& original, const QNxChange& change);
  // Does what was done last once more, with tools that do what the feature changes, too: these meet the body as it was,
  // not the many edges that the last ones have left. Answers the copies that are still to be made, for where something
  // is in the way or missing they are others.
  Copies RepeatWithLatest(const Original& original, const QNxChange& change, const QNxFittedCopy::Features& repeated);
  // The copies that are not whole, now that all have been changed
  Copies FindOthers(const Original& original, const QNxChange& change, const Shapes& before);
  // Where the body is another one, the feature is computed for a copy, and what it changes there is done to all others
  // that lie alike.
  void AddKinds(const Original& original, const QNxChange& change, const QNxFittedCopy::Features& repeated,
                Copies& others, Batches& batches);
  std::optional<QNxChange> FindKind(const UloRef<QNxFeature>& feature, QNxFittedCopy& fitted, const Copy& copy);
  static Copies Without(Copies copies, const Copies& some);
  // Uses these tools in the stead of the last ones, on the bodies as they were before those. False when that can't be
  // done, or when not all faces are known again.
  bool UseInstead(const Batches& batches, const Shapes& before);
  // Finds the copies that are whole by themselves, and lack only what the original or others have of them. Those that
  // don't touch each other are tried at once.
  Copies FindWholeAlone(const Copies& copies, const QNxChange& change, const Shapes& bare);
  Shapes WithoutLatest(const QNxChange& change) const;
  // What was done last to these copies, with more tools united to it; nothing when these do something else to a body.
  Batches Latest(const Copies& copies, const std::vector<QNxTool>& more = {}) const;
  bool Unite(std::vector<QNxTool>& all, const std::vector<QNxTool>& tools) const;
  std::vector<QNxTool> LatestTools() const;

  QNxFeatureStep& step_;
  UloRef<QNxPattern> pattern_;
  std::set<UloRef<QNxFeature>> finished_;  // with the tools of others
  UloRef<QNxFeature> last_;                // is computed again when all copies are there
  Shapes shapes_;                          // as they are by now, in the order in which they were met
  // What was repeated with its tools, when nothing else has been since. In patterns of earlier releases it is nothing:
  // in another order of their faces some would get other names.
  struct {
    const Original* original = nullptr;
    std::vector<UloRef<QNxFeature>> features;
    Shapes before;
    Batches batches;
  } latest_;
};
