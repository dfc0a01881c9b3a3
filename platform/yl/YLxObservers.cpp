/*
 * Signs the observer up for one event of a part, in its kPost phase.
 */
#include "yl/YLxObservers.h"

#include "qn/node/QNxEvents.h"
#include "qn/part/QNxPart.h"

void YLxComponentInterfaceObserver::Observe(const UloRef<QNxPart>& part) {
  UloNotifier::NotifyOnEventTo(part, UloEventSet::Of({QNx::kCompInterfaceInitial}, UloEventSet::kPost), this);
}
