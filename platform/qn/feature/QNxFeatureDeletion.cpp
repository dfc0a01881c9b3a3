/*
 * Works out what has to go together with nodes that are to be deleted, deletes them, and tidies up
 * what they leave behind. ExtendDeleteNodes grows the set, with Dependents walking from a node to
 * the features, sketches and work geometry that need it. DeleteNodes takes a finished set: it
 * notes bodies and sketches while the features can still be asked, releases browser children,
 * deletes, and then looks at the sketches and bodies that lost their features. GetMadeBodies and
 * GetMakers link features and bodies for both steps.
 */
#include <algorithm>
#include <unordered_map>

#include "qn/body/QNxBody.h"
#include "qn/body/QNxBrepId.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxClientFeature.h"
#include "qn/feature/QNxConditionalSuppressInfo.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxFeatureStates.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/QNxFillDrain.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStateRow.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/part/QNxFormInWork.h"
#include "qn/sketch/QNxConstraint2.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxMoves.h"
#include "qn/sketch/QNxPointDrivers.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/sketch/QNxSketchCurve.h"
#include "qn/sketch/QNxVectorDrivers.h"
#include "qn/sketch/QNxWireDriver.h"
#include "qn/sketch/QNxWorkGeometry.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"

namespace {
using Bodies = std::vector<UloRef<QNxBody>>;

template <class... Classes>
bool IsOneOf(const UloRef<QNxNode>& node) {
  // The conversion to a reference of another class serves as the type test: it comes out null when
  // the node is not of that class. A null node therefore matches nothing.
  return (UloRef<Classes>(node) || ...);
}

// Whether a node computes where geometry lies.
bool PlacesGeometry(const UloRef<QNxNode>& node) {
  // Delete asks this about the users of a node that goes. Those that match are taken away through
  // StopPlacing, so that the geometry they placed does not wait for a missing input.
  return IsOneOf<QNxPlaneAligner, QNxPlaneOffsetPlane, QNxPlaneAnglePlane, QNxPointsGeometry, QNxFacePlaneId,
                 QNxReferenceWorkPointId, QNxPointCopyPoint, QNxSketchPoint, QNxPlaneCopyPlane>(node);
}

// Whether the user sees and deletes a node by itself. All others serve such a node.
bool IsOfItsOwn(const UloRef<QNxNode>& node) {
  const UloRef<QNxGeometry3> geometry(node);
  return IsOneOf<QNxFeature, QNxSketch>(node) || (geometry && geometry->IsWorkGeometry());
}

// Finds the nodes by which features know bodies. Looked up once, when a body ends.
class BodyNames {
 public:
  const QNxNodes& Of(const UloRef<QNxBody>& body) {
    // Scans the fragment of the first body asked for, and no other, so the bodies given to one
    // object have to share a fragment.
    if (const UloRef<QNxFragment> fragment = names_.empty() && body ? body->GetFragment() : nullptr) {
      for (const auto& [id, node] : fragment->NodesById()) {
        if (const UloRef<QNxBrepId> name(node); name) names_[name->GetBody()].push_back(node);
        const UloRef<QNxFillDrainLimitEntity> limit(node);
        if (const UloRef<QNxBody> limiting(limit ? limit->GetEntity() : nullptr); limiting) {
          names_[limiting].push_back(node);
        }
      }
    }
    // A body without names gets an empty entry here, which also keeps the scan from running again.
    // The reference stays good during later calls, since an unordered_map does not move its
    // elements when it grows.
    return names_[body];
  }

 private:
  std::unordered_map<UloRef<QNxBody>, QNxNodes> names_;
};

bool HasMakerOutside(const UloRef<QNxBody>& body, const QNxNodeSet& nodes) {
  // With an empty set this asks whether the body has a maker at all, which is how DeleteEnded uses
  // it. A body without makers gives false.
  return std::ranges::any_of(QNxFeatureUtil::GetMakers(body),
                             [&](const UloRef<QNxFeature>& maker) { return !nodes.Contains(maker); });
}

// Finds what needs a node, through whatever stands between.
class Dependents {
 public:
  // Keeps a reference, not a copy: ExtendDeleteNodes adds to the set while it asks, and a maker
  // that has joined meanwhile must no longer count as outside.
  explicit Dependents(const QNxNodeSet& deleted) : deleted_(deleted) {}

