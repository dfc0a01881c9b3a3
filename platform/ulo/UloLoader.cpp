/*
 * Turns a segment into bytes with a checksum and back. Saving writes the body first and collects
 * the classes and foreign targets that it mentions, then puts their tables in a head before it.
 * Loading checks mark and sum, makes all objects empty, fills their fields, takes out those that
 * form rings and finally notifies the rest. A failure while the objects are made unloads the
 * segment; later ones cost single objects, and the first of them is reported in `partial`.
 */
#include "ulo/UloLoader.h"

#include <cstring>
#include <unordered_map>
#include <unordered_set>

#include "ulo/Ulo.h"
#include "ulo/UloChain.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloDump.h"
#include "ulo/UloException.h"
#include "ulo/UloLater.h"
#include "ulo/UloObservation.h"
#include "ulo/UloStream.h"

namespace {
constexpr HWxSource Fail{"ulo\\UloLoader"};
constexpr uint32_t kDamaged = 0xE04BF001, kTooNew = 0xE04BF002;
constexpr uint32_t kMark = 0x334F4C55, kMarkWithoutName = 0x324F4C55;
// Four bytes of mark and eight of checksum; the sum covers everything behind these twelve bytes.
constexpr size_t kHead = sizeof(uint32_t) + sizeof(uint64_t);
// Tells the two kinds of stored reference apart. Id 6 of the own segment is stored as 7, the third
// target elsewhere as 0x80000002, and 0 is no reference.
constexpr uint32_t kForeign = 0x80000000;
constexpr uint16_t kNoClass = 0xFFFF;

// Mixes in eight bytes at a time and the remainder as a word filled up with zeros: 20 bytes make
// two full words and one with four bytes. The size is part of the start value, so contents that
// differ only in zeros at the end don't look alike to the last step.
uint64_t Checksum(const std::byte* data, size_t size) {
  uint64_t sum = 0x9E3779B97F4A7C15u ^ size;
  auto mix = [&sum](uint64_t word) {
    sum = (sum ^ word) * 0xFF51AFD7ED558CCDu;
    sum ^= sum >> 32;
  };
  for (; size >= 8; data += 8, size -= 8) {
    uint64_t word;
    std::memcpy(&word, data, 8);
    mix(word);
  }
  uint64_t rest = 0;
  std::memcpy(&rest, data, size);
  mix(rest);
  return sum;
}

// References are stored as the id in the own segment, or as the place in the list of targets elsewhere.
class TargetWriter final : public UloRefWriter {
 public:
  TargetWriter(const UloSegment& own, const std::unordered_set<uint64_t>& passing) : own_(&own), passing_(passing) {}

  void Write(UloBaseStream& stream, const UloRefBase& ref) override {
    // What will not be there after loading is stored as null: lost targets and objects that are
    // not saved.
    if (ref.IsNull() || !ref.HasTarget() || Passes(ref)) {
      stream.Put(uint32_t{0});
    } else if (ref.Segment() == own_ && !ref.IsTargetBogus()) {
      stream.Put(ref.Id() + 1);
    } else {
      // A target that is known already keeps its place, so each is listed once however often it is
      // referred to.
      auto [place, added] = places_.emplace(ref.Key(), static_cast<uint32_t>(targets_.size()));
      if (added) targets_.push_back(ref);
      stream.Put(kForeign | place->second);
    }
  }
  uint16_t ClassOf(const UloMetaType* type) {
    if (!type) return kNoClass;
    auto [place, added] = classPlaces_.emplace(type, static_cast<uint16_t>(classes_.size()));
    if (added) classes_.push_back(type);
    return place->second;
  }
  void PutTables(UloBaseStream& head, const UloRevisions& older) {
    // The targets go to a stream of their own, because ClassOf may still add classes while they
    // are written, and the class table has to stand before them.
    UloBaseStream targets(*this);
    targets.Put(static_cast<uint32_t>(targets_.size()));
    for (const UloRefBase& ref : targets_) {
      UloAddress address = UloDatabase::AddressOf(ref);
      if (address.database == own_->Database()->GetGuid()) address.database = {};  // also right in a copy of the file
      targets.Put(address.database);
      targets.Put(address.segment);
      targets.Put(address.id);
      targets.Put(ClassOf(ref.TypeOf()));
    }
    head.Put(static_cast<uint16_t>(classes_.size()));
    for (const UloMetaType* type : classes_) {
      std::vector<std::pair<std::string, uint16_t>> chain;
      // The class itself comes first, then its bases up to the root. GetTables takes the first
      // name for the class of the object.
      for (const UloMetaType* base = type; base; base = base->Base()) {
        chain.emplace_back(base->Name(), older.Find(base->Name(), base->GetRevID()));
      }
      for (const auto& removed : older) {
        // Classes in `older` that don't exist any more are added to every chain; the reader
        // collects them in `removed`.
        if (!UloMetaType::Get(removed.first)) chain.push_back(removed);
      }
      head.Put(static_cast<uint16_t>(chain.size()));
      for (const auto& level : chain) head.Put(level);
    }
    head.PutBytes(targets.Data(), targets.Size());
  }

