/*
 * Gathers the inputs of a direct edit and turns them into a composer, a node that drives the
 * transform or thickness of a feature step. Faces to move, thicken or delete and bodies to
 * transform have models of their own; the mode decides which inputs count. Compose builds move,
 * rotate and scale composers, ComposeOffset the one for a measured size, and ReadComposer fills
 * the inputs back from a step. Keys must handle its lines in the same order for reading and
 * writing, since earlier values decide which later ones exist.
 */
#include "Request/DirectEdit/DirectData.h"

#include <algorithm>

#include "Request/MoveBodies/FollowedGeometry.h"
#include "gz/GZxSceneDoc.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/units/QNxUnitUtil.h"
#include "zo/entities/Geometry.h"

namespace {
constexpr HWxSource Fail{"DirectRequestHelper"};
constexpr uint32_t kCannotMake = 0xE04B6401, kNoFactor = 0xE00D0173;

// The composer that drives the transform or the thickness of a step; null when something else does.
UloRef<QNxDirectComposer> ComposerOf(const UloRef<QNxFeature>& step) {
  for (const UloRef<QNxState>& state : step->GetStates()) {
    // A state can be one transform, a set of transforms or a set of thickness overrides. Each is
    // reduced to the nodes that a composer may drive, and the first composer found is returned.
    QNxNodes driven{UloRef<QNxTransform>(state)};
    if (const UloRef<QNxTransformSet> moves(state); moves) driven = moves->Members();
    if (const UloRef<QNxThicknessOverrideSet> offsets(state); offsets) {
      for (const auto& one : offsets->MembersOf<QNxThicknessOverride>()) driven.push_back(one->GetThickness());
    }
    for (const UloRef<QNxNode>& node : driven) {
      if (const auto composer = QNxDirectComposer::Of(node); composer) return composer;
    }
  }
  return {};
}
}  // namespace

void DirectData::TriadData::SetAlignmentSel(const SmartPtr<GZxSelection>& pick) {
  alignment_.SetSelection(pick);
  // Follows the pick, so a null pick also switches the alignment off.
  usesAlignment_ = pick != nullptr;
}

DirectData::DirectData(const UloRef<QNxComponent>& component) : component_(component) {
  const UloRef<QNxPart> part(component);
  // Made first, because its unit manager and distance unit are needed below to write the zero
  // offset.
  moveFaces_ = std::make_unique<MoveFaceData>(component);
  moveFaces_->SetMoveType(MoveFaceData::E_Direct);
  thicken_ = std::make_unique<ThickenData>(part);
  auto* faces = new ThickenFacesOffset(part);
  std::wstring zero;
  const QNxUnitContext units(moveFaces_->GetUnitManager());
  // The offset is kept as text, so zero is written in the model's distance unit.
  QNxUnitUtil::ConvertAndDisplayDouble(units, {}, moveFaces_->GetDistanceUnit(), 0, zero);
  faces->SetOffset(zero);
  thicken_->AddFacesSet(faces);
  moveBodies_ = std::make_unique<TransformData>(part);
  moveBodies_->InsertMove(0, TransformMove::kDirect);
  deleteFaces_ = std::make_unique<DelFaceData>(part);
}

void DirectData::SetRotateMode(ERotateMode mode) {
  rotateMode_ = mode;
  // Compose asks this reference for geometry in whichever rotate mode is set, so a pick left from
  // the parallel mode would still reach the composer.
  if (mode != E_Parallel) rotateReference_.SetSelection(nullptr);
}

bool DirectData::GetKRVCustomData(GZxChangeRequest::UsageData& data) const {
  // Indexed by the mode, so the order must match that of the enumeration. Modes 0 and 4 both
  // report Move; a mode outside the six entries reports Unknown.
  constexpr const wchar_t* kTypes[] = {L"Move", L"Size", L"Rotate", L"Delete", L"Move", L"Rotate"};
  const auto yes = [](bool is) { return is ? L"Yes" : L"No"; };
  const auto has = [this](EMoveReferenceMode mode) {
    return std::ranges::any_of(moves_, [mode](const Move& move) { return move.referenceMode == mode; });
  };
  const bool isKnown = mode_ >= 0 && static_cast<size_t>(mode_) < std::size(kTypes);
  data.emplace_back(L"ADirectEditUIData", std::to_wstring(usage_));
  data.emplace_back(L"ADirectEditType", isKnown ? kTypes[mode_] : L"Unknown");
  data.emplace_back(L"ADirectEditMeasureFrom", yes(has(E_MeasureFrom)));
  data.emplace_back(L"ADirectEditSnapTo", yes(has(E_SnapTo)));
  data.emplace_back(L"ADirectEditSnapParallel", yes(rotateMode_ == E_Parallel));
  return true;
}

