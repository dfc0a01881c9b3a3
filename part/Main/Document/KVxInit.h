#pragma once

#include <string>
#include <vector>

#include "qn/node/QNxNodeSet.h"
#include "ulo/UloRef.h"

class BBox;
class GZxPartAssemblyFileOptions;
class HQxWorldCamera;
class HWxGUID;
class KVxPartDoc;
class KVxPartEntry;
class QNxBodyFolder;
class QNxBrowserFolder;
class QNxDerivedAssembly;
class QNxDerivedPart;
class QNxFeature;
class QNxFragment;
class QNxPart;
class QNxPlanarSketch;
class QNxPlane;
class QNxTranslatorCreateIFOHelper;
class ZOxBODY;

// Gives a part document what neither its making nor its loading gives it.
class KVxInit {
 public:
  // New parts
  static void RegisterDocumentRefs(KVxPartDoc* document);
  static void RegisterExplicitEnvrRefs(KVxPartDoc* document);  // the first time that a document has one
  static void FinishOriginFolder(KVxPartDoc* document, const UloRef<QNxBrowserFolder>& folder, const QNxNodes& nodes);
  static void CreateBaseSketch(KVxPartDoc* document, UloRef<QNxPlanarSketch>& sketch);
  static UloRef<QNxPlane> FindInitialSketchPlane(const UloRef<QNxFragment>& fragment);

  // Value in the file of a part that was made without sketching: it opens so, too.
  static constexpr wchar_t kWithoutSketch[] = L"WithoutSketch";

  // Parts that start from a body of the modeler. Its base feature puts it into the stored solid body of the part, or
  // into a new one. A feature marked as RMM follows its body; one that keeps node ids gives the result this id.
  static UloRef<QNxFeature> InitializeBaseBody(KVxPartDoc* document, const ZOxBODY& body, const HWxGUID& templateId,
                                               bool newResultBody, QNxTranslatorCreateIFOHelper* ifoCreator,
                                               bool tSpline, bool markAsRMM, bool keepNodeIds, unsigned long nodeId);
  static bool FirstRMMFeature(KVxPartDoc* document);  // the part has no other features than such marked ones
  static void FitCameraToBox(HQxWorldCamera* camera, const BBox& box);
  static void FitCamera(KVxPartDoc* document, const BBox& box);  // when the document is shown

  // New and opened ones; no options for a new part
  static void ObserveContainerItems(KVxPartDoc* document);
  static void CompleteDocument(KVxPartDoc* document, GZxPartAssemblyFileOptions* options);
  static void InitializeBodyFolders(KVxPartDoc* document, bool createFolders);
  // At the top of the browser, next after another node
  static void ListAfter(const UloRef<QNxNode>& node, const UloRef<QNxNode>& previous);
  static void ListBodyFolder(const UloRef<QNxBodyFolder>& folder, const UloRef<QNxNode>& previous);  // with its label
  static void AddDesignViewFolders(KVxPartDoc* document);
  static void AddDesignViewFolder(KVxPartDoc* document, const UloRef<KVxPartEntry>& partEntry);
  static void InitializeComponentInterfaces(KVxPartDoc* document);
  static void AnnounceComponentInterfaceFolder(KVxPartDoc* document);
  static void RebuildBodyContainer(KVxPartDoc* document);
  static void ApplyDelayedDesignView(KVxPartDoc* document, const std::wstring& requestedName);

  // The parts and the assembly that a part is derived from, whatever the state of the links
  static void GetDerivedComponents(const UloRef<QNxPart>& part, std::vector<UloRef<QNxDerivedPart>>& parts,
                                   UloRef<QNxDerivedAssembly>& assembly);
  static void MarkUnresolvedDerivedComponents(const UloRef<QNxPart>& part);
};
