#pragma once

#include "afx/CObject.h"
#include "afx/IUnknown.h"

// Object that offers interfaces for another one and lives as long as that one: it counts its references, but the last
// release does not delete it.
class CCmdTarget : public CObject, public IUnknown {
  AFX_RUNTIME_CLASS(CCmdTarget, CObject)

 public:
  HRESULT QueryInterface(const HWxGUID& iid, void** out) override {
    IUnknown* found = iid == IID_IUnknown ? this : InterfacePart(iid);
    *out = found;
    if (!found) return E_NOINTERFACE;
    AddRef();
    return S_OK;
  }
  std::uint32_t AddRef() override { return ++count_; }
  std::uint32_t Release() override { return count_ > 0 ? --count_ : 0; }

 protected:
  // The part of this object that serves an interface, or null.
  virtual IUnknown* InterfacePart(const HWxGUID& iid) { return nullptr; }

 private:
  std::uint32_t count_ = 0;
};
