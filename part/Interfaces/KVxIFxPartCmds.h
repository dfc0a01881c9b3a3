/*
 * Puts the modelling commands of a part behind the IFx command interfaces, through layered
 * templates in which each layer adds one behaviour. The lowest layer turns feature data into a
 * creation request; the layers above it add termination selections, profile and brep lookups, edit
 * requests, and selection rules for edges. The final classes choose an interface, hand its GUID up
 * the constructor chain and fill in what differs, such as the default operation. Feature access at
 * the end stands apart from that chain and makes no requests.
 */
#pragma once

#include "Interfaces/KVxCommandRequests.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxFeatureCmds.h"
#include "qn/units/QNxEnum.h"
#include "ulo/UloInterfaceOf.h"

class KVxPartDoc;

template <class Interface>
class KVxPartCmd : public UloInterfaceOf<Interface> {
 public:
  using UloInterfaceOf<Interface>::UloInterfaceOf;
  // The member pointer decides what kind of request comes out, and the GUID says for which
  // command, so a derived command needs no code here. The this-> is required because VirtualGuid()
  // comes from a base that depends on the template parameter, where a plain name would not be
  // looked up.
  KVxCommandRequests::Request GetRequestObject(FeatureData* data) override {
    return KVxCommandRequests::Make(this->VirtualGuid(), &KVxCommandRequests::create, data);
  }
};

class KVxIFxPartSweepCmd final : public KVxPartCmd<IFxSweepCmd> {
 public:
  KVxIFxPartSweepCmd() : KVxPartCmd(HWxGuidForIFxSweepCmd()) {}
  // A sweep adds material unless told otherwise. The enumerator is returned as an int, so it must
  // stay implicitly convertible.
  int DefaultOperation() override { return QNxOperationEnum::E_Join; }
};

template <class Interface>
class KVxPartTerminatedCmd : public KVxPartCmd<Interface> {
 public:
  using KVxPartCmd<Interface>::KVxPartCmd;
  bool GetSelectionScenePath(const UloRef<QNxBody>& body, const UloRef<KVxBodyNode>& node, TQxScenePath& path) override;
  // This is the general check; KVxIFxPartHoleCmd replaces it with one that accepts everything.
  bool IsTerminationSelectionValid(const KVxPartSelectionBase* selection, GZxSceneDoc* document) override;
};

class KVxIFxPartHoleCmd final : public KVxPartTerminatedCmd<IFxHoleCmd> {
 public:
  KVxIFxPartHoleCmd() : KVxPartTerminatedCmd(HWxGuidForIFxHoleCmd()) {}
  int DefaultOperation() override { return QNxOperationEnum::E_Cut; }
  void InitData(FeatureData* data, double length) override;
  // Neither argument is looked at, so a null selection or document passes as well.
  bool IsTerminationSelectionValid(const KVxPartSelectionBase*, GZxSceneDoc*) override { return true; }
};

// Shared by revolve and extrude, which therefore join by default and keep the termination check of
// the layer below.
template <class Interface>
class KVxPartProfileCmd : public KVxPartTerminatedCmd<Interface> {
 public:
  using KVxPartTerminatedCmd<Interface>::KVxPartTerminatedCmd;
  int DefaultOperation() override { return QNxOperationEnum::E_Join; }
  bool IsInsideComponent(GZxSceneDoc* document, const KVxPartSelectionBase* selection) override;
  bool GetDataForBrepId(const UloRef<QNxComponent>& component, const KVxFaceSelection* selection, UloRef<QNxBody>& body,
                        QNxOccurrencePtr& occurrence) override;
};

class KVxIFxPartRevolveCmd final : public KVxPartProfileCmd<IFxRevolveCmd> {
 public:
  KVxIFxPartRevolveCmd() : KVxPartProfileCmd(HWxGuidForIFxRevolveCmd()) {}
};

class KVxIFxPartExtrudeCmd final : public KVxPartProfileCmd<IFxExtrudeCmd> {
 public:
  KVxIFxPartExtrudeCmd() : KVxPartProfileCmd(HWxGuidForIFxExtrudeCmd()) {}
  using KVxPartProfileCmd::GetDataForBrepId;
  // Declaring overloads here would hide the inherited one for a face selection. The
  // using-declaration above keeps it callable through this class, next to these for a body node
  // and for a general selection.
  bool GetDataForBrepId(const UloRef<QNxComponent>& component, const KVxBodyNodeSelection* selection,
                        UloRef<QNxBody>& body, QNxOccurrencePtr& occurrence) override;
  bool GetDataForBrepId(const UloRef<QNxComponent>& component, const KVxPartSelectionBase* selection,
                        QNxOccurrencePtr& occurrence) override;
};

