#pragma once

#include <map>
#include <vector>

#include "ulo/UloIDed.h"
#include "ulo/UloStream.h"

// A feature as the bodies know it, with the number of its kind. Patterns and derived components add their data.
class ZOxBrepFeature : public UloIDed {
  ULO_PERSISTENT(ZOxBrepFeature, UloIDed, 1)
 public:
  explicit ZOxBrepFeature(std::uint16_t type) : type_(type) {}

  std::uint16_t GetType() const { return type_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(type_);
  }

 protected:
  ZOxBrepFeature() = default;

 private:
  UloField<std::uint16_t> type_;
};

// The features of a part by their node ids: those on the way down to a feature inside others, and its own.
class ZOxBrepComponent : public UloIDed {
  ULO_PERSISTENT(ZOxBrepComponent, UloIDed, 1)
 public:
  using Path = std::vector<std::uint32_t>;

  ZOxBrepComponent() = default;

  ZOxBrepFeature* GetFeature(const Path& path) const;  // null when there is none
  // Answers the type of every level; false, with the leading levels that are known, when one is missing.
  bool GetFeatureTypes(const Path& path, std::vector<std::uint16_t>& types) const;
  // Puts a feature in the place of the one that was there.
  void Add(const Path& path, const UloRef<ZOxBrepFeature>& feature);
  void Remove(std::uint32_t id);  // with all that is inside it

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(features_);
  }

 protected:
  void OnDelete() override;

 private:
  UloField<std::map<Path, UloRef<ZOxBrepFeature>>> features_;
};
