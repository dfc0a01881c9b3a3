#pragma once

#include <algorithm>
#include <compare>
#include <cstdint>
#include <vector>

// The way to a feature: its node id in the part and, for a feature inside another one, the ids on the way down.
struct XTxFeatureTag {
  static constexpr std::uint32_t kWhole = 0xFFFFFFFF;

  struct Level {
    std::uint32_t node = 0;
    std::uint32_t sub = kWhole;

    auto operator<=>(const Level&) const = default;
    template <class V>
    void Members(V visit) {
      visit(node);
      visit(sub);
    }
  };

  XTxFeatureTag() = default;
  explicit XTxFeatureTag(std::uint32_t node) : levels{{node, kWhole}} {}

  bool IsEmpty() const { return levels.empty(); }
  XTxFeatureTag Prefix(std::size_t length) const {
    XTxFeatureTag tag;
    tag.levels.assign(levels.begin(), levels.begin() + static_cast<std::ptrdiff_t>(std::min(length, levels.size())));
    return tag;
  }
  XTxFeatureTag Tail() const {  // without the first level
    XTxFeatureTag tag;
    if (!IsEmpty()) tag.levels.assign(levels.begin() + 1, levels.end());
    return tag;
  }

  auto operator<=>(const XTxFeatureTag&) const = default;
  template <class V>
  void Members(V visit) {
    visit(levels);
  }

  std::vector<Level> levels;
};

// The feature on whose behalf bodies are made or marked; empty for work that belongs to none.
class XTxFeatureIdentifier {
 public:
  XTxFeatureIdentifier() = default;
  explicit XTxFeatureIdentifier(XTxFeatureTag tag) : tag_(std::move(tag)) {}

  const XTxFeatureTag& Tag() const { return tag_; }
  bool IsEmpty() const { return tag_.IsEmpty(); }

  bool operator==(const XTxFeatureIdentifier&) const = default;

 private:
  XTxFeatureTag tag_;
};
