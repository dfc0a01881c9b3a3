/*
 * Keeps a part's features in a map sorted by path and looks after their lifetime: a feature that
 * is replaced or removed is deleted, and OnDelete deletes those that are left.
 */
#include "zo/handles/ZOxBrepComponent.h"

#include "ulo/Ulo.h"

ULO_REGISTER(ZOxBrepFeature)
ULO_REGISTER(ZOxBrepComponent)

ZOxBrepFeature* ZOxBrepComponent::GetFeature(const Path& path) const {
  const auto found = features_->find(path);
  return found == features_->end() ? nullptr : found->second.Get();
}

bool ZOxBrepComponent::GetFeatureTypes(const Path& path, std::vector<std::uint16_t>& types) const {
  types.clear();
  Path level;
  // Looks up each leading part of the path: for {5, 2} first {5}, then {5, 2}.
  for (const std::uint32_t id : path) {
    level.push_back(id);
    const ZOxBrepFeature* feature = GetFeature(level);
    if (!feature) return false;
    types.push_back(feature->GetType());
  }
  return true;
}

void ZOxBrepComponent::Add(const Path& path, const UloRef<ZOxBrepFeature>& feature) {
  if (path.empty()) return;
  ZOxBrepFeature* old = GetFeature(path);
  // Putting the same feature in its place again must not delete it.
  if (old && old != feature.Get()) Ulo::Delete(UloRefBase(old));
  features_.Put(path, feature);
}

void ZOxBrepComponent::Remove(std::uint32_t id) {
  // Sorted paths keep a feature and its inside together: {5}, {5, 2}, {5, 2, 1}, then {6}. The
  // search starts anew each time because the entry found is dropped.
  for (auto found = features_->lower_bound({id}); found != features_->end() && found->first.front() == id;
       found = features_->lower_bound({id})) {
    const UloRef<ZOxBrepFeature> feature = found->second;
    features_.Drop(found->first);
    Ulo::Delete(feature);
  }
}

void ZOxBrepComponent::OnDelete() {
  for (const auto& [path, feature] : features_) Ulo::Delete(feature);
}
