/*
 * Gives the kinds of geometry in a construction environment a browser row each. A row takes its
 * count from the collector that is its subject, while its state is kept as bits in flags_. The
 * kinds stand in one macro table, which is expanded here into classes and in the source file into
 * registration and creation.
 */
#pragma once

#include "lh/YLxEntries.h"
#include "others/oy/OYxCollector.h"

// Row for one kind of geometry of a construction environment, with its count behind the label.
class EVxSubGroupEntry : public YLxConstructionEntry {
  ULO_PERSISTENT(EVxSubGroupEntry, YLxConstructionEntry, 1)

 public:
  enum EEntryFlag : std::uint32_t { kNoGeometry = 1, kCollectorEmpty = 2, kShown = 16 };

  using YLxConstructionEntry::YLxConstructionEntry;

  UloRef<OYxCollector> GetCollector() const { return UloRef<OYxCollector>(Subject()); }
  // The groups of a bucket, in their order.
  static std::vector<UloRef<EVxSubGroupEntry>> AddGroups(const UloRef<YLxBucketEntry>& bucket);

  // The test for a collector belongs here because the generated CountGeometry methods use it
  // without one.
  std::size_t GetCount() const { return GetCollector() ? CountGeometry() : 0; }
  // True when at least one of the bits is set: with flags 2, asking for 3 answers true.
  bool IsEntryFlagOn(std::uint32_t bits) const { return (flags_ & bits) != 0; }
  void SetEntryFlags(std::uint32_t bits) { flags_ = flags_ | bits; }
  // Leaves the other bits alone: clearing 2 from 18 leaves 16.
  void ClearEntryFlags(std::uint32_t bits) { flags_ = flags_ & ~bits; }
  void Refresh() { SetModified(); }

  std::wstring Text(const LHxContext& context) const override;
  using YLxConstructionEntry::Text;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<YLxConstructionEntry>(this);
    a.Dropped(0, 0, std::uint32_t{0});
    a(flags_);
  }

 protected:
  EVxSubGroupEntry() = default;

 private:
  virtual std::size_t CountGeometry() const = 0;  // of its kind in the collector

  UloField<std::uint32_t> flags_;
};

// Class, label and the count of its kind
#define EVX_GROUP_ENTRIES(Row)                                                                     \
  Row(EVxSolidEntry, 0x604B307F, GetNumAllSolids) Row(EVxSurfaceEntry, 0x604B3080, GetNumAllSurfs) \
      Row(EVxWireEntry, 0x604B3081, GetNumAllWires) Row(EVxDiagEntry, 0x604B307D, GetNumAllSickGeometries)

// The third column must name a count method of OYxCollector, as it becomes the call in
// CountGeometry.
#define EVX_DECLARE(Class, label, count)                                           \
  class Class final : public EVxSubGroupEntry {                                    \
    ULO_PERSISTENT(Class, EVxSubGroupEntry, 0)                                     \
   public:                                                                         \
    using EVxSubGroupEntry::EVxSubGroupEntry;                                      \
                                                                                   \
   private:                                                                        \
    std::size_t CountGeometry() const override { return GetCollector()->count(); } \
  };
EVX_GROUP_ENTRIES(EVX_DECLARE)
#undef EVX_DECLARE
