#pragma once

#include <cstdint>
#include <utility>

#include "ulo/UloRef.h"

// A path for those who don't know the tree that it leads through: the objects from the top down.
class OWxPath {
 public:
  enum EType : uint32_t { E_None = 0, E_Scene = 1 };

  OWxPath() = default;
  OWxPath(EType type, UloRefVect references) : type_(type), references_(std::move(references)) {}

  EType GetType() const { return type_; }
  const UloRefVect& GetReferences() const { return references_; }

 private:
  EType type_ = E_None;
  UloRefVect references_;
};
