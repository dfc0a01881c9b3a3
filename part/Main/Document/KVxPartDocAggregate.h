#pragma once

#include "Main/Document/KVxPartDoc.h"
#include "afx/CCmdTarget.h"

inline constexpr HWxGUID IID_IKernelBodyObject = HWxGUID::FromName("IKernelBodyObject");

// Gives the solid body of a part to programs outside.
class IKernelBodyObject : public IUnknown {
 public:
  virtual HRESULT GetBody(ZOxBODY& body) = 0;
  virtual HRESULT SetBody(const ZOxBODY& body) = 0;
  virtual HRESULT GetBodyStream(void** stream) = 0;
};

// The interfaces that a part document offers to programs outside. It lives as long as the document.
class KVxPartDoc::COMAggre final : public CCmdTarget {
 public:
  explicit COMAggre(KVxPartDoc* document) : kernelBody_(*this, document) {}

 protected:
  IUnknown* InterfacePart(const HWxGUID& iid) override { return iid == IID_IKernelBodyObject ? &kernelBody_ : nullptr; }

 private:
  // Identity and references are those of the aggregate.
  class XKVxKernelBodyObject final : public IKernelBodyObject {
   public:
    XKVxKernelBodyObject(COMAggre& whole, KVxPartDoc* document) : whole_(whole), document_(document) {}
    HRESULT QueryInterface(const HWxGUID& iid, void** out) override { return whole_.QueryInterface(iid, out); }
    std::uint32_t AddRef() override { return whole_.AddRef(); }
    std::uint32_t Release() override { return whole_.Release(); }
    HRESULT GetBody(ZOxBODY& body) override;
    HRESULT SetBody(const ZOxBODY&) override { return E_FAIL; }
    HRESULT GetBodyStream(void**) override { return E_FAIL; }

   private:
    COMAggre& whole_;
    KVxPartDoc* document_;
  };

  XKVxKernelBodyObject kernelBody_;
};
