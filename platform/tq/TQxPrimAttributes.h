/*
 * Describes how items of a display list are drawn, as small saved attributes kept in a stack. The
 * base class holds a type number that the constructors of the derived classes set, and the stack
 * finds and removes attributes by that number. Six of the classes only store a tuple of values and
 * are generated from one table of rows, which also serves to register them.
 */
#pragma once

#include <tuple>
#include <vector>

#include "tq/HQxValues.h"
#include "ulo/UloIDed.h"
#include "wrg/WrgPoint3d.h"

// Attribute of what stands in a display list: how it is drawn. Found by its type number.
class TQxPrimAttribute : public UloIDed {
  ULO_PERSISTENT(TQxPrimAttribute, UloIDed, 0)

 public:
  uint32_t GetType() const { return type_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(type_);
  }

 protected:
  explicit TQxPrimAttribute(uint32_t type = 0) : type_(type) {}

 private:
  UloField<uint32_t> type_;
};

struct MeshTextureData {
  enum TextureMapType : uint32_t { E_None = 0 };
};

class TQxTextureTypePrimAttr final : public TQxPrimAttribute {
  ULO_PERSISTENT(TQxTextureTypePrimAttr, TQxPrimAttribute, 0)

 public:
  // Must differ from the numbers in the table below, because Find tells attributes apart by number
  // alone.
  static constexpr uint32_t kType = 26;
  struct TextureParameters {
    MeshTextureData::TextureMapType type = MeshTextureData::E_None;
    uint32_t alignment = 0;
    bool operator==(const TextureParameters&) const = default;

    template <class Visit>
    void Members(Visit visit) {
      visit(type);
      visit(alignment);
    }
  };

  explicit TQxTextureTypePrimAttr(uint32_t target = 1) : TQxPrimAttribute(kType), target_(target) {}

  const TextureParameters& GetParameters() const { return parameters_; }
  void Initialize(const TextureParameters& parameters) { parameters_ = parameters; }
  void SetMeshTextureType(uint32_t type) {
    // Stored as a new whole value that keeps the old alignment: type 3 set over {0, 2} gives {3,
    // 2}. Any number is accepted, as the enum has a fixed underlying type.
    parameters_ = TextureParameters{MeshTextureData::TextureMapType(type), parameters_->alignment};
  }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<TQxPrimAttribute>(this);
    a(target_);
    a(parameters_);
  }

 private:
  UloField<uint32_t> target_;
  UloField<TextureParameters> parameters_;
};

// An attribute that only keeps the values that it is made with.
template <uint32_t type, class... Values>
class TQxValuePrimAttribute : public TQxPrimAttribute {
 public:
  // The type number is set here as well, with the values left at their defaults.
  TQxValuePrimAttribute() : TQxPrimAttribute(type) {}
  explicit TQxValuePrimAttribute(const Values&... values) : TQxPrimAttribute(type), values_(std::tuple(values...)) {}

  const std::tuple<Values...>& GetValues() const { return values_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<TQxPrimAttribute>(this);
    a(values_);
  }

 private:
  UloField<std::tuple<Values...>> values_;
};

// Each row gives a class, its type number and the types of its values, in constructor order. The
// row of TQxDepthRangePrimAttr makes a class that takes two doubles and an int and whose GetType()
// returns 105. If two rows had the same number, Find could return an attribute of the wrong class.
#define TQX_PRIM_ATTRIBUTES(Row)                                                                                 \
  Row(TQxColorSchemeLineStylePrimAttr, 101, HQxLineStyle, int, int) Row(TQxDepthPriorityPrimAttr, 102, int, int) \
      Row(TQxColorMaterialPrimAttr, 103, HQxColor, int) Row(TQxLineStylePrimAttr, 104, int, HQxLineStyle)        \
          Row(TQxDepthRangePrimAttr, 105, double, double, int)                                                   \
              Row(TQxNonScalablePrimAttr, 106, double, WrgPoint3d, double, int)

// The default constructor is written out because the using line does not inherit it.
#define TQX_DECLARE(Class, type, ...)                                   \
  class Class final : public TQxValuePrimAttribute<type, __VA_ARGS__> { \
    ULO_PERSISTENT(Class, TQxPrimAttribute, 0)                          \
   public:                                                              \
    Class() = default;                                                  \
    using TQxValuePrimAttribute::TQxValuePrimAttribute;                 \
  };
TQX_PRIM_ATTRIBUTES(TQX_DECLARE)
#undef TQX_DECLARE

// The attributes of a graphics item in the order of pushing, one of each type.
class TQxPrimAttrStack final : public UloIDed {
  ULO_PERSISTENT(TQxPrimAttrStack, UloIDed, 0)

 public:
  const std::vector<UloRef<TQxPrimAttribute>>& GetAttributes() const { return attributes_; }
  UloRef<TQxPrimAttribute> Find(uint32_t type) const;  // null for none
  // The stack owns the attribute from here on: Remove and OnDelete delete it.
  void Push(const UloRef<TQxPrimAttribute>& attribute) { attributes_.Append(attribute); }
  void Remove(uint32_t type);  // deletes it

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(attributes_);
  }

 protected:
  void OnDelete() override;

 private:
  UloField<std::vector<UloRef<TQxPrimAttribute>>> attributes_;
};
