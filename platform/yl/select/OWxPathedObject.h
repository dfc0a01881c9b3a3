#pragma once

#include <cstdint>
#include <vector>

#include "tq/TQxScenePath.h"
#include "ulo/UloRef.h"

// An object of a kind, seen along a path; what selections and events are about. Empty by default.
class OWxPathedObject {
 public:
  OWxPathedObject() = default;
  OWxPathedObject(const UloRefBase& object, std::uint32_t kind, TQxScenePath path = {})
      : object_(object), kind_(kind), path_(std::move(path)) {}

  const UloRefBase& Object() const { return object_; }
  std::uint32_t Kind() const { return kind_; }
  const TQxScenePath& Path() const { return path_; }
  bool IsEmpty() const { return object_.IsNull(); }

  bool operator==(const OWxPathedObject&) const = default;

 private:
  UloRefBase object_;
  std::uint32_t kind_ = 0;
  TQxScenePath path_;
};

using OWxPathedObjects = std::vector<OWxPathedObject>;
