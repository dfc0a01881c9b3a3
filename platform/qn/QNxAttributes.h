#pragma once

#include <string>
#include <tuple>
#include <vector>

#include "hwx/HWxGUID.h"
#include "qn/QNxAttribute.h"
#include "qn/QNxNode.h"

// An attribute that only holds values, in the order of its constructor.
template <class... Values>
class QNxValueAttribute : public QNxAttribute {
 public:
  explicit QNxValueAttribute(const UloRef<QNxObject>& owner, Values... values)
      : QNxAttribute(owner), values_(std::move(values)...) {}

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxAttribute>(this);
    std::apply([&a](auto&... value) { (a(value), ...); }, values_);
  }

 protected:
  QNxValueAttribute() = default;
  template <size_t I = 0>
  const auto& Get() const {
    return std::get<I>(values_).Get();
  }
  template <size_t I = 0, class T>
  void Set(T value) {
    std::get<I>(values_) = std::move(value);
  }

 private:
  std::tuple<UloField<Values>...> values_;
};

// QNX_ATTRIBUTE(class, base: an instance of the template above, members …)
#define QNX_ATTRIBUTE(Class, Base, ...)    \
  class Class : public Base {              \
    ULO_PERSISTENT(Class, QNxAttribute, 0) \
    Class() = default;                     \
                                           \
   public:                                 \
    using Base::QNxValueAttribute;         \
    __VA_ARGS__                            \
  };

using QNxMark = QNxValueAttribute<>;
using QNxFlagAttribute = QNxValueAttribute<bool>;
using QNxWordAttribute = QNxValueAttribute<uint32_t>;
using QNxTextAttribute = QNxValueAttribute<std::wstring>;
using QNxGuidAttribute = QNxValueAttribute<HWxGUID>;
using QNxNodeAttribute = QNxValueAttribute<UloRef<QNxNode>>;

// Features. The first marks a base feature that was made from a modeler's body; its mode is on while that body may
// be replaced.
QNX_ATTRIBUTE(
    QNxRMMFeatureAttribute, QNxFlagAttribute, explicit QNxRMMFeatureAttribute(const UloRef<QNxObject>& feature)
    : QNxFlagAttribute(feature, true) {} bool GetMode() const { return Get(); } void SetMode(bool mode) { Set(mode); })
QNX_ATTRIBUTE(
    QNxBaseFeatureNamingAttribute, QNxFlagAttribute,
    explicit QNxBaseFeatureNamingAttribute(const UloRef<QNxObject>& feature)
    : QNxFlagAttribute(feature, false) {} bool IsModified()
        const { return Get(); } void SetModifiedFlag() { Set(true); })
// The position of the state that holds the surface
QNX_ATTRIBUTE(
    QNxSurfaceFeatureAttr, QNxWordAttribute, uint32_t GetIndex() const { return Get(); })
QNX_ATTRIBUTE(QNxMetaSurfaceAttr, QNxMark)
QNX_ATTRIBUTE(
    QNxInstanceKeyAttribute, QNxTextAttribute,
    const std::wstring& GetKeyValue()
        const { return Get(); } void SetKeyValue(std::wstring key) { Set(std::move(key)); })
QNX_ATTRIBUTE(QNxTaggingSchemeVersionAttribute, QNxMark)

// Bodies
class QNxBodyInfoAttr : public QNxWordAttribute {
  ULO_PERSISTENT(QNxBodyInfoAttr, QNxAttribute, 0)
  QNxBodyInfoAttr() = default;

 public:
  enum EInfo : uint32_t { kWarning = 0x20, kSickBody = 0x400, kSourceUnknown = 0x800 };

  explicit QNxBodyInfoAttr(const UloRef<QNxObject>& body) : QNxWordAttribute(body, 0) {}
  bool IsInfoOn(uint32_t bits) const { return (Get() & bits) != 0; }
  void SetInfo(uint32_t bits, bool on = true) { Set(on ? Get() | bits : Get() & ~bits); }
  bool IsSickBody() const { return IsInfoOn(kSickBody); }
  void SetSickBody(bool sick) { SetInfo(kSickBody, sick); }
  void SetSourceUnknown() { SetInfo(kSourceUnknown); }
};

// Parts: the template and the instance of a catalog-feature document
QNX_ATTRIBUTE(
    QNxPrimaryGUIDAttribute, QNxGuidAttribute,
    const HWxGUID& GetHWxGUID() const { return Get(); } void SetHWxGUID(const HWxGUID& guid) { Set(guid); })
QNX_ATTRIBUTE(
    QNxPrimaryInstanceAttribute, QNxNodeAttribute, const UloRef<QNxNode>& GetFeatureRef() const { return Get(); })

// Keys of choosers
QNX_ATTRIBUTE(
    QNxGUIDKeyAttribute, QNxGuidAttribute, const HWxGUID& GetHWxGUID() const { return Get(); })
QNX_ATTRIBUTE(QNxFPOrientationMgrNodeAttribute, QNxMark)
QNX_ATTRIBUTE(QNxFPBendOrderMgrNodeAttribute, QNxMark)

// Nodes. One with the first is computed before its equals in order.
QNX_ATTRIBUTE(QNxComputeFirstAttr, QNxMark)
QNX_ATTRIBUTE(QNxNoDeleteAttribute, QNxMark)
QNX_ATTRIBUTE(
    QNxRealCommentAttribute, QNxTextAttribute, const std::wstring& GetComment() const { return Get(); })
QNX_ATTRIBUTE(
    QNxDeselWhereUsedAttribute, QNxFlagAttribute, explicit QNxDeselWhereUsedAttribute(const UloRef<QNxObject>& node)
    : QNxFlagAttribute(node, false) {} bool HasError()
        const { return Get(); } void SetError(bool error) { Set(error); })
QNX_ATTRIBUTE(
    QNxUserActionRestrictionsAttr, QNxWordAttribute,
    uint32_t GetRestrictions() const { return Get(); } void SetRestrictions(uint32_t flags) { Set(flags); })
QNX_ATTRIBUTE(
    QNxAssociatedNodeAttribute, QNxNodeAttribute, const UloRef<QNxNode>& GetNode() const { return Get(); })

// Templates
using QNxTemplateInfoValues = QNxValueAttribute<bool, bool, double>;
QNX_ATTRIBUTE(
    QNxTemplateInfoAttribute, QNxTemplateInfoValues,
    bool HasBaseBody() const { return Get<0>(); } bool HasSteppedBase() const { return Get<1>(); } double GetSize()
        const { return Get<2>(); })
// A bitmap: a head of 32 bytes, then the bits
QNX_ATTRIBUTE(
    QNxTemplateIconAttribute, QNxValueAttribute<std::vector<uint8_t>>,
    const std::vector<uint8_t>& GetBuffer()
        const { return Get(); } void SetBuffer(std::vector<uint8_t> buffer) { Set(std::move(buffer)); })
