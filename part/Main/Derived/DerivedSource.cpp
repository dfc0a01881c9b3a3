#include "Main/Derived/DerivedSource.h"

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <unordered_map>

#include "Main/Document/KVxPartDoc.h"
#include "hwx/HWxResultMessageParent.h"
#include "others/ufr/UFRx.h"
#include "others/xt/XTxFFColorUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloFile.h"
#include "zo/Bodies.h"

namespace {
const wchar_t* const kShapeValue = L"Shape";

std::wstring PathOf(const UloRef<UFRxInstance>& file) {
  return file && !file->Unresolved() ? file->PathLoc().DocPath() : std::wstring();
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

// Asked for each row that is drawn, so a file is read only when it has changed.
uint64_t ShapeInFile(const std::wstring& path) {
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

bool IsWanted(const QNxDerivedSourceAttribute& chosen, const UloRef<QNxBody>& body) {
  const auto contains = [&](const std::vector<uint32_t>& ids) {
    return std::ranges::find(ids, body->GetNodeId()) != ids.end();
  };
  const bool isSurface = body->GetType() == OWx::eSurface;
  const uint32_t kind = isSurface ? QNxDerivedSourceAttribute::kSurfaces : QNxDerivedSourceAttribute::kSolids;
  return !contains(chosen.GetOmitted()) && ((chosen.GetKinds() & kind) || contains(chosen.GetTaken()));
}
}  // namespace

DerivedSource::DerivedSource(const QNxDerivedCollector& link) : link_(link), document_(PathOf(FileOf(link))) {
  if (const UloRef<QNxComponentDef> definition = link.GetCompDef()) part_ = UloRef<QNxPart>(definition->GetComponent());
}

UloRef<UFRxInstance> DerivedSource::FileOf(const QNxDerivedCollector& link) {
  const UloRef<QNxComponentDef> definition = link.GetCompDef();
  return definition ? definition->GetUFRxInstance() : nullptr;
}

HWxResult DerivedSource::Take(std::vector<SourceBody>& bodies) const {
  const UloRef<QNxDerivedSourceAttribute> chosen = link_.FindAttribute<QNxDerivedSourceAttribute>();
  const WrgMatrix3d place = link_.GetDerivedCopier()->GetTransform()->GetTransform();
  for (const UloRef<QNxBody>& body : part_->GetBodies()) {
    const ZOxBODY shape = body->GetModelerBody();
    if (!shape || !IsWanted(*chosen, body)) continue;
    ZOxBODY colored;
    HWX_TRY(zox::copy_body(shape, colored, ZOxScratchPartition::GetScratchPartition()));
    XTxFFColorUtil::CopyColors(shape, colored);
    const UloRef<KVxBodyNode> shown = TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(body);
    bodies.push_back(
        {body->GetNodeId(), body->GetType(), place, colored.Topology(), shown ? shown->GetColor() : nullptr});
  }
  return {};
}

uint64_t DerivedSource::ShapeOf(const QNxDerivedCollector& link) {
  const UloRef<QNxComponentDef> definition = link.GetCompDef();
  const UloRef<QNxPart> open(definition ? definition->GetComponent() : nullptr);
  return open ? QNxDerivedPartUtil::GetShape(open) : ShapeInFile(PathOf(FileOf(link)));
}

void DerivedSource::RecordShape(KVxPartDoc* document) {
  const uint64_t shape = document->GetPrimaryPart() ? QNxDerivedPartUtil::GetShape(document->GetPrimaryPart()) : 0;
  std::vector<std::byte> bytes(sizeof shape);
  std::memcpy(bytes.data(), &shape, sizeof shape);
  document->GetUloDb()->SetValue(kShapeValue, std::move(bytes));
}
