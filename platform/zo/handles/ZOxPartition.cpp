/*
 * Gives all partitions of a segment one shared pointer to it, which is set to null when the
 * segment goes, so that every copy notices. A keeper object placed in the segment does this from
 * its destructor. Separately, each thread has a chain of active partitions, the innermost of which
 * decides.
 */
#include "zo/handles/ZOxPartition.h"

#include <mutex>
#include <unordered_map>

#include "ulo/Ulo.h"
#include "zo/handles/BodyRecord.h"
#include "zo/handles/ZOxENTITY.h"

namespace {

using Place = std::shared_ptr<UloSegment*>;

struct Places {
  std::mutex lock;
  std::unordered_map<UloSegment*, Place> bySegment;
};
Places& AllPlaces() {
  // Never deleted, so that keepers destroyed late in the process still find the lock and the map.
  static auto* places = new Places;
  return *places;
}

// Lives in a segment and tells its partition when the segment goes.
struct PlaceKeeper {
  explicit PlaceKeeper(Place place) : place(std::move(place)) {}
  ~PlaceKeeper() {
    const std::scoped_lock lock(AllPlaces().lock);
    // The entry must go, or a new segment at the same address would get the old place.
    AllPlaces().bySegment.erase(*place);
    *place = nullptr;
  }
  Place place;
};

thread_local ZOxSetActivePartition* innermost = nullptr;

}  // namespace

ZOxPartition::ZOxPartition(UloSegment* segment) {
  if (!segment) return;
  const std::scoped_lock lock(AllPlaces().lock);
  // An unknown segment gets an empty entry here, filled just below; a known one hands out the
  // place it has, with no second keeper.
  Place& place = AllPlaces().bySegment[segment];
  if (!place) {
    place = std::make_shared<UloSegment*>(segment);
    Ulo::New<PlaceKeeper>(segment, place);
  }
  segment_ = place;
}

const ZOxScratchPartition& ZOxScratchPartition::GetScratchPartition() {
  static const ZOxScratchPartition scratch(Ulo::TransientSegment());
  return scratch;
}

// Remembers the one active before and takes its place; the destructor puts it back, so these
// objects must go in reverse order of their making.
ZOxSetActivePartition::ZOxSetActivePartition(ZOxPartition partition)
    : partition_(std::move(partition)), outer_(std::exchange(innermost, this)) {}

ZOxSetActivePartition::ZOxSetActivePartition(const ZOxENTITY& body) : ZOxSetActivePartition(zox::PartitionOf(body)) {}

ZOxSetActivePartition::~ZOxSetActivePartition() { innermost = outer_; }

ZOxPartition ZOxSetActivePartition::Active() {
  // A null innermost partition leads straight to the scratch partition; the outer ones are not
  // asked.
  if (innermost && !innermost->partition_.IsNull()) return innermost->partition_;
  return ZOxScratchPartition::GetScratchPartition();
}

ZOxPartition zox::PartitionOf(const ZOxENTITY& entity) {
  return entity.Record() ? entity.Record()->Partition() : ZOxPartition();
}

ZOxPartition zox::PartitionOfUloSegmented(UloSegment* segment) { return ZOxPartition(segment); }
