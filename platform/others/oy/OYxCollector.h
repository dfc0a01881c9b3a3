#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "hwx/HWxResult.h"
#include "ulo/UloIDed.h"
#include "ulo/UloStream.h"
#include "zo/handles/ZOxENTITY.h"
#include "zo/handles/ZOxPartition.h"

class OYxCollector;
class UloKernelEntityWrapper;

// A body of a collector.
class OYxRef {
 public:
  enum EGeomType : std::uint32_t { E_Solid, E_Surface, E_Wire, E_Sick, E_Group };

  OYxRef() = default;
  OYxRef(EGeomType type, std::uint32_t id, const UloRef<OYxCollector>& collector)
      : type_(type), id_(id), collector_(collector) {}

  EGeomType GetType() const { return type_; }
  std::uint32_t GetId() const { return id_; }
  const UloRef<OYxCollector>& GetCollectorObject() const { return collector_; }
  ZOxBODY GetTarget() const;

  bool operator==(const OYxRef&) const = default;

 private:
  EGeomType type_ = E_Solid;
  std::uint32_t id_ = 0;
  UloRef<OYxCollector> collector_;
};

// The construction environment of a part: geometry from elsewhere, kept beside the features.
class OYxCollector : public UloIDed {
  ULO_PERSISTENT(OYxCollector, UloIDed, 3)

 public:
  enum EFlag : std::uint32_t { kShown = 0x40, kSolidColor = 0x100, kSurfaceColor = 0x200, kGroupColor = 0x1000 };

  explicit OYxCollector(bool) {}

  ZOxPartition GetPartition() const;
  const std::wstring& GetBrowserLabel() const { return label_; }
  void SetBrowserLabel(const std::wstring& label) { label_ = label; }
  void NotifyBeginningOfTranslation() {}  // for tools that watch an import; none do

  bool IsFlagOn(std::uint32_t bits) const { return (state_ & bits) != 0; }
  void SetFlag(std::uint32_t bits, bool on) { state_ = on ? state_ | bits : state_ & ~bits; }

  // The colour of its solids, its other bodies, or all of it: what has no colour of its own shows that.
  std::wstring GetColor(EFlag whose) const;  // empty when none is set
  void SetColor(EFlag whose, const std::wstring& name);

  bool IsCollectorEmpty() const { return bodies_.empty(); }
  std::size_t GetNumAllSolids() const { return Count(OYxRef::E_Solid); }
  std::size_t GetNumAllSurfs() const { return Count(OYxRef::E_Surface); }
  std::size_t GetNumAllWires() const { return Count(OYxRef::E_Wire); }
  std::size_t GetNumAllSickGeometries() const { return Count(OYxRef::E_Sick); }

  // Keeps a copy of the body.
  HWxResult AddGeometry(const ZOxBODY& body, OYxRef& added, bool = true, bool = true, bool = true, bool = false);
  bool RemoveGeometry(const OYxRef& ref);
  void GetAllGeometries(std::vector<OYxRef>& all) const;
  ZOxBODY GetTarget(const OYxRef* ref) const;  // null when it is gone

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(label_);
    a(state_);
    a(lastId_);
    a(bodies_);
    a.Since(3, colors_, std::map<std::uint32_t, std::wstring>());
  }

 protected:
  void OnDelete() override;
  HWxResult PostRestore(uint16_t) override;  // one without a label waits for the migration

 private:
  using Place = std::pair<std::uint32_t, std::uint32_t>;  // type and id

  OYxCollector() = default;
  std::size_t Count(OYxRef::EGeomType type) const;

  UloField<std::wstring> label_;
  UloField<std::uint32_t> state_;
  UloField<std::uint32_t> lastId_;
  UloField<std::map<Place, UloRef<UloKernelEntityWrapper>>> bodies_;
  UloField<std::map<std::uint32_t, std::wstring>> colors_;  // by flag
};

// Finds faults in the geometry of a collector.
class OYxDataAnalyst : public UloIDed {
  ULO_PERSISTENT(OYxDataAnalyst, UloIDed, 0)

 public:
  explicit OYxDataAnalyst(const ZOxPartition& partition) {}
  // Sick bodies are told apart when they are added, so that nothing needs to be watched.
  void CreateObserver(const UloRef<OYxCollector>& collector) { collector_ = collector; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(collector_);
  }

 private:
  OYxDataAnalyst() = default;

  UloField<UloRef<OYxCollector>> collector_;
};
