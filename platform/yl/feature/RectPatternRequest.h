#pragma once

#include <array>
#include <string>

#include "qn/part/QNxPart.h"
#include "yl/feature/FeatureRequest.h"

class QNxLine3;

// The inputs of a rectangular pattern: features, and one or two rows. Count and spacing are expressions:
//   [{…}#1] Create Rectangular Pattern | Features = UloRefVect 17.1 | Origin Direction = String "X Axis" |
//   Count = String "4" | Spacing = String "pitch = 15 mm" |;
class KVxRectPatternData {
 public:
  struct Row {
    UloRef<QNxLine3> direction;  // null: there is no such row
    std::wstring count;
    std::wstring spacing;
  };

  explicit KVxRectPatternData(const UloRef<QNxPart>& part) : part_(part) {}

  const UloRef<QNxPart>& GetContainingPart() const { return part_; }
  UloRef<QNxFragment> GetFragment() const { return part_ ? part_->GetFragment() : UloRef<QNxFragment>(); }
  void SetFeature(const UloRef<QNxFeature>& feature) { feature_ = feature; }
  const UloRef<QNxFeature>& GetFeature() const { return feature_; }

  void SetFeaturesToPattern(const QNxNodes& features) { features_ = features; }
  const QNxNodes& GetFeaturesToPattern() const { return features_; }
  void SetRow(size_t which, const Row& row) { rows_.at(which) = row; }
  const std::array<Row, 2>& GetRows() const { return rows_; }

  void Keys(YLxLine& line, bool creates);

 private:
  UloRef<QNxPart> part_;
  UloRef<QNxFeature> feature_;
  QNxNodes features_;
  std::array<Row, 2> rows_;
};

// Registers the pattern.
class RQxPartRectPatternCreateRequest final : public FeatureCreateRequest<KVxRectPatternData> {
  KVX_REQUEST(RQxPartRectPatternCreateRequest, GZxChangeRequest)
 public:
  static const RequestFacts facts;

  RQxPartRectPatternCreateRequest() = default;
  explicit RQxPartRectPatternCreateRequest(KVxRectPatternData* data) : FeatureCreateRequest(data) {}

  HWxResult _Execute(GZxSceneDoc* document) override;
};
