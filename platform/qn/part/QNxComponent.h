#pragma once

#include <string>

#include "qn/feature/QNxTemplate.h"

class QNxComponent;
class QNxComputeContext;

// The thing that a document designs: its part or assembly
class QNxDesignUnit : public QNxComplexTemplate {
  ULO_PERSISTENT(QNxDesignUnit, QNxComplexTemplate, 0)
 public:
  // Brings everything up to date that was edited, or, with `all`, everything. Answers the first failure; what can be
  // computed is, all the same.
  virtual HWxResult UpdateComponent(bool all, QNxComputeContext* context) = 0;

 protected:
  QNxDesignUnit() = default;
  explicit QNxDesignUnit(std::wstring name) : QNxComplexTemplate(HWxGUID(), std::move(name)) {}
};

class QNxComponent : public QNxDesignUnit {
  ULO_PERSISTENT(QNxComponent, QNxDesignUnit, 9)
 public:
  // Gives the name that the user sees; installed by the library that knows the document.
  static inline std::wstring (*s_pInstanceNameFn)(const UloRef<QNxComponent>& component) = nullptr;

  HWxResult UpdateComponent(bool all, QNxComputeContext* context) override;

  // The node at which updates stop; null: nowhere
  virtual UloRef<QNxNode> GetRollPoint() const { return nullptr; }

  bool IsAdaptive() const { return IsFlagOn(kAdaptive); }
  void EnableAdaptive(bool adaptive) { adaptive ? SetFlag(kAdaptive) : ClearFlag(kAdaptive); }
  // Counts the changes that assemblies must hear of.
  void RevDesignIntent(bool = true) { designIntent_ = designIntent_ + 1; }
  uint32_t GetDesignIntent() const { return designIntent_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDesignUnit>(this);
    a(designIntent_);
  }

 protected:
  QNxComponent() = default;
  explicit QNxComponent(std::wstring name) : QNxDesignUnit(std::move(name)) {}

 private:
  UloField<uint32_t> designIntent_;
};
