#include "qn/part/QNxDerived.h"

#include <bit>
#include <cstring>
#include <filesystem>
#include <map>
#include <unordered_map>

#include "hwx/HWxPath.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/body/QNxBody.h"
#include "qn/node/QNxFragment.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxDeselTable.h"
#include "qn/part/QNxOccurrence.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloFile.h"
#include "zo/Fingerprint.h"

ULO_REGISTER(QNxDerivedCopier)
ULO_REGISTER(QNxDerivedPartCopier)
ULO_REGISTER(QNxDerivedParameterCopier)
ULO_REGISTER(QNxDerivedVarekCopier)
ULO_REGISTER(QNxDerivedAssemblyCopier)
ULO_REGISTER(QNxDerivedCollector)
ULO_REGISTER(QNxDerivedPart)
ULO_REGISTER(QNxDerivedSourceAttribute)
ULO_REGISTER(QNxDerivedFromAttribute)
ULO_REGISTER(QNxDerivedAssembly)
ULO_REGISTER(QNxVarekCollector)
ULO_REGISTER(QNxAssociativeImportedCollector)
ULO_REGISTER(QNxDerivedBodyCollector)
ULO_REGISTER(QNxDerivedOccFeature)
ULO_REGISTER(QNxDerivedOccDataCollector)

namespace {
const wchar_t* const kShapeValue = L"Shape";

uint64_t ShapeOf(const UloRef<QNxPart>& part) {
  uint64_t shape = 0;
  for (const UloRef<QNxBody>& body : part->GetBodies()) {
    const zox::TopologyPtr present = body->Present();
    if (present) shape = zox::Mix(shape, body->GetNodeId(), zox::Fingerprint(*present));
  }
  return shape;
}

uint64_t ShapeOf(const UloRef<QNxAssembly>& assembly) {
  std::map<UloRef<QNxPart>, uint64_t> shapes;
  uint64_t all = 0;
  for (const QNxPlacedPart& placed : assembly->GetParts()) {
    const auto [shape, isNew] = shapes.try_emplace(placed.part, 0);
    if (isNew) shape->second = ShapeOf(placed.part);
    all = zox::Mix(all, shape->second);
    for (const uint32_t instance : placed.path.Instances()) all = zox::Mix(all, instance);
    for (size_t i = 0; i < 12; ++i) all = zox::Mix(all, std::bit_cast<uint64_t>(placed.place(i / 4, i % 4)));
  }
  return all;
}

uint64_t ReadShape(const std::filesystem::path& file) {
  const HWxResultSuspendUserMessages quiet;
  UloFile::Properties values;
  uint64_t shape = 0;
  if (!UloFile::ReadValues(file.string(), values).IsOk()) return 0;
  const auto stored = values.find(kShapeValue);
  if (stored != values.end() && stored->second.size() == sizeof shape) {
    std::memcpy(&shape, stored->second.data(), sizeof shape);
  }
  return shape;
}
}  // namespace

QNxDerivedCopier::QNxDerivedCopier(const UloRef<QNxFragment>& fragment, const UloRef<QNxComponentDef>& definition,
                                   const UloRef<QNxTransform>& transform)
    : QNxDirectedConstraint(fragment, {transform}), definition_(definition), transform_(transform) {}

QNxDerivedCollector::QNxDerivedCollector(const UloRef<QNxFragment>& fragment, const UloRef<QNxDerivedCopier>& copier)
    : QNxBrowserCollector(fragment), copier_(copier) {
  DependOn(copier);
}

void QNxDerivedPartCopier::Row(UloStream& stream) {
  const auto row = stream.Get<UloRef<QNxDeselRowDescriptor>>();
  if (row) QNxDPRearchPacket::get(this, true)->row = row;
}

void QNxDerivedPartCopier::Row(UloBaseStream& stream) {
  const QNxDPRearchPacket* packet = QNxDPRearchPacket::get(this, false);
  stream.Put(packet ? packet->row : UloRef<QNxDeselRowDescriptor>());
}

