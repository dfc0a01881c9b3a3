#pragma once

#include "hwx/HWxGuidForIFx.h"
#include "qn/node/QNxNode.h"
#include "ulo/UloInterfaceOf.h"

class QNxComponent;

// The name of a component interface: a node of a part that others may use by a GUID of its own.
class QNxInterfaceId {
 public:
  explicit QNxInterfaceId(const HWxGUID& guid) : guid_(guid) {}
  const HWxGUID& Guid() const { return guid_; }

 private:
  HWxGUID guid_;
};

class IFxQueryCompInterface : public IFxInterface {
 public:
  virtual UloRef<QNxNode> GetNode(const QNxInterfaceId& id) = 0;  // null when nothing has the id
};
class IFxManageCompInterface : public IFxInterface {};

// The base of the query and the manager of component interfaces, which keep their data under a key of a segment
template <class Interface>
class QNxIFxCompInterface : public UloInterfaceOf<Interface> {
 public:
  using UloInterfaceOf<Interface>::UloInterfaceOf;
  void Initialize(const UloRef<QNxComponent>&, UloSegment* segment, const HWxGUID& key) {
    segment_ = segment;
    key_ = key;
  }

 protected:
  UloSegment* segment_ = nullptr;
  HWxGUID key_;
};

class QNxIFxQueryCompInterface : public QNxIFxCompInterface<IFxQueryCompInterface> {
 public:
  QNxIFxQueryCompInterface() : QNxIFxCompInterface(HWxGuidForIFxQueryCompInterface()) {}
  // Finds nothing: a host looks among the nodes that its users have published, but here nothing publishes any.
  UloRef<QNxNode> GetNode(const QNxInterfaceId&) override { return nullptr; }
};
class QNxIFxManageCompInterface : public QNxIFxCompInterface<IFxManageCompInterface> {
 public:
  QNxIFxManageCompInterface() : QNxIFxCompInterface(HWxGuidForIFxManageCompInterface()) {}
};

class IFxMeshContext : public IFxInterface {
 public:
  virtual void* GetRozaVozadContext() = 0;  // passed on to the mesh library as it is
};
class QNxIFxMeshContext : public UloInterfaceOf<IFxMeshContext> {
 public:
  QNxIFxMeshContext() : UloInterfaceOf(HWxGuidForIFxMeshContext()) {}
  void* GetRozaVozadContext() override { return nullptr; }  // a host's mesh library has one; the one here needs none
};

// Interfaces that a document only has to have
class QNxIFxDeleteUtil : public UloInterfaceOf<IFxInterface> {
 public:
  QNxIFxDeleteUtil() : UloInterfaceOf(HWxGuidForIFxDeleteUtil()) {}
};
class QNxIFxAnalysisUtil : public UloInterfaceOf<IFxInterface> {
 public:
  QNxIFxAnalysisUtil() : UloInterfaceOf(HWxGuidForIFxAnalysisUtil()) {}
};
class QNxIFxBrowserCache : public UloInterfaceOf<IFxInterface> {
 public:
  QNxIFxBrowserCache() : UloInterfaceOf(HWxGuidForIFxBrowserCache()) {}
};
