#pragma once

#include "tq/HQxWorldCamera.h"

class GZxSceneDoc;
class TQxDrawTarget;

// View of a document in the program that shows it
class TQxGraphicsContext {
 public:
  HQxWorldCamera* GetCamera() { return &camera_; }
  // The canvas on which its display lists draw; null while it shows nothing.
  TQxDrawTarget* GetDrawTarget() const { return target_; }
  void SetDrawTarget(TQxDrawTarget* target) { target_ = target; }

 private:
  HQxWorldCamera camera_{2.0, 2.0};
  TQxDrawTarget* target_ = nullptr;
};

// Set by a program that shows documents; without one there is none.
class TQxSVxClientContext {
 public:
  TQxSVxClientContext(const TQxSVxClientContext&) = delete;
  TQxSVxClientContext& operator=(const TQxSVxClientContext&) = delete;
  virtual ~TQxSVxClientContext() { current_ = nullptr; }

  static TQxSVxClientContext* Get() { return current_; }
  virtual TQxGraphicsContext* GetGraphicsContext(GZxSceneDoc* document) = 0;  // may be null

 protected:
  TQxSVxClientContext() { current_ = this; }

 private:
  static inline TQxSVxClientContext* current_ = nullptr;
};
using YLxSVxClientContext = TQxSVxClientContext;
