#pragma once

#include "hwx/HWxGuidForIFx.h"
#include "ulo/UloInterfaceOf.h"

class KVxPartNode;
class QNxFragment;
class QNxNode;
class QNxPart;
class QNxSketch;

// Tells the flat pattern of a document from its other parts.
class IFxFlatPattern : public IFxInterface {
 public:
  virtual bool IsFlatPatternPart(const UloRef<QNxFragment>& fragment) = 0;
  virtual bool IsFlatPatternSketch(const UloRef<QNxSketch>& sketch) = 0;
  // The node that unfolds a flat part; null for any other.
  virtual UloRef<QNxNode> GetFlatPatternNode(const UloRef<QNxPart>& part) = 0;
  virtual UloRef<KVxPartNode> GetPartNode(const UloRef<QNxPart>& part) = 0;
  virtual bool IsOutOfDate(const UloRef<QNxPart>& part) = 0;
};

class DYxIFxFlatPattern final : public UloInterfaceOf<IFxFlatPattern> {
 public:
  DYxIFxFlatPattern() : UloInterfaceOf(HWxGuidForIFxFlatPattern()) {}

  bool IsFlatPatternPart(const UloRef<QNxFragment>& fragment) override;
  bool IsFlatPatternSketch(const UloRef<QNxSketch>& sketch) override;
  UloRef<QNxNode> GetFlatPatternNode(const UloRef<QNxPart>& part) override;
  UloRef<KVxPartNode> GetPartNode(const UloRef<QNxPart>& part) override;
  bool IsOutOfDate(const UloRef<QNxPart>& part) override;
};