 private:
  bool Passes(const UloRefBase& ref) const {
    if (ref.Segment() != own_) return ref.Segment() && ref.Segment()->IsTransient();
    return !passing_.empty() && passing_.contains(ref.Key());
  }

  const UloSegment* own_;
  const std::unordered_set<uint64_t>& passing_;  // objects of the segment that are not saved
  std::vector<UloRefBase> targets_;
  std::unordered_map<uint64_t, uint32_t> places_;
  std::vector<const UloMetaType*> classes_;
  std::unordered_map<const UloMetaType*, uint16_t> classPlaces_;
};

class TargetReader final : public UloRefReader {
 public:
  explicit TargetReader(UloSegment& own) : own_(&own) {}

  UloRefBase Read(UloStream& stream) override {
    auto place = stream.Get<uint32_t>();
    if (!place) return {};
    if (place & kForeign) {
      place &= ~kForeign;
      if (place >= targets_.size()) UloStream::Damaged(201);
      return targets_[place];
    }
    UloRefBase ref = own_->Find(place - 1);
    // By the time references are read, every object of the segment has its slot, so an id without
    // one is damage.
    if (ref.IsNull()) UloStream::Damaged(202);
    return ref;
  }
  HWxResult GetTables(UloStream& head) {
    classes.resize(head.GetCountOf<uint16_t>(4));
    for (UloStoredClass& stored : classes) {
      std::vector<std::pair<std::string, uint16_t>> chain(head.GetCountOf<uint16_t>(6));
      for (auto& level : chain) head.Get(level);
      if (chain.empty()) UloStream::Damaged(203);
      stored.type = UloMetaType::Get(chain.front().first);
      // The entry stays in the list though the class is unknown here, because objects name their
      // class by its place. MakeObject turns such objects into bogus slots.
      if (!stored.type) continue;
      // One revision for each level from the root down, so a class at depth 2 has three. A base
      // that the data don't mention keeps kAbsent.
      stored.revisions.assign(stored.type->Depth() + 1, UloRevisions::kAbsent);
      for (auto& [name, revision] : chain) {
        const UloMetaType* base = UloMetaType::Get(name);
        if (!base || !base->IsMetaBaseOf(stored.type)) {
          stored.removed.Add(std::move(name), revision);
          continue;
        }
        // Data of a newer revision can't be interpreted here, so the whole load ends.
        if (revision > base->GetRevID()) return Fail(kTooNew, 211);
        stored.revisions[base->Depth()] = revision;
      }
    }
    uint32_t count = head.GetCount(26);
    targets_.reserve(count);
    for (uint32_t i = 0; i < count; ++i) {
      UloAddress address;
      head.Get(address.database);
      head.Get(address.segment);
      head.Get(address.id);
      auto type = head.Get<uint16_t>();
      if (type != kNoClass && type >= classes.size()) UloStream::Damaged(204);
      targets_.push_back(own_->Database()->Resolve(address, type == kNoClass ? nullptr : classes[type].type));
    }
    return {};
  }

  std::vector<UloStoredClass> classes;