// Adds editing to the inherited creation: both requests carry the same GUID and feature data and
// differ in the member pointer, edit here against create in KVxPartCmd.
template <class Interface>
class KVxPartLocalCmd : public KVxPartCmd<Interface> {
 public:
  using KVxPartCmd<Interface>::KVxPartCmd;
  KVxCommandRequests::Request GetEditRequestObject(FeatureData* data) override {
    return KVxCommandRequests::Make(this->VirtualGuid(), &KVxCommandRequests::edit, data);
  }
};

class KVxIFxPartPushFaceCmd final : public KVxPartLocalCmd<IFxPushFaceCmd> {
 public:
  KVxIFxPartPushFaceCmd() : KVxPartLocalCmd(HWxGuidForIFxPushFaceCmd()) {}
};
class KVxIFxPartBendCmd final : public KVxPartLocalCmd<IFxBendCmd> {
 public:
  KVxIFxPartBendCmd() : KVxPartLocalCmd(HWxGuidForIFxBendCmd()) {}
};

// Commands on the edges of all bodies, but for those of a sheet.
template <class Interface>
class KVxPartEdgeCmd : public KVxPartLocalCmd<Interface> {
 public:
  // Written out instead of inherited, because the document has to be stored too. The base needs
  // its template argument here, as its short name is not found in a dependent base.
  KVxPartEdgeCmd(const HWxGUID& guid, KVxPartDoc* document) : KVxPartLocalCmd<Interface>(guid), document_(document) {}
  bool AllowSelectionOnMultipleBodies() override;
  // Holds for chamfer and fillet alike and does not depend on document_.
  bool AllowSurfaceSelection() override { return true; }

 private:
  // Not released by this class, so the document must outlive the command.
  KVxPartDoc* document_;
};

class KVxIFxPartChamferCmd final : public KVxPartEdgeCmd<IFxChamferCmd> {
 public:
  explicit KVxIFxPartChamferCmd(KVxPartDoc* document) : KVxPartEdgeCmd(HWxGuidForIFxChamferCmd(), document) {}
};
class KVxIFxPartFilletCmd final : public KVxPartEdgeCmd<IFxFilletCmd> {
 public:
  explicit KVxIFxPartFilletCmd(KVxPartDoc* document) : KVxPartEdgeCmd(HWxGuidForIFxFilletCmd(), document) {}
};

// Derives from KVxPartCmd and not from KVxPartLocalCmd, since it supplies its own edit request as
// well as one for reading; creation is the inherited one.
class KVxIFxPartPatternCmd final : public KVxPartCmd<IFxPatternCmd> {
 public:
  KVxIFxPartPatternCmd() : KVxPartCmd(HWxGuidForIFxPatternCmd()) {}
  Request GetReadRequestObject(FeatureData* data) override;
  Request GetEditRequestObject(FeatureData* data) override;
  uint32_t GetSelectedOccurrenceIndex(const SmartPtr<GZxSelection>& selection) override;
  UloRef<QNxNode> GetSelectedPattern(const SmartPtr<GZxSelection>& selection) override;
};

class KVxIFxPartFeature final : public UloInterfaceOf<IFxFeature> {
 public:
  KVxIFxPartFeature() : UloInterfaceOf(HWxGuidForIFxFeature()) {}
  UloRef<QNxNode> GetSelectedFeatureNode(const SmartPtr<GZxSelectionSet>& selected, const HWxGUID& templateId) override;
  UloRef<QNxFeature> GetPrimitiveFeature(const UloRef<QNxNode>& node) override;
  // States are addressed by index here and in SetNullState, but by name in SetAuxState.
  void SetState(const UloRef<QNxFeature>& feature, uint32_t index, const UloRef<QNxState>& state) override;
  void SetNullState(const UloRef<QNxFeature>& feature, uint32_t index) override;
  void SetAuxState(const UloRef<QNxFeature>& feature, const std::string& name, const UloRef<QNxState>& state) override;
  std::wstring GetBrowserLabel(const UloRef<QNxFeature>& feature) override;
  void SetRolledComponentNode(FeatureData* data, const UloRef<YLxComponentNode>& node,
                              const UloRef<YLxComponentNode>& rolledNode) override;
  void GetEditingFeaturePlanarSketches(const FeatureData* data,
                                       std::vector<UloRef<QNxPlanarSketch>>& sketches) override;
  void GetEditingFeature3dSketches(const FeatureData* data, std::vector<UloRef<QNxSketch3d>>& sketches) override;
};