// The slot tells the references of one line apart: 0 is the origin, 1 the alignment, 2 to 4 the
// move axes, 5 the rotation and 6 the size. The Y axis has index 1 and so gets slot 3.
void DirectData::ReferenceKeys(YLxLine& line, const wchar_t* key, int slot, DirectReference& reference) {
  bool isSet = reference.IsSet();
  // The flag goes ahead of the reference, so that a reader knows whether the keys of a reference
  // follow.
  line(key, isSet);
  if (isSet) reference.Keys(line, UloRef<QNxPart>(component_), slot);
}

void DirectData::Keys(YLxLine& line) {
  line(L"Direct Feature Collector", feature_);
  line(L"Direct Mode", mode_, E_ScaleBody);
  // Deleting faces has neither triad nor values, so its line ends after the mode.
  if (mode_ == E_DeleteFace) return;
  ReferenceKeys(line, L"Direct Triad has origin selection", 0, triad_.origin_);
  ReferenceKeys(line, L"Direct Triad has alignment selection", 1, triad_.alignment_);
  line(L"Direct Triad transform mode", triad_.mode_, TriadData::E_Local);
  line(L"Direct Triad is aligned to x", triad_.alignedToX_);
  if (Moves()) {
    const std::wstring axes[] = {L"x", L"y", L"z"};
    // Goes through all three axes for one property before the next begins, with keys such as
    // "Direct Move y distance".
    const auto each = [&](const wchar_t* what, auto pass) {
      for (size_t i = 0; i < 3; ++i) pass((L"Direct Move " + axes[i] + what).c_str(), moves_[i], static_cast<int>(i));
    };
    each(L" reference mode", [&](auto* key, Move& move, int) { line(key, move.referenceMode, E_SnapTo); });
    each(L" distance", [&](auto* key, Move& move, int) { line(key, move.distance); });
    each(L" has reference", [&](auto* key, Move& move, int i) { ReferenceKeys(line, key, 2 + i, move.reference); });
    each(L" order mode", [&](auto* key, Move& move, int) { line(key, move.orderMode, EMoveOrderMode{3}); });
  } else if (Turns()) {
    line(L"Direct Rotate mode", rotateMode_, E_Parallel);
    line(L"Direct Rotate angle", rotate_);
    ReferenceKeys(line, L"Direct Rotate has reference", 5, rotateReference_);
  } else if (mode_ == E_ScaleBody) {
    line(L"Direct Scale Uniform", uniform_);
    line(L"Direct Scale X", scales_[0]);
    // Y and Z have lines only when the scale is not uniform, which is why the flag is handled
    // before them.
    if (!uniform_) line(L"Direct Scale Y", scales_[1]);
    if (!uniform_) line(L"Direct Scale Z", scales_[2]);
  } else if (mode_ == E_Size) {
    bool isMeasured = thicken_->IsUseReference();
    line(L"Direct Size has reference", isMeasured);
    // Puts the flag from the line into the thickness model, which matters when the line is being
    // read.
    thicken_->SetUseReference(isMeasured);
    if (isMeasured) SizeReference().Keys(line, UloRef<QNxPart>(component_), 6);
  }
}

HWxResult DirectData::MakeTriad(const FeatureStates& states, QNxTriad& triad) const {
  triad.isAlignedToX = triad_.alignedToX_;
  triad.isLocal = triad_.mode_ == TriadData::E_Local;
  HWX_TRY(triad_.origin_.MakeTriadOriginGeometry(states, triad.origin, triad.zAxis));
  if (mode_ == E_Size) return {};  // a size has no directions
  return triad_.alignment_.MakeTriadAxisGeometry(states, triad.alignment);
}

