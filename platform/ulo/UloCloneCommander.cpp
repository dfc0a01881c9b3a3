#include "ulo/UloCloneCommander.h"

#include "ulo/Ulo.h"
#include "ulo/UloStream.h"

namespace {
// The references of an object go from the source to the copy without being written.
class RefCarrier final : public UloRefWriter, public UloRefReader {
 public:
  explicit RefCarrier(std::function<UloRefBase(const UloRefBase&)> target) : target_(std::move(target)) {}
  void Write(UloBaseStream& stream, const UloRefBase& ref) override {
    stream.Put(static_cast<uint32_t>(refs_.size()));
    refs_.push_back(shared ? ref : target_(ref));
  }
  UloRefBase Read(UloStream& stream) override { return refs_[stream.Get<uint32_t>()]; }

 private:
  std::function<UloRefBase(const UloRefBase&)> target_;
  std::vector<UloRefBase> refs_;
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
    UloRef<UloIDed> clone(segment->Construct(source->GetMeta()));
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