  QNxNodeSet Of(const UloRef<QNxNode>& node) {
    // Only found_ starts anew with each call. seen_ stays, so a node that an earlier call reached
    // is not reported a second time.
    found_.Clear();
    if (DrivesSketchOnly(node)) return found_;
    Follow(node->Users());
    if (const UloRef<QNxSketch3d> sketch(node); sketch) {
      for (const UloRef<QNxGeometry3>& geometry : sketch->GetGeometries()) Follow(geometry->Users());
    }
    for (const UloRef<QNxBody>& body : QNxFeatureUtil::GetMadeBodies(UloRef<QNxFeature>(node))) {
      // A body that a remaining feature also makes lives on, and so does what needs it. With
      // makers A and B and only A in the set, nothing is followed; if B joins later, its own turn
      // follows the body.
      if (HasMakerOutside(body, deleted_)) continue;
      Follow(names_.Of(body));
      Follow(body->Users());  // such as a draft that it parts
    }
    if (const UloRef<QNxBody> body(node); body) Follow(names_.Of(body));
    return found_;
  }

 private:
  // Walks up the users with a stack of its own, hence the parameter by value. The walk ends at a
  // node that the user sees by itself; what needs that one comes up when ExtendDeleteNodes reaches
  // it.
  void Follow(QNxNodes waiting) {
    while (!waiting.empty()) {
      const UloRef<QNxNode> node = waiting.back();
      waiting.pop_back();
      // Bodies end the walk because a body may outlive one of its features; Of decides about them
      // through their makers. Since seen_ takes a node once, cycles come to an end as well.
      if (!node || IsOneOf<QNxBody, QNxBrowserCollector, QNxStopNode>(node) || !seen_.Add(node)) continue;
      if (IsOfItsOwn(node)) {
        found_.Add(node);
      } else {
        waiting.insert(waiting.end(), node->Users().begin(), node->Users().end());
      }
    }
  }

