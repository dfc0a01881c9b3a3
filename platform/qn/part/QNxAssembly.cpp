/*
 * Resolves the tree of components in an assembly. An instance leads through its definition to a
 * component, which may be a part, another assembly, or null while its file is closed. Paths are
 * lists of instance ids from the outside in; Follow walks them, and the lookups by path judge its
 * result by its length. The other queries descend through the instances themselves and pass over
 * components that are not open.
 */
#include "qn/part/QNxAssembly.h"

#include <algorithm>
#include <functional>
#include <set>

#include "qn/part/QNxEntityCopy.h"
#include "qn/part/QNxPart.h"
#include "ulo/UloGeometry.h"
#include "ulo/UloStream.h"

ULO_REGISTER(QNxAssembly)
ULO_REGISTER(QNxComponentDef)
ULO_REGISTER(QNxComponentInstance)

UloRef<QNxComponent> QNxComponentDef::GetComponent() const {
  // Without a file reference, or before the function is installed, the stored component is the
  // answer; otherwise the open file decides.
  if (!file_.Get() || !s_pOpenComponentFn) return component_;
  if (const UloRef<QNxComponent> open = s_pOpenComponentFn(file_); open) return open;
  // Its document may be open all the same: saved under another name, it is another component.
  return component_.Get() ? UloRef<QNxComponent>() : component_.Get();
}

UloRef<QNxComponent> QNxComponentInstance::GetComponent() const {
  return definition_.Get() ? definition_->GetComponent() : UloRef<QNxComponent>();
}

HWxResult QNxAssembly::UpdateComponent(bool all, QNxComputeContext* context) {
  HWX_TRY(QNxFollowLinks(UloRef<QNxAssembly>(this)));
  return QNxComponent::UpdateComponent(all, context);
}

UloRef<QNxComponentInstance> QNxAssembly::AddInstance(const UloRef<QNxComponentDef>& definition,
                                                      const WrgMatrix3d& place) {
  return QNx::Make<QNxComponentInstance>(GetFragment(), definition, place);
}

std::vector<UloRef<QNxComponentInstance>> QNxAssembly::GetInstances() const {
  std::vector<UloRef<QNxComponentInstance>> instances;
  QNxComponentInstanceIterator all{UloRef<QNxAssembly>(this)};
  while (const UloRef<QNxComponentInstance> instance = all.Next()) instances.push_back(instance);
  return instances;
}

// The instances through which a path leads, as far as they are found
std::vector<UloRef<QNxComponentInstance>> QNxAssembly::Follow(const QNxPassiveOccPath& path) const {
  // Collects the instances from the outside in and stops at the first id that cannot be resolved.
  // A result shorter than the path is how callers learn that it broke off.
  std::vector<UloRef<QNxComponentInstance>> instances;
  UloRef<QNxComponent> component(this);
  for (const uint32_t id : path.Instances()) {
    const UloRef<QNxFragment> fragment = QNxFragment::Of(component);
    // An id is unique only within its fragment, so it is looked up in the fragment of the
    // component reached so far. A node that is no instance gives null as well.
    const UloRef<QNxComponentInstance> instance(fragment ? fragment->GetNode(id) : nullptr);
    if (!instance) break;
    instances.push_back(instance);
    component = instance->GetComponent();
  }
  return instances;
}

UloRef<QNxComponentInstance> QNxAssembly::FindInstance(const QNxPassiveOccPath& path) const {
  const auto instances = Follow(path);
  // The length must match, or a path {3, 7} of which only 3 is found would wrongly answer instance
  // 3. An empty path gives null.
  return instances.empty() || instances.size() < path.Instances().size() ? nullptr : instances.back();
}

bool QNxAssembly::IsGone(const QNxPassiveOccPath& path) const {
  const auto instances = Follow(path);
  // For {3, 7} with only 3 found, 7 is gone if the component of 3 is open; if that is null, its
  // file is closed and nothing can be said. When even 3 is missing, it is gone, since this
  // assembly itself is at hand.
  return instances.size() < path.Instances().size() && (instances.empty() || instances.back()->GetComponent());
}

UloRef<QNxPart> QNxAssembly::FindPart(const QNxPassiveOccPath& path) const {
  const UloRef<QNxComponentInstance> instance = FindInstance(path);
  // The conversion gives null when the path ends at an assembly.
  return UloRef<QNxPart>(instance ? instance->GetComponent() : nullptr);
}

WrgMatrix3d QNxAssembly::GetPlace(const QNxPassiveOccPath& path) const {
  WrgMatrix3d place;
  // Inner places multiply from the right: {3, 7} gives place(3) * place(7), so a point is moved by
  // 7 first. A path that breaks off gives the product up to there.
  for (const UloRef<QNxComponentInstance>& instance : Follow(path)) place = place * instance->GetPlace();
  return place;
}

std::vector<QNxPlacedPart> QNxAssembly::GetParts() const {
  std::vector<QNxPlacedPart> parts;
  for (const UloRef<QNxComponentInstance>& instance : GetInstances()) {
    const UloRef<QNxComponent> component = instance->GetComponent();
    if (const UloRef<QNxPart> part(component); part) {
      parts.push_back({QNxOccurrencePath({instance->GetNodeId()}), instance->GetPlace(), part});
    }
    const UloRef<QNxAssembly> inner(component);
    // Inner paths and places are relative to the inner assembly, so both get this instance in
    // front: {7} under instance 3 becomes {3, 7}. The recursion needs an assembly that does not
    // contain itself; see HasCircle.
    for (QNxPlacedPart& placed : inner ? inner->GetParts() : std::vector<QNxPlacedPart>()) {
      placed.path.PushFront(instance->GetNodeId());
      placed.place = instance->GetPlace() * placed.place;
      parts.push_back(std::move(placed));
    }
  }
  return parts;
}

std::vector<UloRef<QNxAssembly>> QNxAssembly::GetAssemblies() const {
  std::vector<UloRef<QNxAssembly>> all{UloRef<QNxAssembly>(this)};
  // Goes by index because the list grows during the loop, which would invalidate iterators. The
  // search for duplicates also makes it end when assemblies contain each other.
  for (size_t i = 0; i < all.size(); ++i) {
    for (const UloRef<QNxComponentInstance>& instance : all[i]->GetInstances()) {
      const UloRef<QNxAssembly> inner(instance->GetComponent());
      if (inner && std::ranges::find(all, inner) == all.end()) all.push_back(inner);
    }
  }
  return all;
}

bool QNxAssembly::HasCircle() const {
  std::vector<UloRef<QNxAssembly>> above;
  std::set<UloRef<QNxAssembly>> seen;
  const std::function<bool(const UloRef<QNxAssembly>&)> leadsBack = [&](const UloRef<QNxAssembly>& assembly) {
    // This test must come before the one on seen, which holds the assemblies above as well and
    // would answer false for a circle.
    if (std::ranges::find(above, assembly) != above.end()) return true;
    // Met before but not above: used twice without a circle, as D is when A holds B and C and both
    // hold D. It need not be searched again.
    if (!seen.insert(assembly).second) return false;
    above.push_back(assembly);
    for (const UloRef<QNxComponentInstance>& instance : assembly->GetInstances()) {
      const UloRef<QNxAssembly> inner(instance->GetComponent());
      if (inner && leadsBack(inner)) return true;
    }
    above.pop_back();
    return false;
  };
  return leadsBack(UloRef<QNxAssembly>(this));
}
