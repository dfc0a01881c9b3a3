#pragma once

#include "ulo/UloIDed.h"
#include "zo/handles/ZOxENTITY.h"
#include "zo/stored/BodyShape.h"

// A body of a document: the shape that all its handles see.
class UloKernelEntityWrapper : public UloIDed {
  ULO_PERSISTENT(UloKernelEntityWrapper, UloIDed, 1)
 public:
  // Starts with the shape of the given body, which goes its own way from here on.
  UloKernelEntityWrapper(std::uint32_t bodyId, const ZOxENTITY& body);

  std::uint32_t BodyId() const { return bodyId_; }
  void SetBodyId(std::uint32_t bodyId) { bodyId_ = bodyId; }
  // The body's handle; null while there is no shape.
  ZOxENTITY GetEntity() const;
  ZOxENTITY GetHandle() const { return ZOxENTITY(record_); }  // the same, but also while there is no shape

  const zox::TopologyPtr& Shape() const { return shape_->Get(); }
  const zox::BodyShape& KeptShape() const { return shape_; }  // to pass on: it is not read for that
  void SetShape(zox::BodyShape shape) { shape_ = std::move(shape); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(bodyId_);
    a(shape_);
  }

 protected:
  UloKernelEntityWrapper() = default;
  void Appeared() override;

 private:
  UloField<std::uint32_t> bodyId_;
  UloField<zox::BodyShape> shape_;
  std::shared_ptr<zox::BodyRecord> record_;
};
