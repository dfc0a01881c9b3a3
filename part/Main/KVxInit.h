#pragma once

#include <string>
#include <vector>

#include "qn/QNxNodeSet.h"
#include "ulo/UloRef.h"

class GZxPartAssemblyFileOptions;
class KVxPartDoc;
class KVxPartEntry;
class QNxBrowserFolder;
class QNxFragment;
class QNxPlanarSketch;
class QNxPlane;

// Gives a part document what neither its making nor its loading gives it.
class KVxInit {
 public:
  // New parts
  static void RegisterDocumentRefs(KVxPartDoc* document);
  static void FinishOriginFolder(KVxPartDoc* document, const UloRef<QNxBrowserFolder>& folder, const QNxNodes& nodes);
  static void CreateBaseSketch(KVxPartDoc* document, UloRef<QNxPlanarSketch>& sketch);
  static UloRef<QNxPlane> FindInitialSketchPlane(const UloRef<QNxFragment>& fragment);

  // New and opened ones; no options for a new part
  static void ObserveContainerItems(KVxPartDoc* document);
  static void CompleteDocument(KVxPartDoc* document, GZxPartAssemblyFileOptions* options);
  static void InitializeBodyFolders(KVxPartDoc* document, bool createFolders);
  static void AddDesignViewFolders(KVxPartDoc* document);
  static void AddDesignViewFolder(KVxPartDoc* document, const UloRef<KVxPartEntry>& partEntry);
  static void AnnounceComponentInterfaceFolder(KVxPartDoc* document);
  static void RebuildBodyContainer(KVxPartDoc* document);
  static void ApplyDelayedDesignView(KVxPartDoc* document, const std::wstring& requestedName);
};
