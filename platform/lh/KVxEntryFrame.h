#pragma once

#include <array>

#include "lh/BrowserFilters.h"
#include "lh/KVxEntryBase.h"
#include "lh/KVxEntryIconMapper.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxContext.h"
#include "qn/node/QNxNode.h"

// The record of an entry class: all about it that is data.
struct KVxEntryFacts {
  enum ERename : uint8_t { E_WhereFunctional, E_Always, E_Never };
  enum EObserve : uint8_t { E_Both, E_ChildOnly, E_Neither };

  const HWxGUID* icon = nullptr;         // null: the class GUID of the subject's class
  const wchar_t* help = L"";             // help topic
  uint32_t text = 0;                     // message shown in place of a label
  std::array<uint32_t, 2> filters = {};  // hidden while the arrangement filters one of them
  bool hiddenUnderSubstitute = false;
  ERename rename = E_WhereFunctional;
  EObserve observes = E_Both;                 // which of the constructors begin to observe the subject
  bool labelled = true;                       // begins with the subject's browser label
  uint32_t dimmedBy = KVxEntryBase::kDimmed;  // state bits that dim the icon
};

// An entry class that shows nodes of one class and is mostly described by its facts:
//
//   class KVxOffsetCurve3Entry final : public KVxEntryFrame<KVxOffsetCurve3Entry, QNxOffsetCurve3> {
//     ULO_PERSISTENT(KVxOffsetCurve3Entry, KVxEntryBase, 0, L"{EF5B49EC-CA45-4356-AAAE-EE556E17AE08}")
//    public:
//     static constexpr KVxEntryFacts kFacts{.filters = {LHx::kHideCurvesOnFaces}};
//     using KVxEntryFrame::KVxEntryFrame;
//     UloRef<QNxOffsetCurve3> OffsetCurve3() const { return Node(); }
//   };
//
// A class with fields lists them after a.template Base<KVxEntryBase>(this).
template <class Self, class Subject, class Base = KVxEntryBase>
class KVxEntryFrame : public Base {
 public:
  KVxEntryFrame(const UloRef<LHxArrangement>& arrangement, const UloRef<Subject>& subject)
      : Base(arrangement, UloRef<UloIDed>(subject)) {
    Begin(subject, Self::kFacts.observes == KVxEntryFacts::E_Both);
  }
  KVxEntryFrame(const UloRef<LHxEntry>& parent, const UloRef<Subject>& subject, const UloRef<LHxEntry>& anchor = {},
                bool before = true)
      : Base(parent, UloRef<UloIDed>(subject), anchor, before) {
    Begin(subject, Self::kFacts.observes != KVxEntryFacts::E_Neither);
  }

  UloRef<Subject> Node() const { return UloRef<Subject>(LHxEntry::Subject()); }

  const HWxGUID& GetIconGuid() const override {
    const HWxGUID* own = Self::kFacts.icon;
    return own ? *own : Subject::Meta()->GetID();
  }
  std::wstring GetHowToHelp() const override { return Self::kFacts.help; }
  std::wstring Text(const LHxContext& context) const override {
    return Self::kFacts.text ? HWxUtil::LoadHWxMessage(Self::kFacts.text) : Base::Text(context);
  }
  using Base::Text;

  bool ShouldDisplay(const LHxContext& context) const override {
    if (Self::kFacts.hiddenUnderSubstitute && this->IsUnderSubstitute()) return false;
    for (uint32_t filter : Self::kFacts.filters) {
      if (filter && context.Path().Arrangement() && context.Path().Arrangement()->Filtered(filter)) return false;
    }
    return Base::ShouldDisplay(context);
  }
  bool CanRename(const LHxContext& context) const override {
    if (Self::kFacts.rename == KVxEntryFacts::E_WhereFunctional) return this->FunctionalInCurrentContext(context);
    return Self::kFacts.rename == KVxEntryFacts::E_Always;
  }
  void RefreshIcon() override {
    this->SetIconIndex(
        KVxEntryIconMapper::GetIconIndex(this->GetIconGuid(), this->StateFlagIsSet(Self::kFacts.dimmedBy)));
  }

  // The steps that all entries share, then those of the class.
  bool Touch(KVxEntryManager* manager, KVxEntryBase::ETouchHint hint, void* data) override {
    if (const UloRef<QNxNode> node(LHxEntry::Subject()); node) {
      if (hint & (KVxEntryBase::E_All | KVxEntryBase::E_State)) this->UpdateNodeState(node);
      if (hint & (KVxEntryBase::E_All | KVxEntryBase::E_Name)) this->UpdateNodeName(node);
    }
    OnTouch(manager, hint);
    return Base::Touch(manager, hint, data);
  }
  using Base::Touch;

 protected:
  KVxEntryFrame() = default;
  // The state bits and links of the class. The subject may be gone.
  virtual void OnTouch(KVxEntryManager* manager, KVxEntryBase::ETouchHint hint) {}

 private:
  void Begin(const UloRef<Subject>& subject, bool observes) {
    if (Self::kFacts.labelled) {
      if (const UloRef<QNxObject> node(UloRef<UloIDed>{subject}); node) Base::Text(node->GetBrowserLabel());
    }
    if (observes) this->StartObservingSubject();
  }
};
