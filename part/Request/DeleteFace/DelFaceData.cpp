/*
 * Holds the inputs of the delete-face feature and carries them to and from the request line (Keys)
 * and the feature's states (States). Whole lumps are stored in short form: States writes one face
 * for each shell, and on reading PropagateToLump expands those faces again. The body may be left
 * out, in which case States derives it from the first face.
 */
#include "Request/DeleteFace/DelFaceData.h"

#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/units/QNxValueState.h"
#include "yl/feature/VersionOfLine.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "zo/entities/Entities.h"

using namespace QNxDeleteFaceState;

namespace {
constexpr HWxSource Fail{"Request/DelFaceRequest"};
constexpr uint32_t kCannotDelete = 0xE04B639C, kCannotEdit = 0xE04B63A3;
constexpr uint32_t kComputedAsNow = 140109000;  // the release
constexpr int kVersionBefore = 42;

// One face for each shell, which stands for it: the others may come and go.
std::vector<ZOxENTITY> OneOfEachShell(const std::vector<ZOxENTITY>& faces) {
  std::vector<ZOxENTITY> first, shells;
  for (const ZOxENTITY& face : faces) {
    const ZOxENTITY shell = zox::get_shell(ZOxFACE(face));
    // A shell seen before is skipped, so the order of the picks decides: faces f1 and f2 of shell
    // A and f3 of shell B give f1 and f3.
    if (std::ranges::find(shells, shell) != shells.end()) continue;
    shells.push_back(shell);
    first.push_back(face);
  }
  return first;
}
}  // namespace

void DelFaceData::Keys(YLxLine& line, bool) {
  line(L"DelFace Heal", heal_);
  line(L"DelFace DelLump", wholeLumps_);
  line.Later(L"DelFace InputBody", body_);
  line(L"DelFace DelFaces", faces_);
}

UloRef<QNxFeature> DelFaceData::MakeFeature(const UloRef<QNxTemplate>& made) const {
  return QNx::Make<QNxFeature>(GetContainingPart()->GetFragment(), made, VersionOfLine(kComputedAsNow, kVersionBefore));
}

void DelFaceData::States(FeatureStates& states) {
  const uint32_t failure = states.IsCreating() ? kCannotDelete : kCannotEdit;
  PickList shells{zox::EntityKind::Face};
  if (!states.IsReading()) {
    std::vector<ZOxENTITY> faces;
    // The picks are resolved to faces only when something needs them, either to find the body or
    // to reduce whole lumps to their shells.
    if (!body_ || wholeLumps_) states.Try(faces_.Find(states.Part(), faces));
    if (!body_ && !faces.empty()) body_ = states.Part()->GetBody(faces.front());
    // Also catches picks that led to no body, since the line above may have left it null.
    if (faces_.IsEmpty() || !body_) return states.Try(Fail(failure, 31));
    if (wholeLumps_) shells.Set(states.Part(), OneOfEachShell(faces));
  }
  // The short list is filled only when whole lumps are written. When reading it is empty, so the
  // stored faces arrive in the picks themselves.
  states.Faces(kFaces, shells.IsEmpty() ? faces_ : shells);
  states.Value<QNxBool>(kHeal, heal_);
  states.Value<QNxBool>(kWholeLumps, wholeLumps_);
  states.Body(kBody, body_);
  if (states.IsReading() && wholeLumps_) {
    // Works on a copy of the list, because PropagateToLump adds to the selection set during the
    // loop.
    const std::vector<SmartPtr<GZxSelection>> picks = faces_.GetSelectionSet()->Selections();
    for (const SmartPtr<GZxSelection>& pick : picks) PropagateToLump(pick, faces_.GetSelectionSet(), true);
  }
  // The registrations below belong to creation alone; edits and reads end here.
  if (!states.IsCreating()) return;
  states.Register({kFaces});
  states.Register(nullptr);  // collects the faces
  states.Register({kHeal, kWholeLumps});
}

bool DelFaceData::SetComponentPath(const TQxScenePath& path) {
  // A valid path is not replaced, and false tells the caller that the new one was not taken.
  if (GetComponentPath().IsValid()) return false;
  InputModel::SetComponentPath(path);
  return true;
}

void DelFaceData::AddFace(const ZOxFACE& face) {
  // An empty face, or one for which no pick can be made, leaves the selection as it is.
  const SmartPtr<GZxSelection> pick = face ? Picks::Of(GetContainingPart(), face) : nullptr;
  if (pick) faces_.GetSelectionSet()->Add(pick);
}

void DelFaceData::PropagateToLump(const SmartPtr<GZxSelection>& pick, const SmartPtr<GZxSelectionSet>& picks,
                                  bool add) const {
  const auto* picked = dynamic_cast<const KVxFaceSelection*>(pick.Get());
  if (!picked || !picked->GetBodyNode() || !picked->Face()) return;
  const ZOxSHELL shell = zox::get_shell(picked->Face());
  const ZOxLUMP lump = zox::get_lump(shell);
  // An outer shell, or the only one, stands for the whole lump; an inner one stands for its void
  // alone. If a lump has 6 outer faces and a void of 4, a pick outside gives all 10 and a pick in
  // the void gives 4.
  const std::vector<ZOxFACE> faces = zox::get_all_shells(lump).size() < 2 || zox::is_shell_external(shell)
                                         ? zox::get_all_faces(lump)
                                         : zox::get_all_faces(shell);
  GZxSelectionSet all;
  for (const ZOxFACE& face : faces) all.Add(Picks::Of(GetContainingPart(), face));
  add ? picks->Union(all) : picks->Subtract(all);
}

void DelFaceData::Reset() {
  SetFeatureName({});
  SetFeature(nullptr);
  editing_ = heal_ = wholeLumps_ = false;
  faces_.Clear();
  // Goes to the base class directly, because the method of this class would refuse to replace a
  // valid path.
  InputModel::SetComponentPath({});
}
