#pragma once

#include "ulo/UloInitializer.h"

class XTxQuickLookupTables;

// Keeps the look-up tables of a segment of bodies for as long as its contents are there.
class QuickLookupTablesInitializer final : public UloInitializer {
 public:
  QuickLookupTablesInitializer() : UloInitializer(0) {}
  void Initialize(UloSegment* segment) override;

 private:
  XTxQuickLookupTables* tables_ = nullptr;
};

class QuickLookupTablesTerminator final : public UloTerminator {
 public:
  explicit QuickLookupTablesTerminator(UloSegment* segment) : UloTerminator(segment, 3), segment_(segment) {}
  void Terminate(int reason) override;

 private:
  UloSegment* segment_;
};
