#pragma once

#include <map>
#include <set>
#include <string>

#include "Main/Derived/DerivedSource.h"
#include "qn/node/QNxNodeSet.h"

class QNxDerivedAssembly;
class QNxDerivedOccFeature;

// The rows of a derived assembly: one for each body that an occurrence brings in, and the feature that does so. They
// are called as assemblies call their components: by the file, and counted.
class OccurrenceRows {
 public:
  // Others can have the names of the rows that are leaving.
  OccurrenceRows(const UloRef<QNxDerivedAssembly>& assembly, const QNxNodes& leaving);

  UloRef<QNxDerivedOccFeature> Add(const SourceBody& body);

 private:
  std::wstring NameOf(const SourceBody& body);

  UloRef<QNxDerivedAssembly> assembly_;
  std::set<std::wstring> known_;
  std::map<std::wstring, int> counts_;                   // by file
  std::map<std::vector<uint32_t>, std::wstring> names_;  // by the way to the occurrence
};
