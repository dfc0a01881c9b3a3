#pragma once

#include "ulo/UloIDed.h"
#include "ulo/UloObjectObserver.h"

class KVxPartDoc;
class QNxDesignUnit;
class QNxNode;
class QNxPart;

// Keeps what depends on the active part in step with it, above all the scene: what the part makes gets its scene node.
// An undo gives the observer back what it observed before.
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
  bool OnEvent11(const UloEvent* event);  // the part was updated
  bool OnEvent8(const UloEvent* event);   // an update made a node
  bool OnEvent9(const UloEvent* event);   // a node came into the browser
  bool OnEvent0(const UloEvent* event);   // a 3D-printer device was made

  // Shows a node in the scene of a part, or brings what shows it up to date.
  void BuildNodeGraphics(const UloRef<QNxNode>& node, const UloRef<QNxPart>& part);

  UloField<KVxPartDoc*> document_;
};
