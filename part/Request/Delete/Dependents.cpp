/*
 * Walks from the nodes to be deleted to what depends on them and sorts it into sets by what is to
 * happen to it. Follow visits the users, Classify picks the set and decides whether to go further,
 * and Route settles the work features once the visits are over. This is no mere query: it adds to
 * the given nodes, frees work features from collectors and grounds those that stay. The functions
 * at the end trace pattern occurrences back through their keys, for the walk and for Deletion.
 */
#include "Request/Delete/Dependents.h"

#include <algorithm>

#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxClientFeature.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/IFxFeatExtLibUtil.h"
#include "qn/feature/QNxClientFeature.h"
#include "qn/feature/QNxDirectFeature.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/QNxImportFileObject.h"
#include "qn/feature/QNxPattern.h"
#include "qn/sketch/QNxConstraint2.h"
#include "qn/sketch/QNxGeometry3.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/Ulo.h"

namespace {
using Node = UloRef<QNxNode>;

bool IsPattern(const UloRef<QNxFeature>& feature) {
  auto* kinds = FindInterface<IFxFeatExtLibUtil>(Ulo::StaticInterfaceSet(), HWxGuidForIFxFeatExtLibUtil());
  return feature && kinds && kinds->IsPattern(feature);
}

// The pattern that has made the node.
UloRef<QNxPattern> PatternOf(const Node& node) {
  for (const Node& input : node->Inputs()) {
    const UloRef<QNxPattern> pattern(input);
    // A pattern among the inputs is no proof, as a node can use one without being made by it; the
    // pattern must know a key for the node.
    const auto made = pattern ? pattern->GetOccurrenceCollection() : nullptr;
    if (made && made->FindKeyNodeForOccurrence(node)) return pattern;
  }
  return {};
}

// A work feature that a collector shows is free before it is deleted.
void LeaveCollector(const Node& node) {
  const UloRef<QNxGeometry3> geometry(node);
  if (!geometry || !geometry->IsWorkGeometry()) return;
  const UloRef<QNxBrowserCollector> collector(
      node->GetFragment()->GetImmediateKindOfSuccessor(node, QNxBaseSolidCollector::Meta()));
  if (!collector) return;
  QNxBrowserUtil::RemoveBrowserChild(collector, node);
  collector->RemoveChild(node);
  node->DeleteAttribute(node->FindAttribute<QNxBrowserCollectorChildAttribute>());
  node->GetFragment()->DependencyChange(node, false);
}

class Walk {
 public:
  Walk(const DeleteData& data, QNxNodeSet& nodes, Dependents& found) : data_(data), nodes_(nodes), found_(found) {}

  void Run() {
    const QNxNodes first = nodes_.Nodes();
    // This changes dependencies, so it is done for all nodes before the first is asked for its
    // users.
    for (const Node& node : first) LeaveCollector(node);
    for (const Node& node : first) {
      if (DrivesSketchOnly(node)) continue;
      // A chain that starts at a pattern carries the node as its source; for other chains the
      // source is empty, and IsPatternOccurrenceOf answers false.
      for (const Node& user : UsersOf(node)) Follow(user, UloRef<QNxPattern>(user) ? node : Node());
    }
    // Work features wait until all chains are followed, as Route adds to nodes_ and Classify
    // treats members of that set differently.
    for (const Node& node : workFeatures_) Route(UloRef<QNxGeometry3>(node));
    nodes_.Add(found_.patternOccurrences);
    if (data_.deleteDependents) {
      nodes_.Add(found_.sketches3d);
      for (const Node& node : QNxNodes(nodes_.Nodes())) AddNested(node, nodes_);
    } else {
      for (const Node& node : found_.sketches3d) AddNested(node, found_.workFeaturesToGround);
    }
    for (const Node& node : found_.workFeaturesToGround) Ground(UloRef<QNxGeometry3>(node));
  }

 private:
  static QNxNodes UsersOf(const Node& node) {
    QNxNodes users;
    (void)node->GetFragment()->GetImmediateDependents(node, users, &QNxFeatureUtil::DependencyFilter);
    return users;
  }

  // Follows a node to what depends on it, without recursion: chains of work features may be long.
  void Follow(const Node& first, const Node& patternSource) {
    QNxNodes waiting{first};
    while (!waiting.empty()) {
      const Node node = waiting.back();
      waiting.pop_back();
      // The set of seen nodes lasts for the whole walk, so a node that is reached in two ways is
      // classified once and a ring comes to an end.
      if (!seen_.Add(node) || !Classify(node, patternSource)) continue;
      const QNxNodes users = UsersOf(node);
      waiting.insert(waiting.end(), users.begin(), users.end());
    }
  }

  // Whether the walk goes on below the node.
  bool Classify(const Node& node, const Node& patternSource) {
    const UloRef<QNxFeature> feature(node);
    const UloRef<QNxClientFeatureCopier> copier(node);
    const UloRef<QNxSketch3d> sketch(node);
    const UloRef<QNxGeometry3> geometry(node);
    const bool isEmptySketch = sketch && sketch != data_.GetSketch3dBeingEdited() && !sketch->IsConsumed();
    const bool isWorkFeature =
        geometry && geometry->IsWorkGeometry() && !geometry->IsGrounded() && !geometry->IsUCSGeometry();
    // Other kinds are mere links: nothing is recorded, but the walk goes on to what hangs on them.
    if (!feature && !copier && !UloRef<QNxDirectFeature>(node) && !isEmptySketch && !isWorkFeature) return true;

    const Node shown = copier ? Node(copier->GetClientFeature()) : node;
    if (!shown || !QNxBrowserUtil::IsAnyNodeAboveStopNode(shown)) return false;
    // A node that is deleted anyway isn't recorded, yet its users are followed. A copier ends the
    // chain in both cases, for its client feature stands in for it.
    if (nodes_.Contains(shown)) return !copier;
    if (copier) {
      found_.clientFeatures.Add(shown);
      return false;
    }
    if (feature) {
      AddFeature(feature, patternSource);
    } else if (isEmptySketch) {
      found_.sketches3d.Add(node);
    } else if (isWorkFeature) {
      AddWorkFeature(geometry, patternSource);
    } else {
      found_.directFeatures.Add(node);
    }
    return true;
  }

