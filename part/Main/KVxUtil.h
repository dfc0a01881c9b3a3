#pragma once

#include <cstdint>

#include "ulo/UloIDed.h"

class GZxSceneDoc;
class GZxSelection;
class LHxEntry;
class QNxBrowserCollector;
class QNxComponent;
class QNxFeature;
class QNxNodeSet;

struct KVxUtil {
  // Adds what is deleted with a collector.
  static void ExtendDeleteNodeForBrowserCollector(const UloRef<QNxBrowserCollector>& collector, QNxNodeSet& nodes);
  // The feature that a selection stands for; null for none.
  static UloRef<QNxFeature> GetFeatureFromTQxSelection(const GZxSelection* selection);
  // The document is a simpler part that stands for an assembly.
  static bool IsSubstitute(GZxSceneDoc* document);
  // A simpler part stands for the assembly that an entry belongs to.
  static bool IsEntryUnderSubstitute(const LHxEntry& entry);
  // An edit mode shows the part as it was before.
  static bool PartRolledBackForEdit(const UloRef<QNxComponent>& component);
};

struct KVxClipboardUtil {
  static uint32_t GetReorderClipboardFormatId();  // of what is moved within the browser
};
