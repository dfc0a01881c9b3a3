/*
 * Carries the values that a preview needs before there is a feature to hold them in its states;
 * the packet for tapered edges adds wires and the kind of fixed object.
 */
#pragma once

#include "qn/feature/QNxStateSets.h"
#include "qn/units/QNxEnum.h"

// The values for the preview of a feature that no feature holds yet
class QNxFeaturePreviewPacketBase {
 public:
  // Lets a packet be deleted through a pointer to this base.
  virtual ~QNxFeaturePreviewPacketBase() = default;
};

class QNxFeaturePreviewPacket : public QNxFeaturePreviewPacketBase {};

class QNxTaperEdgePreviewPacket : public QNxFeaturePreviewPacket {
 public:
  void SetPartingLineWireSet(const UloRef<QNxWireSet>& wires) { wires_ = wires; }
  const UloRef<QNxWireSet>& GetPartingLineWireSet() const { return wires_; }
  void SetFixedObjectType(int type) { fixedObject_ = type; }  // QNxTaperFixedObjectTypeEnum
  int GetFixedObjectType() const { return fixedObject_; }

 private:
  UloRef<QNxWireSet> wires_;
  // Edges are the fixed object until a caller sets another type.
  int fixedObject_ = QNxTaperFixedObjectTypeEnum::E_Edges;
};