// An edit keeps the parameters of the step.
HWxResult DirectData::MakeParameters(FeatureStates& states, const UloRef<QNxDirectComposer>& before,
                                     QNxDirectComposer::Values& values) const {
  // Each call appends one value, so the calls must come in the order of the places. The value
  // starts as the old composer's parameter at that place, if there is one. Empty text leaves it
  // so, and it can therefore remain null.
  const auto make = [&](size_t place, const std::wstring& text, const QNxUnit& unit, bool isInternal) -> HWxResult {
    UloRef<QNxReal>& value = values.emplace_back(before ? before->GetValues()[place] : nullptr);
    if (!text.empty()) {
      HWX_TRY(states.SetParameter(text, unit, value));
    }
    if (value) value->SetInternalParameter(isInternal);
    return {};
  };
  // A rotation has the angle as its single value, at place 0; a parallel rotation marks it
  // internal, as the reference determines it.
  if (Turns()) return make(0, rotate_, QNxUnitRadian(), rotateMode_ == E_Parallel);
  for (size_t i = 0; i < 3; ++i) {
    const Move& move = moves_[i];
    // Tells whether the distance is an input. Without a reference it is one when the order mode is
    // not 0; with a reference it is one unless the axis snaps. So E_MeasureFrom gives a visible
    // parameter and E_SnapTo an internal one.
    const bool isGiven = move.referenceMode == E_NoReference ? move.orderMode != 0 : move.referenceMode != E_SnapTo;
    const bool followsX = mode_ == E_ScaleBody && uniform_ && i > 0;
    // Y and Z need the X factor to refer to. It is null when no text was given and no earlier
    // composer supplies a value.
    if (followsX && !values.front()) return Fail(kNoFactor, 170);
    HWX_TRY(Moves() ? make(i, move.distance, QNxUnitMeter(), !isGiven)
                    : make(i, followsX ? values.front()->GetName() : scales_[i], QNxUnitConstant(), followsX));
  }
  return {};
}

HWxResult DirectData::Compose(FeatureStates& states, const UloRef<QNxTransform>& transform,
                              std::vector<UloRef<QNxReal>>& parameters) const {
  const UloRef<QNxFragment>& fragment = states.Fragment();
  // The casts below give null when the earlier composer is of another kind, so an angle, for
  // instance, is not reused as a distance after the mode has changed.
  UloRef<QNxDirectComposer> before = ComposerOf(states.Feature());
  if (Moves()) before = UloRef<QNxMoveComposer>(before);
  if (Turns()) before = UloRef<QNxRotateComposer>(before);
  if (mode_ == E_ScaleBody) before = UloRef<QNxScaleComposer>(before);
  QNxTriad triad;
  QNxDirectComposer::Values values;
  HWX_TRY(MakeTriad(states, triad));
  HWX_TRY(MakeParameters(states, before, values));
  if (Moves()) {
    // Starts with three null entries, so an axis without a reference keeps its place and the
    // indexes still match the axes.
    QNxDirectComposer::References references(3);
    std::vector<QNxMoveComposer::Axis> axes;
    for (size_t i = 0; i < 3; ++i) {
      const Move& move = moves_[i];
      if (move.referenceMode != E_NoReference) HWX_TRY(move.reference.MakeReferenceGeometry(states, references[i]));
      axes.push_back({static_cast<uint32_t>(move.referenceMode), static_cast<uint32_t>(move.orderMode)});
    }
    QNx::Make<QNxMoveComposer>(fragment, triad, values, references, axes, transform);
  } else if (Turns()) {
    UloRef<QNxGeometry3> reference;
    HWX_TRY(rotateReference_.MakeReferenceGeometry(states, reference));
    QNx::Make<QNxRotateComposer>(fragment, triad, values.front(), reference, rotateMode_, transform);
  } else if (mode_ == E_ScaleBody) {
    QNx::Make<QNxScaleComposer>(fragment, triad, values, uniform_, transform);
  } else {
    // Reached for modes without a transform composer; a measured size goes through ComposeOffset
    // instead.
    return Fail(kCannotMake, 168);
  }
  // Axes without a value hold null, and the caller gets only the parameters that exist.
  std::ranges::copy_if(values, std::back_inserter(parameters), [](const auto& value) { return !!value; });
  return {};
}

// The model of the thickness has the pick.
DirectReference& DirectData::SizeReference() {
  const SmartPtr<GZxSelection>& pick = thicken_->GetReferenceSel();
  // Takes the pick over only when it differs, so a reference already set for the same pick is left
  // alone.
  if (pick && pick != sizeReference_.GetSelection()) sizeReference_.SetSelection(pick);
  return sizeReference_;
}

