#pragma once

#include <string>
#include <vector>

#include "ulo/UloRef.h"

class GZxSceneDoc;
class QNxComponent;
class QNxDerivedPart;
class QNxDeselTable;
class QNxDeselTableNode;
class QNxFragment;

// Table-driven part families: a table of the document has a row for each member. Row 0 holds the headings.
class YLxPartDeselUtil {
 public:
  // What an edit applies to: 0 outside a family, 1 with IsFactoryEdit the family's factory.
  static int GetEditScope() { return editScope_; }
  static bool IsFactoryEdit(GZxSceneDoc* document) { return factoryEdit_; }
  static void SetEditScope(int scope, bool factoryEdit);

  // The table of the document, null without a family, and its active row.
  static QNxDeselTable* GetTableAndDefaultRow(GZxSceneDoc* document, int* row);
  static QNxDeselTable* FindDeselTable(GZxSceneDoc* document) { return GetTableAndDefaultRow(document, nullptr); }
  static UloRef<QNxDeselTableNode> FindTopLevelTableNode(const UloRef<QNxFragment>& fragment);
  static UloRef<QNxDerivedPart> GetDerivedPart(const UloRef<QNxComponent>& component);
  static void UpdateUFRxFactoryRows(GZxSceneDoc* document, QNxDeselTable* table);
  static void BreakLinkOnOpen(GZxSceneDoc* document) {}
  static void SyncTableOnOpen(GZxSceneDoc* document) {}

  static int GetMemberNameCol(const QNxDeselTable* table);  // negative for none
  static int GetDefaultRow(const QNxDeselTable* table);     // -1 for none
  static std::wstring GetRowName(const QNxDeselTable* table, int row);
  static void SetColumnLabel(QNxDeselTable* table, int column, const std::wstring& label, bool = true);
  // Negative when there is none.
  static int FindRowMatchingTheseKeys(const QNxDeselTable* table, const std::vector<std::wstring>& values,
                                      const std::vector<std::wstring>& names);

  // After a feature was made: a column by which members can leave it out.
  static void CreateNewExcludablePostExecute(GZxSceneDoc* document, const std::wstring& feature,
                                             const std::wstring& computed, const std::wstring& suppressed);

 private:
  static inline int editScope_ = 0;
  static inline bool factoryEdit_ = false;
};
