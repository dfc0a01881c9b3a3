#pragma once

#include <string>

#include "qn/node/QNxEvents.h"
#include "qn/node/QNxNode.h"
#include "qn/node/QNxPlainClass.h"

class YRx3daToleranceFeature;

// 3D annotations of a part. They are made by a module of their own; without it a part has none.
class YRx3daNode : public QNxNode {
  ULO_PERSISTENT(YRx3daNode, QNxNode, 0)
 public:
  explicit YRx3daNode(const UloRef<QNxFragment>& fragment) : QNxNode(fragment) {}

 protected:
  YRx3daNode() = default;
};

// An annotation that the browser lists
class YRx3daItem : public YRx3daNode {
  ULO_PERSISTENT(YRx3daItem, YRx3daNode, 0)
 public:
  // Kinds of annotations that are not treated like the others.
  enum EType : uint32_t { E_OfActiveDocument = 14, E_Unlisted = 16 };

  explicit YRx3daItem(const UloRef<QNxFragment>& fragment, uint32_t type = 0) : YRx3daNode(fragment), type_(type) {}

  uint32_t GetType() const { return type_; }
  const std::wstring& GetText() const { return text_; }  // what it says, such as the value of a dimension
  void SetText(std::wstring text) { text_ = std::move(text); }
  const UloRef<YRx3daToleranceFeature>& GetParentFeature() const { return parentFeature_; }
  void SetParentFeature(const UloRef<YRx3daToleranceFeature>& feature) { parentFeature_ = feature; }
  bool IsRolledOut() const { return rolledOut_; }
  void SetRolledOut(bool rolledOut) { rolledOut_ = rolledOut; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<YRx3daNode>(this);
    a(type_);
    a(text_);
    a(parentFeature_);
    a(rolledOut_);
  }

 protected:
  YRx3daItem() = default;

 private:
  UloField<uint32_t> type_;
  UloField<std::wstring> text_;
  UloField<UloRef<YRx3daToleranceFeature>> parentFeature_;
  UloField<bool> rolledOut_;
};
QNX_PLAIN_CLASS(YRx3DAnnotation, YRx3daItem, 0)
QNX_PLAIN_CLASS(YRx3daToleranceFeature, YRx3daItem, 0)
QNX_PLAIN_CLASS(YRx3daDRF, YRx3daItem, 0)

class YRx3DSymbol : public YRx3DAnnotation {
  ULO_PERSISTENT(YRx3DSymbol, YRx3DAnnotation, 0)
 public:
  explicit YRx3DSymbol(const UloRef<QNxFragment>& fragment, const UloRef<YRx3DAnnotation>& generalNote = {})
      : YRx3DAnnotation(fragment), generalNote_(generalNote) {}
  bool IsUnderGeneralNote(UloRef<YRx3DAnnotation>& note) const;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<YRx3DAnnotation>(this);
    a(generalNote_);
  }

 private:
  YRx3DSymbol() = default;

  UloField<UloRef<YRx3DAnnotation>> generalNote_;
};

// Tells a folder of the browser what became of an annotation, and an annotation of its own state.
class YRx3DAnnotationEvent : public QNxObjectEventOf<YRx3DAnnotationEvent> {
 public:
  enum EKind : uint32_t { E_Added = 11, E_Deleted = 12, E_Hidden = 13, E_Shown = 14, E_StateChanged = 15 };

  using QNxObjectEventOf::QNxObjectEventOf;
  UloRef<YRx3daItem> GetItem() const { return UloRef<YRx3daItem>(GetObjectW()); }
};