  // Records no plain feature, just pattern occurrences and the 3D sketches that the feature has
  // consumed, which Classify passes over for being consumed.
  void AddFeature(const UloRef<QNxFeature>& feature, const Node& patternSource) {
    if (IsPattern(feature) && IsPatternOccurrenceOf(feature, patternSource)) found_.patternOccurrences.Add(feature);
    constexpr uint32_t kNotOfItsOwn = 0x40 | QNxSketch::kUnfoldCopy | QNxSketch::kFlatPatternCopy;
    std::vector<UloRef<QNxSketch>> sketches;
    feature->GetSketches(sketches);
    for (const UloRef<QNxSketch>& one : sketches) {
      const UloRef<QNxSketch3d> sketch(one);
      if (!sketch || sketch == data_.GetSketch3dBeingEdited() || !sketch->IsConsumed()) continue;
      if (!sketch->IsFlagOn(kNotOfItsOwn)) found_.sketches3d.Add(sketch);
    }
  }

  void AddWorkFeature(const UloRef<QNxGeometry3>& geometry, const Node& patternSource) {
    const UloRef<QNxSketch3d> owner = geometry->GetSketch3d();
    if (owner && owner != data_.GetSketch3dBeingEdited()) {
      if (!nodes_.Contains(owner)) found_.sketches3d.Add(owner);
      return;
    }
    // A work feature of the sketch being edited is taken even if it is patterned; outside of
    // sketches a patterned one must descend from the source.
    const bool patterned = !owner && geometry->IsGeomFlagOn(QNxGeometry::kPatterned);
    if (!patterned || IsPatternOccurrenceOf(geometry, patternSource)) workFeatures_.Add(geometry);
  }

  void Route(const UloRef<QNxGeometry3>& geometry) {
    const bool patterned = geometry->IsGeomFlagOn(QNxGeometry::kPatterned);
    const bool endsCurve = std::ranges::any_of(geometry->Users(), [&](const Node& user) {
      const UloRef<QNxCurve3> curve(user);
      return curve && (curve->GetStartPoint() == geometry || curve->GetEndPoint() == geometry);
    });
    // With deleteWorkFeatures off, a plain work feature is grounded, while a patterned one still
    // goes to patternedWorkFeatures, where Deletion checks its key. A point that starts or ends a
    // curve is grounded whatever the flags say, so the curve keeps its end.
    if ((!data_.deleteWorkFeatures && !patterned) || endsCurve) {
      found_.workFeaturesToGround.Add(geometry);
    } else {
      (patterned ? found_.patternedWorkFeatures : nodes_).Add(geometry);
    }
  }

  static void AddNested(const Node& node, QNxNodeSet& nodes) {
    const UloRef<QNxSketch3d> sketch(node);
    if (sketch) nodes.Add(sketch->GetNestedWorkFeatures());
  }

  static void Ground(const UloRef<QNxGeometry3>& geometry) {
    geometry->SetGrounded(true);
    QNxNodeSet children;
    QNxBrowserUtil::GetBrowserChildren(geometry, children);
    QNxFeatureUtil::SetUnconsumed(geometry, children);
  }

  const DeleteData& data_;
  QNxNodeSet& nodes_;
  Dependents& found_;
  QNxNodeSet workFeatures_;
  QNxNodeSet seen_;
};
}  // namespace

// Deletion::Extend calls this in each pass with the same dependents, so their sets add up, while
// the walk itself starts with nothing seen.
void ClassifyDependents(const DeleteData& data, QNxNodeSet& nodes, Dependents& dependents) {
  Walk(data, nodes, dependents).Run();
}

Node GetPatternKeyNode(const Node& node) {
  const UloRef<QNxPattern> pattern = node ? PatternOf(node) : nullptr;
  return pattern ? pattern->GetOccurrenceCollection()->FindKeyNodeForOccurrence(node) : Node();
}

bool IsPatternOccurrenceOf(const Node& node, const Node& source) {
  if (!node || !source) return false;
  QNxNodeSet passed{node};
  // Goes from key to key towards the original. If C has the key B, itself patterned, and B has the
  // key A, then C is an occurrence of A: the first turn compares B, the second A.
  for (Node key = GetPatternKeyNode(node); key; key = GetPatternKeyNode(key)) {
    if (key == source) return true;
    if (!passed.Add(key)) return false;  // a damaged part may lead in a ring
    const UloRef<QNxGeometry3> geometry(key);
    if (geometry && !geometry->IsGeomFlagOn(QNxGeometry::kPatterned)) {
      // An unpatterned key is an original. If the source is a feature, the answer is whether the
      // key depends on it, directly or through others, and a failed query counts as no.
      if (!UloRef<QNxFeature>(source)) continue;
      QNxNodeSet needed;
      return key->GetFragment()->GetAllDependencies(key, needed).IsOk() && needed.Contains(source);
    }
    if (!geometry && !IsPattern(UloRef<QNxFeature>(key))) return false;
    if (PatternOf(key) == source) return true;
  }
  return false;
}
