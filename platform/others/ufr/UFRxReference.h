#pragma once

#include <cstdint>
#include <filesystem>
#include <set>
#include <string>
#include <vector>

#include "hwx/HWxGUID.h"
#include "hwx/HWxResult.h"

// How a document refers to a file.
struct UFRxReference {
  std::wstring path;          // where it was
  std::wstring fromDocument;  // the way there from the folder of the document; empty until that is saved
  HWxGUID database;           // the id of the one in the file

  void ReferFrom(const std::wstring& document);  // from there the file will be looked for
  // A path means the same wherever the program runs.
  static std::filesystem::path Absolute(const std::wstring& path);
};

// Finds the files that documents refer to; each is told of once.
class UFRxFileSearch {
 public:
  enum EResolution { kMoved = 0, kMissing = 1, kRenamed = 2, kInPlace = 4, kNotAsked = 5 };
  struct Found {
    std::filesystem::path file;  // where it was, when it is missing
    EResolution resolution;
  };

  // A folder that was copied or moved has files of its own, so the file is looked for
  // - as seen from the document, and beside it: the same one, or a copy, also when it was renamed,
  // - where it was,
  // - under other names there.
  // What takes the place of a missing file, or of one that was replaced, is told to the user.
  Found Find(const UFRxReference& reference, const std::wstring& document);
  // The id of the database in a file, which copies of the file share; null when there is none.
  static HWxGUID IdOf(const std::filesystem::path& file);

 private:
  void Warn(std::uint32_t code, const HWxResult::Texts& files);
  void Tell(const Found& used, const UFRxReference& reference, const std::filesystem::path& seen);

  std::set<HWxResult::Texts> told_;
};
