#include "yl/YLxObservers.h"

#include "qn/QNxEvents.h"
#include "qn/QNxPart.h"

void YLxComponentInterfaceObserver::Observe(const UloRef<QNxPart>& part) {
  UloNotifier::NotifyOnEventTo(part, UloEventSet::Of({QNx::kCompInterfaceInitial}, UloEventSet::kPost), this);
}
