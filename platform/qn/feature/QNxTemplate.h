#pragma once

#include "hwx/HWxGUID.h"
#include "qn/browser/QNxBrowserRep.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/node/QNxNode.h"

class QNxFeature;
class QNxFragment;

// The pattern from which features are made. The fixed templates come from the table of kinds; others are copied or
// extracted from features and live in the document that made them. All are found by GUID through UloTemplateMgr.
class QNxTemplate : public QNxNode {
  ULO_PERSISTENT(QNxTemplate, QNxNode, 1)
 public:
  enum ETemplateFlag : uint32_t { kCatalogFeature = 0x20 };

  explicit QNxTemplate(const QNxFeatureKind& kind);
  // Makes a template of its own that is computed like another one.
  QNxTemplate(const HWxGUID& guid, std::wstring name, const UloRef<QNxTemplate>& like);

  const HWxGUID& GetGUID() const { return guid_; }
  // The row of the table of kinds; null for one that computes nothing by itself.
  const QNxFeatureKind* GetKind() const { return QNxFeatureKind::Find(kind_); }
  bool IsTemplateFlagOn(uint32_t bits) const { return (templateFlags_ & bits) != 0; }
  void SetTemplateFlag(uint32_t bits) { templateFlags_ = templateFlags_ | bits; }
  uint32_t GetObjectType() const override;

  // The icon and label with which the browser shows a feature of this kind: the key also tells surface from solid
  // results.
  QNxBrowserRep GetBrowserRep(const UloRef<QNxFeature>& feature) const;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxNode>(this);
    a(guid_);
    a(kind_);
    a(templateFlags_);
  }

 protected:
  QNxTemplate() = default;
  void Appeared() override;
  void Vanished() override;

 private:
  UloField<HWxGUID> guid_;
  UloField<HWxGUID> kind_;
  UloField<uint32_t> templateFlags_;
};

// A template with nodes of its own: components and extracted catalog features.
class QNxComplexTemplate : public QNxTemplate {
  ULO_PERSISTENT(QNxComplexTemplate, QNxTemplate, 0)
 public:
  QNxComplexTemplate(const HWxGUID& guid, std::wstring name);

  UloRef<QNxFragment> GetFragment() const override { return ownFragment_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxTemplate>(this);
    a(ownFragment_);
  }

 protected:
  QNxComplexTemplate() = default;
  void OnDelete() override;

 private:
  UloField<UloRef<QNxFragment>> ownFragment_;
};
