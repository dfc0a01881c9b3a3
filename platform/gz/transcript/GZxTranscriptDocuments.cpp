/*
 * Turns documents into keys for recorded lines, and keys back into documents. Recording counts
 * places from the order taken when it began; replay takes an order of its own, so that equal
 * places match, and also remembers which document each key has turned out to mean. Documents are
 * kept as serial numbers, with 0 for none, and looked up among the open ones at each use, so one
 * that has closed gives null and not a dangling pointer.
 */
#include "gz/transcript/GZxTranscriptDocuments.h"

#include <algorithm>

#include "gz/GZxDocManager.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxText.h"
#include "ulo/UloDatabase.h"

namespace {
std::wstring_view DatabaseIn(std::wstring_view key) { return key.substr(0, key.find(L'#')); }

GZxSceneDoc* OfSerial(std::size_t serial) {
  for (const auto& [database, document] : SVxUtil::GetDocManager()->Documents()) {
    if (document->Serial() == serial) return document;
  }
  return nullptr;
}
std::size_t SerialOf(const GZxSceneDoc* document) { return document ? document->Serial() : 0; }
}  // namespace

std::wstring GZxTranscriptDocuments::KeyOf(const GZxSceneDoc* document) const {
  const UloDatabase* database = document->GetUloDb();
  return KeyOf(database ? database->GetGuid() : HWxGUID(), document);
}

std::wstring GZxTranscriptDocuments::KeyOf(const HWxGUID& database, const GZxSceneDoc* document) const {
  return database.Text() + L'#' + std::to_wstring(recorded_.OrdinalOf(document));
}

void GZxTranscriptDocuments::ReplayBegins(const GZxSceneDoc* standIn) {
  replayed_ = Order::Now();
  meant_.clear();
  unnamed_ = 0;
  standIn_ = SerialOf(standIn);
}

GZxSceneDoc* GZxTranscriptDocuments::OfLine(std::wstring_view key) {
  GZxSceneDoc* document = Meant(key);
  if (!document) document = OfSerial(std::exchange(unnamed_, 0));
  if (!document) document = OfSerial(std::exchange(standIn_, 0));
  if (!document) document = FindOpen(key);
  if (!document) document = SVxDocUtil::GetActiveDocument();
  // Later lines with this key now end at Meant, whichever step found the document.
  if (document) meant_[std::wstring(key)] = document->Serial();
  ofLine_ = SerialOf(document);
  return document;
}

const GZxSceneDoc* GZxTranscriptDocuments::DocumentOfLine() const { return only_ ? only_ : OfSerial(ofLine_); }

GZxSceneDoc* GZxTranscriptDocuments::Meant(std::wstring_view key) const {
  // The full key goes first, then the GUID alone, as Replayed may have been given just that:
  // "{…}#2", then "{…}".
  for (std::wstring_view name : {key, DatabaseIn(key)}) {
    const auto meant = meant_.find(std::wstring(name));
    if (GZxSceneDoc* document = meant == meant_.end() ? nullptr : OfSerial(meant->second)) return document;
  }
  return nullptr;
}

void GZxTranscriptDocuments::Replayed(const GZxSceneDoc* document, std::wstring_view name) {
  (name.empty() ? unnamed_ : meant_[std::wstring(name)]) = SerialOf(document);
}

GZxSceneDoc* GZxTranscriptDocuments::Find(std::wstring_view key) const {
  GZxSceneDoc* meant = isReplaying_ ? Meant(key) : nullptr;
  return meant ? meant : FindOpen(key);
}

GZxSceneDoc* GZxTranscriptDocuments::FindOpen(std::wstring_view key) const {
  const std::wstring_view database = DatabaseIn(key);
  const std::optional<HWxGUID> guid = HWxGUID::FromText(database);
  if (!guid) return nullptr;
  // A key without '#' has nothing behind the GUID; the min keeps substr from throwing on a start
  // past the end.
  const int ordinal = HWxText::ToInt(key.substr(std::min(database.size() + 1, key.size())));
  GZxSceneDoc* inOrder = ordinal > 0 ? replayed_.Find(static_cast<std::size_t>(ordinal)) : nullptr;
  // Place and GUID together tell copies of a file apart. Failing that the GUID decides, and the
  // place alone comes last.
  if (inOrder && inOrder->GetUloDb()->GetGuid() == *guid) return inOrder;
  if (GZxSceneDoc* known = SVxDocUtil::DocumentOf(UloDatabase::Find(*guid))) return known;
  // The lines may run on other documents than they were recorded on, in the same order. When one of them has found its
  // own, a document that is missing has no stand-in; nor does one stand in for two.
  const auto isAgainstIt = [inOrder](const auto& meant) {
    const GZxSceneDoc* document = OfSerial(meant.second);
    return document &&
           (document == inOrder || HWxGUID::FromText(DatabaseIn(meant.first)) == document->GetUloDb()->GetGuid());
  };
  return std::ranges::none_of(meant_, isAgainstIt) ? inOrder : nullptr;
}

GZxTranscriptDocuments::Order GZxTranscriptDocuments::Order::Now() {
  Order order;
  order.last = GZxSceneDoc::LastSerial();
  for (const auto& [database, document] : SVxUtil::GetDocManager()->Documents()) {
    order.open.push_back(document->Serial());
  }
  // OrdinalOf searches this by halves, which needs it sorted.
  std::sort(order.open.begin(), order.open.end());
  return order;
}

// Gives places from 1, and 0 for null. With open {3, 5} and last 7, serial 5 has place 2 and
// serial 8, which came later, 2 + 8 - 7 = 3. Documents that close leave the places of the others
// as they are.
std::size_t GZxTranscriptDocuments::Order::OrdinalOf(const GZxSceneDoc* document) const {
  if (!document) return 0;
  if (document->Serial() > last) return open.size() + document->Serial() - last;
  auto found = std::lower_bound(open.begin(), open.end(), document->Serial());
  return static_cast<std::size_t>(found - open.begin()) + 1;
}

GZxSceneDoc* GZxTranscriptDocuments::Order::Find(std::size_t ordinal) const {
  for (const auto& [database, document] : SVxUtil::GetDocManager()->Documents()) {
    if (OrdinalOf(document) == ordinal) return document;
  }
  return nullptr;
}
