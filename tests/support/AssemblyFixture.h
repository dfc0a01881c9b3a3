#pragma once

#include "PartFixture.h"
#include "others/oq/OQxAssmDoc.h"
#include "wrg/WrgMatrix3d.h"

class QNxComponentInstance;

// An assembly document, in the way of Part. It closes with its scope.
//   Assembly assembly;  assembly.Insert(part.File(), WrgMatrix3d::translation({5, 0, 0}));
class Assembly {
 public:
  Assembly();
  Assembly(const Assembly&) = delete;
  Assembly& operator=(const Assembly&) = delete;
  ~Assembly() { Close(); }

  OQxAssmDoc* Get() const { return document_; }
  OQxAssmDoc* operator->() const { return document_; }

  // Inserts a component by the request; null when it fails.
  UloRef<QNxComponentInstance> Insert(const std::wstring& file, const WrgMatrix3d& place = {});

  void Save();
  void Close();  // without saving
  void Open();
  const std::wstring& File() const { return file_; }

 private:
  TestFolder folder_;
  std::wstring file_ = folder_.File("assembly.vqa");
  OQxAssmDoc* document_;
};