 private:
  UloSegment* own_;
  std::vector<UloRefBase> targets_;
};

bool IsOlder(const UloStoredClass& stored) {
  return stored.type && (!stored.removed.empty() || stored.revisions != UloStoredClass(stored.type).revisions);
}

void PutObservations(const UloSegment& segment, UloBaseStream& stream) {
  // The number is known only after the walk, so a zero holds its place and is overwritten at the
  // end.
  const size_t at = stream.Size();
  uint32_t count = 0;
  stream.Put(count);
  ulo::ForEachObservation(segment, [&](const UloObservation& observation) {
    stream.PutRef(observation.self);
    stream.PutRef(observation.source.Ref());
    stream.Put(observation.set.Bits());
    stream.Put(observation.where);
    ++count;
  });
  stream.Overwrite(at, count);
}

void GetObservations(UloStream& stream) {
  for (uint32_t count = stream.GetCount(20); count > 0; --count) {
    // The order of reading has to follow PutObservations. Declarations and statements run from
    // left to right and top to bottom, whereas function arguments have no fixed order; so only the
    // last value is read within the call.
    UloRefBase observer = stream.GetRef(), source = stream.GetRef();
    auto set = stream.Get<uint64_t>();
    ulo::RestoreObservation(observer, source, set, stream.Get<int>());
  }
}
}  // namespace

std::vector<std::byte> UloLoader::Save(UloSegment& segment, UloOutline* outline) {
  return SaveAs(segment, {}, outline);
}

std::vector<std::byte> UloLoader::SaveAs(UloSegment& segment, const UloRevisions& older, UloOutline* outline) {
  std::unordered_set<uint64_t> passing;
  uint32_t nextId = segment.nextId_;  // an undo may have put it before objects that came without a record
  segment.slots_.ForEach([&](UloSlot* slot) {
    if (slot->state != UloSlot::State::Alive) return;
    // MakeObject rejects an id that is not below the stored limit, so a living object with id 9
    // raises it to at least 10.
    nextId = std::max(nextId, slot->id + 1);
    if (slot->object->IsTransient()) passing.insert(slot->key);
  });
  TargetWriter refs(segment, passing);
  UloBaseStream head(refs), body(refs);
  head.Put(segment.GetName());  // so that the checksum tells the rows of a file apart
  body.WriteAsRevisions(older);
  if (outline) body.NoteFields(&outline->fields);
  body.Put(segment.roots_->objects.Get());
  body.Put(segment.roots_->keys.Get());
  body.Put(nextId);
  // Has to equal the number of records written below, since the loader reads just as many.
  body.Put(static_cast<uint32_t>(segment.alive_ - passing.size()));
  segment.slots_.ForEach([&](UloSlot* slot) {
    if (slot->state != UloSlot::State::Alive || passing.contains(slot->key)) return;
    body.Put(refs.ClassOf(slot->type));
    body.Put(slot->id);
    // The length before the fields lets the loader step over an object without understanding its
    // class.
    size_t length = body.Size();
    body.Put(uint32_t{0});
    const size_t from = body.Size(), firstField = outline ? outline->fields.size() : 0;
    body.Object(slot->object);
    if (outline) {
      outline->objects.push_back({slot->id, slot->type, from, body.Size(), firstField, outline->fields.size()});
    }
    // Counts only the bytes behind the length itself: with the length at 100 and the end at 134 it
    // is 30.
    body.Overwrite(length, static_cast<uint32_t>(body.Size() - length - sizeof(uint32_t)));
  });
  PutObservations(segment, body);
  // The pools are saved after the last object and observation has been written. They fill the rest
  // of the body without a count, so nothing can follow them.
  for (const auto& [name, pool] : refs.pools.Save()) {
    body.Put(name);
    body.Put(static_cast<uint32_t>(pool.size()));
    body.PutBytes(pool.data(), pool.size());
  }
  refs.PutTables(head, older);

  std::vector<std::byte> bytes(kHead + head.Size() + body.Size());
  std::memcpy(bytes.data() + kHead, head.Data(), head.Size());
  std::memcpy(bytes.data() + kHead + head.Size(), body.Data(), body.Size());
  std::memcpy(bytes.data(), &kMark, sizeof kMark);
  // Comes last, as the sum needs the finished contents.
  Seal(bytes);
  if (outline) {
    // The outline was noted relative to the body and becomes relative to the whole: with a head of
    // 200 bytes, position 50 turns into 262.
    const size_t before = kHead + head.Size();
    for (UloOutline::Object& object : outline->objects) object.from += before, object.to += before;
    for (UloFieldMark& field : outline->fields) field.from += before;
  }
  return bytes;
}

