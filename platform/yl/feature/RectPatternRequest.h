#pragma once

#include <array>
#include <string>

#include "qn/part/QNxPart.h"
#include "yl/feature/PatternData.h"

class QNxLine3;

// The inputs of a rectangular pattern: features, and one or two rows. Count and spacing are expressions:
//   [{…}#1] Create Rectangular Pattern | Features = UloRefVect 17.1 | Origin Direction = String "X Axis" |
//   Count = String "4" | Spacing = String "pitch = 15 mm" |;
class KVxRectPatternData : public KVxPatternData {
 public:
  struct Row {
    UloRef<QNxLine3> direction;  // null: there is no such row
    std::wstring count;
    std::wstring spacing;
  };

  explicit KVxRectPatternData(const UloRef<QNxPart>& part) : KVxPatternData(part) {}

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  UloRef<QNxFeature> MakeFeature(const UloRef<QNxTemplate>& made) const override;
  std::vector<std::size_t> GetFamilyParameters() const override;

  void SetRow(size_t which, const Row& row) { rows_.at(which) = row; }
  const std::array<Row, 2>& GetRows() const { return rows_; }

 private:
  std::array<Row, 2> rows_;
};

// Registers the pattern.
KVX_FEATURE_REQUEST(RQxPartRectPatternCreateRequest, FeatureCreateRequest<KVxRectPatternData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(RQxPartRectPatternEditRequest, FeatureEditRequest<KVxRectPatternData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(RQxPartRectPatternReadDataRequest, FeatureReadRequest<KVxRectPatternData>, GZxNoTxnRequest);
