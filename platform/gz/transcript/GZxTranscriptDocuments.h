#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

class GZxSceneDoc;
class HWxGUID;

// Finds the document that a line means. Lines name it by a key: the GUID of its database, and its place among the
// documents that came up since the recording began, for copies of a file share the GUID.
class GZxTranscriptDocuments {
 public:
  void RecordingBegins() { recorded_ = Order::Now(); }
  std::wstring KeyOf(const GZxSceneDoc* document) const;
  std::wstring KeyOf(const HWxGUID& database, const GZxSceneDoc* document) const;

  // `standIn` takes the place of the document that the first line was recorded on.
  void ReplayBegins(const GZxSceneDoc* standIn);
  // The document that the next line runs on, the active one when no other is found. Later lines with its key mean the
  // same.
  GZxSceneDoc* OfLine(std::wstring_view key);
  // A replayed line has made or opened a document. `name` is its key in the lines that follow, or the GUID that begins
  // the key; without a name it is the first one that is not known yet.
  void Replayed(const GZxSceneDoc* document, std::wstring_view name);

  // Only while it is replayed does a transcript say what its keys mean.
  void SetReplaying(bool replaying) { isReplaying_ = replaying; }

  GZxSceneDoc* Find(std::wstring_view key) const;  // null when none is found
  // Objects are looked up in the given document only, or in the one of their key again.
  const GZxSceneDoc* LookOnlyIn(const GZxSceneDoc* document) { return std::exchange(only_, document); }
  const GZxSceneDoc* DocumentOfObject(std::wstring_view key) const { return only_ ? only_ : Find(key); }
  const GZxSceneDoc* DocumentOfLine() const;  // that is replayed

 private:
  // The documents in the order in which they came up since a recording or replay began.
  struct Order {
    std::size_t OrdinalOf(const GZxSceneDoc* document) const;
    GZxSceneDoc* Find(std::size_t ordinal) const;
    static Order Now();

    std::vector<std::size_t> open;
    std::size_t last = 0;
  };

  GZxSceneDoc* Meant(std::wstring_view key) const;  // by the lines replayed so far
  GZxSceneDoc* FindOpen(std::wstring_view key) const;

  Order recorded_, replayed_;
  bool isReplaying_ = false;
  const GZxSceneDoc* only_ = nullptr;
  // Documents by their serial numbers, as any of them may be closed.
  std::unordered_map<std::wstring, std::size_t> meant_;
  std::size_t unnamed_ = 0;
  std::size_t standIn_ = 0;
  std::size_t ofLine_ = 0;
};
