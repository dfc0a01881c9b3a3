/*
 * Holds the browser's tree as links that both ends store: a parent lists its children, and a child
 * its parents. Link and Unlink change the list of children, and AddChild and RemoveChild add the
 * events around them. An entry can observe its subject and one other entry; the wish is stored at
 * once, but the registration waits until Appeared has marked the object complete. Paths are found
 * by following the stored links up or down.
 */
#include "lh/LHxEntry.h"

#include <algorithm>
#include <charconv>
#include <unordered_set>

#include "lh/LHxAbsPath.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxContext.h"
#include "lh/LHxVisitor.h"
#include "ulo/Ulo.h"
#include "ulo/UloChain.h"
#include "ulo/UloLinks.h"
#include "ulo/UloStream.h"

ULO_REGISTER(LHxEntry)

bool LHxChildEvent::Equal(const UloEvent& other) const {
  auto* event = dynamic_cast<const LHxChildEvent*>(&other);
  return event && UloEvent::Equal(other) && event->child_ == child_;
}

LHxEntry::LHxEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<UloIDed>& subject) : subject_(subject) {
  if (LHxArrangement* top = arrangement.Get()) top->AddTop(this);
}

LHxEntry::LHxEntry(const UloRef<LHxEntry>& parent, const UloRef<UloIDed>& subject, const UloRef<LHxEntry>& anchor,
                   bool before)
    : subject_(subject) {
  // Linked without an event, because the object is still under construction; Appeared sends it
  // later.
  if (LHxEntry* above = parent.Get()) newChild_ = above->Link(this, anchor, before);
}

static const UloChain parents(&LHxEntry::Meta, [](const UloIDed& entry, UloChain::Refs& next) {
  const LHxEntry::Entries& all = static_cast<const LHxEntry&>(entry).Parents();
  next.assign(all.begin(), all.end());
});
static const UloChain children(&LHxEntry::Meta, [](const UloIDed& entry, UloChain::Refs& next) {
  // The qualified call goes past overrides of Children and gives the stored list, not what a class
  // chooses to show.
  const LHxEntry::Entries& all = static_cast<const LHxEntry&>(entry).LHxEntry::Children({});
  next.assign(all.begin(), all.end());
});

// Rows of a module that is not loaded are left out.
static void DropUnknown(UloField<LHxEntry::Entries>& entries) {
  // Backwards, so that an erased place does not shift those still to be looked at.
  for (size_t at = entries.size(); at-- > 0;) {
    if (entries.Get()[at].IsTargetBogus()) entries.Erase(at);
  }
}

void LHxEntry::Appeared() {
  if (!complete_) {
    DropUnknown(parents_);
    DropUnknown(children_);
  }
  // Has to come before the calls of Observe, which does nothing for an incomplete object. They
  // make up for observations that were asked for in a constructor.
  complete_ = true;
  if (observesSubject_) Observe(subject_.Get());
  if (observed_.Get()) Observe(observed_.Get());
  // The exchange lets the event go out once, even if Appeared runs again.
  if (std::exchange(newChild_, false) && !parents_.empty()) {
    UloNotifier::NotifyOf(LHxAddChildEvent(parents_->front(), this), UloNotifier::kPost);
  }
}

void LHxEntry::OnDelete() {
  if (LHxArrangement* top = arrangement_.Get().Get()) top->RemoveTop(this);
  // Copies, because GoodbyeChild is virtual and may change the links during the loops. Parents
  // hear of the end through it, without a remove event. Children lose this parent but are not
  // deleted.
  const Entries parents = parents_, children = children_;
  for (const UloRef<LHxEntry>& parent : parents) {
    LHxEntry* above = parent.Get();
    if (above && above->Unlink(this)) above->GoodbyeChild(this);
  }
  for (const UloRef<LHxEntry>& child : children) {
    if (LHxEntry* below = child.Get()) UloRemoveLast(below->parents_, UloRef<LHxEntry>(this));
  }
}

void LHxEntry::SetSubject(const UloRef<UloIDed>& subject) {
  if (subject == subject_.Get()) return;
  const bool observes = observesSubject_;
  // Before the change, since stopping works on the subject that is set at the time.
  StopObservingSubject();
  subject_ = subject;
  if (observes) StartObservingSubject();
}

// A part may have thousands of children, and they hardly move between two questions.
size_t LHxEntry::PlaceOf(const UloRef<LHxEntry>& child) const {
  const Entries& list = children_;
  const LHxEntry* sought = child.Get();
  // Searches outwards from the place where the child was last found: from 4 it looks at 4, 3, 5,
  // 2, 6 and so on. The remembered place is a mere hint; if it is stale, or belongs to another
  // parent, the search takes longer but still covers the whole list.
  size_t up = sought ? std::min(sought->place_, list.size()) : 0, down = up;
  for (; up < list.size() || down > 0; ++up) {
    if (up < list.size() && list[up] == child) break;
    if (down > 0 && list[--down] == child) {
      up = down;
      break;
    }
  }
  if (up >= list.size()) return list.size();
  if (sought) sought->place_ = up;
  return up;
}

