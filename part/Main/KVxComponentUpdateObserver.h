#pragma once

#include "ulo/UloIDed.h"
#include "ulo/UloObjectObserver.h"

class KVxPartDoc;
class QNxDesignUnit;

// Keeps what depends on the active part in step with it. An undo gives it back what it observed before.
class KVxComponentUpdateObserver final : public UloIDed, public UloObjectObserverM {
  ULO_PERSISTENT(KVxComponentUpdateObserver, UloIDed, 0)

 public:
  explicit KVxComponentUpdateObserver(KVxPartDoc* document) : document_(document) {}

  void Observe(const UloRef<QNxDesignUnit>& component);
  void Ignore(const UloRef<QNxDesignUnit>& component);

 protected:
  const EventMap* GetEventMap() const override;

 private:
  KVxComponentUpdateObserver() = default;
  bool OnPartEvent(const UloEvent* event);

  UloField<KVxPartDoc*> document_;
};