  const QNxNodeSet& deleted_;
  BodyNames names_;
  QNxNodeSet seen_, found_;
};

// Adds collectors whose last child goes, and the children of those that go. Client features know themselves what goes
// with them.
void AddCollected(const UloRef<QNxNode>& node, QNxNodeSet& nodes) {
  const auto hasAll = [&](const UloRef<QNxBrowserCollector>& collector) {
    return std::ranges::all_of(collector->GetChildren(), [&](const auto& child) { return nodes.Contains(child); });
  };
  for (const UloRef<QNxNode>& user : node->Users()) {
    const UloRef<QNxBrowserCollector> collector(user);
    // A collector with children A and B stays while only A is in the set. Once B has joined, the
    // turn of B finds both there and adds the collector.
    if (collector && !UloRef<QNxClientFeature>(user) && hasAll(collector)) nodes.Add(collector);
  }
  const UloRef<QNxBrowserCollector> own(UloRef<QNxClientFeature>(node) ? nullptr : node);
  for (const UloRef<QNxNode>& child : own ? own->GetChildren() : QNxNodes()) {
    const UloRef<QNxPlanarSketch> sketch(child);
    if (!sketch || !sketch->IsCopiedURSketch()) nodes.Add(child);
  }
}

bool IsOnlyFor(const UloRef<QNxSketch>& sketch, const QNxNodeSet& nodes) {
  QNxNodes consumers;
  sketch->GetFeatures(consumers);
  // True as well for an unshared sketch without consumers. If A and B consume it, both have to be
  // in the set.
  return !sketch->IsShared() && std::ranges::all_of(consumers, [&](const auto& one) { return nodes.Contains(one); });
}

// Declared ahead because Delete and StopPlacing call each other.
void Delete(const UloRef<QNxNode>& node);

// Leaves geometry where it is when it loses what it was placed by.
void StopPlacing(const UloRef<QNxNode>& placer) {
  // Goes through a copy, as cleaning up a sketch may change the list of users.
  for (const UloRef<QNxNode>& placed : QNxNodes(placer->Users())) {
    if (const UloRef<QNxGeometry2> geometry(placed); geometry) {
      geometry->GetPlanarSketch()->CleanReferenceGeometry();
    } else if (UloRef<QNxTransform>(placed)) {
      // A transform carries the placement on to planar sketches. These are marked sick, since
      // nothing computes their position any more.
      for (const UloRef<QNxNode>& user : placed->Users()) {
        if (UloRef<QNxPlanarSketch> sketch(user); sketch) sketch->SetSick();
      }
    }
  }
  // Goes through Delete again, so a chain is worked off link by link: when a plane that was offset
  // from another goes, whatever it placed in turn is treated the same way.
  Delete(placer);
}

// Adds the drivers of the wires that a feature takes, also in rows of states.
void AddWireDrivers(const UloRef<QNxNode>& input, std::vector<UloRef<QNxWireDriver>>& drivers) {
  if (const UloRef<QNxStateRowSet> rows(input); rows) {
    // A row may hold sets of rows again, so each state goes through the same function.
    for (const UloRef<QNxStateRow>& row : rows->GetRows()) {
      for (const UloRef<QNxState>& state : row->GetStates()) AddWireDrivers(state, drivers);
    }
  } else if (const UloRef<QNxWireDriver> driver = QNxWireDriver::Of(UloRef<QNxState>(input)); driver) {
    drivers.push_back(driver);
  }
}

void Delete(const UloRef<QNxNode>& node) {
  if (!node) return;
  // Inputs and users are copied before the deletion, because the node cannot be asked for them
  // afterwards.
  QNxNodes inputs = node->Inputs();
  const QNxNodes users = node->Users();
  if (const UloRef<QNxPlanarSketch> sketch(node); sketch) {
    // The geometry of a planar sketch has inputs of its own. They are gathered here so that they,
    // too, can be dropped if nothing else uses them.
    for (const UloRef<QNxGeometry2>& geometry : sketch->GetGeometries()) {
      if (geometry) inputs.insert(inputs.end(), geometry->Inputs().begin(), geometry->Inputs().end());
    }
  }
  std::vector<UloRef<QNxWireDriver>> drivers;
  // The drivers are reached through the inputs, so they have to be found before DeleteUnused may
  // take those away.
  for (const UloRef<QNxNode>& input : inputs) AddWireDrivers(input, drivers);
  Ulo::Delete(node);
  for (const UloRef<QNxNode>& user : users) {
    if (user && PlacesGeometry(user)) StopPlacing(user);
  }
  for (const UloRef<QNxNode>& input : inputs) QNxFeatureUtil::DeleteUnused(input);
  // Drivers come last, since an input that has just gone may have been what still used them.
  for (const UloRef<QNxWireDriver>& driver : drivers) {
    if (driver && !driver->IsUsed()) Ulo::Delete(driver);
  }
}

// Puts features, sketches and work features back to the top level that only deleted rows have listed below them.
void ReleaseChildren(const UloRef<QNxNode>& node, const QNxNodeSet& nodes) {
  QNxNodes children;
  QNxBrowserUtil::GetBrowserChildren(node, children);
  for (const UloRef<QNxNode>& child : children) {
    QNxNodeSet parents;
    QNxBrowserUtil::GetBrowserParents(child, parents);
    // A child listed under A, which goes, and under B, which stays, keeps its place below B.
    // Listed under A alone, it moves to the top level. The parents have to be read before anything
    // is deleted.
    const bool isListedElsewhere =
        std::ranges::any_of(parents, [&](const UloRef<QNxNode>& parent) { return !nodes.Contains(parent); });
    if (isListedElsewhere || nodes.Contains(child) || !IsOneOf<QNxFeature, QNxGeometry3, QNxSketch>(child)) continue;
    QNxBrowserUtil::MakeTopLevelBrowserNode(child, nullptr);
  }
}
}  // namespace

std::vector<UloRef<QNxBody>> QNxFeatureUtil::GetMadeBodies(const UloRef<QNxFeature>& feature) {
  const QNxFeatureKind* kind = feature ? feature->GetKind() : nullptr;
  // A negative position means that this kind has no result state, so such a feature makes no
  // bodies.
  if (!kind || kind->result < 0) return {};
  const auto result = static_cast<size_t>(kind->result);
  // The result state is either one body or a set of them. A state of neither type gives an empty
  // list.
  if (const UloRef<QNxBody> body = feature->State<QNxBody>(result); body) return {body};
  const auto bodies = feature->State<QNxBodyStateSet>(result);
  return bodies ? bodies->GetBodies() : Bodies();
}

std::vector<UloRef<QNxFeature>> QNxFeatureUtil::GetMakers(const UloRef<QNxBody>& body) {
  std::vector<UloRef<QNxFeature>> makers;
  for (const UloRef<QNxNode>& input : body->Inputs()) {
    const UloRef<QNxFeature> maker(input);
    // Being an input of the body is not enough: the feature must also have the body in its result
    // state. The body itself must not be null.
    if (maker && std::ranges::count(GetMadeBodies(maker), body) > 0) makers.push_back(maker);
  }
  return makers;
}