bool LHxEntry::Unlink(const UloRef<LHxEntry>& child) {
  const size_t at = PlaceOf(child);
  if (at == children_.size()) return false;
  // Takes away one side of the link; the callers deal with the child's list of parents.
  children_.Erase(at);
  SetModified();
  return true;
}

bool LHxEntry::StandsBelow(const LHxEntry& other) const {
  if (this == &other) return true;
  // Nothing can stand below an entry without children, which spares the climb for a new child.
  if (other.children_.empty()) return false;
  std::vector<const LHxEntry*> above{this};
  // The list grows during the loop, so it is walked by index. An ancestor reached by several ways
  // is entered once.
  for (size_t at = 0; at < above.size(); ++at) {
    for (const UloRef<LHxEntry>& parent : above[at]->parents_) {
      const LHxEntry* next = parent.Get();
      if (next == &other) return true;
      if (next && std::find(above.begin(), above.end(), next) == above.end()) above.push_back(next);
    }
  }
  return false;
}

bool LHxEntry::Link(const UloRef<LHxEntry>& child, const UloRef<LHxEntry>& anchor, bool before) {
  LHxEntry* below = child.Get();
  // Refuses a child that this entry itself stands below, which would close a ring.
  if (!below || AlreadyChild(child) || StandsBelow(*below)) return false;
  size_t at = anchor ? PlaceOf(anchor) : children_.size();
  // With children A and B, anchor A and no flag, the place goes from 0 to 1, between them. For an
  // anchor that is no child it is the end already and stays there.
  if (!before && at < children_.size()) ++at;
  below->parents_.Append(this);
  below->place_ = at;
  children_.Insert(at, child);
  SetModified();
  return true;
}

void LHxEntry::AddChild(const UloRef<LHxEntry>& child, const UloRef<LHxEntry>& anchor, bool before) {
  if (Link(child, anchor, before)) UloNotifier::NotifyOf(LHxAddChildEvent(this, child), UloNotifier::kPost);
}

void LHxEntry::RemoveChild(const UloRef<LHxEntry>& child) {
  const UloRef<LHxEntry> gone = child;  // may be the very reference in the list
  if (!Unlink(gone)) return;
  LHxEntry* below = gone.Get();
  if (!below) return;
  // Both sides are unlinked before the event, so observers see the finished state.
  UloRemoveLast(below->parents_, UloRef<LHxEntry>(this));
  const UloRef<LHxEntry> self(this);
  UloNotifier::NotifyOf(LHxRemoveChildEvent(self, gone), UloNotifier::kPost);
  // An observer may have deleted either one; the references show it, where a bare pointer would
  // not.
  if (self && gone) GoodbyeChild(below);
}

bool LHxEntry::AlreadyChild(const UloRef<LHxEntry>& child) const {
  LHxEntry* below = child.Get();
  // Asks the child, whose list of parents tends to be far shorter than a list of children.
  return below && below->parents_.Contains(UloRef<LHxEntry>(this));
}

void LHxEntry::MoveChild(const UloRef<LHxEntry>& child, const UloRef<LHxEntry>& previous,
                         const UloRef<LHxEntry>& next) {
  const Entries& list = children_;
  const size_t from = PlaceOf(child);
  if (from == list.size() || (from + 1 < list.size() && list[from + 1] == next)) return;
  const size_t after = previous ? PlaceOf(previous) : list.size();
  const size_t before = next ? PlaceOf(next) : list.size();
  const size_t least = after == list.size() ? 0 : after + 1;
  // A child that already stands anywhere between the two stays where it is. With neither given,
  // the range is the whole list and nothing moves.
  if (least <= from && from < before) return;
  size_t to = next ? before : least;
  const UloRef<LHxEntry> moved = child;
  children_.Erase(from);
  // Erasing shifts what stood behind. To bring A between C and D in A B C D, from is 0 and to is
  // 3; after the erase D is at 2, so A goes in there, giving B C A D.
  children_.Insert(from < to ? to - 1 : to, moved);
}

void LHxEntry::Observe(const UloRefBase& source) {
  if (!complete_ || source.IsNull()) return;  // the answer of a class is known when its constructor has ended
  UloEventSet set;
  UloNotifier::ETiming timing = UloNotifier::E_Immediate;
  // A virtual call: in a constructor it would reach the base's version instead of the one of the
  // final class.
  GetEventSet(set, timing);
  UloNotifier::NotifyOnEventTo(source, set, this, timing);
}

void LHxEntry::Ignore(const UloRefBase& source) {
  if (!source.IsNull()) UloNotifier::EraseObserverOf(source, this);
}

void LHxEntry::StartObservingSubject() {
  observesSubject_ = true;
  Observe(subject_.Get());
}

