/*
 * Declares persistent states and features that add data of their own to the general ones. The
 * dimension state lists what a feature shows, the freeform state lists the features that a body
 * came from, and a collector turns that list into dependencies. The decal feature keeps its
 * pictures as a state but its sketch and options as fields. Each persistent class passes its base
 * and then its own fields, if it has any, to an archive through Fields.
 */
#pragma once

#include <vector>

#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxState.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxConstraint.h"

class QNxReal;

// A dimension that a feature shows: what it measures, and the parameter that it shows.
class QNxFeatureDimInfo {
 public:
  // Type 0 and no parameter, until Members fills them in.
  QNxFeatureDimInfo() = default;
  QNxFeatureDimInfo(uint32_t type, UloRef<QNxReal> value) : type_(type), value_(std::move(value)) {}

  uint32_t GetType() const { return type_; }
  const UloRef<QNxReal>& GetDimenValue() const { return value_; }
  // Two entries are equal if both the type and the reference to the parameter are equal.
  bool operator==(const QNxFeatureDimInfo&) const = default;

  template <class Visit>
  void Members(Visit visit) {
    // The visitor gets no names, only the order of the calls, so that order is part of the data
    // format.
    visit(type_);
    visit(value_);
  }

 private:
  uint32_t type_ = 0;
  UloRef<QNxReal> value_;
};

class QNxFeatureDimInfoState : public QNxState {
  ULO_PERSISTENT(QNxFeatureDimInfoState, QNxState, 0)
 public:
  explicit QNxFeatureDimInfoState(const UloRef<QNxFragment>& fragment) : QNxState(fragment) {}

  const std::vector<QNxFeatureDimInfo>& GetDimInfos() const { return infos_; }
  void AddDimInfo(const QNxFeatureDimInfo& info) { infos_.Append(info); }
  // The field is replaced as a whole by an empty vector, after which IsNull gives true.
  void ClearDimInfos() { infos_ = std::vector<QNxFeatureDimInfo>(); }
  // A state without dimensions counts as null, even though the node itself exists.
  bool IsNull() const override { return infos_.empty(); }

  template <class Archive>
  void Fields(Archive& a) {
    // The base comes first, then the own field. Nothing but this order tells the archive which
    // value is which, so a change here changes what stored data means.
    a.template Base<QNxState>(this);
    a(infos_);
  }

 private:
  // Private, so that other code has to name the fragment that the state belongs to.
  QNxFeatureDimInfoState() = default;

  UloField<std::vector<QNxFeatureDimInfo>> infos_;
};

// The features that a freeform body was made from.
class QNxVarekFreeformInputFeaturesState : public QNxState {
  ULO_PERSISTENT(QNxVarekFreeformInputFeaturesState, QNxState, 0)
 public:
  using Features = std::vector<UloRef<QNxFeature>>;

  explicit QNxVarekFreeformInputFeaturesState(const UloRef<QNxFragment>& fragment) : QNxState(fragment) {}
  const Features& GetFeatures() const { return features_; }
  // Changes the list alone. Dependencies arise when a collector is made for the state, so the
  // features have to be set before that.
  void SetFeatures(const Features& features) { features_ = features; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxState>(this);
    a(features_);
  }

 private:
  QNxVarekFreeformInputFeaturesState() = default;

  UloField<Features> features_;
};

// Makes the state depend on its features.
class QNxVarekFreeformInputFeaturesCollector : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxVarekFreeformInputFeaturesCollector, QNxDirectedConstraint, 0)
 public:
  // Depends on the features that the state lists at this moment; a null state gives a collector
  // that depends on none.
  QNxVarekFreeformInputFeaturesCollector(const UloRef<QNxFragment>& fragment,
                                         const UloRef<QNxVarekFreeformInputFeaturesState>& state);
  // Finds the features before a freeform feature that made and changed its source.
  static void FindInputFeatures(const UloRef<QNxFeature>& feature, QNxVarekFreeformInputFeaturesState::Features& found);

 private:
  QNxVarekFreeformInputFeaturesCollector() = default;
};

// Lays a picture on faces of a body.
class QNxDecalFeature : public QNxFeature {
  ULO_PERSISTENT(QNxDecalFeature, QNxFeature, 0)
 public:
  QNxDecalFeature(const UloRef<QNxFragment>& fragment, const UloRef<QNxTemplate>& made,
                  const UloRef<QNxPictureSet>& pictures, bool wrap, std::nullptr_t, const UloRef<QNxSketch>& sketch);

  UloRef<QNxPictureSet> GetPictures() const { return State<QNxPictureSet>(0); }
  // Position 0 is shared with GetPictures and has to match the template of the feature.
  void SetPicture(const UloRef<QNxPictureSet>& pictures) { SetState(0, pictures); }
  // The sketch is a field and not a state, so a lookup by state position does not find it.
  UloRef<QNxSketch> GetSketch() const { return sketch_; }
  bool IsDecalWrappedToFace() const { return options_ & kWrap; }
  void SetWrap(bool wrap) { Set(kWrap, wrap); }
  bool IsMaskApplied() const { return options_ & kMask; }
  void SetIfApplyMask(bool mask) { Set(kMask, mask); }
  bool IsExtendedToAdjacentFaces() const { return options_ & kExtend; }
  void SetIfExtendToAdjacentFaces(bool extend) { Set(kExtend, extend); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxFeature>(this);
    a(sketch_);
    a(options_);
  }

 private:
  // One bit for each option, all stored in a single byte. The values are written with the feature,
  // so a new option needs a free bit and the old ones have to keep theirs.
  enum EOption : uint8_t { kWrap = 1, kMask = 2, kExtend = 4 };
  QNxDecalFeature() = default;
  // Changes one bit and leaves the others. With wrap on, the value is 1; switching on the
  // extension gives 5, and switching wrap off then leaves 4. The cast is needed because the
  // operators work on int.
  void Set(EOption option, bool on) { options_ = static_cast<uint8_t>(on ? options_ | option : options_ & ~option); }

  UloField<UloRef<QNxSketch>> sketch_;
  UloField<uint8_t> options_;
};
