/*
 * Keeps a two-way table between objects and the request-and-index names that lines use for them.
 * Register fills both directions and, while a request runs, logs what it displaced; RunBegins
 * empties that log, RequestEnds releases the names to other lines, and RunFails plays the log
 * backwards. Pairs are also kept by database, so that Forget can drop those of one that closes and
 * Saved can note them by path, segment and id for FormerNameOf.
 */
#include "gz/transcript/GZxTranscriptRefs.h"

#include "gz/GZxRequestRun.h"
#include "ulo/Ulo.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloLost.h"

void GZxTranscriptRefs::Register(const Name& name, const Ref& object) {
  // Null for an unknown name changes nothing; null for a known one goes on, to take the old object
  // off it.
  if (object.IsNull() && !objects_.contains(name)) return;
  Registration registration{name, object, std::nullopt, std::nullopt, GZxRequestRun::Depth()};
  auto [known, isNew] = objects_.try_emplace(name, object);
  if (!isNew) {
    registration.objectBefore = std::exchange(known->second, object);
    auto before = names_.find(*registration.objectBefore);
    // The old object may have got a later name meanwhile, which must stay.
    if (before != names_.end() && before->second == name) names_.erase(before);
  }
  if (!object.IsNull()) {
    auto [named, isFirst] = names_.try_emplace(object, name);
    if (!isFirst) registration.nameBefore = std::exchange(named->second, name);
    ofDatabase_[Ulo::DatabaseOf(object)].emplace_back(name, object);
  }
  if (GZxRequestRun::IsRunning()) registrations_.push_back(std::move(registration));
}

std::optional<GZxTranscriptRefs::Name> GZxTranscriptRefs::NameOf(const Ref& object) const {
  auto found = names_.find(object);
  if (found == names_.end()) return std::nullopt;
  // The line of the running request is replayed before that request gives any names.
  if (GZxRequestRun::IsRunning()) {
    // The first match counts: if 7.1 and then 7.2 are given to an object known as 5.1, only the
    // first registration still holds 5.1.
    for (const Registration& registration : registrations_) {
      if (registration.depth == GZxRequestRun::Depth() && registration.object == object) return registration.nameBefore;
    }
  }
  return found->second;
}

GZxTranscriptRefs::Ref GZxTranscriptRefs::Find(const Name& name) const {
  auto found = objects_.find(name);
  return found == objects_.end() || !found->second.HasTarget() ? Ref() : found->second;
}

GZxTranscriptRefs::Ref GZxTranscriptRefs::Lose(std::wstring_view text) {
  lost_.emplace_back(text);
  // Numbers start at 1, so the first lost text, at index 0, becomes Lost(1); TextOf counts the
  // same way.
  return Ref::Trusted(Ulo::Lost(static_cast<std::uint32_t>(lost_.size())));
}

std::wstring GZxTranscriptRefs::TextOf(const Ref& lost) const {
  for (std::size_t i = 0; i < lost_.size(); ++i) {
    if (lost == Ulo::Lost(static_cast<std::uint32_t>(i + 1))) return lost_[i];
  }
  return {};
}

void GZxTranscriptRefs::Clear() {
  objects_.clear();
  names_.clear();
  formerNames_.clear();
  lost_.clear();
}

void GZxTranscriptRefs::Forget(const UloDatabase* database) {
  const auto refs = ofDatabase_.extract(database);
  if (refs.empty()) return;
  for (const auto& [name, object] : refs.mapped()) {
    if (auto known = objects_.find(name); known != objects_.end() && known->second == object) objects_.erase(known);
    names_.erase(object);
  }
}

void GZxTranscriptRefs::Saved(const UloDatabase* database, const std::wstring& path) {
  const auto refs = ofDatabase_.find(database);
  if (refs == ofDatabase_.end()) return;
  std::map<Place, Name>& former = formerNames_[path];
  for (const auto& [name, object] : refs->second) {
    // An object with several names is noted under its latest only, as the older pairs stay in the
    // list.
    if (!object.HasTarget() || NameOf(object) != name) continue;
    const UloAddress address = UloDatabase::AddressOf(object);
    former[{address.segment, address.id}] = name;
  }
}

std::optional<GZxTranscriptRefs::Name> GZxTranscriptRefs::FormerNameOf(const Ref& object) const {
  const UloDatabase* database = formerNames_.empty() ? nullptr : Ulo::DatabaseOf(object);
  const auto file = database ? formerNames_.find(database->Path()) : formerNames_.end();
  if (file == formerNames_.end()) return std::nullopt;
  const UloAddress address = UloDatabase::AddressOf(object);
  const auto former = file->second.find({address.segment, address.id});
  if (former == file->second.end()) return std::nullopt;
  return former->second;
}

void GZxTranscriptRefs::RequestEnds(int depth) {
  for (Registration& registration : registrations_) {
    if (registration.depth >= depth) registration.depth = 0;
  }
}

void GZxTranscriptRefs::RunFails() {
  // Newest first, since each entry knows only the state just before it.
  for (; !registrations_.empty(); registrations_.pop_back()) {
    const Registration& last = registrations_.back();
    if (last.nameBefore) {
      names_[last.object] = *last.nameBefore;
    } else {
      names_.erase(last.object);
    }
    if (!last.objectBefore) {
      objects_.erase(last.name);
      continue;
    }
    objects_[last.name] = *last.objectBefore;
    // If the earlier object has a name in the table, that one is kept.
    if (!last.objectBefore->IsNull()) names_.try_emplace(*last.objectBefore, last.name);
  }
}
