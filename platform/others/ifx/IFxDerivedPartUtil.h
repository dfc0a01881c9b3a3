#pragma once

#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"

class QNxBodyOccKeyBuilder;
class QNxDerivedCollector;
class QNxFeature;
class QNxNode;

// Finds the originals of nodes that were derived from other parts. There is none without the module that derives them.
class IFxDerivedPartUtil : public IFxStaticInterface {
 public:
  virtual UloRef<QNxNode> GetSource(const UloRef<QNxNode>& derived) = 0;  // null for one that is not derived
  virtual bool GetCollector(const UloRef<QNxNode>& derived, UloRef<QNxDerivedCollector>& collector,
                            QNxBodyOccKeyBuilder*& keyBuilder) = 0;
  virtual UloRef<QNxDerivedCollector> GetDerivedComponent(const UloRef<QNxNode>& node) = 0;
  // Asked in this order where a feature is placed in the browser
  virtual bool IsDerived(const UloRef<QNxFeature>& feature) = 0;
  virtual bool IsPlaced(const UloRef<QNxFeature>& feature) = 0;
  virtual bool KeepsPlace(const UloRef<QNxFeature>& feature) = 0;
  virtual bool HasBrokenLink(const UloRef<QNxNode>& node) = 0;
};
