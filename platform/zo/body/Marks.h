#pragma once

#include <array>
#include <compare>
#include <string>
#include <tuple>
#include <vector>

#include "zo/body/Entity.h"

namespace zox {

// The sorts of notes that an entity can have. They travel with it through operations.
enum class Mark : std::uint8_t {
  EntityQuality,
  Render,
  UvInconsistent,
  SingleSided,
  NoMerge,
  Blend,
  Chamfer,
  HoleTag,
  FlatPatternFront,
  FlatPatternBack,
  FlatPatternVisibility,
  TandelShare,
  Decal,
  Analysis,
  NamedInteger,
  Name,
  Colour,
};

struct MarkValue {
  std::wstring text;
  std::array<double, 4> numbers{};

  bool operator==(const MarkValue&) const = default;
  template <class Visit>
  void Members(Visit visit) {
    visit(text);
    for (double& number : numbers) visit(number);
  }
};

// A mark on an entity. The key tells several marks of one sort apart, such as named integers.
struct MarkRecord {
  EntityKind kind = EntityKind::None;
  std::uint32_t index = 0;
  Mark mark{};
  std::wstring key;
  MarkValue value;

  auto Place() const { return std::tie(kind, index, mark, key); }
  bool operator==(const MarkRecord&) const = default;
  template <class Visit>
  void Members(Visit visit) {
    visit(kind);
    visit(index);
    visit(mark);
    visit(key);
    visit(value);
  }
};

// The marks of one body, sorted by entity.
class Marks {
 public:
  Marks() = default;
  // Takes records in any order; of several in one place the first stays.
  explicit Marks(std::vector<MarkRecord> records);

  static bool Allows(Mark mark, EntityKind kind);
  static bool IsCopiedWithBody(Mark mark);

  const MarkValue* Find(EntityKind kind, std::uint32_t index, Mark mark, const std::wstring& key = {}) const;
  bool Has(Mark mark) const;
  // Replaces the mark of the same key. False when entities of this kind do not carry it.
  bool Set(MarkRecord record);
  bool Remove(EntityKind kind, std::uint32_t index, Mark mark, const std::wstring& key = {});
  bool RemoveAll(Mark mark);
  bool RemoveAll(Mark mark, const std::wstring& key);

  const std::vector<MarkRecord>& Records() const { return records_; }
  bool IsEmpty() const { return records_.empty(); }

 private:
  std::vector<MarkRecord> records_;
};

}  // namespace zox
