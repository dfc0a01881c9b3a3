#pragma once

#include <string>
#include <tuple>
#include <vector>

#include "hwx/HWxGUID.h"
#include "qn/node/QNxAttribute.h"
#include "qn/node/QNxNode.h"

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

// The first line of a class with values: makes its record and takes the constructor over.
#define QNX_VALUES(Class)                \
  ULO_PERSISTENT(Class, QNxAttribute, 0) \
  Class() = default;                     \
                                         \
 public:                                 \
  using QNxValueAttribute::QNxValueAttribute;

// Attributes of features

// Marks a base feature that was made from a modeler's body; the mode is on while that body may be replaced.
class QNxRMMFeatureAttribute : public QNxValueAttribute<bool> {
  QNX_VALUES(QNxRMMFeatureAttribute)
  explicit QNxRMMFeatureAttribute(const UloRef<QNxObject>& feature) : QNxValueAttribute(feature, true) {}
  bool GetMode() const { return Get(); }
  void SetMode(bool mode) { Set(mode); }
};
class QNxBaseFeatureNamingAttribute : public QNxValueAttribute<bool> {
  QNX_VALUES(QNxBaseFeatureNamingAttribute)
  explicit QNxBaseFeatureNamingAttribute(const UloRef<QNxObject>& feature) : QNxValueAttribute(feature, false) {}
  bool IsModified() const { return Get(); }
  void SetModifiedFlag() { Set(true); }
};
// Tells the position of the state that holds the surface.
class QNxSurfaceFeatureAttr : public QNxValueAttribute<uint32_t> {
  QNX_VALUES(QNxSurfaceFeatureAttr)
  uint32_t GetIndex() const { return Get(); }
};
class QNxMetaSurfaceAttr : public QNxValueAttribute<> {
  QNX_VALUES(QNxMetaSurfaceAttr)
};
class QNxInstanceKeyAttribute : public QNxValueAttribute<std::wstring> {
  QNX_VALUES(QNxInstanceKeyAttribute)
  const std::wstring& GetKeyValue() const { return Get(); }
};

// Marks the radius of an edge where the fillet continues the curvature of the faces.
class QNxG2FilletAttribute : public QNxValueAttribute<> {
  QNX_VALUES(QNxG2FilletAttribute)
};

// Attributes of bodies
class QNxBodyInfoAttr : public QNxValueAttribute<uint32_t> {
  QNX_VALUES(QNxBodyInfoAttr)
  enum EInfo : uint32_t { kWarning = 0x20, kSickBody = 0x400, kSourceUnknown = 0x800 };

  explicit QNxBodyInfoAttr(const UloRef<QNxObject>& body) : QNxValueAttribute(body, 0) {}
  bool IsInfoOn(uint32_t bits) const { return (Get() & bits) != 0; }
  void SetInfo(uint32_t bits, bool on = true) { Set(on ? Get() | bits : Get() & ~bits); }
  bool IsSickBody() const { return IsInfoOn(kSickBody); }
  void SetSickBody(bool sick) { SetInfo(kSickBody, sick); }
  void SetSourceUnknown() { SetInfo(kSourceUnknown); }
};

// Attributes of the part of a catalog-feature document: its template and its instance
class QNxPrimaryGUIDAttribute : public QNxValueAttribute<HWxGUID> {
  QNX_VALUES(QNxPrimaryGUIDAttribute)
  const HWxGUID& GetHWxGUID() const { return Get(); }
  void SetHWxGUID(const HWxGUID& guid) { Set(guid); }
};
class QNxPrimaryInstanceAttribute : public QNxValueAttribute<UloRef<QNxNode>> {
  QNX_VALUES(QNxPrimaryInstanceAttribute)
  const UloRef<QNxNode>& GetFeatureRef() const { return Get(); }
};

// Attributes by which choosers select
class QNxGUIDKeyAttribute : public QNxValueAttribute<HWxGUID> {
  QNX_VALUES(QNxGUIDKeyAttribute)
  const HWxGUID& GetHWxGUID() const { return Get(); }
};
class QNxFPOrientationMgrNodeAttribute : public QNxValueAttribute<> {
  QNX_VALUES(QNxFPOrientationMgrNodeAttribute)
};
class QNxFPBendOrderMgrNodeAttribute : public QNxValueAttribute<> {
  QNX_VALUES(QNxFPBendOrderMgrNodeAttribute)
};

// Marks a sketch that was copied to the flat pattern.
class QNxFPTransSourceSketchAttribute : public QNxValueAttribute<> {
  QNX_VALUES(QNxFPTransSourceSketchAttribute)
};

// Attributes of any node
// Has a node computed before its equals in order.
class QNxComputeFirstAttr : public QNxValueAttribute<> {
  QNX_VALUES(QNxComputeFirstAttr)
};
class QNxNoDeleteAttribute : public QNxValueAttribute<> {
  QNX_VALUES(QNxNoDeleteAttribute)
};
class QNxRealCommentAttribute : public QNxValueAttribute<std::wstring> {
  QNX_VALUES(QNxRealCommentAttribute)
  const std::wstring& GetComment() const { return Get(); }
};
class QNxDeselWhereUsedAttribute : public QNxValueAttribute<bool> {
  QNX_VALUES(QNxDeselWhereUsedAttribute)
  explicit QNxDeselWhereUsedAttribute(const UloRef<QNxObject>& node) : QNxValueAttribute(node, false) {}
  bool HasError() const { return Get(); }
  void SetError(bool error) { Set(error); }
};

// Attributes of templates
class QNxTemplateInfoAttribute : public QNxValueAttribute<bool, bool, double> {
  QNX_VALUES(QNxTemplateInfoAttribute)
  bool HasBaseBody() const { return Get<0>(); }
  bool HasSteppedBase() const { return Get<1>(); }
  double GetSize() const { return Get<2>(); }
};
// Holds a bitmap: a head of 32 bytes, then the bits.
class QNxTemplateIconAttribute : public QNxValueAttribute<std::vector<uint8_t>> {
  QNX_VALUES(QNxTemplateIconAttribute)
  const std::vector<uint8_t>& GetBuffer() const { return Get(); }
  void SetBuffer(std::vector<uint8_t> buffer) { Set(std::move(buffer)); }
};
