/*
 * Notifiers enter and leave their connector's list themselves; Tell passes a segment on to them.
 */
#include "gz/GZxDocumentStates.h"

#include <algorithm>

GZxSegmentNotifier::GZxSegmentNotifier(std::shared_ptr<GZxSegmentConnector> connector)
    : connector_(std::move(connector)) {
  connector_->notifiers_.push_back(this);
}

GZxSegmentNotifier::~GZxSegmentNotifier() { std::erase(connector_->notifiers_, this); }

void GZxSegmentConnector::Tell(UloSegment* segment) const {
  // Loops over a copy, because a call may change notifiers_.
  const std::vector<GZxSegmentNotifier*> notifiers = notifiers_;
  for (GZxSegmentNotifier* notifier : notifiers) notifier->OnSegmentLoaded(segment);
}
