/*
 * Resolves handles against the present shape of their body. A handle keeps the record, kind and
 * name, and Index() looks the name up anew on each call, so a changed shape is seen at once.
 * Equality, order and hash use the kept values and not the place.
 */
#include "zo/handles/ZOxENTITY.h"

#include "zo/handles/BodyRecord.h"

ZOxENTITY::ZOxENTITY(const ZOxENTITY& body, zox::EntityKind kind, std::uint32_t index) {
  const zox::TopologyPtr& topology = body.Topology();
  if (!topology) return;
  if (kind != zox::EntityKind::Body) {
    name_ = topology->Name(kind, index);
    // The record is not set yet, so the handle stays entirely null.
    if (!name_) return;
    // Only a starting point for Find(); it takes no part in comparing or hashing.
    hint_ = index;
  }
  record_ = body.record_;
  kind_ = kind;
}

ZOxENTITY ZOxENTITY::Named(const ZOxENTITY& body, zox::EntityKind kind, zox::EntityName name) {
  ZOxENTITY entity = body;
  entity.kind_ = kind;
  entity.name_ = name;
  return entity;
}

const zox::TopologyPtr& ZOxENTITY::Topology() const {
  static const zox::TopologyPtr none;
  return record_ ? record_->Get() : none;
}

std::uint32_t ZOxENTITY::Index() const {
  const zox::TopologyPtr& topology = Topology();
  return topology ? topology->Find(kind_, name_, hint_) : zox::kNoIndex;
}

bool ZOxENTITY::IsSame(const ZOxENTITY& other) const {
  if (*this == other) return true;
  // Two names can lead to one place, but places compare only within one body and kind. Two
  // entities that are both gone don't count as the same through kNoIndex.
  const std::uint32_t place = record_ == other.record_ && kind_ == other.kind_ ? Index() : zox::kNoIndex;
  return place != zox::kNoIndex && place == other.Index();
}

std::strong_ordering ZOxENTITY::operator<=>(const ZOxENTITY& other) const {
  // Handles without a record come first, as records count from 1.
  const auto number = [](const ZOxENTITY& entity) { return entity.record_ ? entity.record_->Number() : 0; };
  return std::tuple(number(*this), kind_, name_) <=> std::tuple(number(other), other.kind_, other.name_);
}

std::size_t ZOxENTITY::Hash() const {
  return zox::Mix(record_ ? record_->Number() : 0, name_, static_cast<std::uint64_t>(kind_));
}
