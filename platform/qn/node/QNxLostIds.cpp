/*
 * Keeps a record of node ids that were given out a second time, so that others who remember an id
 * can tell whether it still means the same node. Note() hands out a moment to remember, Given()
 * records a reuse, and Has() compares the two. New records sit in lost_; Store() merges them into
 * a text value of the database, which Stored() reads back.
 */
#include "qn/node/QNxLostIds.h"

#include <algorithm>
#include <chrono>
#include <span>
#include <sstream>
#include <unordered_map>

#include "hwx/HWxStream.h"
#include "qn/node/QNxFragment.h"
#include "ulo/UloDatabase.h"

namespace {
std::unordered_map<UloRefBase, QNxLostIds*>& Open() {
  // Never deleted, so that destructors that run at the end of the program still find the map.
  static auto* open = new std::unordered_map<UloRefBase, QNxLostIds*>;
  return *open;
}

// Later ones are greater, in all documents.
uint64_t Moment() {
  using namespace std::chrono;
  static uint64_t last = 0;
  const auto now = duration_cast<microseconds>(system_clock::now().time_since_epoch());
  // If the clock stands still or goes back, the count goes on: after 1000 a clock of 990 gives
  // 1001.
  return last = std::max(last + 1, static_cast<uint64_t>(now.count()));
}

std::wstring ValueName(const UloRef<QNxFragment>& fragment) { return L"LostIds" + std::to_wstring(fragment.Id()); }

QNxLostIds::Lost Stored(const UloRef<QNxFragment>& fragment) {
  const auto& values = Ulo::DatabaseOf(fragment)->Values();
  const auto stored = values.find(ValueName(fragment));
  if (stored == values.end()) return {};
  HWxStream<std::istringstream> text(
      std::string(reinterpret_cast<const char*>(stored->second.data()), stored->second.size()));
  QNxLostIds::Lost all;
  for (std::pair<uint64_t, uint32_t> lost; text >> lost.first >> lost.second;) all.push_back(lost);
  return all;
}
}  // namespace

QNxLostIds::QNxLostIds(const UloRef<QNxFragment>& fragment)
    : fragment_(fragment), isRead_(fragment->GetNextNodeId() > 2) {
  Open()[fragment] = this;
}

QNxLostIds::~QNxLostIds() { Open().erase(fragment_); }

QNxLostIds& QNxLostIds::Of(const UloRef<QNxFragment>& fragment) {
  const auto known = Open().find(fragment);
  return known == Open().end() ? *Ulo::New<QNxLostIds>(Ulo::SegmentOf(fragment), fragment) : *known->second;
}

void QNxLostIds::Given(uint32_t id) {
  const auto isSince = [&](const auto& lost) { return lost.first > lastNoted_ && lost.second <= id; };
  const bool isNoted = id < notedBelow_ && std::ranges::none_of(*lost_, isSince);
  // With ids below 10 noted and nothing lost since, a new node 8 is recorded; node 9 after it is
  // not, as the record from 8 on covers it.
  if (isNoted || (isRead_ && lost_.empty())) lost_.Append({Moment(), id});
}

QNxLostIds::Lost QNxLostIds::All(const UloRef<QNxFragment>& fragment) {
  const auto known = Open().find(fragment);
  Lost all = Stored(fragment);
  if (known != Open().end()) all.insert(all.end(), known->second->lost_->begin(), known->second->lost_->end());
  return all;
}

uint64_t QNxLostIds::LastGiven(const Lost& all, uint32_t id) {
  uint64_t last = 0;
  for (const auto& [moment, first] : all) {
    // A record holds for its first id and those above: of {100, 5} and {200, 9}, id 7 gets 100 and
    // id 9 gets 200.
    if (first <= id) last = std::max(last, moment);
  }
  return last;
}

uint64_t QNxLostIds::Note() {
  notedBelow_ = std::max(notedBelow_, fragment_->GetNextNodeId());
  return lastNoted_ = std::max(lastNoted_, LastGiven(All(fragment_), UINT32_MAX));
}

bool QNxLostIds::Has(uint32_t id, uint64_t noted) const {
  const auto isLost = [&](const auto& lost) { return lost.first > noted && lost.second <= id; };
  return std::ranges::any_of(*lost_, isLost) || std::ranges::any_of(Stored(fragment_), isLost);
}

void QNxLostIds::Store() const {
  Lost all = Stored(fragment_);
  for (const auto& lost : *lost_) {
    // Saving doesn't empty lost_, so a second save must not add the same records again.
    if (std::ranges::find(all, lost) == all.end()) all.push_back(lost);
  }
  std::string text;
  for (const auto& [moment, first] : all) text += std::to_string(moment) + ' ' + std::to_string(first) + '\n';
  const auto bytes = std::as_bytes(std::span(text));
  if (!all.empty()) Ulo::DatabaseOf(fragment_)->SetValue(ValueName(fragment_), {bytes.begin(), bytes.end()});
}
