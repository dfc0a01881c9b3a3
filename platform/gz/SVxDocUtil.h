#pragma once

#include <cstddef>
#include <string>

#include "hwx/HWxResult.h"
#include "ulo/Ulo.h"

class GZxSceneDoc;
class UloDatabase;

class SVxDocUtil {
 public:
  static GZxSceneDoc* DocumentOf(const UloDatabase* database);
  static GZxSceneDoc* DocumentOf(const UloSegment* segment) { return DocumentOf(Ulo::DatabaseOf(segment)); }
  static GZxSceneDoc* DocumentOf(const UloIDed* object) { return DocumentOf(Ulo::DatabaseOf(object)); }
  static GZxSceneDoc* DocumentOf(const UloRefBase& ref) { return DocumentOf(Ulo::DatabaseOf(ref)); }

  static GZxSceneDoc* GetActiveDocument();
  // Edited in place, a document has others around it; else they are the document itself.
  static GZxSceneDoc* GetServerDocument(GZxSceneDoc* document);
  static GZxSceneDoc* GetEditingDocument(GZxSceneDoc* document);
  static GZxSceneDoc* GetTopMostDocument(GZxSceneDoc* document);
  static GZxSceneDoc* GetActiveServerDocument() { return GetServerDocument(GetActiveDocument()); }

  // Finds out whether a segment can be read: 0xE04BA280 when it is absent, else what its reading reports. Leaves a
  // pending message for each error.
  static HWxResult PreOpen(UloDatabase* database, const std::wstring& segment);
  static GZxSceneDoc* OpeningDocument();
  static void UnregisterDocumentOpen(GZxSceneDoc* document);

  static void UpdateViews();
  static void CloseUnreferencedDocuments(void*);
};
