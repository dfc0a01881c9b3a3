/*
 * Selects an edge together with the construction environment body it belongs to; the base class
 * receives an empty first argument, so the body is kept here.
 */
#pragma once

#include "others/oy/OYxCollector.h"
#include "yl/select/KVxBodyNodeSelection.h"

// An edge of a body in the construction environment
class EVxEdgeSelection : public KVxBodyNodeSelection {
  AFX_RUNTIME_CLASS(EVxEdgeSelection, KVxBodyNodeSelection)

 public:
  EVxEdgeSelection(const OYxRef& body, const ZOxEDGE& edge, const TQxScenePath& path, const WrgPoint3d& point = {})
      : KVxBodyNodeSelection({}, edge, 0, path, point), body_(body) {}
  const OYxRef& GetEERef() const { return body_; }

 private:
  OYxRef body_;
};
