#pragma once

#include <vector>

#include "qn/feature/QNxFeature.h"
#include "qn/node/QNxNodeSet.h"
#include "qn/node/QNxPlainClass.h"
#include "ulo/UloGeometry.h"

class QNxFeatureDimInfoState;
class QNxPattern;
class QNxPlanarSketch;
class QNxPoint2;

// The nodes that stand in for each occurrence of a pattern, which are numbered from 1 row by row.
class QNxOccurrenceCollection : public UloIDed {
  ULO_PERSISTENT(QNxOccurrenceCollection, UloIDed, 0)
 public:
  QNxOccurrenceCollection(const UloRef<QNxPattern>& owner, uint32_t count1, uint32_t count2);

  UloRef<QNxPattern> GetOwner() const { return owner_; }
  uint32_t GetCount1() const { return count1_; }
  uint32_t GetCount2() const { return count2_; }
  QNxNodes GetOccurrenceNodes(uint32_t number) const;  // none for a number that there is not
  void SetOccurrenceNodes(uint32_t number, const QNxNodes& nodes);
  // The node at the same place of the first occurrence; null for a node of none.
  UloRef<QNxNode> FindKeyNodeForOccurrence(const UloRef<QNxNode>& node) const;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(owner_);
    a(count1_);
    a(count2_);
    a(nodes_);
  }

 private:
  QNxOccurrenceCollection() = default;

  UloField<UloRef<QNxPattern>> owner_;
  UloField<uint32_t> count1_;
  UloField<uint32_t> count2_;
  UloField<std::vector<QNxNodes>> nodes_;
};

// Repeats features, or the whole part.
class QNxPattern : public QNxFeature {
  ULO_PERSISTENT(QNxPattern, QNxFeature, 10)
 public:
  using QNxFeature::QNxFeature;

  const QNxNodes& GetParticipants() const { return participants_; }
  void SetParticipants(const QNxNodes& participants);
  // Patterns of earlier releases repeated what features changed at their own place. Their faces are known by that, too.
  bool RepeatsTools() const { return GetNamingVersionNumber() > 3; }
  // Later ones did so with intersections, and with ribs, labels, drafts, fillets and chamfers only where these can't be
  // fitted to the body.
  bool FitsFeatures() const { return GetNamingVersionNumber() > 4; }
  // The ones after these still did so with all else that has no tool, drilled holes as deep as the first one where that
  // ends at a face, and made bevels and fillets after the holes and bosses on which they are.
  bool FitsAll() const { return GetNamingVersionNumber() > 5; }
  bool IsPatternOfPart() const { return ofPart_; }
  void SetPatternOfPart(const std::vector<UloRef<QNxBody>>& bodies);
  const std::vector<UloRef<QNxBody>>& GetSolidBodiesToPattern() const { return bodies_; }

  // Occurrences are numbered from 1, the original.
  uint32_t GetOccurrenceCount() const { return static_cast<uint32_t>(places_.size()); }
  void SetOccurrences(std::vector<WrgMatrix3d> places, uint32_t count1, uint32_t count2 = 1);
  const WrgMatrix3d& GetOccurrenceTransform(uint32_t number, bool = true) const;
  bool IsSuppressed(uint32_t number) const { return suppressed_.Contains(PlaceOf(number)); }
  void SetSuppressed(uint32_t number, bool suppressed);
  // What stands for an occurrence in names, also when others come and go
  virtual uint64_t GetOccurrenceName(uint32_t number) const { return PlaceOf(number); }
  UloRef<QNxOccurrenceCollection> GetOccurrenceCollection() const { return occurrences_; }
  void GetAllOccurrenceNodes(QNxNodeOutput nodes) const;
  void SetAllOccurrenceWorkFeaturesVisible() const { ShowWorkFeatures(true); }
  void SetAllOccurrenceWorkFeaturesInvisible() const { ShowWorkFeatures(false); }

  UloRef<QNxFeatureDimInfoState> GetDimInfoState() const { return dimensions_; }
  void SetDimInfoState(const UloRef<QNxFeatureDimInfoState>& state) { dimensions_ = state; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxFeature>(this);
    a(participants_);
    a(ofPart_);
    a(bodies_);
    a(places_);
    a(suppressed_);
    a(occurrences_);
    a(dimensions_);
    a.Since(10, hasPlaces_, false);
  }

 protected:
  QNxPattern() = default;
  void OnDelete() override;
  bool LacksInput() const override;  // one of its features is enough
  void ReplaceSuppressed(std::vector<uint32_t> numbers) { suppressed_ = std::move(numbers); }

 private:
  void ShowWorkFeatures(bool visible) const;
  // The number of an occurrence, which changes with the length of the rows, as its row and its place in that. In the
  // first row both are the same.
  uint32_t PlaceOf(uint32_t number) const;

  UloField<QNxNodes> participants_;
  UloField<bool> ofPart_;
  UloField<std::vector<UloRef<QNxBody>>> bodies_;
  UloField<std::vector<WrgMatrix3d>> places_;
  UloField<std::vector<uint32_t>> suppressed_;  // by place
  UloField<UloRef<QNxOccurrenceCollection>> occurrences_;
  UloField<UloRef<QNxFeatureDimInfoState>> dimensions_;
  UloField<bool> hasPlaces_ = true;  // those of earlier releases count through all rows
};

QNX_PLAIN_CLASS(QNxRectangularPattern, QNxPattern, 0)
QNX_PLAIN_CLASS(QNxPolarPattern, QNxPattern, 0)
QNX_PLAIN_CLASS(QNxMirrorPattern, QNxPattern, 1)

// Repeats features on the points of a sketch, but for those of its curves. Occurrences go by their points: what is
// known of one stays with it when others come and go.
class QNxSketchDrivenPattern : public QNxPattern {
  ULO_PERSISTENT(QNxSketchDrivenPattern, QNxPattern, 1)
 public:
  using QNxPattern::QNxPattern;

  UloRef<QNxPlanarSketch> GetSketch() const { return sketch_; }
  UloRef<QNxPoint2> GetBasePoint() const { return base_; }  // null: the first point
  void SetSketch(const UloRef<QNxPlanarSketch>& sketch, const UloRef<QNxPoint2>& base);
  std::vector<UloRef<QNxPoint2>> FindPoints() const;  // the base first
  // Whether the point from which the places of all others count is gone, and no other was chosen. A copy has points of
  // its own, and finds its base among them.
  bool HasLostBase();
  void SetPoints(const std::vector<UloRef<QNxPoint2>>& points);
  uint64_t GetOccurrenceName(uint32_t number) const override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxPattern>(this);
    a.Since(1, sketch_, UloRef<QNxPlanarSketch>());
    a.Since(1, base_, UloRef<QNxPoint2>());
    a.Since(1, points_, std::vector<uint32_t>());
  }

 protected:
  QNxSketchDrivenPattern() = default;

 private:
  UloField<UloRef<QNxPlanarSketch>> sketch_;
  UloField<UloRef<QNxPoint2>> base_;
  UloField<std::vector<uint32_t>> points_;  // by occurrence
};
