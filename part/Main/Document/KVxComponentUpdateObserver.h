#pragma once

#include "ulo/UloIDed.h"
#include "ulo/UloObjectObserver.h"

class KVxPartDoc;
class QNxDesignUnit;
class QNxNode;
class QNxPart;

// Keeps the scene in step with each form of the part: what is made there gets its scene node, shown now or not. An undo
// gives the observer back what it observed before.
class KVxComponentUpdateObserver final : public UloIDed, public UloObjectObserverM {
  ULO_PERSISTENT(KVxComponentUpdateObserver, UloIDed, 0)

 public:
  explicit KVxComponentUpdateObserver(KVxPartDoc* document) : document_(document) {}

  void Observe(const UloRef<QNxDesignUnit>& component);

 protected:
  const EventMap* GetEventMap() const override;

 private:
  KVxComponentUpdateObserver() = default;
  bool OnPartEvent(const UloEvent* event);
  bool OnEvent11(const UloEvent* event);  // the part was updated
  bool OnEvent8(const UloEvent* event);   // an update made a node
  bool OnEvent9(const UloEvent* event);   // a node came into the browser
  bool OnEvent0(const UloEvent* event);   // a 3D-printer device was made
  bool OnNewForm(const UloEvent* event);

  // Shows a node in the scene of a form of the part, or brings what shows it up to date.
  void BuildNodeGraphics(const UloRef<QNxNode>& node, const UloRef<QNxPart>& part);

  UloField<KVxPartDoc*> document_;
};
