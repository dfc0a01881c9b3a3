#pragma once

#include <cstddef>
#include <memory>
#include <span>
#include <unordered_map>
#include <vector>

#include "hwx/HWxResult.h"
#include "ulo/UloPool.h"
#include "ulo/UloStream.h"
#include "zo/body/Topology.h"

namespace zox {

// A body as persistent objects keep it, in a UloField<zox::BodyShape>. After loading it is read when it is first
// needed. The bodies of a segment are stored together, so that what they share is stored once.
class BodyShape {
 public:
  BodyShape() = default;
  BodyShape(TopologyPtr body);

  bool IsNull() const { return !cell_; }
  // The body; null also for one that can't be read: that is reported, and the segment can't be saved without it.
  const TopologyPtr& Get() const;

  // Saves memory in a state that is kept for undo alone: it gives up the lists that follow from the body. They are made
  // again when they are needed.
  void Rest() const;

  // A key of the shape: the same in whatever field it stands.
  const void* Identity() const;
  bool operator==(const BodyShape& other) const { return Identity() == other.Identity(); }

 private:
  struct Cell;
  friend std::size_t UloBytes(const BodyShape& body);
  friend HWxResult WriteBodies(std::span<const BodyShape> bodies, std::vector<std::byte>& block);
  friend HWxResult ReadBodies(std::vector<std::byte> block, std::vector<BodyShape>& bodies);

  std::shared_ptr<Cell> cell_;
};

// The memory that only this state of a body holds when it rests. What it has made of curves and surfaces is not
// counted.
std::size_t UloBytes(const BodyShape& body);

// Writes bodies as one block of bytes: equal bodies give equal bytes.
HWxResult WriteBodies(std::span<const BodyShape> bodies, std::vector<std::byte>& block);
// Reads such a block; fails for a damaged one.
HWxResult ReadBodies(std::vector<std::byte> block, std::vector<BodyShape>& bodies);

// The bodies of a segment in its stored form
class BodyPool final : public UloPool {
 public:
  static constexpr const char* kPoolName = "bodies";

  explicit BodyPool(std::vector<std::byte> stored);
  std::vector<std::byte> Save() override;

  std::uint32_t Add(const BodyShape& body);
  BodyShape At(std::uint32_t place) const;

 private:
  std::vector<BodyShape> bodies_;
  std::unordered_map<const void*, std::uint32_t> places_;
};

}  // namespace zox

template <>
struct UloCodec<zox::BodyShape> {
  static void Put(UloBaseStream& s, const zox::BodyShape& body) { s.Put(s.Pool<zox::BodyPool>().Add(body)); }
  static void Get(UloStream& s, zox::BodyShape& body) { body = s.Pool<zox::BodyPool>().At(s.Get<std::uint32_t>()); }
};
