/*
 * Describes patterns and derived components as plain data and wraps each kind in a persistent
 * feature class. The pattern kinds share a list of transforms and a list of suppressed
 * occurrences, both going by occurrence number; the rectangular one adds ways to address an
 * occurrence by two numbers. Members() hands the fields to a visitor, the common ones first. The
 * feature classes at the end are made by one macro and give out their data for reading only.
 */
#pragma once

#include <array>
#include <utility>
#include <vector>

#include "ulo/UloGeometry.h"
#include "zo/handles/ZOxBrepComponent.h"

// The data that all patterns have: a transform for every occurrence, from the original's place to its own
class ZOxPatternData {
 public:
  // The place in this list is the occurrence's number, and the list's length alone decides
  // NumOccurrences(), whatever counts a pattern states besides.
  std::vector<WrgMatrix3d> transforms;
  // Needs no order: IsSuppressed searches it from front to back.
  std::vector<std::uint32_t> suppressed;  // numbers of occurrences

  std::uint32_t NumOccurrences() const { return static_cast<std::uint32_t>(transforms.size()); }
  const std::vector<std::uint32_t>& OccurrenceSuppressions() const { return suppressed; }
  bool IsSuppressed(std::uint32_t occurrence) const;
  // The transform of an occurrence; the identity for a number that there is not.
  WrgMatrix3d OccurrenceTransform(std::uint32_t occurrence) const;

  // The visitor is taken by value and copied again on the way from a derived class, so one that
  // gathers results has to keep them outside of itself.
  template <class Visit>
  void Members(Visit visit) {
    visit(transforms), visit(suppressed);
  }
};

// A pattern in rows. Occurrences are numbered row by row along the second direction.
class ZOxRectangularPatternData : public ZOxPatternData {
 public:
  struct Direction {
    WrgVector3d vector;  // zero: the pattern does not go this way
    // Stays 1 for a direction that is not used. With a second count of 1, occurrence 3 is at place
    // {3, 0}.
    std::uint32_t count = 1;
    double spacing = 0;
    // Moves only the point from which Steps are counted; the numbers of the occurrences still
    // start at 0 on the first place.
    bool midPlane = false;  // the original stands in the middle

    template <class Visit>
    void Members(Visit visit) {
      visit(vector), visit(count), visit(spacing), visit(midPlane);
    }
  };
  using Place = std::pair<std::uint32_t, std::uint32_t>;  // its numbers along the first and the second direction
  using Steps = std::pair<int, int>;                      // the same, counted from the original

  bool linear = true;  // false when it follows a curve
  // The second direction runs fastest: with counts 3 and 4, numbers 0 to 3 share the first place
  // along the first direction.
  std::array<Direction, 2> directions;

  bool IsLinear() const { return linear; }
  // Goes by the vector and not by the count, which is 1 or more also for a direction without a
  // vector by default.
  bool HasDir(std::uint8_t direction) const { return At(direction).vector.length() > 0; }
  WrgVector3d DirectionVector(std::uint8_t direction) const { return At(direction).vector; }
  std::uint32_t Count(std::uint8_t direction) const { return At(direction).count; }
  double Spacing(std::uint8_t direction) const { return At(direction).spacing; }
  bool IsMidPlane(std::uint8_t direction) const { return At(direction).midPlane; }

  using ZOxPatternData::IsSuppressed;
  // This overload would hide the one of the base class, which it calls itself; hence the using
  // declaration. A place outside of the pattern is looked up as 0xFFFFFFFF.
  bool IsSuppressed(std::uint32_t first, std::uint32_t second) const {
    return IsSuppressed(ConvertTo1DIndex({first, second}));
  }
  using ZOxPatternData::OccurrenceTransform;
  // A place outside of the pattern gives the identity, which can't be told from an occurrence that
  // really stays where the original is.
  WrgMatrix3d OccurrenceTransform(std::uint32_t first, std::uint32_t second) const {
    return OccurrenceTransform(ConvertTo1DIndex({first, second}));
  }

