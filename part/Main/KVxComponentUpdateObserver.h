#pragma once

#include <vector>

#include "ulo/UloObjectObserver.h"

class KVxPartDoc;
class QNxDesignUnit;

// Keeps what depends on a part in step with it.
class KVxComponentUpdateObserver final : public UloObjectObserverM {
 public:
  explicit KVxComponentUpdateObserver(KVxPartDoc* document) : document_(document) {}

  void Observe(const UloRef<QNxDesignUnit>& component);
  void Erased(void* source) override {}

 protected:
  const EventMap* GetEventMap() const override;

 private:
  bool OnPartEvent(const UloEvent* event);

  KVxPartDoc* document_;
  std::vector<UloRef<QNxDesignUnit>> observed_;
};
