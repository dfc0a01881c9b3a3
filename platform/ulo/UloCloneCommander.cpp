#include "ulo/UloCloneCommander.h"

#include "ulo/Ulo.h"
#include "ulo/UloStream.h"

namespace {
using TargetOf = std::function<UloRefBase(const UloRefBase&)>;

// The references of an object go from the source to the copy without being written.
class RefCarrier final : public UloRefWriter, public UloRefReader {
 public:
  explicit RefCarrier(TargetOf target) : target_(std::move(target)) {}
  void Write(UloBaseStream& stream, const UloRefBase& ref) override {
    stream.Put(static_cast<uint32_t>(refs_.size()));
    refs_.push_back(shared ? ref : target_(ref));
  }
  UloRefBase Read(UloStream& stream) override { return refs_[stream.Get<uint32_t>()]; }

 private:
  TargetOf target_;
  std::vector<UloRefBase> refs_;
};

// The fields of an object as they are now, with other targets
class FieldValues {
 public:
  explicit FieldValues(
      UloIDed* object, TargetOf target = [](const UloRefBase& ref) { return ref; })
      : refs_([this, target](const UloRefBase& ref) { return refs_.back ? ref : target(ref); }), written_(refs_) {
    written_.Object(object);
  }
  void PutInto(UloIDed* object) {
    refs_.UloRefReader::pools = refs_.UloRefWriter::pools;
    UloStream stream(refs_, written_.Data(), written_.Size());
    stream.Object(object, UloStoredClass(object->GetMeta()));
  }
  size_t Size() const { return written_.Size(); }

 private:
  RefCarrier refs_;
  UloBaseStream written_;
};

struct FieldsStep final : UloStep {
  FieldsStep(UloIDed* itsObject, std::unique_ptr<FieldValues> itsOther)
      : object(itsObject), other(std::move(itsOther)) {}
  size_t HeldBytes() const { return other->Size(); }
  void Swap() override {
    auto now = std::make_unique<FieldValues>(object);
    std::exchange(other, std::move(now))->PutInto(object);
  }
  UloIDed* object;
  std::unique_ptr<FieldValues> other;
};
}  // namespace

const UloRefBase& UloCloneCommander::Target(const UloRefBase& source) const {
  auto found = targets_.find(source.Key());
  return found == targets_.end() ? source : found->second;
}

UloRef<UloIDed> UloCloneCommander::SourceOfClone(const UloRefBase& clone) const {
  auto found = sourceOf_.find(clone.Key());
  return found == sourceOf_.end() ? UloRef<UloIDed>() : found->second;
}

// A source may bring further ones along.
void UloCloneCommander::MakeClones() {
  std::vector<UloRef<UloIDed>> asked = std::exchange(sources_, {});
  for (size_t i = 0; i < asked.size(); ++i) {
    UloIDed* source = asked[i].Get();
    if (!source || targets_.contains(asked[i].Key())) continue;
    auto mapped = segments_.find(source->Segment());
    UloSegment* segment = mapped == segments_.end() ? source->Segment() : mapped->second;
    const auto base = bases_.find(asked[i].Key());
    UloRef<UloIDed> clone(segment->Construct(base == bases_.end() ? source->GetMeta() : base->second));
    MapObject(asked[i], clone);
    sourceOf_[clone.Key()] = asked[i];
    clones_.push_back(clone);
    source->CloneParts(*this);
    asked.insert(asked.end(), sources_.begin(), sources_.end());
    sources_.clear();
  }
}

void UloCloneCommander::CopyFields(size_t from) {
  RefCarrier refs([this](const UloRefBase& ref) { return Target(ref); });
  UloBaseStream written(refs);
  for (size_t i = from; i < clones_.size(); ++i) {
    const size_t at = written.Size();
    written.Object(SourceOfClone(clones_[i]).Get());
    refs.UloRefReader::pools = refs.UloRefWriter::pools;
    UloStream stream(refs, written.Data() + at, written.Size() - at);
    stream.Object(clones_[i].Get(), UloStoredClass(clones_[i]->GetMeta()));
  }
}

void UloCloneCommander::Redirect(const UloRefBase& ref) const {
  UloIDed* object = UloRef<UloIDed>::Trusted(ref).Get();
  FieldValues redirected(object, [this](const UloRefBase& target) { return Target(target); });
  if (UloJournal* journal = UloChanging(object)) {
    journal->Push<FieldsStep>(object->Segment(), object, std::make_unique<FieldValues>(object));
  }
  redirected.PutInto(object);
}

HWxResult UloCloneCommander::CloneObjects(int, int) {
  const size_t first = clones_.size();
  MakeClones();
  CopyFields(first);
  for (size_t i = first; i < clones_.size(); ++i) clones_[i]->Segment()->Created(clones_[i].Get());
  HWxResult failed;
  for (size_t i = first; i < clones_.size(); ++i) {
    HWxResult done = clones_[i]->PostClone(*SourceOfClone(clones_[i]), *this);
    if (failed.IsOk() && !done.IsOk()) failed = done;
  }
  return failed;
}
