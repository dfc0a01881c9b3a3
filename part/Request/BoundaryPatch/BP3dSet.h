#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Request/BoundaryPatch/BP3dPiece.h"
#include "gz/GZxSelectionSetMgr.h"
#include "yl/feature/InputModel.h"

class BP3dData;

// A row of the patch dialog that can be highlighted by itself: a boundary, or edges or curves of one that share a
// condition.
class BP3dSet {
 public:
  BP3dSet(const BP3dSet&) = delete;
  BP3dSet& operator=(const BP3dSet&) = delete;
  virtual ~BP3dSet() = default;

  virtual int ItemCount() const { return picks_ ? static_cast<int>(picks_->Count()) : 0; }
  virtual bool Contains(const SmartPtr<GZxSelection>& pick) const { return picks_ && picks_->Contains(pick); }
  virtual bool TranslateSelectionsIntoEntities() { return false; }

  YLX_INPUT(std::wstring, Name, name_);
  YLX_INPUT(int, BoundaryCondition, condition_) = 0;  // QNxBoundaryConditionEnum
  YLX_INPUT(std::wstring, WeightName, weightName_);
  YLX_INPUT(std::wstring, WeightValue, weight_);  // an expression
  YLX_INPUT(SmartPtr<GZxSelectionSet>, SelectionSet, picks_);
  YLX_INPUT(GZxSelectionSetMgr*, SelMgr, shownBy_) = nullptr;

 protected:
  BP3dSet() = default;
};

// Edges or curves with one condition. Their picks are shown as long as the set lives.
class BP3dBoundarySelectionSet : public BP3dSet {
 public:
  using Pieces = std::vector<BP3dPiece>;

  ~BP3dBoundarySelectionSet() override;

  virtual bool IsDrawn() const = 0;
  virtual void PassPieces(YLxLine& line) = 0;                               // their keys
  virtual HWxResult FindPieces(Pieces& pieces) = 0;                         // at the present step
  virtual void Take(const BP3dPiece& piece, const TQxScenePath& path) = 0;  // that a feature has
  virtual void AddEnds(MeetingEnds& ends) = 0;

 protected:
  BP3dBoundarySelectionSet(const UloRef<QNxPart>& part, GZxSelectionSetMgr* manager);  // null: it is not shown
  const UloRef<QNxPart>& Part() const { return part_; }

 private:
  UloRef<QNxPart> part_;
  std::wstring registered_;
};

class BP3dEdgeBoundarySet final : public BP3dBoundarySelectionSet {
 public:
  BP3dEdgeBoundarySet(const UloRef<QNxPart>& part, GZxSelectionSetMgr* manager);

  int ItemCount() const override { return static_cast<int>(edges_.Names().size()); }
  bool TranslateSelectionsIntoEntities() override;
  bool IsDrawn() const override { return false; }
  void PassPieces(YLxLine& line) override;
  HWxResult FindPieces(Pieces& pieces) override;
  void Take(const BP3dPiece& piece, const TQxScenePath& path) override;
  void AddEnds(MeetingEnds& ends) override;

  void AddEdge(const ZOxEDGE& edge) { GetSelectionSet()->Add(Picks::Of(Part(), edge)); }
  int GetEdgeCount() const { return ItemCount(); }
  ZOxEDGE GetEdgeItem(int index) const;  // null when there is none
  std::vector<ZOxENTITY> GetEDGEvec() const { return edges_.Entities(); }
  std::vector<ZOxENTITY> GetFACEvec() const { return faces_.Entities(); }
  void InitEntityIds();  // each edge gets its face
  bool AllowTangentCondition() const;
  bool AllowSwitch() const;  // each edge lies between two faces

  // The condition refers to the second face beside each edge.
  YLX_INPUT(bool, Switch, switched_) = false;

 private:
  PickList edges_{zox::EntityKind::Edge};
  // Edges with a face beside them, as features and lines name them
  PickList pairEdges_{zox::EntityKind::Edge};
  PickList faces_{zox::EntityKind::Face};
  // Picks for which the pairs were found
  std::vector<ZOxENTITY> pairedEdges_;
  bool pairedSwitch_ = false;
};

class BP3dSketchBoundarySet final : public BP3dBoundarySelectionSet {
 public:
  BP3dSketchBoundarySet(const UloRef<QNxPart>& part, GZxSelectionSetMgr* manager)
      : BP3dBoundarySelectionSet(part, manager) {}

  int ItemCount() const override;
  bool TranslateSelectionsIntoEntities() override;
  bool IsDrawn() const override { return true; }
  void PassPieces(YLxLine& line) override;
  HWxResult FindPieces(Pieces& pieces) override;
  void Take(const BP3dPiece& piece, const TQxScenePath& path) override;
  void AddEnds(MeetingEnds& ends) override;

  // Each once; false when it is there, or null.
  bool AddCurve2(const UloRef<QNxCurve2>& curve) { return Add(UloRef<QNxState>(curve)); }
  bool AddCurve3(const UloRef<QNxCurve3>& curve) { return Add(UloRef<QNxState>(curve)); }
  void ClearCurveVec() { curves_.clear(); }
  int GetCurveCount() const { return static_cast<int>(curves_.size()); }
  UloRef<QNxCurve2> GetCurve2Item(int index) const { return UloRef<QNxCurve2>(At(index)); }
  UloRef<QNxCurve3> GetCurve3Item(int index) const { return UloRef<QNxCurve3>(At(index)); }

 private:
  bool Add(const UloRef<QNxState>& curve);
  UloRef<QNxState> At(int index) const;

  std::vector<UloRef<QNxState>> curves_;
  bool wasPicked_ = false;
};

// Sets that go round an area.
class BP3dBoundary final : public BP3dSet {
 public:
  explicit BP3dBoundary(BP3dData* data) : data_(data) {}

  bool Contains(const SmartPtr<GZxSelection>& pick) const override;
  bool TranslateSelectionsIntoEntities() override;  // true when all could be

  std::vector<BP3dBoundarySelectionSet*> GetBoundarySegments() const;
  bool HasCurves() const { return !sets_.empty(); }
  int SelectionCount() const;
  void InitPointCountPairs();
  bool IsClosed() const { return !sets_.empty() && ends_.AreClosed(); }
  bool CanAdd(const SmartPtr<GZxSelection>& pick) const;  // it goes on where the boundary is open, or is closed itself
  void Add(const SmartPtr<GZxSelection>& pick);           // to the current set
  void Remove(const SmartPtr<GZxSelection>& pick);
  void RemoveSegment(std::size_t index);
  bool RemoveEmptySegments();  // true: the current set was one
  void UpdateColors(const BP3dSet* highlighted);

 private:
  friend class BP3dData;

  BP3dData* data_;
  std::vector<std::unique_ptr<BP3dBoundarySelectionSet>> sets_;
  MeetingEnds ends_;
};