// Deletes bodies that nobody makes or knows any more. The first solid body of a part stays, to be used again.
void QNxFeatureUtil::DeleteEnded(const std::vector<UloRef<QNxBody>>& bodies) {
  BodyNames names;
  for (const UloRef<QNxBody>& body : bodies) {
    // The makers are looked up as they are now, so this has to run after their deletion; before
    // it, the bodies would still count as made.
    if (!body || body->GetNodeId() == QNxPart::kStoredSolidId || HasMakerOutside(body, {}) || body->IsLeft()) continue;
    if (names.Of(body).empty() && body->Users().empty()) Ulo::Delete(body);
  }
}

void QNxFeatureUtil::DeleteUnused(const UloRef<QNxNode>& first) {
  QNxNodes unused{first};
  while (!unused.empty()) {
    const UloRef<QNxNode> node = unused.back();
    unused.pop_back();
    // A node goes only when nothing uses it and it is of the sort that ends with its users.
    // Otherwise the walk stops here and its inputs stay, too.
    if (!node || !node->Users().empty() || !node->EndsWithUsers()) continue;
    for (const UloRef<QNxNode>& input : node->Inputs()) {
      // The inputs of the equation are queued now because they could not be read from it once it
      // is gone.
      if (const UloRef<QNxEquation> equation(input); equation) {  // it goes with its parameter
        unused.insert(unused.end(), equation->Inputs().begin(), equation->Inputs().end());
      }
      // Queued while the node still exists but tested after its deletion, when it no longer counts
      // as a user of the input.
      unused.push_back(input);
    }
    Ulo::Delete(node);
  }
}

static bool IsBelowEnd(const UloRef<QNxNode>& node) {
  const UloRef<QNxPart> part = QNxFormInWork::Of(node);
  return part && part->IsTruncated(node);
}

void QNxFeatureUtil::ExtendDeleteNodes(QNxNodeSet& nodes, bool dependents, QNxNodeSet& extension, QNxComputeContext*,
                                       bool consumedSketches, bool tryDependents) {
  Dependents needing(nodes);
  // Counts by index because the set grows inside the loop. Each node that joins gets its own turn,
  // until nothing new is added.
  for (size_t i = 0; i < nodes.Count(); ++i) {
    const UloRef<QNxNode> node = nodes.Nodes()[i];
    if (!node) continue;
    AddCollected(node, nodes);
    // Dependents join the set, and bring their own dependents along, only if both flags are set.
    // Otherwise they are merely reported in extension and are not followed further.
    for (const UloRef<QNxNode>& dependent : needing.Of(node)) {
      // Work features can be grounded, and what stands below the end of the part is nobody's business now.
      if (nodes.Contains(dependent) || UloRef<QNxGeometry3>(dependent) || IsBelowEnd(dependent)) continue;
      (dependents && tryDependents ? nodes : extension).Add(dependent);
    }
    std::vector<UloRef<QNxSketch>> consumed;
    if (const UloRef<QNxFeature> feature(consumedSketches ? node : nullptr); feature) feature->GetSketches(consumed);
    for (const UloRef<QNxSketch>& sketch : consumed) {
      // If A and B consume the sketch and B joins the set only later, the turn of A leaves the
      // sketch out and the turn of B adds it.
      if (IsOnlyFor(sketch, nodes)) nodes.Add(sketch);
    }
  }
}

