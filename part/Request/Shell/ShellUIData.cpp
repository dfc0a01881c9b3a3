/*
 * Holds the inputs of a shell feature and carries them between picked faces, the text line of a
 * request and the states of the feature. Keys and States each work in both directions, reading or
 * writing as the object they are given says, so one order of names or positions serves both.
 * Overrides are owned by one list and merely marked when removed; CountedOverrides chooses those
 * that reach a line or a feature. A new default thickness goes through SetDefaultThickness, which
 * also fixes the value that Reset returns to.
 */
#include "Request/Shell/ShellUIData.h"

#include <algorithm>
#include <cmath>

#include "gz/SVxUtil.h"
#include "hwx/HWxFormat.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/part/QNxAutoselectUtil.h"
#include "qn/units/QNxUnitUtil.h"
#include "tq/KVxBodyNode.h"
#include "tq/KVxPartNode.h"
#include "yl/feature/RQxFeatureDimUtil.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "zo/entities/Geometry.h"

using namespace QNxShellState;

namespace {
constexpr HWxSource Fail{"Request/ShellRequest"};
constexpr uint32_t kCannotCreate = 0xE04B63B7, kCannotEdit = 0xE04B63B8, kNoDirection = 0xE04B63B9;

// Shared by all ShellUIData objects of the process. The first text that isn't empty fills it, and
// Reset doesn't clear it.
std::wstring firstThickness;

// Without a part node, or when the part node has no body node for the face, nothing is added and
// the caller isn't told.
void Select(const SmartPtr<GZxSelectionSet>& faces, const UloRef<KVxPartNode>& partNode, const ZOxFACE& face) {
  const UloRef<KVxBodyNode> node = partNode ? partNode->GetBodyNode(face) : nullptr;
  if (!node) return;
  node->Activate();
  faces->Add(new KVxFaceSelection(node, face, 0, {}, {}, {}, {0, 0, -1}, {}));
}
}  // namespace

// The override needs its own part node first, since it doesn't take that of the ShellUIData; until
// SetPartNode is called, faces are dropped.
void ShellThicknessOverride::AddFace(const ZOxFACE& face) { Select(GetSelectionSet(), partNode_, face); }

ShellUIData::ShellUIData(const UloRef<QNxPart>& part) : FeatureDataOf(part) {}

// A node that is no part node clears the part node but leaves the containing part as it was.
void ShellUIData::SetComponentNode(const UloRef<YLxComponentNode>& node) {
  FeatureDataOf::SetComponentNode(node);
  const UloRef<KVxPartNode> part(node);
  SetPartNode(part);
  if (part) SetContainingPart(part->GetPart());
}

bool ShellUIData::SetComponentPath(const TQxScenePath& path) {
  if (InputModel::GetComponentPath().IsValid()) return false;
  InputModel::SetComponentPath(path);
  return true;
}

// Overrides are asked only while no removed faces are picked, because the loop stops as soon as
// the first set has content. The path then comes from the first set whose first entry is a
// TQxSelection.
TQxScenePath ShellUIData::GetComponentPath() const {
  if (InputModel::GetComponentPath().IsValid()) return InputModel::GetComponentPath();
  std::vector<SmartPtr<GZxSelectionSet>> picks{GetRemovedFacesSelectionSet()};
  for (const auto* own = GetNextOverride(nullptr); own && picks.front()->IsEmpty(); own = GetNextOverride(own)) {
    picks.push_back(own->GetSelectionSet());
  }
  for (const SmartPtr<GZxSelectionSet>& set : picks) {
    if (const auto* face = dynamic_cast<const TQxSelection*>(set->First().Get())) return face->GetPath();
  }
  return {};
}

void ShellUIData::AddFace(const ZOxFACE& face) { Select(GetRemovedFacesSelectionSet(), GetPartNode(), face); }

// A body that is already listed is skipped. A null body is let in here, and States refuses it
// later.
void ShellUIData::AddBlankBody(const UloRef<QNxBody>& body) {
  if (std::ranges::find(bodies_, body) == bodies_.end()) bodies_.push_back(body);
}

// Faces of a removed override count as free, so they can be picked again for another one.
bool ShellUIData::AlreadySelected(const SmartPtr<TQxSelection>& selection) const {
  const auto isSelected = [&](const auto& own) {
    return !own->removed_ && own->GetSelectionSet()->Contains(selection);
  };
  return GetRemovedFacesSelectionSet()->Contains(selection) || std::ranges::any_of(overrides_, isSelected);
}

