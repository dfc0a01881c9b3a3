#include <unordered_map>

#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxStringResource.h"
#include "others/ifx/IFxPatternUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/EntryPrefixMapper.h"
#include "qn/feature/IFxFeatExtLibUtil.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/feature/QNxTemplate.h"
#include "qn/part/QNxDerived.h"
#include "qn/sketch/QNxSketch.h"
#include "ulo/UloInterfaceOf.h"

namespace {
class FeatExtLibUtil final : public UloStaticInterfaceOf<IFxFeatExtLibUtil> {
 public:
  FeatExtLibUtil() : UloStaticInterfaceOf(HWxGuidForIFxFeatExtLibUtil()) {}

  bool IsPattern(const UloRef<QNxFeature>& feature) override {
    if (!feature) return false;
    const HWxGUID& made = feature->GetTemplateGUID();
    return made == QNxRectangularArray::g_guid || made == QNxPolarArray::g_guid || made == QNxMirror::g_guid ||
           made == QNxSketchPattern::g_guid;
  }
  bool IsOfKind(const std::wstring& kind, const UloRef<QNxFeature>& feature) override {
    return feature && EntryPrefixMapper::IsKnown(feature->GetTemplateGUID()) &&
           EntryPrefixMapper::GetPrefix(feature->GetTemplateGUID()) == kind;
  }
  bool IsLibraryFeature(const UloRef<QNxFeature>&) override { return false; }  // made by an extension; there are none
  bool IsBaseFeature(const UloRef<QNxFeature>& feature) override {
    return feature && feature->GetTemplateGUID() == QNxBase::g_guid;
  }
  // What makes a derived body is shown below its collector, which stands for it.
  bool IsShownInBodyView(const UloRef<QNxFeature>& feature) override {
    const auto collected = feature ? feature->FindAttribute<QNxBrowserCollectorChildAttribute>() : nullptr;
    return !collected || !UloRef<QNxDerivedBodyCollector>(collected->GetParent());
  }
  bool CountsAsSurface(const UloRef<QNxFeature>& feature) override { return feature && feature->IsSurfaceFeature(); }
  bool IsNonParametric(const UloRef<QNxSketch3d>&) override { return false; }  // came in without constraints; none do

  void AffectedNodes(const UloRef<QNxFeature>& feature, Bodies& bodies) override { ConsumedNodes(feature, bodies); }
  void ConsumedNodes(const UloRef<QNxFeature>& feature, Bodies& bodies) override {
    for (const UloRef<QNxBody>& body : feature->GetUsedBodies()) {
      if (body && body->IsConsumedBy(feature)) bodies.push_back(body);
    }
  }
  void InputBodies(const UloRef<QNxFeature>& feature, Bodies& bodies) override {
    const Bodies& used = feature->GetUsedBodies();
    bodies.insert(bodies.end(), used.begin(), used.end());
  }
  void OutputBodies(const UloRef<QNxFeature>& feature, Bodies& bodies) override {
    const Bodies& outputs = feature->GetOutputBodies();
    bodies.insert(bodies.end(), outputs.begin(), outputs.end());
  }

  std::uint32_t BodyInputState(const UloRef<QNxFeature>& feature) override {
    const QNxFeatureKind* kind = feature ? feature->GetKind() : nullptr;
    return kind && kind->bodyInput >= 0 ? static_cast<std::uint32_t>(kind->bodyInput) : kNoInput;
  }
  bool AcceptsSeveralBodies(const UloRef<QNxFeature>& feature) override {
    const std::uint32_t state = BodyInputState(feature);
    return state != kNoInput && feature->State<QNxBodyStateSet>(state);
  }

  std::uint16_t TypeNumber(const std::wstring& kind) override {
    return types_.try_emplace(kind, static_cast<std::uint16_t>(types_.size() + 1)).first->second;
  }
  std::uint16_t TypeNumberOf(const UloRef<QNxFeature>& feature) override {
    if (!feature) return 0;
    if (UloRef<QNxDerivedOccFeature>(feature)) return TypeNumber(HWxUtil::LoadHWxMessage(0x6004004E));
    if (feature->FindAttribute<QNxDerivedFromAttribute>()) return TypeNumber(HWxUtil::LoadHWxMessage(0x6004003C));
    return TypeNumber(EntryPrefixMapper::GetPrefix(feature->GetTemplateGUID()));
  }
  std::uint16_t AnyType() override { return 0; }

 private:
  std::unordered_map<std::wstring, std::uint16_t> types_;
};

class PatternUtil final : public UloStaticInterfaceOf<IFxPatternUtil> {
 public:
  PatternUtil() : UloStaticInterfaceOf(HWxGuidForIFxPatternUtil()) {}
  UloRef<QNxNode> NodeFor(const UloRef<QNxFeature>& feature) override { return feature; }
};

[[maybe_unused]] FeatExtLibUtil* const kinds = new FeatExtLibUtil;
[[maybe_unused]] PatternUtil* const patterns = new PatternUtil;
}  // namespace
