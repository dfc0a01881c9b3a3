#pragma once

#include "Main/Document/KVxPartDoc.h"
#include "yl/YLxCommandCtx.h"

// A request that leaves the 2D sketch which is being edited once it has taken it:
//   class KVxLoftCreateRequest final : public EndsSketchEdit<RQxLoftCreateRequest> { … };
template <class Request>
class EndsSketchEdit : public Request {
 public:
  using Request::Request;

  HWxResult _Execute(GZxSceneDoc* document) override {
    HWxResult result = Request::_Execute(document);
    auto* part = dynamic_cast<KVxPartDoc*>(document);
    if (!result.IsOk() || !part || !TakesSketch()) return result;
    YLxCommandCtx* edit = part->GetCommandCtx(true);
    if (edit->IsEnabled()) edit->Detach(false);
    return result;
  }

 protected:
  virtual bool TakesSketch() const { return true; }
};
