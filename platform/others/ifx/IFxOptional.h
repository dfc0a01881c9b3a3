#pragma once

#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"

class GZxChangeRequest;
class GZxSceneDoc;
class HWxHierPath;
class QNxBodyOccKeyBuilder;
class QNxComponent;
class QNxDerivedCollector;
class QNxFeature;
class QNxNode;
class QNxOccurrencePath;
class QNxPart;
class QNxPassiveOccPath;
class TQxScenePath;
class UloDatabase;

// Interfaces that other modules of the program provide when they are loaded. A part on its own does without them, so
// every caller bears that there is none.

class IFxAssemblyPathUtil : public IFxStaticInterface {
 public:
  virtual bool OccurrenceToScenePath(const QNxOccurrencePath& occurrence, TQxScenePath& path, bool) = 0;
  virtual bool SceneToOccurrencePath(const TQxScenePath& path, QNxOccurrencePath& occurrence) = 0;
  // Empty for a path outside an assembly.
  virtual bool BrowserToOccurrencePath(const HWxHierPath& path, QNxPassiveOccPath& occurrence) = 0;
};

class IFxAssemblyUtil : public IFxStaticInterface {
 public:
  // Of a document that is edited in place; false for one that is not.
  virtual bool GetInPlaceEditPath(GZxSceneDoc* document, HWxHierPath& path) = 0;
  virtual bool GetOccurrencePath(GZxSceneDoc* document, QNxPassiveOccPath& path) = 0;
};

// Usage data
class IFxKRVUtil : public IFxStaticInterface {
 public:
  virtual bool IsEnabled() = 0;
  virtual void Record() = 0;
};

class IFxFlatPatternUtil : public IFxStaticInterface {
 public:
  // The request that switches the deferral of updates on or off; the caller runs and releases it.
  virtual GZxChangeRequest* MakeDeferRequest(bool defer) = 0;
  virtual bool IsDeferred(UloDatabase* database) = 0;
  virtual void DocumentChanged(GZxSceneDoc* document) = 0;
  virtual void PartChanged(const UloRef<QNxPart>& part) = 0;
  virtual UloRef<QNxNode> GetFlatPatternNode(UloDatabase* database) = 0;
  virtual void Update(const UloRef<QNxComponent>& component) = 0;
};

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

class IFxPatternUtil : public IFxStaticInterface {
 public:
  // The node whose id the faces of a pattern carry.
  virtual UloRef<QNxNode> NodeFor(const UloRef<QNxFeature>& feature) = 0;
};