// Usable only while PostRestore runs, for a base of the object's class: TellObjects sets
// `restoring_` for that time.
uint16_t UloLoader::StoredRevision(const UloMetaType* base) { return restoring_->revisions[base->Depth()]; }

void UloLoader::Seal(std::vector<std::byte>& bytes) {
  uint64_t sum = Checksum(bytes.data() + kHead, bytes.size() - kHead);
  std::memcpy(bytes.data() + sizeof kMark, &sum, sizeof sum);
}

// The objects of a segment on their way from its bytes.
struct UloLoader::Reading {
  struct Record {
    UloIDed* object;
    const UloStoredClass* type;
    const std::byte* data;
    uint32_t size;
  };

  // All of them are there, empty, before the first reference is read.
  HWxResult MakeObjects(std::span<const std::byte> contents, bool hasName) {
    UloStream stream(refs, contents.data(), contents.size());
    // Bytes that were stored for another segment are refused, even with a correct checksum. Data
    // with the older mark carry no name to compare.
    if (hasName && stream.Get<std::wstring>() != segment.GetName()) return Fail(kDamaged, 306);
    HWX_TRY(refs.GetTables(stream));
    struct AnyRef final : UloRefReader {  // the objects that roots refer to come behind them
      UloRefBase Read(UloStream& s) override { return s.Get<uint32_t>(), UloRefBase(); }
    } skip;
    // Runs ahead over the roots to the objects while `stream` waits in front of them. The roots
    // are read for good at the end, when the objects they refer to exist.
    UloStream past(skip, contents.data() + contents.size() - stream.Left(), stream.Left());
    past.Get<std::map<uint16_t, UloRef<UloIDed>>>();
    past.Get<std::map<HWxGUID, uint16_t>>();
    const auto nextId = past.Get<uint32_t>();
    const uint32_t count = past.GetCount(10);
    records.reserve(count);
    for (uint32_t i = 0; i < count; ++i) MakeObject(past, nextId);
    // Reads with the real references, which `past` can't do, and then moves `past` on by as much:
    // with 500 bytes left before and 380 after, by 120.
    UloStream observations(refs, past.Skip(0), past.Left());
    GetObservations(observations);
    past.Skip(past.Left() - observations.Left());
    while (past.Left()) {
      auto name = past.Get<std::string>();
      const uint32_t size = past.GetCount(1);
      refs.pools.Stored(std::move(name), {past.Skip(size), size});
    }
    segment.nextId_ = nextId;
    stream.Get(segment.roots_->objects.Raw());
    stream.Get(segment.roots_->keys.Raw());
    return {};
  }

  void MakeObject(UloStream& stream, uint32_t nextId) {
    const auto type = stream.Get<uint16_t>();
    const auto id = stream.Get<uint32_t>();
    const auto size = stream.Get<uint32_t>();
    const std::byte* data = stream.Skip(size);
    // The limit also keeps a damaged id from stretching the slot table beyond its bounds.
    if (type >= refs.classes.size() || id >= nextId || nextId > UloSlotTable::kLimit) UloStream::Damaged(303);
    const UloStoredClass& stored = refs.classes[type];
    if (!stored.type || stored.type->IsAbstract()) {
      segment.Place(id)->state = UloSlot::State::Bogus;  // written by an extension that is not here
      return;
    }
    // Construct is given no id, so the stored one is left in the segment beforehand.
    segment.loadingId_ = id;
    // Two records with the same id.
    if (UloSlot* slot = segment.slots_.Find(id); slot && slot->object) UloStream::Damaged(304);
    records.push_back({segment.Construct(stored.type), &stored, data, size});
  }