HWxResult DirectData::ComposeOffset(FeatureStates& states, const ZOxFACE& face, const UloRef<QNxReal>& offset) {
  if (const UloRef<QNxDirectComposer> before = QNxDirectComposer::Of(offset); before) {
    // The offset must let go of the old composer before that is deleted as unused. This happens
    // also when the size is no longer measured, since the old composer would otherwise go on
    // driving the offset.
    UloRef<QNxReal>(offset)->StopDependingOn(before);
    QNxFeatureUtil::DeleteUnused(before);
  }
  offset->SetInternalParameter(thicken_->IsUseReference());
  // A typed offset needs no composer, so the work is done once the old one is gone.
  if (!thicken_->IsUseReference()) return {};
  QNxTriad triad;
  UloRef<QNxGeometry3> match;
  HWX_TRY(MakeTriad(states, triad));
  HWX_TRY(SizeReference().MakeReferenceGeometry(states, match));
  // A measured size needs geometry to measure to and a planar face to follow.
  if (!match || !zox::is_PlanarFace(face)) return Fail(kCannotMake, 169);
  UloRef<QNxReal>(offset)->SetValue(offset->GetValue());  // ends an expression
  QNx::Make<QNxThickenComposer>(states.Fragment(), triad, FollowedGeometry::Of(states.Part(), face), match, offset);
  return {};
}

// The counterpart of Compose and ComposeOffset. A step without a composer leaves the inputs as
// they are; otherwise the triad is read first, then the values and references that belong to the
// kind of composer.
void DirectData::ReadComposer(GZxSceneDoc* document, const UloRef<QNxFeature>& step) {
  const UloRef<QNxDirectComposer> composer = ComposerOf(step);
  if (!composer) return;
  const UloRef<QNxPart> part(component_);
  const QNxTriad triad = composer->GetTriad();
  triad_.origin_.MakeTriadSelection(part, triad.origin, triad.zAxis, false);
  triad_.alignment_.MakeTriadSelection(part, nullptr, triad.alignment, true);
  // Set by hand, because the selection is made on the reference directly and not through
  // SetAlignmentSel.
  triad_.usesAlignment_ = !!triad.alignment;
  triad_.alignedToX_ = triad.isAlignedToX;
  triad_.mode_ = triad.isLocal ? TriadData::E_Local : TriadData::E_Part;
  const auto read = [&](size_t place, std::wstring& text) {
    const UloRef<QNxReal>& value = composer->GetValues()[place];
    // A place without a value leaves the text untouched.
    if (value) value->GetDisplayValue(document->GetUnitMgr(), text);
  };
  if (const UloRef<QNxMoveComposer> moves(composer); moves) {
    for (size_t i = 0; i < 3; ++i) {
      read(i, moves_[i].distance);
      moves_[i].reference.MakeSelectionFromGeometry(part, moves->GetReferences()[i]);
      moves_[i].referenceMode = static_cast<EMoveReferenceMode>(moves->GetAxis(i).referenceType);
      moves_[i].orderMode = static_cast<EMoveOrderMode>(moves->GetAxis(i).orderType);
    }
  } else if (const UloRef<QNxRotateComposer> turns(composer); turns) {
    read(0, rotate_);
    rotateReference_.MakeSelectionFromGeometry(part, turns->GetReferences().front());
    rotateMode_ = static_cast<ERotateMode>(turns->GetWhichAxisType());
  } else if (const UloRef<QNxScaleComposer> scales(composer); scales) {
    uniform_ = scales->IsUniform();
    // A uniform scale reads place 0 three times, so a factor of 2 shows as 2 for X, Y and Z.
    for (size_t i = 0; i < 3; ++i) read(uniform_ ? 0 : i, scales_[i]);
  } else if (const UloRef<QNxThickenComposer> offsets(composer); offsets) {
    sizeReference_.MakeSelectionFromGeometry(part, offsets->GetMatch());
    // Both models get the same pick, so SizeReference finds no difference later and keeps the
    // reference made here.
    thicken_->SetReferenceSel(sizeReference_.GetSelection());
    thicken_->SetUseReference(true);
  }
}
