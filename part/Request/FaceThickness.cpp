#include "Request/FaceThickness.h"

#include <algorithm>
#include <numeric>

#include "gz/GZxSceneDoc.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/body/QNxBrepId.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/units/QNxReal.h"
#include "yl/feature/StatePicks.h"

namespace {
constexpr HWxSource Fail{"Request/FaceThickness"};

// The positions in the row of each set
enum EPosition : std::size_t { kFaces, kThickness };

std::wstring NameIn(const QNxThicknessOverride& row) {
  return row.GetThickness() ? row.GetThickness()->GetName() : std::wstring();
}

void TellCounts(const YLxLine& line, const wchar_t* key, const std::vector<std::int32_t>& counts, std::size_t faces) {
  constexpr std::uint32_t kMissing = 0xE04BF030, kWrongValue = 0xE04BF031;
  const std::wstring right = L"IntVect " + std::to_wstring(faces);
  if (!line.Has(key)) return (void)Fail(kMissing, 1, key, right);
  std::wstring told = L"IntVect";
  for (const std::int32_t count : counts) told += L' ' + std::to_wstring(count);
  (void)Fail(kWrongValue, 2, key, told, right);
}
}  // namespace

void FaceThicknesses::PassFaces(YLxLine& line, const wchar_t* countKey, const wchar_t* faceKey, Sets& sets,
                                const std::function<FaceThickness*()>& add, const std::function<HWxResult()>& refuse) {
  std::vector<std::int32_t> counts;
  std::vector<_GeomId> faces;
  for (const FaceThickness* set : sets) {
    const std::vector<_GeomId> names = set->faces.Names();
    counts.push_back(static_cast<std::int32_t>(names.size()));
    faces.insert(faces.end(), names.begin(), names.end());
  }
  line.Later(countKey, counts);
  line.Later(faceKey, faces);
  if (!line.IsReading() || !line.Result().IsOk()) return;
  const auto isNegative = [](std::int32_t count) { return count < 0; };
  const auto told = std::accumulate(counts.begin(), counts.end(), std::int64_t{0});
  if (std::ranges::any_of(counts, isNegative) || told != std::ssize(faces)) {
    HWxResultMessageParent reasons;
    TellCounts(line, countKey, counts, faces.size());
    HWxResult refused = refuse();
    refused.Adopt(reasons);
    return line.Try(refused);
  }
  auto next = faces.begin();
  for (const std::int32_t count : counts) {
    sets.push_back(add());
    sets.back()->faces.SetNames({next, next + count});
    next += count;
  }
}

bool FaceThicknesses::Set(FeatureStates& states, std::size_t position, Sets sets, std::vector<UloRef<UloIDed>>& made) {
  bool areValid = true;
  const auto isOf = [](const FaceThickness& set, const QNxThicknessOverride& row) {
    return !set.name.empty() && set.name == NameIn(row);
  };
  states.Rows<QNxThicknessOverrideSet>(position, sets, isOf, [&](FaceThickness& set, FeatureStates& own) {
    own.Faces(kFaces, set.faces);
    auto parameter = own.At<QNxReal>(kThickness);
    const bool isKept = !!parameter;
    if (!own.Result().IsOk()) return;
    const HWxResult typed = own.SetParameter(set.text, QNxUnitMeter(), parameter);
    const bool isGone = own.IsEditing() && !set.name.empty() && !isKept;
    areValid = areValid && !isGone && typed.IsOk();
    if (!isKept) made.push_back(parameter);
    own.Set(kThickness, parameter);
  });
  return areValid;
}

void FaceThicknesses::LeaveOutLost(const FeatureStates& states, std::size_t position, PickList& picks) {
  const auto set = states.At<QNxFaceSet>(position);
  std::vector<ZOxENTITY> faces;
  for (const auto& face : set ? set->MembersOf<QNxMatchedEntity>() : std::vector<UloRef<QNxMatchedEntity>>()) {
    const UloRef<QNxBrepId> id = face->GetId();
    const zox::TopologyPtr shape = id && id->GetBody() ? id->GetBody()->Before(states.Feature()) : nullptr;
    if (shape && !id->FindIn(*shape).empty()) Picks::Append(face, faces);
  }
  picks.SetEntities(states.Part(), faces);
}

std::vector<FaceThickness> FaceThicknesses::Read(FeatureStates& states, std::size_t position) {
  std::vector<FaceThickness> sets;
  std::vector<ZOxENTITY> taken;
  const auto isOf = [](const FaceThickness&, const QNxThicknessOverride&) { return false; };
  states.Rows<QNxThicknessOverrideSet>(position, sets, isOf, [&](FaceThickness& set, FeatureStates& own) {
    own.Faces(kFaces, set.faces);
    own.Parameter(kThickness, set.text, QNxUnitMeter(), &set.name);
    LeaveOutLost(own, kFaces, set.faces);
    std::vector<ZOxENTITY> faces = set.faces.Entities();
    std::erase_if(faces, [&](const ZOxENTITY& face) { return std::ranges::find(taken, face) != taken.end(); });
    set.faces.SetEntities(own.Part(), faces);
    taken.insert(taken.end(), faces.begin(), faces.end());
  });
  return sets;
}
