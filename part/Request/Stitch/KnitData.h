#pragma once

#include "Request/BodyPickData.h"

// Inputs of a stitch: the bodies that it joins along their edges. Afterwards the pairs of edges that stayed open, the
// smallest gap first.
class KnitData : public BodyPickData {
 public:
  explicit KnitData(const UloRef<QNxPart>& part) : BodyPickData(part) {}

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  UloRef<QNxFeature> MakeFeature(const UloRef<QNxTemplate>& made) const override;

  void Reset();  // bodies, tolerance and gaps stay

  SmartPtr<GZxSelectionSet> GetKnitsSelectionSet() const { return Picks(); }
  bool IsMaintainAsSurf() const { return staysSurface_; }
  void SetMaintainAsSurf(bool stays) { staysSurface_ = stays; }

  // Pairs are counted from 0; an edge that is gone is null.
  void ClearGapData();
  size_t GetCountOfUnstitchedEdges() const { return gaps_.size(); }
  int GetEdgeIndex(const ZOxEDGE& edge) const;  // the number of edges when it is none of them
  void GetEdgePair(int pair, ZOxEDGE& first, ZOxEDGE& second) const;
  double GetGap(int pair) const;
  double GetGapFromOpenEdge(const ZOxEDGE& edge) const;
  void GetGaps(std::vector<double>& gaps) const { gaps = gaps_; }
  void SetGaps(std::vector<double> gaps) { gaps_ = std::move(gaps); }
  // Keeps the edges of the body that are the given ones, which come in pairs.
  void StoreUnstitchedEdges(const ZOxBODY& body, const std::vector<ZOxEDGE>& edges);
  void TakeGapData(const UloRef<QNxFeature>& stitch);  // as it was computed last

  static bool IsValidBodyForSelectAll(const UloRef<QNxBody>& body, const UloRef<QNxPart>& part);
  // Whether a component is a part whose bodies can be stitched.
  static HWxResult IsValidComponent(const UloRef<QNxComponent>& component);

  const std::vector<UloRef<QNxBody>>& GetStitchedBodies() const { return stitched_; }

  YLX_INPUT(double, Tolerance, tolerance_) = 0.0254;
  YLX_INPUT(std::vector<UloRef<QNxBody>>, InputBodies, inputs_);

 private:
  HWxResult ChooseBodies(const FeatureStates& states);
  void ChooseStoredSolid(const FeatureStates& states);
  void TakeNewBody(FeatureStates& states);
  void Read(FeatureStates& states);
  void ReorderOpenEdges();

  bool staysSurface_ = false;
  std::vector<ZOxEDGE> openEdges_;
  std::vector<double> gaps_;
  // Bodies that the feature gets: all surfaces go into a solid that is there, or become a body of their own.
  std::vector<UloRef<QNxBody>> stitched_;
  UloRef<QNxBody> reused_;
  bool intoReused_ = false;
  bool closes_ = false;
  bool isReplayed_ = false;
};
