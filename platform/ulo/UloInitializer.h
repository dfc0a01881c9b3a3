#pragma once

#include <cstdint>

class UloSegment;

// Work that waits until a segment is usable.
class UloInitializer {
 public:
  explicit UloInitializer(uint32_t /*number*/) {}
  virtual ~UloInitializer();
  // Initialize is called at once when the segment is loaded, else when it has been.
  void Attach(UloSegment* segment);
  virtual void Initialize(UloSegment* segment) = 0;

 private:
  friend class UloSegment;

  UloSegment* segment_ = nullptr;  // as long as it waits
};

// Work to be done when the contents of a segment go.
class UloTerminator {
 public:
  enum EReason { E_Cleared = 1, E_DatabaseCloses = 6 };

  UloTerminator(UloSegment* segment, uint32_t /*number*/);
  virtual ~UloTerminator();
  virtual void Terminate(int reason) = 0;

 private:
  UloSegment* segment_;
};
