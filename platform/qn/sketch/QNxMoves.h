/*
 * Declares the constraints that compute a transform or a line from other nodes, and one that
 * follows an entity of a body. Each hands what it reads and what it drives to its base in separate
 * arguments, and overrides Compute for its own kind of result. The moves share QNxMoveDriver,
 * whose Drive takes a ready matrix, so a subclass only differs in the values it keeps and the
 * matrix it makes of them. QNxDirectedMove holds what moving along and turning about something
 * have in common.
 */
#pragma once

#include "qn/sketch/QNxWorkGeometry.h"
#include "qn/units/QNxReal.h"

// Computes a move of bodies. It drives the transform that it is made with.
class QNxMoveDriver : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxMoveDriver, QNxDirectedConstraint, 0)
 protected:
  QNxMoveDriver() = default;
  // No field here keeps the transform: it goes to the base in the second list, apart from the
  // inputs.
  QNxMoveDriver(const UloRef<QNxFragment>& fragment, std::initializer_list<UloRef<QNxNode>> inputs,
                const UloRef<QNxTransform>& transform)
      : QNxDirectedConstraint(fragment, inputs, {transform}) {}
  HWxResult Drive(const WrgMatrix3d& matrix) const;
};

// Moves by three distances.
class QNxTranslator : public QNxMoveDriver {
  ULO_PERSISTENT(QNxTranslator, QNxMoveDriver, 0)
 public:
  QNxTranslator(const UloRef<QNxFragment>& fragment, const UloRef<QNxReal>& x, const UloRef<QNxReal>& y,
                const UloRef<QNxReal>& z, const UloRef<QNxTransform>& transform);

  const UloRef<QNxReal>& GetXDist() const { return x_; }
  const UloRef<QNxReal>& GetYDist() const { return y_; }
  const UloRef<QNxReal>& GetZDist() const { return z_; }
  HWxResult Compute(QNxComputeContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    // The three distances have the same type and are passed without names, so only this order
    // tells them apart.
    a.template Base<QNxMoveDriver>(this);
    a(x_);
    a(y_);
    a(z_);
  }

 protected:
  QNxTranslator() = default;

 private:
  UloField<UloRef<QNxReal>> x_, y_, z_;
};

// A move by a value and a line or plane
class QNxDirectedMove : public QNxMoveDriver {
  ULO_PERSISTENT(QNxDirectedMove, QNxMoveDriver, 0)
 public:
  const UloRef<QNxReal>& GetValue() const { return value_; }
  // Typed as general geometry because a translator takes a line or a plane; a caller has to find
  // out which it holds.
  const UloRef<QNxGeometry3>& GetDirection() const { return direction_; }
  bool IsFlipped() const { return flipped_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxMoveDriver>(this);
    a(value_);
    a(direction_);
    a(flipped_);
  }

 protected:
  QNxDirectedMove() = default;
  // Value and direction are given to the base as inputs and kept in fields as well, so that the
  // getters know them by role. The flip is a plain bool, not a node, and so is no input.
  QNxDirectedMove(const UloRef<QNxFragment>& fragment, const UloRef<QNxReal>& value,
                  const UloRef<QNxGeometry3>& direction, bool flipped, const UloRef<QNxTransform>& transform)
      : QNxMoveDriver(fragment, {value, direction}, transform),
        value_(value),
        direction_(direction),
        flipped_(flipped) {}

 private:
  UloField<UloRef<QNxReal>> value_;
  UloField<UloRef<QNxGeometry3>> direction_;
  UloField<bool> flipped_;
};

// Moves along a line, or at right angles to a plane.
class QNxRayTranslator : public QNxDirectedMove {
  ULO_PERSISTENT(QNxRayTranslator, QNxDirectedMove, 0)
 public:
  // The distance becomes the value of the base, so GetValue() returns it.
  QNxRayTranslator(const UloRef<QNxFragment>& fragment, const UloRef<QNxReal>& distance,
                   const UloRef<QNxGeometry3>& direction, bool flipped, const UloRef<QNxTransform>& transform)
      : QNxDirectedMove(fragment, distance, direction, flipped, transform) {}
  HWxResult Compute(QNxComputeContext* context) override;

 protected:
  QNxRayTranslator() = default;
};

// Turns by an angle about a line. The field of the base could hold a plane too, but this
// constructor takes only a QNxLine3. GetValue() is the angle here, and GetDirection() the axis.
class QNxRotator : public QNxDirectedMove {
  ULO_PERSISTENT(QNxRotator, QNxDirectedMove, 0)
 public:
  QNxRotator(const UloRef<QNxFragment>& fragment, const UloRef<QNxReal>& angle, const UloRef<QNxLine3>& axis,
             bool flipped, const UloRef<QNxTransform>& transform)
      : QNxDirectedMove(fragment, angle, axis, flipped, transform) {}
  HWxResult Compute(QNxComputeContext* context) override;

 protected:
  QNxRotator() = default;
};

// Keeps a line running the way of an axis or up from a plane, or the other way.
class QNxDirectionLine : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxDirectionLine, QNxDirectedConstraint, 0)
 public:
  // The source is both the only input and a field; the line that is driven is not kept in a field
  // here.
  QNxDirectionLine(const UloRef<QNxFragment>& fragment, const UloRef<QNxGeometry3>& source, bool reversed,
                   const UloRef<QNxLine3>& line)
      : QNxDirectedConstraint(fragment, {source}, {line}), source_(source), reversed_(reversed) {}

  const UloRef<QNxGeometry3>& GetSource() const { return source_; }
  bool IsReversed() const { return reversed_; }
  HWxResult Compute(QNxComputeContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectedConstraint>(this);
    a(source_);
    a(reversed_);
  }

 protected:
  QNxDirectionLine() = default;

 private:
  UloField<UloRef<QNxGeometry3>> source_;
  UloField<bool> reversed_;
};

// Keeps a line on a straight edge, or on the axis of a round one or of a face of revolution.
class QNxAxisId : public QNxBrepId {
  ULO_PERSISTENT(QNxAxisId, QNxBrepId, 0)
 public:
  // Edges and faces come in through the same ZOxENTITY parameter, so the type of the argument does
  // not tell which of them the line follows.
  QNxAxisId(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& body, const ZOxENTITY& entity,
            const UloRef<QNxLine3>& line, int namingVersion);
  HWxResult Compute(QNxComputeContext* context) override;

 protected:
  QNxAxisId() = default;
  void OnDelete() override;
};