QNxDPRearchPacket* QNxDPRearchPacket::get(const UloRef<QNxDerivedPartCopier>& copier, bool create) {
  for (UloMigrationPacket* packet : PacketsOf(copier)) {
    if (auto* found = dynamic_cast<QNxDPRearchPacket*>(packet)) return found;
  }
  return create ? Ulo::New<QNxDPRearchPacket>(Ulo::TransientSegment(), copier) : nullptr;
}

UloRef<QNxComponentDef> QNxDerivedCollector::GetCompDef() const {
  return copier_.Get() ? copier_->GetCompDef() : UloRef<QNxComponentDef>();
}

bool QNxDerivedCollector::IsOutOfDate() const {
  if (IsDerivedFlagOn(kUpdatePending)) return true;
  const UloRef<QNxDerivedSourceAttribute> taken = FindAttribute<QNxDerivedSourceAttribute>();
  const uint64_t shape = taken && s_pSourceShapeFn ? s_pSourceShapeFn(*this) : 0;
  return shape != 0 && shape != taken->GetShape();
}

void QNxDerivedCollector::SetOutOfDate() {
  SetDerivedFlag(kUpdatePending, true);
  if (copier_.Get()) copier_->MarkEdited(true);
}

QNxDerivedOccDataCollector::QNxDerivedOccDataCollector(const UloRef<QNxDerivedAssembly>& assembly,
                                                       const UloRef<QNxDerivedOccFeature>& feature)
    : QNxBrowserCollector(assembly ? assembly->GetFragment() : nullptr), assembly_(assembly), feature_(feature) {
  DependOn(feature);
  if (feature) feature->collector_ = this;
}

UloRef<QNxBody> QNxDerivedBodyCollector::GetOutputBody() const {
  for (const UloRef<QNxNode>& child : GetChildren()) {
    const UloRef<QNxFeature> feature(child);
    if (feature && feature->GetOutputBody()) return feature->GetOutputBody();
  }
  return {};
}

UloRef<QNxDerivedAssembly> QNxDerivedOccFeature::GetDA() const {
  return collector_.Get() ? collector_->GetDA() : UloRef<QNxDerivedAssembly>();
}

void QNxDerivedOccFeature::OnDelete() {
  if (occurrence_.Get()) Ulo::Delete(occurrence_.Get());
  QNxFeature::OnDelete();
}

uint64_t QNxDerivedPartUtil::GetShape(const UloRef<QNxComponent>& component) {
  const UloRef<QNxAssembly> assembly(component);
  const uint64_t shape = assembly ? ShapeOf(assembly) : ShapeOf(UloRef<QNxPart>(component));
  return shape ? shape : 1;
}

// Asked for each row that is drawn, so a file is read only when it has changed.
uint64_t QNxDerivedPartUtil::GetShapeInFile(const std::wstring& path) {
  struct Known {
    std::filesystem::file_time_type written;
    uint64_t shape = 0;
  };
  static auto* known = new std::unordered_map<std::wstring, Known>;
  const std::filesystem::path file = HWxPath::OnDisk(path);
  std::error_code missing;
  const auto written = std::filesystem::last_write_time(file, missing);
  if (missing) return 0;
  Known& last = (*known)[path];
  if (last.written != written) last = {written, ReadShape(file)};
  return last.shape;
}

void QNxDerivedPartUtil::RecordShape(UloDatabase& database, const UloRef<QNxComponent>& component) {
  const uint64_t shape = component ? GetShape(component) : 0;
  std::vector<std::byte> bytes(sizeof shape);
  std::memcpy(bytes.data(), &shape, sizeof shape);
  database.SetValue(kShapeValue, std::move(bytes));
}

void QNxDerivedPartUtil::GetDerivedComponentsIgnoreLink(const UloRef<QNxPart>& part, QNxDerivedPartVec& parts,
                                                        UloRef<QNxDerivedAssembly>& assembly, int) {
  const UloRef<QNxFragment> fragment = part ? part->GetFragment() : nullptr;
  if (!fragment) return;
  for (const auto& [id, node] : fragment->NodesById()) {
    if (UloRef<QNxDerivedPart> derived(node); derived) parts.push_back(derived);
    if (UloRef<QNxDerivedAssembly> derived(node); derived && !assembly) assembly = derived;
  }
}
