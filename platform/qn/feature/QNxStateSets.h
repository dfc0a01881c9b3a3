#pragma once

#include <vector>

#include "qn/feature/QNxState.h"
#include "qn/node/QNxPlainClass.h"
#include "qn/sketch/QNxConstraint.h"

class QNxBody;
class QNxEdge;
class QNxEdgeFaceSet;
class QNxFace;
class QNxPicture;
class QNxPlane;
class QNxPoint2;
class QNxReal;
class QNxStateCollector;
class QNxStateRow;
class QNxThicknessOverride;
class QNxTransform;
class QNxWire;

// States in an order. The members come from the set's collector, on which it depends; a set that a feature or a
// profile fills holds them itself.
class QNxSet : public QNxState {
  ULO_PERSISTENT(QNxSet, QNxState, 0)
 public:
  explicit QNxSet(const UloRef<QNxFragment>& fragment) : QNxState(fragment) {}

  void Add(const UloRef<QNxNode>& member);  // not null, and each once
  void Hold(std::vector<UloRef<QNxNode>> members);
  void Collect(const std::vector<UloRef<QNxNode>>& members);  // the set depends on just these from now on
  std::vector<UloRef<QNxNode>> Members() const;
  template <class T>
  std::vector<UloRef<T>> MembersOf() const {
    std::vector<UloRef<T>> found;
    for (const UloRef<QNxNode>& member : Members()) {
      if (UloRef<T> one(member); one) found.push_back(one);
    }
    return found;
  }
  UloRef<QNxStateCollector> GetCollector() const;
  bool IsNull() const override { return Members().empty(); }
  bool EndsWithUsers() const override { return !!GetCollector(); }  // one without a collector ends with what fills it

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxState>(this);
    a(held_);
  }

 protected:
  QNxSet() = default;
  const std::vector<UloRef<QNxNode>>& Held() const { return held_; }

 private:
  UloField<std::vector<UloRef<QNxNode>>> held_;
};

// Makes a set depend on its members.
class QNxStateCollector : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxStateCollector, QNxDirectedConstraint, 1)
 public:
  QNxStateCollector(const UloRef<QNxFragment>& fragment, const UloRef<QNxState>& set)
      : QNxDirectedConstraint(fragment, {}, {set}) {}

  void Add(const UloRef<QNxNode>& member) { DependOn(member); }
  void Remove(const UloRef<QNxNode>& member) { StopDependingOn(member); }
  void RemoveAll();

 protected:
  QNxStateCollector() = default;
};
QNX_PLAIN_CLASS(QNxBoundaryStateCollector, QNxStateCollector, 0)
QNX_PLAIN_CLASS(QNxGuideRailStateCollector, QNxStateCollector, 0)

#define SET(Class, Member, Getter)              \
  class Class : public QNxSet {                 \
    ULO_PERSISTENT(Class, QNxSet, 0)            \
   public:                                      \
    using MemberClass = Member;                 \
    using QNxSet::QNxSet;                       \
    std::vector<UloRef<Member>> Getter() const; \
                                                \
   protected:                                   \
    Class() = default;                          \
  };
#include "qn/node/QNxSetKinds.def"
#undef SET

// The bodies that a feature takes: it is told them, beside the matched bodies that its collector has.
class QNxBodyStateSet : public QNxSet {
  ULO_PERSISTENT(QNxBodyStateSet, QNxSet, 0)
 public:
  using QNxSet::QNxSet;

  void SetBodies(const std::vector<UloRef<QNxBody>>& bodies);
  std::vector<UloRef<QNxBody>> GetBodies() const;

 protected:
  QNxBodyStateSet() = default;
};

// Faces with a thickness of their own: the members are a face set and a parameter.
class QNxThicknessOverride : public QNxSet {
  ULO_PERSISTENT(QNxThicknessOverride, QNxSet, 0)
 public:
  using QNxSet::QNxSet;

  UloRef<QNxFaceSet> GetFaceSet() const;
  UloRef<QNxReal> GetThickness() const;

 protected:
  QNxThicknessOverride() = default;
};

class QNxEdgeFaceSet : public QNxSet {
  ULO_PERSISTENT(QNxEdgeFaceSet, QNxSet, 0)
 public:
  using QNxSet::QNxSet;

  std::vector<UloRef<QNxEdge>> GetEdges() const;
  std::vector<UloRef<QNxFace>> GetFaces() const;

 protected:
  QNxEdgeFaceSet() = default;
};
