/*
 * Adds the look-up tables when a segment is initialized and creates a terminator that removes them
 * again, except when the whole database closes.
 */
#include "Main/Segments/KVxQuickLookupTables.h"

#include "others/xt/XTxQuickLookupTables.h"
#include "ulo/Ulo.h"

void QuickLookupTablesInitializer::Initialize(UloSegment* segment) {
  tables_ = XTxQuickLookupTables::AddQuickLookupTables(segment);
  XTxQuickLookupTables::ReinsertQuickLookupTables(segment, tables_);
  Ulo::New<QuickLookupTablesTerminator>(segment, segment);
}

void QuickLookupTablesTerminator::Terminate(int reason) {
  if (reason != E_DatabaseCloses) XTxQuickLookupTables::RemoveQuickLookupTables(segment_);
}
