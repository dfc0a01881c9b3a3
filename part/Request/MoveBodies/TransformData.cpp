/*
 * Holds the bodies to be moved and the ordered moves, and carries them between a transcript line,
 * the states of the feature and the matrix for display. Keys passes them to or from a line; States
 * checks them and then goes to Build or Read. The list owns the moves and active_ only points to
 * one of them, so code that takes moves out has to look after that pointer.
 */
#include "Request/MoveBodies/TransformData.h"

#include <algorithm>

#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "yl/feature/RQxFeatureDimUtil.h"
#include "yl/select/KVxPartSelection.h"

using namespace QNxTransformationState;

namespace {
constexpr HWxSource Fail{"Request/TransformReq"};
constexpr uint32_t kCannotMove = 0xE04B63EF, kCannotEdit = 0xE04B63F1;
}  // namespace

// The part may be null, and then there is no unit manager.
TransformData::TransformData(const UloRef<QNxPart>& part) : InputModel(part) {
  if (GZxSceneDoc* document = part ? SVxDocUtil::DocumentOf(part) : nullptr) units_ = document->GetUnitMgr();
}

void TransformData::Reset() {
  confirmed_ = false;
  if (!onlyOneBody_) bodies_.clear();
  moves_.clear();
  // Also gives active_ a new target, as the move it pointed to may just have been destroyed.
  active_ = InsertMove(0, ETransformType::kFreeDrag);
}

void TransformData::AddBodies(const SmartPtr<GZxSelectionSet>& picks) {
  bodies_.clear();
  for (const SmartPtr<GZxSelection>& pick : picks->Selections()) {
    const auto* body = dynamic_cast<const KVxBodySelection*>(pick.Get());
    // A body that is picked twice counts once, at its first place: A, B, A gives A, B. Picks of
    // other kinds are passed over.
    if (body && !std::ranges::count(bodies_, body->GetBody())) bodies_.push_back(body->GetBody());
  }
}

TransformMove* TransformData::InsertMove(size_t index, ETransformType type) {
  auto move = std::make_unique<TransformMove>(type);
  move->SetDeltaX(defaultOffset_);
  move->SetDeltaY(defaultZero_);
  move->SetDeltaZ(defaultZero_);
  move->SetDistance(defaultOffset_);
  move->SetAngle(defaultAngle_);
  // An index beyond the end means the end: with two moves, index 9 becomes 2.
  const size_t place = std::min(index, moves_.size());
  // The list holds pointers, so the moves themselves stay where they are and active_ remains
  // valid.
  return moves_.insert(moves_.begin() + static_cast<std::ptrdiff_t>(place), std::move(move))->get();
}

bool TransformData::RemoveMove(size_t index) {
  if (moves_.size() < 2 || index >= moves_.size() || (index == 0 && moves_[1]->HasWarning())) return false;
  // Has to come before the erase, which destroys the move. There is no active move after this
  // until one is set.
  if (active_ == moves_[index].get()) active_ = nullptr;
  moves_.erase(moves_.begin() + static_cast<std::ptrdiff_t>(index));
  return true;
}

TransformMove* TransformData::ReplaceFirstMove(ETransformType type) {
  // The new move goes in first, so that there are two and RemoveMove does not refuse to take the
  // last one.
  TransformMove* first = InsertMove(0, type);
  RemoveMove(1);
  return first;
}

TransformMove* TransformData::SetActiveMove(size_t index) {
  TransformMove* move = GetMove(index);
  if (move) active_ = move;
  return move;
}

bool TransformData::IsMovesOk() const {
  // True for an empty list as well, so this alone does not say that there is something to do.
  return std::ranges::all_of(moves_, [this](const auto& move) { return move->IsOk(GetFragment(), units_); });
}

void TransformData::UpdateCurrentMatrix() {
  current_ = WrgMatrix3d();
  for (const std::unique_ptr<TransformMove>& move : moves_) {
    if (move->GetType() == ETransformType::kSnapToBed) continue;
    // A later move is applied after the earlier ones. A quarter turn about z and then a shift of
    // 10 along x take (1, 0, 0) to (0, 1, 0) and on to (10, 1, 0).
    current_.preMultBy(move->GetTransformMaxtrix());
    if (move.get() == active_) break;
  }
}

