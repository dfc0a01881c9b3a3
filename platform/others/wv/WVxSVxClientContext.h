#pragma once

// Questions to the client when a repaired part is opened.
class WVxSVxClientContext {
 public:
  enum EAnswer { E_Stay = 0, E_EnterRepair = 6 };

  virtual ~WVxSVxClientContext() = default;
  virtual int Answer() { return E_Stay; }

  static WVxSVxClientContext* Get();  // never null
  static void Set(WVxSVxClientContext* context) { context_ = context; }

 private:
  static inline WVxSVxClientContext* context_ = nullptr;
};
