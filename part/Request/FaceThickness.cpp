#include "Request/FaceThickness.h"

#include <algorithm>

#include "gz/GZxSceneDoc.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/units/QNxReal.h"
#include "yl/feature/StatePicks.h"
#include "zo/Entities.h"

namespace {
UloRef<QNxSet> Collect(const UloRef<QNxSet>& set, const QNxNodes& members) {
  const auto collector = QNx::Make<QNxStateCollector>(set->GetFragment(), set);
  for (const UloRef<QNxNode>& member : members) collector->Add(member);
  return set;
}
}  // namespace

bool FaceThicknesses::PassFaces(YLxLine& line, const wchar_t* countKey, const wchar_t* faceKey, Names& names) {
  std::vector<std::int32_t> counts;
  std::vector<_GeomId> faces;
  for (const std::vector<_GeomId>& set : names) {
    counts.push_back(static_cast<std::int32_t>(set.size()));
    faces.insert(faces.end(), set.begin(), set.end());
  }
  line(countKey, counts);
  line(faceKey, faces);
  if (!line.IsReading() || !line.Result().IsOk()) return true;
  names.clear();
  auto next = faces.begin();
  for (const std::int32_t count : counts) {
    if (count < 0 || count > faces.end() - next) return false;
    names.emplace_back(next, next + count);
    next += count;
  }
  return next == faces.end();
}

std::optional<FaceThicknesses::Made> FaceThicknesses::Set(FeatureStates& states, std::size_t position,
                                                          const std::vector<FaceThickness*>& sets) {
  const UloRef<QNxFragment>& fragment = states.Fragment();
  QNxNodes own;
  Made made;
  for (const FaceThickness* set : sets) {
    std::vector<ZOxENTITY> faces;
    states.Try(set->faces.Find(states.Part(), faces));
    if (!states.Result().IsOk()) return made;
    UloRef<QNxReal> parameter;
    const bool isKept = states.IsEditing() && !set->name.empty();
    if (isKept) parameter = UloRef<QNxReal>(fragment->FindVariable(set->name));
    if (isKept && !parameter) return {};
    const HWxResult typed =
        FeatureVerbs::SetParameter(states.Document(), fragment, set->text, QNxUnitMeter(), parameter);
    if (!isKept && !typed.IsOk()) return {};  // one that has an expression keeps it
    if (!isKept) made.push_back(parameter);
    own.push_back(Collect(QNx::Make<QNxThicknessOverride>(fragment),
                          {FeatureVerbs::NameEntities<QNxFaceSet>(states.Feature(), faces), parameter}));
  }
  states.Set(position, Collect(QNx::Make<QNxThicknessOverrideSet>(fragment), own));
  return made;
}

void FaceThicknesses::LeaveOutLost(const FeatureStates& states, std::vector<ZOxENTITY>& faces) {
  const std::vector<UloRef<QNxBody>> bodies = states.Part()->GetBodies();
  std::erase_if(faces, [&](const ZOxENTITY& face) {
    return !face && std::ranges::none_of(bodies, [&](const UloRef<QNxBody>& body) {
      const zox::TopologyPtr shape = body->Before(states.Feature());
      return shape && !zox::find_pieces(*shape, face.Kind(), face.Id()).empty();
    });
  });
}

std::vector<FaceThickness> FaceThicknesses::Read(const FeatureStates& states, std::size_t position) {
  std::vector<FaceThickness> sets;
  std::vector<ZOxENTITY> taken;
  const auto stored = states.Feature()->State<QNxThicknessOverrideSet>(position);
  if (!stored) return sets;
  for (const UloRef<QNxThicknessOverride>& one : stored->GetOverrides()) {
    FaceThickness& set = sets.emplace_back();
    if (const UloRef<QNxReal> parameter = one->GetThickness()) {
      parameter->GetDisplayValue(states.Document()->GetUnitMgr(), set.text);
      set.name = parameter->GetName();
    }
    std::vector<ZOxENTITY> faces;
    if (const UloRef<QNxFaceSet> named = one->GetFaceSet()) {
      for (const UloRef<QNxFace>& face : named->GetFaces()) Picks::Append(face, faces);
    }
    LeaveOutLost(states, faces);
    std::erase_if(faces, [&](const ZOxENTITY& face) { return std::ranges::find(taken, face) != taken.end(); });
    set.faces.SetEntities(states.Part(), faces);
    taken.insert(taken.end(), faces.begin(), faces.end());
  }
  return sets;
}
