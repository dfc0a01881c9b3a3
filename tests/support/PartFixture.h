#pragma once

#include <gtest/gtest.h>

#include "Main/Document/KVxPartDoc.h"
#include "TestFolder.h"
#include "yl/feature/YLxWorkFeature.h"

// A part document, made and opened as the program does it: through the applet, the part template and the document
// manager. It closes with its scope.
//   Part part;  part->ProcessChangeRequest(…);
class Part {
 public:
  Part();
  Part(const Part&) = delete;
  Part& operator=(const Part&) = delete;
  ~Part() { Close(); }

  KVxPartDoc* Get() const { return document_; }
  KVxPartDoc* operator->() const { return document_; }
  operator KVxPartDoc*() const { return document_; }

  // A work feature of the origin, by its label: part.Origin<QNxPlane>(L"XY Plane")
  template <class Geometry>
  UloRef<Geometry> Origin(const std::wstring& label) const {
    const UloRef<Geometry> found(YLxWorkFeature::FindInOrigin(document_->GetPart(), label));
    EXPECT_TRUE(found);
    return found;
  }

  // Saves the part to a file of its own.
  void Save();
  void Close();  // without saving
  void Open();   // what was saved last
  const std::wstring& File() const { return file_; }

 private:
  TestFolder folder_;
  std::wstring file_ = folder_.File("part.vqe");
  KVxPartDoc* document_;
};