// Deletes the given set without adding dependents to it. Sketches that become free are deleted or
// reported, depending on consumedSketches; both output sets may be null.
void QNxFeatureUtil::DeleteNodes(const QNxNodeSet& nodes, bool consumedSketches, QNxNodeSet* shown, QNxNodeSet* shown3d,
                                 QNxNodeSet*) {
  QNxNodeSet sketches;
  Bodies made;
  for (const UloRef<QNxNode>& node : nodes) {
    const UloRef<QNxFeature> feature(node);
    if (!feature) continue;
    const Bodies bodies = GetMadeBodies(feature);
    made.insert(made.end(), bodies.begin(), bodies.end());
    const int changed = feature->GetKind() ? feature->GetKind()->bodyInput : QNxFeatureKind::kNone;
    if (changed >= 0) {  // one of them may have begun with it
      const auto begun = feature->State<QNxBodyStateSet>(static_cast<size_t>(changed));
      if (begun) std::ranges::copy(begun->GetBodies(), std::back_inserter(made));
    }
    std::vector<UloRef<QNxSketch>> consumed;
    feature->GetSketches(consumed);
    for (const UloRef<QNxSketch>& sketch : consumed) {
      if (nodes.Contains(sketch)) continue;
      // Has to happen while the feature still exists. Whether another feature consumes the sketch
      // is asked only after all deletions.
      sketch->SetUnconsumed(feature);
      sketches.Add(sketch);
    }
  }
  // All children are released before the first deletion, because this step reads the browser
  // parents of nodes that are about to go.
  for (const UloRef<QNxNode>& node : nodes) ReleaseChildren(node, nodes);
  for (const UloRef<QNxNode>& node : nodes) Delete(node);
  for (const UloRef<QNxNode>& node : sketches) {
    const UloRef<QNxSketch> sketch(node);
    if (!sketch || sketch->IsConsumed()) continue;
    // A shared sketch is kept even if consumed sketches are to go. It loses its shared mark below
    // and is reported like the others that stay.
    if (consumedSketches && !sketch->IsShared()) {
      Delete(sketch);
      continue;
    }
    sketch->MarkNotShared();
    QNxNodeSet* out = UloRef<QNxPlanarSketch>(sketch) ? shown : shown3d;
    if (out) out->Add(sketch);
  }
  // Comes last: a body counts as ended only when its makers, its users and the nodes that name it
  // are gone, sketches included.
  DeleteEnded(made);
}

void QNxFeatureUtil::GetConsumedFeaturesRecursively(const UloRef<QNxNode>& node, QNxNodeSet& consumed, bool own) {
  QNxNodes children;
  QNxBrowserUtil::GetBrowserChildren(node, children);
  for (const UloRef<QNxNode>& child : children) {
    QNxNodeSet parents;
    QNxBrowserUtil::GetBrowserParents(child, parents);
    // With own set, a child that has a second browser parent is left out together with all that is
    // reached only through it.
    if (!IsOneOf<QNxFeature, QNxGeometry3>(child) || (own && parents.Count() > 1)) continue;
    // Add gives false for a node that is already there, which keeps shared children from being
    // walked twice and ends cycles.
    if (consumed.Add(child)) GetConsumedFeaturesRecursively(child, consumed, own);
  }
}

QNxNodes QNxFeatureUtil::GetConsumingSketchesOfSBDef(const UloRef<QNxNode>& definition) {
  QNxNodeSet sketches;
  for (const UloRef<QNxNode>& user : definition ? definition->Users() : QNxNodes()) {
    // Several instances in one sketch yield that sketch once, because the result is collected in a
    // set.
    if (const UloRef<QNxRigidSetInstance2> shown(user); shown) sketches.Add(shown->GetPlanarSketch());
  }
  return sketches.Nodes();
}

QNxNodeSet QNxFeatureUtil::GetHidden(const UloRef<QNxFeature>& feature) {
  const QNxFeatureKind* kind = feature->GetKind();
  if (!kind || kind->hidden < 0) return {};
  const UloRef<QNxBool> hides = kind->hides < 0 ? nullptr : feature->State<QNxBool>(static_cast<size_t>(kind->hides));
  // Both negative values of hides lead to hiding without a look at a state. From 0 on, the state
  // at that position must exist and be true.
  if (kind->hides >= 0 && !(hides && hides->GetValue())) return {};

  QNxNodeSet hidden;
  const UloRef<QNxState> state = feature->GetStates()[static_cast<size_t>(kind->hidden)];
  if (const UloRef<QNxBodyStateSet> bodies(state); bodies) hidden.Add(bodies->GetBodies());
  if (const UloRef<QNxFillDrainLimitEntitySet> limits(state); limits) {
    for (const UloRef<QNxFillDrainLimitEntity>& limit : limits->GetLimitEntities()) hidden.Add(limit->GetEntity());
  }
  // A body that the feature changes is not hidden by it, even if it is listed among the hidden
  // ones.
  const auto changed = feature->State<QNxMatchedBody>(static_cast<size_t>(kind->bodyInput));
  if (changed) hidden.Remove(changed->GetBody());
  return hidden;
}

QNxNodeSet QNxFeatureUtil::GetHidden(const UloRef<QNxPart>& part) {
  QNxNodeSet hidden;
  const std::vector<UloRef<QNxFeature>> features = part ? part->GetAllFeatures() : std::vector<UloRef<QNxFeature>>();
  // One feature that hides a body is enough: the results are joined, and no later feature takes a
  // body out again.
  for (const UloRef<QNxFeature>& feature : features) hidden.Add(GetHidden(feature));
  return hidden;
}