  std::uint32_t ConvertTo1DIndex(const Place& place) const;  // 0xFFFFFFFF outside of the pattern
  // Doesn't check the range: with counts 3 and 4, number 12 gives {3, 0}, which ConvertTo1DIndex
  // then refuses.
  Place ConvertTo2DIndex(std::uint32_t occurrence) const;
  // With counts 5 and 1 and the first direction mid-plane, the original is at {2, 0}, so
  // occurrence 0 is at steps {-2, 0} and occurrence 4 at {2, 0}.
  Steps ConvertOccurrenceIndexToNMIndex(std::uint32_t occurrence) const;
  // The way back: there, steps {-2, 0} give occurrence 0, and {3, 0} gives 0xFFFFFFFF.
  std::uint32_t ConvertNMIndexToOccurrenceIndex(const Steps& steps) const;

  template <class Visit>
  void Members(Visit visit) {
    ZOxPatternData::Members(visit);
    visit(linear), visit(directions[0]), visit(directions[1]);
  }

 private:
  // Any number but 0 means the second direction, so the index never leaves the array.
  const Direction& At(std::uint8_t direction) const { return directions[direction ? 1 : 0]; }
  // The place of the original, {0, 0} unless a direction is mid-plane.
  Steps Original() const;
};

// Axis, root and angle only describe the pattern: where an occurrence stands still comes from the
// transforms, which are not computed from them here.
class ZOxPolarPatternData : public ZOxPatternData {
 public:
  WrgVector3d axis;
  WrgPoint3d root;
  double angle = 0;
  bool midPlane = false;

  const WrgVector3d& Axis() const { return axis; }
  const WrgPoint3d& RootPosition() const { return root; }
  double Angle() const { return angle; }
  bool IsMidPlane() const { return midPlane; }

  template <class Visit>
  void Members(Visit visit) {
    ZOxPatternData::Members(visit);
    visit(axis), visit(root), visit(angle), visit(midPlane);
  }
};

// The plane stands beside the transforms; nothing here keeps the two in step, so whoever fills in
// the data sets both.
class ZOxMirrorPatternData : public ZOxPatternData {
 public:
  WrgPlane plane;

  const WrgPlane& MirrorPlane() const { return plane; }

  template <class Visit>
  void Members(Visit visit) {
    ZOxPatternData::Members(visit);
    visit(plane);
  }
};

// Not a pattern: it has one transform and no list of occurrences, so it doesn't share their base.
class ZOxDerivedComponentData {
 public:
  double scale = 1;
  bool mirrored = false;
  // MirrorPlane() answers this also when nothing is mirrored, so ask Mirrored() first.
  WrgPlane plane;
  WrgMatrix3d transform;

  double ScaleFactor() const { return scale; }
  bool Mirrored() const { return mirrored; }
  const WrgPlane& MirrorPlane() const { return plane; }
  const WrgMatrix3d& Transform() const { return transform; }

  template <class Visit>
  void Members(Visit visit) {
    visit(scale), visit(mirrored), visit(plane), visit(transform);
  }
};

// Makes a feature class around one data class. The data comes in through the constructor and is
// const from then on; the protected default constructor leaves it at its defaults. Fields() passes
// the base, with the type number, before the data.
#define ZOX_BREP_FEATURE(Class, DataClass)                                                      \
  class Class : public ZOxBrepFeature {                                                         \
    ULO_PERSISTENT(Class, ZOxBrepFeature, 1)                                                    \
   public:                                                                                      \
    Class(std::uint16_t type, DataClass data) : ZOxBrepFeature(type), data_(std::move(data)) {} \
    const DataClass& Data() const { return data_; }                                             \
    template <class Archive>                                                                    \
    void Fields(Archive& a) {                                                                   \
      a.template Base<ZOxBrepFeature>(this);                                                    \
      a(data_);                                                                                 \
    }                                                                                           \
                                                                                                \
   protected:                                                                                   \
    Class() = default;                                                                          \
                                                                                                \
   private:                                                                                     \
    UloField<DataClass> data_;                                                                  \
  };

// Each class made here has its ULO_REGISTER line in ZOxBrepPatterns.cpp.
ZOX_BREP_FEATURE(ZOxBrepRectangularPattern, ZOxRectangularPatternData)
ZOX_BREP_FEATURE(ZOxBrepPolarPattern, ZOxPolarPatternData)
ZOX_BREP_FEATURE(ZOxBrepMirrorPattern, ZOxMirrorPatternData)
ZOX_BREP_FEATURE(ZOxBrepDerivedComponent, ZOxDerivedComponentData)
