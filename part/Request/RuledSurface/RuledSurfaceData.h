#pragma once

#include <memory>

#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxRuledSurfaceUtil.h"
#include "qn/sketch/QNxPath.h"
#include "qn/units/QNxEnum.h"
#include "yl/feature/InputModel.h"
#include "yl/feature/WireRequests.h"
#include "yl/feature/YLxGetVectorReq.h"

class RuledSurfaceData;

// A picked edge with the face beside it from which the surface sets out. That is shown as long as a pair has it.
class RuledSurfaceEdgeFacePair {
 public:
  explicit RuledSurfaceEdgeFacePair(RuledSurfaceData* owner) : owner_(owner) {}
  RuledSurfaceEdgeFacePair(const RuledSurfaceEdgeFacePair&) = default;
  RuledSurfaceEdgeFacePair& operator=(const RuledSurfaceEdgeFacePair&) = default;
  ~RuledSurfaceEdgeFacePair() { RemoveHighlights(); }

  const ZOxEDGE& GetEdge() const { return edge_; }
  void SetEdge(const ZOxEDGE& edge);  // chooses a face, too
  const ZOxFACE& GetFace() const { return face_; }
  void SetFace(const ZOxFACE& face);
  void InitializeFace();  // that of the neighbours
  void AlternateFace();   // the other one

  std::uint32_t GetNameIndex() const { return nameIndex_; }
  void SetNameIndex(std::uint32_t index) { nameIndex_ = index; }

 private:
  friend class RuledSurfaceData;

  bool FindFace();
  void Highlight() const;
  void RemoveHighlights();

  ZOxFACE face_;
  ZOxEDGE edge_;
  std::uint32_t nameIndex_ = 1;
  RuledSurfaceData* owner_;
  SmartPtr<GZxSelection> highlight_;
};

// The inputs that a copy has like its source
class RuledSurfaceOptions : public InputModel {
 public:
  using EType = QNxRuledSurfaceTypeEnum::RuledSurfaceTypeValue;

  bool IsEditing() const { return editing_; }
  void SetEditing(bool editing) { editing_ = editing; }

  SmartPtr<GZxSelectionSet> GetEdgeSelSet() const { return edges_.GetSelectionSet(); }
  SmartPtr<GZxSelectionSet> GetVectorSelSet() const { return vectorPick_.GetSelectionSet(); }
  SmartPtr<GZxSelectionSet> GetSketchSelSet() const { return curves_.GetSelectionSet(); }

  // Expressions
  YLX_INPUT(std::wstring, Distance, distance_) = L"0.125 in";
  YLX_INPUT(std::wstring, Angle, angle_) = L"0.0 deg";
  YLX_INPUT(QNxUnitComplex, DistanceExpectedUnit, distanceUnit_);
  YLX_INPUT(QNxUnitComplex, AngleExpectedUnit, angleUnit_);
  YLX_INPUT(UloRef<QNxUnitManager>, UnitManager, units_);

  YLX_INPUT(EType, RuledSurfaceType, type_) = QNxRuledSurfaceTypeEnum::E_Normal;
  YLX_INPUT(QNxRuledSurfaceUtil::SweepType, RuledSurfaceSweepType, sweepType_) = QNxRuledSurfaceUtil::E_AlongVector;
  YLX_INPUT(bool, IsReverse, reverse_) = false;
  YLX_INPUT(bool, IsTrim, trim_) = true;
  YLX_INPUT(bool, IsFillCorner, fillCorner_) = true;
  YLX_INPUT(bool, ChainMode, chain_) = true;

  // These make the direction and the path before the feature, and take the place of those that are set.
  YLX_INPUT(SmartPtr<YLxGetVectorReq>, VectorReq, vectorRequest_);
  YLX_INPUT(SmartPtr<RQxPathCreateReq>, SketchPathReq, pathRequest_);
  YLX_INPUT(UloRef<QNxVector3>, Vector, vector_);
  YLX_INPUT(UloRef<QNxPath>, Path, path_);
  YLX_INPUT(UloRef<QNxPath3>, Path3, path3_);

 protected:
  explicit RuledSurfaceOptions(const UloRef<QNxPart>& part) : InputModel(part) {}

 private:
  friend class RuledSurfaceData;

  bool editing_ = false;
  PickList edges_{zox::EntityKind::Edge};
  PickList vectorPick_{zox::EntityKind::Face};
  PickList curves_{zox::EntityKind::Edge};
  // The pairs as lines name them: an edge and its face have the same place.
  PickList pairEdges_{zox::EntityKind::Edge};
  PickList pairFaces_{zox::EntityKind::Face};
};

// The inputs of a ruled surface: a band that sets out from edges, at an angle to the faces beside them or along a
// direction, or from a sketched path.
class RuledSurfaceData : public RuledSurfaceOptions {
 public:
  explicit RuledSurfaceData(const UloRef<QNxPart>& part);
  RuledSurfaceData(const RuledSurfaceData& other);  // shows its faces by itself
  RuledSurfaceData& operator=(const RuledSurfaceData& other);
  ~RuledSurfaceData() override;

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  YLxLine::Requests GetRequestsBefore() override;

  GZxSceneDoc* GetDocument() const;
  bool IsSweep() const { return type_ == QNxRuledSurfaceTypeEnum::E_Sweep; }
  bool IsSweepWire() const { return IsSweep() && sweepType_ == QNxRuledSurfaceUtil::E_FromPath; }

  using Pairs = std::vector<std::unique_ptr<RuledSurfaceEdgeFacePair>>;
  const Pairs& GetEdgeFacePairs() const { return pairs_; }
  RuledSurfaceEdgeFacePair* AddEdgeFacePair();  // the model keeps it
  RuledSurfaceEdgeFacePair* GetEdgeFacePair(std::size_t index) const;
  void RemoveEdgeFacePair(std::size_t index);
  void RemoveEdgeFacePairs();
  bool IsNewEdgeSelection(const ZOxEDGE& edge) const;

  // The faces of the pairs, in a set that the views draw while the highlight is on.
  SmartPtr<GZxSelectionSet> GetHighlightSelSet() const { return highlight_.GetSelectionSet(); }
  void TurnOnHighlight();
  void TurnOffHighlight();

 private:
  void SetDefaultValues(const QNxUnitContext& context, const QNxUnitSystem& system);
  void CopyPairs(const RuledSurfaceData& other);

  void PassPairs(YLxLine& line);
  void TakePicks();
  void TakeValue(FeatureStates& states, std::size_t position, std::wstring& text, const QNxUnitComplex& unit);
  void TakePairs(FeatureStates& states);
  void TakePath(FeatureStates& states);
  void ConsumeSketches(const FeatureStates& states) const;
  void ReadPicks(const FeatureStates& states);

  Pairs pairs_;
  std::vector<UloRef<QNxBody>> blanks_;  // whose edges a line names; none: all of the part
  PickList highlight_{zox::EntityKind::Face};
};