// The list owns the override. The pointer survives further additions, as only the owning pointers
// move, but ends when Reset or a reading States clears the list.
ShellThicknessOverride* ShellUIData::NewOverride() {
  overrides_.push_back(std::make_unique<ShellThicknessOverride>(SVxUtil::ConvertStringToDisplayOnlyValue(thickness_)));
  return overrides_.back().get();
}

// Null starts at the front, and a previous that isn't in the list ends the walk. With A, B and C
// where B was removed, A is followed by C, or by B if includeRemoved is set.
ShellThicknessOverride* ShellUIData::GetNextOverride(const ShellThicknessOverride* previous,
                                                     bool includeRemoved) const {
  auto next = overrides_.begin();
  if (previous) {
    next = std::ranges::find(overrides_, previous, &std::unique_ptr<ShellThicknessOverride>::get);
    if (next != overrides_.end()) ++next;
  }
  next = std::find_if(next, overrides_.end(), [&](const auto& own) { return includeRemoved || !own->removed_; });
  return next == overrides_.end() ? nullptr : next->get();
}

bool ShellUIData::RemoveOverride(ShellThicknessOverride* override) {
  // Erasing the entry instead would invalidate pointers that callers hold and break a
  // GetNextOverride walk that stands on it.
  override->removed_ = true;
  return true;
}

std::vector<ShellThicknessOverride*> ShellUIData::GetThicknessOverrides() const {
  std::vector<ShellThicknessOverride*> all;
  for (const auto& own : overrides_) all.push_back(own.get());
  return all;
}

// Adds up the set sizes without comparing their faces: overrides with 2 and 3 faces give 5, and a
// removed one adds 0.
std::size_t ShellUIData::GetAllUniqueFaceSelectionsSize() const {
  std::size_t size = 0;
  for (const auto& own : overrides_) size += own->removed_ ? 0 : own->GetSelectionSet()->Count();
  return size;
}

// ShellThicknessOverride derives privately from FaceThickness; the conversion works here because
// ShellUIData is its friend.
std::vector<FaceThickness*> ShellUIData::CountedOverrides() const {
  std::vector<FaceThickness*> counted;
  for (const auto& own : overrides_) {
    if (!own->removed_ && !own->faces.IsEmpty()) counted.push_back(own.get());
  }
  return counted;
}

void ShellUIData::SetDefaultThickness(const std::wstring& text) {
  if (firstThickness.empty()) firstThickness = text;
  thickness_ = text;
}

// Pointers to overrides are invalid afterwards. The units, the thickness unit, the face chain
// setting and the usage number keep their values.
void ShellUIData::Reset() {
  SetFeatureName({});
  direction_ = E_Inside;
  SetDefaultThickness(firstThickness);
  thicknessName_.clear();
  removed_.Clear();
  editing_ = false;
  SetFeature(nullptr);
  onlyOneBody_ = false;
  static_cast<ApproxOffset&>(*this) = {};
  overrides_.clear();
  bodies_.clear();
  InputModel::SetComponentPath({});
}

std::wstring ShellUIData::EvaluateValue(const std::wstring& expression, const QNxUnitComplex& unit) const {
  double value = 0;
  const bool isValid = QNxUnitUtil::EqnIsDouble(expression, value, units_, GetFragment(), unit);
  // Values within the modeler's absolute tolerance count as zero, so they give the same "0" as a
  // text that can't be evaluated.
  return isValid && std::abs(value) > zox::get_resabs() ? HWx::FormatString16(L"%e", value) : L"0";
}

bool ShellUIData::GetKRVCustomData(UsageData& data) const {
  // Turns a number into its name by position and guards the range: direction 2 gives "Midplane",
  // while 3 or -1 gives "Unknown".
  const auto name = [](int value, std::initializer_list<const wchar_t*> names) {
    return value >= 0 && value < static_cast<int>(names.size()) ? names.begin()[value] : L"Unknown";
  };
  data.insert(data.end(),
              {{L"AShellUIData", std::to_wstring(usage_)},
               {L"AShellType", name(direction_, {L"Inside", L"Outside", L"Midplane"})},
               {L"AShellUniqueFaceCount", std::to_wstring(GetAllUniqueFaceSelectionsSize())},
               {L"AShellAllowApproximation", name(GetApproxOffsetType(), {L"No", L"NotThin", L"NotThick", L"Mean"})},
               {L"AShellApproximationOpt",
                GetApproxOffsetType() == 0 ? L"N/A" : name(GetApproxOffsetComputeType(), {L"Opt", L"Tol"})},
               {L"AShellThicknessEval", EvaluateValue(thickness_, thicknessUnit_)}});
  return true;
}

std::vector<std::size_t> ShellUIData::GetFamilyParameters() const { return {kThickness, kOwn}; }

