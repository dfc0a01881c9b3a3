#include "others/oy/OYxCollector.h"

#include <algorithm>
#include <iterator>

#include "ulo/Ulo.h"
#include "ulo/UloSegmentMigrator.h"
#include "zo/entities/Bodies.h"
#include "zo/handles/UloKernelEntityWrapper.h"
#include "zo/names/Names.h"

ULO_REGISTER(OYxCollector)
ULO_REGISTER(OYxDataAnalyst)

namespace {
constexpr HWxSource Fail{"oy\\OYxCollector"};

OYxRef::EGeomType TypeOf(const ZOxBODY& body) {
  std::vector<ZOxENTITY> bad;
  bool checked = false, sound = true;
  if (!zox::check_entity_quality(body, bad, checked, sound).IsOk() || !sound) return OYxRef::E_Sick;
  if (body.Topology()->IsWire()) return OYxRef::E_Wire;
  return body.Topology()->IsSolid() ? OYxRef::E_Solid : OYxRef::E_Surface;
}
}  // namespace

ZOxBODY OYxRef::GetTarget() const { return collector_ ? collector_->GetTarget(this) : ZOxBODY(); }

ZOxPartition OYxCollector::GetPartition() const { return ZOxPartition(Segment()); }

std::size_t OYxCollector::Count(OYxRef::EGeomType type) const {
  const auto first = bodies_->lower_bound({type, 0}), last = bodies_->lower_bound({type + 1u, 0});
  return static_cast<std::size_t>(std::distance(first, last));
}

HWxResult OYxCollector::AddGeometry(const ZOxBODY& body, OYxRef& added, bool, bool, bool, bool) {
  if (!body) return Fail(0xE04BF240, 101);
  lastId_ = lastId_ + 1;
  const OYxRef::EGeomType type = TypeOf(body);
  // Bodies that were made alike have the same names.
  const zox::TopologyPtr own = zox::Renamed(*body.Topology(), zox::Mix(UloRefBase(this).Id(), lastId_.Get()));
  const UloRef<UloKernelEntityWrapper> copy(
      Ulo::New<UloKernelEntityWrapper>(Segment(), lastId_.Get(), zox::make_body(own)));
  bodies_.Put({type, lastId_}, copy);
  added = OYxRef(type, lastId_, UloRef<OYxCollector>(this));
  return {};
}

bool OYxCollector::RemoveGeometry(const OYxRef& ref) {
  const auto found = bodies_->find({ref.GetType(), ref.GetId()});
  if (found == bodies_->end()) return false;
  Ulo::Delete(found->second);
  return bodies_.Drop({ref.GetType(), ref.GetId()});
}

void OYxCollector::GetAllGeometries(std::vector<OYxRef>& all) const {
  const UloRef<OYxCollector> self(this);
  for (const auto& [place, body] : *bodies_) {
    all.emplace_back(static_cast<OYxRef::EGeomType>(place.first), place.second, self);
  }
}

ZOxBODY OYxCollector::GetTarget(const OYxRef* ref) const {
  const auto found = bodies_->find({ref->GetType(), ref->GetId()});
  return found == bodies_->end() || !found->second ? ZOxBODY() : ZOxBODY(found->second->GetEntity());
}

std::wstring OYxCollector::GetColor(EFlag whose) const {
  const auto color = colors_->find(whose);
  return IsFlagOn(whose) && color != colors_->end() ? color->second : std::wstring();
}

void OYxCollector::SetColor(EFlag whose, const std::wstring& name) {
  SetFlag(whose, !name.empty());
  colors_.Put(whose, name);
}

void OYxCollector::OnDelete() {
  for (const auto& [place, body] : *bodies_) Ulo::Delete(body);
  UloIDed::OnDelete();
}

HWxResult OYxCollector::PostRestore(uint16_t) {
  if (StoredRevision(Meta()) > 1) return {};
  auto* context = Ulo::SegmentMigrationContextUloRef(Segment(), Meta(), 1);
  if (context) context->Add(UloRefBase(this));
  return {};
}