void LHxEntry::StopObservingSubject() {
  if (!observesSubject_) return;
  observesSubject_ = false;
  // If the observed entry is also the subject, the other observation still needs the registration.
  // StopObservingEntry keeps the same rule from its side.
  if (UloRefBase(subject_.Get()) != observed_.Get()) Ignore(subject_.Get());
}

void LHxEntry::StartObservingEntry(const UloRef<LHxEntry>& entry) {
  StopObservingEntry();
  observed_ = entry;
  Observe(entry);
}

void LHxEntry::StopObservingEntry() {
  const UloRef<LHxEntry> observed = observed_;
  observed_ = UloRef<LHxEntry>();
  if (!observesSubject_ || UloRefBase(subject_.Get()) != observed) Ignore(observed);
}

void LHxEntry::GetEventSet(UloEventSet& set, UloNotifier::ETiming& timing) const {
  set = UloEventSet::kPost;
  timing = UloNotifier::E_Immediate;
}

void LHxEntry::SetDescendentsModified() {
  std::unordered_set<UloRef<LHxEntry>> seen;
  Entries below = children_;
  while (!below.empty()) {
    LHxEntry* entry = below.back().Get();
    below.pop_back();
    // An entry with several parents is met more than once, but its children are followed the first
    // time only.
    if (!entry || !seen.insert(entry).second) continue;
    entry->SetModified();
    below.insert(below.end(), entry->children_.begin(), entry->children_.end());
  }
}

void LHxEntry::DeleteViaNotification() {
  // A copy, since RemoveChild takes parents out of the list.
  const Entries parents = parents_;
  for (const UloRef<LHxEntry>& parent : parents) {
    if (parent) parent->RemoveChild(this);
  }
  Ulo::NotifyOfDelete(this);
  Ulo::DeleteASAP(this);
}

namespace {
// Extends a chain of entries by one that it does not hold yet.
template <class Next, class Add>
void Walk(LHxEntry::Entries& chain, const Next& next, const Add& add) {
  const LHxEntry::Entries& further = next(*chain.back());
  bool ends = true;
  for (const UloRef<LHxEntry>& entry : further) {
    // Entries already on the chain are skipped, so a ring cannot keep the recursion going.
    if (!entry || std::find(chain.begin(), chain.end(), entry) != chain.end()) continue;
    ends = false;
    chain.push_back(entry);
    Walk(chain, next, add);
    chain.pop_back();
  }
  // Reports a chain that cannot go on, also when what follows is null or on it already. An entry
  // below A and B, both below R, gives two chains.
  if (ends) add(chain);
}
}  // namespace

std::vector<LHxAbsPath> LHxEntry::BuildPaths() const {
  std::vector<LHxAbsPath> paths;
  Entries chain{this};
  Walk(
      chain, [](const LHxEntry& entry) -> const Entries& { return entry.parents_; },
      [&paths](const Entries& upwards) {
        // The chain runs from the entry to its root, so it is reversed, and the arrangement is
        // that of the last one reached.
        paths.emplace_back(upwards.back()->arrangement_, Entries(upwards.rbegin(), upwards.rend()));
      });
  return paths;
}

std::vector<LHxAbsPath> LHxEntry::BuildPathsDownwards() const {
  std::vector<LHxAbsPath> paths;
  Entries chain{this};
  Walk(
      chain, [](const LHxEntry& entry) -> const Entries& { return entry.children_; },
      [&](const Entries& downwards) { paths.emplace_back(arrangement_, downwards); });
  return paths;
}

std::wstring LHxEntry::MakeFromPrefix(const std::wstring& prefix, int number, const std::wstring& suffix) {
  return prefix + std::to_wstring(number) + suffix;
}

bool LHxEntry::MatchesPrefix(const std::wstring& text, const std::wstring& prefix, short* number,
                             std::wstring* rest) const {
  if (!text.starts_with(prefix)) return false;
  size_t end = prefix.size();
  int value = 0;
  for (; end < text.size() && text[end] >= L'0' && text[end] <= L'9'; ++end) {
    value = value * 10 + (text[end] - L'0');
    // Tested at each digit, so the value stays below 327680 and cannot overflow an int.
    if (value > SHRT_MAX) return false;
  }
  const size_t digits = end - prefix.size();
  // The prefix needs a number behind it: 0 is accepted, 07 is not. For Body12b with the prefix
  // Body the number is 12 and the rest is b.
  if (!digits || (digits > 1 && text[prefix.size()] == L'0')) return false;  // would not be written so
  // Either pointer may be null, and neither target is written when the match fails.
  if (number) *number = static_cast<short>(value);
  if (rest) *rest = text.substr(end);
  return true;
}

void LHxEntry::DebugAccept(LHxVisitor* visitor, CStringArray& lines, const LHxContext& context) {
  lines.push_back(Dump_Name());
  lines.push_back(Text(context));
  // The visitor comes after the name and the text, so its lines follow them.
  if (visitor) visitor->Visit(this, lines, context);
}
