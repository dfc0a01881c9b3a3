#pragma once

#include <compare>
#include <concepts>
#include <functional>
#include <memory>

#include "zo/body/Topology.h"

namespace zox {
class BodyRecord;
}

// A body or one of its entities. ZOxBODY and its kin are handles on a body record, a variable that holds the present
// shape: the record of a document's body belongs to its UloKernelEntityWrapper and is undone with it, any other body
// lives as long as its handles. Handles find their entity by its name, so they survive operations on the body, and are
// null while it is gone.
class ZOxENTITY {
 public:
  ZOxENTITY() = default;
  explicit ZOxENTITY(std::shared_ptr<zox::BodyRecord> body) : record_(std::move(body)), kind_(zox::EntityKind::Body) {}
  // Finds the entity at this place in the body's present shape; null when there is none.
  ZOxENTITY(const ZOxENTITY& body, zox::EntityKind kind, std::uint32_t index);
  // The entity with this name, also while the body doesn't have it.
  static ZOxENTITY Named(const ZOxENTITY& body, zox::EntityKind kind, zox::EntityName name);

  bool IsNull() const { return Index() == zox::kNoIndex; }
  explicit operator bool() const { return !IsNull(); }

  zox::EntityKind Kind() const { return kind_; }
  zox::EntityName Name() const { return name_; }
  // The present shape of the body; null when there is none.
  const zox::TopologyPtr& Topology() const;
  // The entity's place in it, kNoIndex when it is gone.
  std::uint32_t Index() const;
  const std::shared_ptr<zox::BodyRecord>& Record() const { return record_; }

  bool operator==(const ZOxENTITY& other) const {
    return record_ == other.record_ && kind_ == other.kind_ && name_ == other.name_;
  }
  // Whether both are one entity now: also when one names a face that has become part of the other.
  bool IsSame(const ZOxENTITY& other) const;
  // Orders by age of the body, kind and name: the same in every run.
  std::strong_ordering operator<=>(const ZOxENTITY& other) const;
  std::size_t Hash() const;

 protected:
  ZOxENTITY(const ZOxENTITY& entity, zox::EntityKind kind) {
    if (entity.kind_ == kind) *this = entity;
  }

 private:
  std::shared_ptr<zox::BodyRecord> record_;
  zox::EntityName name_ = 0;
  std::uint32_t hint_ = zox::kNoIndex;
  zox::EntityKind kind_ = zox::EntityKind::None;
};

// An entity of one kind; from an entity of another kind it is null.
template <zox::EntityKind K>
class ZOxEntityOf : public ZOxENTITY {
 public:
  static constexpr zox::EntityKind kKind = K;

  ZOxEntityOf() = default;
  explicit ZOxEntityOf(const ZOxENTITY& entity) : ZOxENTITY(entity, K) {}
  ZOxEntityOf(const ZOxENTITY& body, std::uint32_t index) : ZOxENTITY(body, K, index) {}
};

class ZOxBODY : public ZOxEntityOf<zox::EntityKind::Body> {
 public:
  using ZOxEntityOf::ZOxEntityOf;
};
class ZOxLUMP : public ZOxEntityOf<zox::EntityKind::Lump> {
 public:
  using ZOxEntityOf::ZOxEntityOf;
};
class ZOxSHELL : public ZOxEntityOf<zox::EntityKind::Shell> {
 public:
  using ZOxEntityOf::ZOxEntityOf;
};
class ZOxFACE : public ZOxEntityOf<zox::EntityKind::Face> {
 public:
  using ZOxEntityOf::ZOxEntityOf;
};
class ZOxLOOP : public ZOxEntityOf<zox::EntityKind::Loop> {
 public:
  using ZOxEntityOf::ZOxEntityOf;
};
class ZOxCOEDGE : public ZOxEntityOf<zox::EntityKind::Coedge> {
 public:
  using ZOxEntityOf::ZOxEntityOf;
};
class ZOxEDGE : public ZOxEntityOf<zox::EntityKind::Edge> {
 public:
  using ZOxEntityOf::ZOxEntityOf;
};
class ZOxVERTEX : public ZOxEntityOf<zox::EntityKind::Vertex> {
 public:
  using ZOxEntityOf::ZOxEntityOf;
};
class ZOxWIRE : public ZOxEntityOf<zox::EntityKind::Wire> {
 public:
  using ZOxEntityOf::ZOxEntityOf;
};

template <class T>
requires std::derived_from<T, ZOxENTITY>
struct std::hash<T> {
  std::size_t operator()(const ZOxENTITY& entity) const noexcept { return entity.Hash(); }
};
