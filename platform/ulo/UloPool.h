#pragma once

#include <cstddef>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

// Storage that the objects of a segment share, for values such as bodies with common faces. A value puts itself into
// the pool of its kind and writes only its place there.
class UloPool {
 public:
  virtual ~UloPool() = default;
  virtual std::vector<std::byte> Save() = 0;
};

// The pools of a segment that is saved or loaded, by name. A pool class has a kPoolName and is constructed from the
// bytes that were stored under it: none for a new one.
class UloPools {
 public:
  template <class P>
  P& Get() {
    Entry& entry = entries_[P::kPoolName];
    if (!entry.pool) entry.pool = std::make_shared<P>(std::move(entry.stored));
    return static_cast<P&>(*entry.pool);
  }

  void Stored(std::string name, std::span<const std::byte> bytes);
  std::map<std::string, std::vector<std::byte>> Save() const {
    std::map<std::string, std::vector<std::byte>> saved;
    for (const auto& [name, entry] : entries_) {
      if (entry.pool) saved[name] = entry.pool->Save();
    }
    return saved;
  }

 private:
  struct Entry {
    std::vector<std::byte> stored;
    std::shared_ptr<UloPool> pool;
  };
  std::map<std::string, Entry> entries_;
};
