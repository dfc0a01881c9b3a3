#pragma once

#include <map>

#include "ulo/UloIDed.h"
#include "zo/stored/BodyShape.h"

// The shapes of a body after its feature steps. Lives beside the modeler's bodies, so that all shapes are stored
// together and what they share is stored once.
class QNxBodySteps : public UloIDed {
  ULO_PERSISTENT(QNxBodySteps, UloIDed, 0)
 public:
  QNxBodySteps() = default;

  const zox::BodyShape& Get(uint32_t key) const {
    static const zox::BodyShape none;
    const auto found = shapes_->find(key);
    return found == shapes_.end() ? none : found->second;
  }
  void Put(uint32_t key, zox::BodyShape shape) {
    if (Get(key) != shape) shapes_.Put(key, std::move(shape));
  }
  void Drop(uint32_t key) { shapes_.Drop(key); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(shapes_);
  }

 private:
  UloField<std::map<uint32_t, zox::BodyShape>> shapes_;
};
