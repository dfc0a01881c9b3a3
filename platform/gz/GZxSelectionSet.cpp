/*
 * Keeps a list of picks, edits it by what is picked rather than by address, and reports what came
 * or went. The changing methods alter selections_ first and call Tell afterwards, so observers
 * find the set already in its new state. Subtract and Intersect share RemoveUnless and differ only
 * in the test they pass. A change that moves nothing is not reported.
 */
#include "gz/GZxSelectionSet.h"

#include <algorithm>

#include "gz/GZxSelectionSetMgr.h"

namespace {
// The pointers are compared first, so two nulls are equal, while a null and a pick are not.
bool AreEqual(const GZxSelectionSet::Selection& a, const GZxSelectionSet::Selection& b) {
  return a == b || (a && b && a->IsEqual(*b));
}
}  // namespace

GZxSelectionSet::~GZxSelectionSet() {
  // The list is moved out first, so an observer that calls RemoveObserver from OnSetDeleted
  // doesn't disturb the loop.
  std::vector<GZxSelectionSetObserver*> observers = std::move(observers_);
  for (GZxSelectionSetObserver* observer : observers) observer->OnSetDeleted();
}

void GZxSelectionSet::Tell(Notification notification, std::vector<Selection> changed) {
  if (observers_.empty() || changed.empty()) return;
  SmartPtr<GZxSelectionSet> self = RefCount() > 0 ? this : nullptr;  // an observer may let go of the set
  // The change travels in a set of its own that has no observers, so filling and dropping it tells
  // nobody.
  SmartPtr<GZxSelectionSet> told = new GZxSelectionSet;
  told->selections_ = std::move(changed);
  const std::vector<GZxSelectionSetObserver*> observers = observers_;
  for (GZxSelectionSetObserver* observer : observers) {
    // The loop walks a copy because observers may come and go meanwhile. One that an earlier
    // observer removed is skipped here, and one added during the round is not told of this change.
    if (std::find(observers_.begin(), observers_.end(), observer) != observers_.end()) (observer->*notification)(told);
  }
}

template <class Keep>
void GZxSelectionSet::RemoveUnless(Keep keep) {
  // The stable form keeps the order on both sides: if B and D of A, B, C, D are to stay, the list
  // becomes B, D and the report holds A, C.
  auto going = std::stable_partition(selections_.begin(), selections_.end(), keep);
  std::vector<Selection> removed(std::make_move_iterator(going), std::make_move_iterator(selections_.end()));
  selections_.erase(going, selections_.end());
  Tell(&GZxSelectionSetObserver::OnRemoved, std::move(removed));
}

void GZxSelectionSet::Add(const Selection& selection) {
  if (!selection) return;
  selections_.push_back(selection);
  Tell(&GZxSelectionSetObserver::OnAdded, {selection});
}

bool GZxSelectionSet::Remove(const Selection& selection) {
  auto found = std::find_if(selections_.begin(), selections_.end(),
                            [&](const Selection& other) { return AreEqual(other, selection); });
  if (found == selections_.end()) return false;
  // Taken out before the erase, because the caller's reference may point into selections_ itself.
  Selection removed = std::move(*found);
  selections_.erase(found);
  Tell(&GZxSelectionSetObserver::OnRemoved, {removed});
  return true;
}

void GZxSelectionSet::RemoveAll() { Tell(&GZxSelectionSetObserver::OnRemoved, std::exchange(selections_, {})); }

bool GZxSelectionSet::Contains(const Selection& selection) const {
  return std::any_of(selections_.begin(), selections_.end(),
                     [&](const Selection& other) { return AreEqual(other, selection); });
}

bool GZxSelectionSet::Contains(const GZxSelectionSet& all) const {
  return std::all_of(all.selections_.begin(), all.selections_.end(),
                     [this](const Selection& selection) { return Contains(selection); });
}

void GZxSelectionSet::Union(const GZxSelectionSet& other) {
  std::vector<Selection> added;
  for (const Selection& selection : std::vector<Selection>(other.selections_)) {
    // Contains sees what this loop has added so far, so two equal picks in the other set are added
    // once.
    if (Contains(selection)) continue;
    selections_.push_back(selection);
    added.push_back(selection);
  }
  Tell(&GZxSelectionSetObserver::OnAdded, std::move(added));
}

void GZxSelectionSet::Subtract(const GZxSelectionSet& other) {
  // RemoveUnless would search the very list that it is rearranging, so the set itself is handled
  // apart.
  if (&other == this) return RemoveAll();
  RemoveUnless([&other](const Selection& selection) { return !other.Contains(selection); });
}

void GZxSelectionSet::Intersect(const GZxSelectionSet& other) {
  if (&other == this) return;
  RemoveUnless([&other](const Selection& selection) { return other.Contains(selection); });
}

void GZxSelectionSet::SetSelections(const GZxSelectionSet& other) {
  if (&other == this) return;
  // Both steps are done before anyone is told, so OnRemoved already finds the new content. Picks
  // in both sets are reported twice: going from A, B to B, C tells that A, B went and then that B,
  // C came.
  std::vector<Selection> removed = std::exchange(selections_, other.selections_);
  Tell(&GZxSelectionSetObserver::OnRemoved, std::move(removed));
  Tell(&GZxSelectionSetObserver::OnAdded, selections_);
}

SmartPtr<GZxSelectionSet> GZxSelectionSetMgr::Get(const std::wstring& name, bool create, int) {
  auto found = sets_.find(name);
  if (found != sets_.end()) return found->second;
  return create ? Add(name) : nullptr;
}

void GZxSelectionSet::AddObserver(GZxSelectionSetObserver* observer) { observers_.push_back(observer); }

// Takes out each registration of the observer, however often it was added.
void GZxSelectionSet::RemoveObserver(GZxSelectionSetObserver* observer) { std::erase(observers_, observer); }
