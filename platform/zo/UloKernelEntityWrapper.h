#pragma once

#include <map>

#include "ulo/UloIDed.h"
#include "zo/BodyShape.h"
#include "zo/ZOxENTITY.h"

// A body of a document: its present shape, which all handles of the body see, and its shape after each feature step.
// All of them are stored together with the other bodies of the segment.
class UloKernelEntityWrapper : public UloIDed {
  ULO_PERSISTENT(UloKernelEntityWrapper, UloIDed, 1)
 public:
  // Starts with the shape of the given body, which goes its own way from here on.
  UloKernelEntityWrapper(std::uint32_t bodyId, const ZOxENTITY& body);

  std::uint32_t BodyId() const { return bodyId_; }
  void SetBodyId(std::uint32_t bodyId) { bodyId_ = bodyId; }
  // The body's handle; null while there is no shape.
  ZOxENTITY GetEntity() const;

  const zox::TopologyPtr& Shape() const { return shape_->Get(); }
  void SetShape(zox::TopologyPtr shape) { shape_ = zox::BodyShape(std::move(shape)); }

  // Shapes after the feature steps, by a key of the data model's choice
  const zox::TopologyPtr& Step(std::uint32_t key) const;  // null when there is none
  bool HasStep(std::uint32_t key) const { return steps_->contains(key); }
  void SetStep(std::uint32_t key, zox::TopologyPtr shape);
  void DropStep(std::uint32_t key) { steps_.Drop(key); }
  // Makes the shape after a step the present one; false when there is no such step.
  bool ShowStep(std::uint32_t key);

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(bodyId_);
    a(shape_);
    a(steps_);
  }

 protected:
  UloKernelEntityWrapper() = default;
  void Appeared() override;

 private:
  UloField<std::uint32_t> bodyId_;
  UloField<zox::BodyShape> shape_;
  UloField<std::map<std::uint32_t, zox::BodyShape>> steps_;
  std::shared_ptr<zox::BodyRecord> record_;
};
