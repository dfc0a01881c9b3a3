#pragma once

#include "lh/KVxEntryFrame.h"
#include "qn/feature/QNxImportFileObject.h"

class QNxBody;
class QNxBodyInfoAttr;

// A solid that was brought in. Takes the place that the entry of its feature has below the bodies.
class KVxBaseSolidCollectorEntry final : public KVxEntryFrame<KVxBaseSolidCollectorEntry, QNxBaseSolidCollector> {
  ULO_PERSISTENT(KVxBaseSolidCollectorEntry, KVxEntryBase, 0, L"{F8EEAD15-5B2A-11D4-AA17-00C04F6B9580}")

 public:
  enum EState : uint32_t { E_BodiesHidden = 0x200, E_GoodBody = 0x800, E_BadBody = 0x8000 };

  static constexpr KVxEntryFacts kFacts{.filters = {LHx::kHideFeatures},
                                        .dimmedBy = uint32_t{kDimmed} | E_BodiesHidden};
  using KVxEntryFrame::KVxEntryFrame;
  UloRef<QNxFeature> Feature() const;
  // The feature has no entry of its own.
  static bool StandsFor(const UloRef<QNxFeature>& feature);

  using KVxEntryFrame::Text;
  COLORREF ForegroundColor(const LHxContext& context) const override;
  uint32_t StateIcon(const LHxContext& context) const override;
  uint32_t Icon(const LHxContext& context) const override;
  std::wstring Text(const LHxContext& context) const override;
  std::wstring IconTooltip(const LHxContext& context) const override;

 private:
  KVxBaseSolidCollectorEntry() = default;
  void OnTouch(KVxEntryManager* manager, ETouchHint hint) override;

  bool HasVisibleBody() const;
  UloRef<QNxImportFileObjectCollector> File() const;
  UloRef<QNxBodyInfoAttr> BodyInfo() const;  // null when nobody has checked the body
  UloRef<QNxBodyInfoAttr> LookAtBody();      // null for one that is good, too
  void FollowBodyInfo(const UloRef<QNxBodyInfoAttr>& info);
  void TouchErrorChildren() const;
  void UpdateErrorEntries(KVxEntryManager* manager);
  void MoveUnderBodies(KVxEntryManager* manager);
};
