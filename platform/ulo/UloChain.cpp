#include "ulo/UloChain.h"

#include <unordered_map>

#include "ulo/UloIDed.h"

namespace {
struct Kind {
  const UloMetaType* (*type)();
  UloChain::Next next;
};
std::vector<Kind>& Kinds() {
  static auto* kinds = new std::vector<Kind>;
  return *kinds;
}

// Goes from object to object, without a call for each: a chain may be long.
class Walk {
 public:
  Walk(const Kind& kind, std::vector<UloIDed*>& rings) : kind_(kind), rings_(rings) {}

  void From(UloIDed* object) {
    Enter(object);
    while (!path_.empty()) {
      Step& last = path_.back();
      if (last.next.empty()) {
        isDone_[last.object] = true;
        path_.pop_back();
        continue;
      }
      const UloRefBase next = last.next.back();
      last.next.pop_back();
      if (!next.IsLoaded() || next.Segment() != object->Segment()) continue;
      const auto known = isDone_.find(next.Target());
      if (known == isDone_.end()) {
        Enter(next.Target());
      } else if (!known->second) {
        rings_.push_back(last.object);
        last.next.clear();
      }
    }
  }

 private:
  struct Step {
    UloIDed* object;
    UloChain::Refs next;
  };

  void Enter(UloIDed* object) {
    if (!kind_.type()->IsMetaBaseOf(object->GetMeta()) || isDone_.contains(object)) return;
    UloChain::Refs next;
    kind_.next(*object, next);
    if (next.empty()) return;
    isDone_[object] = false;
    path_.push_back({object, std::move(next)});
  }

  const Kind& kind_;
  std::vector<UloIDed*>& rings_;
  std::vector<Step> path_;
  std::unordered_map<const UloIDed*, bool> isDone_;  // or on the path
};
}  // namespace

UloChain::UloChain(const UloMetaType* (*type)(), Next next) { Kinds().push_back({type, next}); }

std::vector<UloIDed*> UloChain::FindRings(const std::vector<UloIDed*>& objects) {
  std::vector<UloIDed*> rings;
  for (const Kind& kind : Kinds()) {
    Walk walk(kind, rings);
    for (UloIDed* object : objects) walk.From(object);
  }
  return rings;
}
