#pragma once

#include <memory>

#include "Request/MoveBodies/TransformMove.h"

// Inputs of a feature that moves bodies: the bodies, and moves that are made one after the other.
class TransformData : public InputModel {
 public:
  using Moves = std::vector<std::unique_ptr<TransformMove>>;
  using ETransformType = TransformMove::ETransformType;

  explicit TransformData(const UloRef<QNxPart>& part);

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;

  void Reset();  // one free drag is left, and the bodies when there can only be one
  void AddBodies(const SmartPtr<GZxSelectionSet>& picks);  // in place of those before
  void ClearBodies() { bodies_.clear(); }

  const Moves& GetMoves() const { return moves_; }
  TransformMove* GetMove(size_t index) const { return index < moves_.size() ? moves_[index].get() : nullptr; }
  TransformMove* InsertMove(size_t index, ETransformType type);
  // Takes a move out. False for the last move that there is, and for the first before one that needs care.
  bool RemoveMove(size_t index);
  TransformMove* ReplaceFirstMove(ETransformType type);
  TransformMove* GetActiveMove() const { return active_; }
  TransformMove* SetActiveMove(size_t index);  // null, and no change, when there is no such move

  bool IsOk() const { return !bodies_.empty() && IsMovesOk(); }
  bool IsMovesOk() const;

  // All moves up to the active one.
  void UpdateCurrentMatrix();
  const WrgMatrix3d& GetCurrentMatrix() const { return current_; }

  // The texts that new moves begin with. The first one that is set stays.
  void SetDefaultOffset(const std::wstring& text) { SetOnce(defaultOffset_, text); }
  void SetDefaultZero(const std::wstring& text) { SetOnce(defaultZero_, text); }
  void SetDefaultAngle(const std::wstring& text) { SetOnce(defaultAngle_, text); }

  YLX_INPUT(std::vector<UloRef<QNxBody>>, Bodies, bodies_);
  YLX_INPUT(UloRef<QNxUnitManager>, UnitManager, units_);
  YLX_INPUT(UloRef<QNxFeature>, FeatureRolledTo, rolledTo_);  // kept for the commands, as are the others
  YLX_INPUT(bool, EditingFeature, editing_) = false;
  YLX_INPUT(bool, Confirmed, confirmed_) = false;
  YLX_INPUT(bool, OnlyOneBody, onlyOneBody_) = false;

 private:
  static void SetOnce(std::wstring& value, const std::wstring& text) {
    if (value.empty()) value = text;
  }
  void Build(FeatureStates& states);
  void Read(FeatureStates& states);

  Moves moves_;
  TransformMove* active_ = nullptr;
  WrgMatrix3d current_;
  std::wstring defaultOffset_, defaultZero_, defaultAngle_;
};
