/*
 * Routes the change and delete events of container items to handlers inherited from
 * YLxCntrItemObserver, on top of the event map of UloObjectObserverM.
 */
#include "Main/Document/KVxCntrItemObserver.h"

#include "gz/GZxOleClientItem.h"

const UloObjectObserverM::EventMap* KVxCntrItemObserver::GetEventMap() const {
  static const Entry entries[] = {On(GZxCntrItemEvent::E_Changed, &YLxCntrItemObserver::OnChanged),
                                  On(GZxCntrItemEvent::E_Deleted, &YLxCntrItemObserver::OnDelete),
                                  {}};
  static const EventMap map{&UloObjectObserverM::eventMap, entries};
  return &map;
}
