#include "Main/KVxComponentUpdateObserver.h"

#include "Main/KVxPartDoc.h"
#include "gz/SVxDocUtil.h"
#include "qn/QNxPart.h"
#include "ulo/UloStream.h"

ULO_REGISTER(KVxComponentUpdateObserver)

const UloObjectObserverM::EventMap* KVxComponentUpdateObserver::GetEventMap() const {
  static const Entry entries[] = {
      On(11, &KVxComponentUpdateObserver::OnPartEvent), On(12, &KVxComponentUpdateObserver::OnPartEvent),
      On(14, &KVxComponentUpdateObserver::OnPartEvent), On(16, &KVxComponentUpdateObserver::OnPartEvent),
      On(17, &KVxComponentUpdateObserver::OnPartEvent), {}};
  static const EventMap map{&UloObjectObserverM::eventMap, entries};
  return &map;
}

void KVxComponentUpdateObserver::Observe(const UloRef<QNxDesignUnit>& component) {
  UloNotifier::NotifyOnEventTo(component, UloEventSet::Of({0, 9, 8, 17, 16, 14, 12, 11}, UloEventSet::kPost), this);
}

void KVxComponentUpdateObserver::Ignore(const UloRef<QNxDesignUnit>& component) {
  UloNotifier::EraseObserverOf(component, this);
}

bool KVxComponentUpdateObserver::OnPartEvent(const UloEvent* event) {
  if (!event || SVxDocUtil::OpeningDocument() == document_) return false;  // reading a document changes no design
  UloRef<QNxPart> part = document_->GetPart();
  if (part && event->SubjectRef() == part) part->RevDesignIntent(true);
  return false;
}
