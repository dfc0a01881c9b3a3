#pragma once

#include "gz/GZxSegWrapper.h"
#include "hwx/HWxGUID.h"
#include "ulo/Ulo.h"

// Access to one root of a document segment. It is found by its number, or by a key when it has none. Reading a root by
// number loads the segment; reading one by key never does. A root that is not there is null, and no error.
template <class T>
class KVxSegRoot {
 public:
  KVxSegRoot(GZxSegWrapper& segment, uint16_t index) : segment_(&segment), index_(index) {}
  KVxSegRoot(GZxSegWrapper& segment, const HWxGUID& key) : segment_(&segment), key_(key) {}

  UloRef<T> Get() const {
    const bool keyed = index_ == UloSegment::kNoRoot;
    UloSegment* segment = keyed ? segment_->Segment() : segment_->Open();
    // The root; null for an object of another class: a damaged file may have any there.
    return segment ? UloRef<T>(segment->GetRoot(keyed ? segment->RootIndex(key_, false) : index_)) : nullptr;
  }

  // Does nothing while the segment is not loaded, or does not know the key.
  void Set(const UloRefBase& object) {
    if (UloSegment* segment = segment_->Segment()) {
      segment->SetRoot(index_ == UloSegment::kNoRoot ? segment->RootIndex(key_, false) : index_, object);
    }
  }
  // Makes the key known to the segment, then stores the root.
  void Declare(const UloRefBase& object) {
    if (UloSegment* segment = segment_->Segment()) {
      segment->SetRoot(index_ == UloSegment::kNoRoot ? segment->RootIndex(key_, true) : index_, object);
    }
  }
  // Makes the root itself, in its segment.
  template <class... Args>
  UloRef<T> Make(Args&&... args) {
    UloRef<T> object(Ulo::New<T>(segment_->Segment(), std::forward<Args>(args)...));
    Declare(object);
    return object;
  }

 private:
  GZxSegWrapper* segment_;
  uint16_t index_ = UloSegment::kNoRoot;
  HWxGUID key_;
};
