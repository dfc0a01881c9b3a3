#pragma once

class UloSegment;

// Bodies answer by id from their own index, so that nothing needs to be kept beside a segment of bodies. The
// operations stay for those who open and close such segments.
class XTxQuickLookupTables {
 public:
  static XTxQuickLookupTables* AddQuickLookupTables(UloSegment*) {
    static XTxQuickLookupTables tables;
    return &tables;
  }
  static void ReinsertQuickLookupTables(UloSegment*, XTxQuickLookupTables*) {}
  static void RemoveQuickLookupTables(UloSegment*) {}
};