  void ReadFields(HWxResult& partial) {
    for (Record& record : records) {
      try {
        // Each object gets a stream over its own bytes, so damage in one record does not shift the
        // reading of the next.
        UloStream stream(refs, record.data, record.size);
        stream.Object(record.object, *record.type);
      } catch (const UloException& e) {
        if (partial.IsOk()) partial = e.Result();
        // The record stays with a null object, which the later passes skip.
        segment.Unreadable(std::exchange(record.object, nullptr));
      }
    }
    // A slot that is still unread was asked for by a reference, but the data hold no object for
    // it. As bogus it no longer makes UloRefBase::Read try a load.
    segment.slots_.ForEach([](UloSlot* slot) {
      if (slot->state == UloSlot::State::Unread) slot->state = UloSlot::State::Bogus;
    });
  }

  void OpenRings(HWxResult& partial) {
    std::vector<UloIDed*> objects;
    for (const Record& record : records) {
      if (record.object) objects.push_back(record.object);
    }
    // Objects that contain each other in a circle are given up like unreadable ones, before any of
    // them is notified.
    for (UloIDed* object : UloChain::FindRings(objects)) {
      const auto record = std::ranges::find(records, object, &Record::object);
      if (record == records.end()) continue;  // it is in several rings
      if (partial.IsOk()) partial = Fail(kDamaged, 307);
      segment.Unreadable(std::exchange(record->object, nullptr));
    }
  }

  void TellObjects(HWxResult& partial) {
    // What an object can't do here concerns this object only.
    const auto forEach = [&](auto step) {
      for (Record& record : records) {
        // Asked anew in each pass, since the notification of one object may delete another.
        if (!record.object || record.object->IsGone()) continue;
        const HWxResult done = Ulo::ResultOf([&] { return step(record); });
        if (partial.IsOk() && !done.IsOk()) partial = done;
      }
    };
    // All objects have appeared before the first PostRestore, which can therefore use indexes that
    // are filled in Appeared.
    forEach([](Record& record) { return record.object->Appeared(), HWxResult(); });
    // A PostRestore may load another segment and come through here again, so the former value is
    // put back afterwards.
    const UloStoredClass* outer = restoring_;
    forEach([](Record& record) {
      restoring_ = record.type;
      // The last revision is that of the object's own class, the deepest level; its bases get
      // theirs through StoredRevision.
      return record.object->PostRestore(record.type->revisions.back());
    });
    restoring_ = outer;
  }

  UloSegment& segment;
  TargetReader refs{segment};
  std::vector<Record> records{};
};

HWxResult UloLoader::Load(UloSegment& segment, std::span<const std::byte> bytes, HWxResult& partial) {
  uint64_t sum = 0;
  uint32_t mark = 0;
  if (bytes.size() >= kHead) std::memcpy(&mark, bytes.data(), sizeof mark);
  // Bytes too short for a head leave the mark at zero and end here as well.
  if (mark != kMark && mark != kMarkWithoutName) return Fail(kDamaged, 301);
  std::memcpy(&sum, bytes.data() + sizeof kMark, sizeof sum);
  const std::span<const std::byte> contents = bytes.subspan(kHead);
  if (sum != Checksum(contents.data(), contents.size())) return Fail(kDamaged, 302);

  Reading reading{segment};
  // `later` is destroyed before `pause` and `reading`, so the work that waited for the end of the
  // load still runs with recording off.
  UloJournal::Pause pause;
  UloLater later(UloLater::E_Load);
  segment.loading_ = true;
  HWxResult loaded;
  try {
    loaded = reading.MakeObjects(contents, mark == kMark);
  } catch (const UloException& e) {
    loaded = e.Result();
  } catch (const std::bad_alloc&) {
    loaded = Fail(kDamaged, 305);
  }
  segment.loading_ = false;
  if (!loaded.IsOk()) {
    segment.Unload();
    return loaded;
  }
  reading.ReadFields(partial);
  reading.OpenRings(partial);
  reading.TellObjects(partial);
  // The next save writes what earlier revisions have stored as it is today, so that it is brought up to date once.
  segment.changed_ = std::ranges::any_of(reading.refs.classes, IsOlder);
  return {};
}