void TransformData::Keys(YLxLine& line, bool creates) {
  line.Later(L"Moved bodies", bodies_);
  auto count = static_cast<uint32_t>(moves_.size());
  line(L"Move Count", count, YLxLine::kThings);
  if (line.IsReading() && !line.Has(L"Move Count")) return;  // they stay
  if (line.IsReading()) moves_.clear();
  // Stops at the first key that fails, so a wrong count does not run on through the line.
  for (uint32_t i = 0; i < count && line.Result().IsOk(); ++i) {
    const std::wstring number = std::to_wstring(i);
    uint32_t type = ETransformType::kFreeDrag;
    if (!line.IsReading()) type = moves_[i]->GetType();
    line((L"Move Type" + number).c_str(), type,
         "0 along the axes, 1 along a direction, 2 turns, 3 by a direct edit, 4 onto the print bed");
    if (type > ETransformType::kSnapToBed) continue;  // of a later release
    // When a type was skipped, the next move still lands at the end: number 2 with only one move
    // in the list goes to place 1.
    TransformMove* move = line.IsReading() ? InsertMove(i, static_cast<ETransformType>(type)) : moves_[i].get();
    move->Keys(line, GetContainingPart(), number, creates);
  }
}

void TransformData::States(FeatureStates& states) {
  const uint32_t error = states.IsEditing() ? kCannotEdit : kCannotMove;
  // Bodies and moves are required only for writing. A feature that is being read is taken as it
  // is.
  if (!states.IsReading() && bodies_.empty()) return states.Try(Fail(error, 101));
  if (!states.IsReading() && moves_.empty()) return states.Try(Fail(error, 102));
  states.Bodies(kBodies, bodies_);
  states.IsReading() ? Read(states) : Build(states);
}

void TransformData::Build(FeatureStates& states) {
  const auto before = states.Feature()->State<QNxTransformSet>(kTransforms);
  const auto had = before ? before->GetTransforms() : std::vector<UloRef<QNxTransform>>();
  const auto set = QNx::Make<QNxTransformSet>(states.Fragment());
  const auto collector = QNx::Make<QNxStateCollector>(states.Fragment(), set);
  std::vector<UloRef<QNxReal>> parameters;
  for (size_t i = 0; i < moves_.size(); ++i) {
    // Old transforms are matched by position. A direct move without a composer has to find its own
    // here again; a move past the end of the old list starts with null.
    UloRef<QNxTransform> transform = i < had.size() ? had[i] : nullptr;
    const HWxResult built = moves_[i]->Build(states, transform, parameters);
    if (!built.IsOk()) {
      // The move that failed becomes the active one, so the commands can show it.
      SetActiveMove(i);
      return states.Try(Fail(states.IsEditing() ? kCannotEdit : kCannotMove, 121));
    }
    collector->Add(transform);
  }
  states.Set(kTransforms, set);
  // Starts with an empty list, to which the parameters of all moves are then added in order.
  states.Dimensions(kDimensions, {});
  const auto dimensions = states.Feature()->State<QNxFeatureDimInfoState>(kDimensions);
  for (const UloRef<QNxReal>& parameter : parameters) RQxFeatureDimUtil::Add(parameter, dimensions);
}

void TransformData::Read(FeatureStates& states) {
  moves_.clear();
  active_ = nullptr;
  const auto set = states.Feature()->State<QNxTransformSet>(kTransforms);
  for (const auto& transform : set ? set->GetTransforms() : std::vector<UloRef<QNxTransform>>()) {
    // The type is only a start, as Read sets the one that the transform has.
    TransformMove* move = InsertMove(moves_.size(), ETransformType::kFreeDrag);
    move->Read(states, transform);
    // The first move with a warning becomes active. If moves 1 and 2 of three have one, it is move
    // 1; if none has, the last move is taken below.
    if (move->HasWarning() && !active_) active_ = move;
  }
  if (!active_ && !moves_.empty()) active_ = moves_.back().get();
}