// The order of the calls is the order of the entries in the line. The default body has to be set
// before the bodies are passed, or it would replace those the line names.
void ShellUIData::Keys(YLxLine& line, bool creates) {
  line(L"Thickness", thickness_);
  SetDefaultThickness(thickness_);
  line(L"Type", direction_, QNxShellTypeEnum::Choices);
  if (line.IsReading()) bodies_ = {GetContainingPart()->GetStoredSolidBody()};  // what lines without bodies mean
  line.Later(L"Blank bodies", bodies_);
  line(L"RemovedFaces", removed_);

  FaceThicknesses::Sets sets = CountedOverrides();
  const auto add = [&]() -> FaceThickness* { return NewOverride(); };
  const auto refuse = [creates] { return Fail(creates ? kCannotCreate : kCannotEdit, 181); };
  FaceThicknesses::PassFaces(line, L"OverrideFaceCounts", L"OverrideFaces", sets, add, refuse);
  // Counts up before use, so the entries of two overrides end in _1 and _2. Names of thicknesses
  // are passed only for edits.
  std::size_t number = 0;
  for (FaceThickness* own : sets) {
    line.Numbered(L"_" + std::to_wstring(++number), [&] {
      line(L"OverrideThicknesses", own->text);
      if (!creates) line.Later(L"OverrideThicknessesName", own->name);
    });
  }
  if (!PassApproximation(line, L"")) line.Try(Fail(kCannotCreate, 192));
}

void ShellUIData::TakeThickness(FeatureStates& states, uint32_t failure) {
  if (states.IsReading()) {
    states.Parameter(kThickness, thickness_, QNxUnitMeter());
    return SetDefaultThickness(thickness_);
  }
  // An earlier step may have failed already; then the thickness isn't touched.
  if (!states.Result().IsOk()) return;
  // The parameter the feature holds is handed to SetParameter along with the new text, and what
  // comes back is stored. Only creation registers it.
  UloRef<QNxReal> thickness = states.Feature()->State<QNxReal>(kThickness);
  if (!states.SetParameter(thickness_, QNxUnitMeter(), thickness).IsOk()) {
    return states.Try(Fail(failure, 204));
  }
  states.Set(kThickness, thickness);
  if (states.IsCreating()) states.Register(thickness);
  states.Dimensions(kDimensions, {kThickness, kOwn});
}

void ShellUIData::States(FeatureStates& states) {
  const uint32_t failure = states.IsCreating() ? kCannotCreate : kCannotEdit;
  // Only creation chooses a body by itself. An edit with an empty list fails below, as does any
  // list with a null body in it.
  if (states.IsCreating() && bodies_.empty()) {
    if (const UloRef<QNxBody> body = QNxAutoselectUtil::Choose(states.Part())) bodies_ = {body};
  }
  if (!states.IsReading() && (bodies_.empty() || std::ranges::count(bodies_, UloRef<QNxBody>()) > 0)) {
    return states.Try(Fail(failure, 203));
  }
  states.Bodies(kBodies, bodies_);
  states.Faces(kRemoved, removed_);

  if (states.IsReading()) {
    // Drops bodies that are gone or don't come before the feature.
    std::erase_if(bodies_, [&](const UloRef<QNxBody>& body) { return !body || !body->Before(states.Feature()); });
    FaceThicknesses::LeaveOutLost(states, kRemoved, removed_);
    // Without this, reading a second time would add the same overrides again.
    overrides_.clear();
    for (FaceThickness& own : FaceThicknesses::Read(states, kOwn)) {
      // Replaces only the FaceThickness part, including the default text NewOverride put there;
      // the new override stays unremoved.
      static_cast<FaceThickness&>(*NewOverride()) = std::move(own);
    }
  } else {
    std::vector<UloRef<UloIDed>> made;
    if (!FaceThicknesses::Set(states, kOwn, CountedOverrides(), made)) return states.Try(Fail(failure, 213));
    for (const UloRef<UloIDed>& parameter : made) states.Register(parameter);
  }
  // A direction outside the three, such as 3, makes creation fail, whereas an edit leaves the
  // stored side alone and goes on.
  const bool hasDirection = direction_ >= E_Inside && direction_ <= E_Midplane;
  if (states.IsCreating() && !hasDirection) return states.Try(Fail(kNoDirection, 216));
  if (states.IsReading() || hasDirection) states.Value<QNxShellTypeEnum>(kSide, direction_);
  TakeThickness(states, failure);
  TakeApproximation(states, kTolerance);
  if (states.IsCreating()) states.Register({kTolerance, kApproximation, kApproximationBy});
}
