#pragma once

#include <string>
#include <vector>

#include "afx/SmartPtr.h"
#include "hwx/HWxGUID.h"
#include "hwx/IFxInterface.h"
#include "qn/part/QNxOccurrence.h"

class FeatureData;
class GZxChangeRequest;
class GZxSceneDoc;
class GZxSelection;
class GZxSelectionSet;
class KVxBodyNode;
class KVxBodyNodeSelection;
class KVxFaceSelection;
class KVxPartSelectionBase;
class QNxBody;
class QNxFeature;
class QNxNode;
class QNxPlanarSketch;
class QNxSketch3d;
class QNxState;
class TQxScenePath;
class YLxComponentNode;

// How commands that several kinds of documents share find their requests, and what is allowed in this kind. Requests
// are new, and null for an input model that is not the command's.
class IFxFeatureCmd : public IFxInterface {
 public:
  using Request = SmartPtr<GZxChangeRequest>;
  virtual Request GetRequestObject(FeatureData* data) = 0;
};

// Commands that add or take away volume
class IFxVolumeFeatureCmd : public IFxFeatureCmd {
 public:
  virtual bool SupportsOperation(int operation) { return true; }  // QNxOperationEnum
  virtual int DefaultOperation() = 0;
};

class IFxSweepCmd : public IFxVolumeFeatureCmd {
 public:
  virtual bool SupportsOption(int option) { return true; }
};

// Commands of features that extend up to something that was picked
class IFxTerminatedFeatureCmd : public IFxVolumeFeatureCmd {
 public:
  virtual bool SupportsOption(int option) { return true; }
  // Appends the body node to the path of a selection.
  virtual bool GetSelectionScenePath(const UloRef<QNxBody>& body, const UloRef<KVxBodyNode>& node,
                                     TQxScenePath& path) = 0;
  virtual bool IsTerminationSelectionValid(const KVxPartSelectionBase* selection, GZxSceneDoc* document) = 0;
};
class IFxHoleCmd : public IFxTerminatedFeatureCmd {
 public:
  // The lengths of a new hole, in the units of its document. In a sheet it is as deep as that is thick.
  virtual void InitData(FeatureData* data, double length) = 0;
};

class IFxRevolveCmd : public IFxTerminatedFeatureCmd {
 public:
  virtual bool AllowSurfaceSelection() { return true; }
  virtual bool AllowOpenProfileSelection() { return true; }
  virtual bool IsInsideComponent(GZxSceneDoc* document, const KVxPartSelectionBase* selection) = 0;
  // The body that was picked; a part has no occurrences. False for a component that is no part.
  virtual bool GetDataForBrepId(const UloRef<QNxComponent>& component, const KVxFaceSelection* selection,
                                UloRef<QNxBody>& body, QNxOccurrencePtr& occurrence) = 0;
};
class IFxExtrudeCmd : public IFxRevolveCmd {
 public:
  using IFxRevolveCmd::GetDataForBrepId;
  virtual bool GetDataForBrepId(const UloRef<QNxComponent>& component, const KVxBodyNodeSelection* selection,
                                UloRef<QNxBody>& body, QNxOccurrencePtr& occurrence) = 0;
  virtual bool GetDataForBrepId(const UloRef<QNxComponent>& component, const KVxPartSelectionBase* selection,
                                QNxOccurrencePtr& occurrence) = 0;
};

// Commands that change faces and edges
class IFxLocalModFeatureCmd : public IFxFeatureCmd {
 public:
  virtual Request GetEditRequestObject(FeatureData* data) = 0;
  virtual bool AllowSelectionOnMultipleBodies() { return false; }
  virtual bool AllowSurfaceSelection() { return false; }
};
class IFxChamferCmd : public IFxLocalModFeatureCmd {};
class IFxFilletCmd : public IFxLocalModFeatureCmd {};
class IFxPushFaceCmd : public IFxLocalModFeatureCmd {};
class IFxBendCmd : public IFxLocalModFeatureCmd {};

class IFxPatternCmd : public IFxFeatureCmd {
 public:
  virtual Request GetReadRequestObject(FeatureData* data) = 0;
  virtual Request GetEditRequestObject(FeatureData* data) = 0;
  // The number of an occurrence that was picked, and its pattern; 0 and null for anything else.
  virtual uint32_t GetSelectedOccurrenceIndex(const SmartPtr<GZxSelection>& selection) = 0;
  virtual UloRef<QNxNode> GetSelectedPattern(const SmartPtr<GZxSelection>& selection) = 0;
  virtual bool AllowPatternOfPart() { return true; }
  virtual bool AllowPatternOfWorkFeatures() { return true; }
};

// Features as those commands deal with them
class IFxFeature : public IFxInterface {
 public:
  // The one feature that a selection stands for, when it was made from the template: picked by itself or by a face.
  virtual UloRef<QNxNode> GetSelectedFeatureNode(const SmartPtr<GZxSelectionSet>& selected,
                                                 const HWxGUID& templateId) = 0;
  virtual UloRef<QNxFeature> GetPrimitiveFeature(const UloRef<QNxNode>& node) = 0;
  virtual void SetState(const UloRef<QNxFeature>& feature, uint32_t index, const UloRef<QNxState>& state) = 0;
  virtual void SetNullState(const UloRef<QNxFeature>& feature, uint32_t index) = 0;
  virtual void SetAuxState(const UloRef<QNxFeature>& feature, const std::string& name,
                           const UloRef<QNxState>& state) = 0;
  virtual bool TolerateUpdateFailure() { return false; }
  virtual std::wstring GetBrowserLabel(const UloRef<QNxFeature>& feature) = 0;
  virtual void SetRolledComponentNode(FeatureData* data, const UloRef<YLxComponentNode>& node,
                                      const UloRef<YLxComponentNode>& rolledNode) = 0;
  // The sketches of the feature that the model edits; these append.
  virtual void GetEditingFeaturePlanarSketches(const FeatureData* data,
                                               std::vector<UloRef<QNxPlanarSketch>>& sketches) = 0;
  virtual void GetEditingFeature3dSketches(const FeatureData* data, std::vector<UloRef<QNxSketch3d>>& sketches) = 0;
  virtual bool CheckContainer(const UloRef<QNxComponent>& component) { return true; }
};
