/*
 * Keeps the top entries of a browser view and the list of such views in a document. The root is
 * one of the top entries, held a second time so that TopEntries can put it first. Entries join and
 * leave through AddTop and RemoveTop, which also set the entry's link back to its arrangement.
 */
#include "lh/LHxArrangement.h"

#include "lh/LHxAbsPath.h"
#include "lh/LHxEntry.h"
#include "ulo/UloJournal.h"
#include "ulo/UloLinks.h"
#include "ulo/UloStream.h"

ULO_REGISTER(LHxArrangement)
ULO_REGISTER(LHxDocManager)

static constexpr HWxSource Fail{"lh\\LHxArrangement"};

LHxArrangement::LHxArrangement(const UloRef<LHxDocManager>& manager, std::wstring name) : name_(std::move(name)) {
  if (!manager) return;
  manager->arrangements_.Append(this);
  // The first arrangement made for a manager becomes its default.
  if (!manager->default_.Get()) manager->default_ = UloRef<LHxArrangement>(this);
}

struct LHxArrangement::RebuildStep final : UloStep {
  explicit RebuildStep(LHxArrangement& arrangement) : arrangement(arrangement) {}
  // Counts up again when the journal swaps the step, so whoever compares counts sees a change in
  // either direction.
  void Swap() override { ++arrangement.fullRebuilds_; }
  LHxArrangement& arrangement;
};

void LHxArrangement::SetFullRebuild() {
  ++fullRebuilds_;
  if (UloJournal* journal = UloJournal::Running()) journal->Push<RebuildStep>(Segment(), *this);
}

void LHxArrangement::AddTop(const UloRef<LHxEntry>& entry) {
  entry->arrangement_ = UloRef<LHxArrangement>(this);
  top_.Append(entry);
  if (!root_.Get()) root_ = entry;
}

void LHxArrangement::RemoveTop(const UloRef<LHxEntry>& entry) {
  if (!UloRemoveLast(top_, entry)) return;
  entry->arrangement_ = UloRef<LHxArrangement>();
  // No other top entry moves up; the root stays empty until AddTop or SetRootEntry fills it.
  if (entry == root_.Get()) root_ = UloRef<LHxEntry>();
}

void LHxArrangement::SetRootEntry(const UloRef<LHxEntry>& entry) {
  const UloRef<LHxEntry> former = root_;
  if (entry == former) return;
  if (former) RemoveTop(former);
  if (entry && !top_.Contains(entry)) AddTop(entry);
  // AddTop has set the root for a newcomer. This line is for an entry that was at the top already,
  // and for null.
  root_ = entry;
}

std::vector<UloRef<LHxEntry>> LHxArrangement::TopEntries() const {
  std::vector<UloRef<LHxEntry>> entries;
  if (root_.Get()) entries.push_back(root_);
  for (const UloRef<LHxEntry>& entry : top_) {
    if (entry != root_.Get()) entries.push_back(entry);
  }
  return entries;
}

void LHxArrangement::SetFiltered(HWxStringResource filter, bool filtered) {
  if (filtered) {
    filters_.Add(filter.id);
  } else {
    filters_.Drop(filter.id);
  }
}

UloRef<LHxArrangement> LHxDocManager::GetArrangement(const std::wstring& name) const {
  for (const UloRef<LHxArrangement>& arrangement : arrangements_) {
    if (arrangement && arrangement->GetName() == name) return arrangement;
  }
  return {};
}

HWxResult LHxDocManager::GetRoot(const UloRef<LHxArrangement>& arrangement, LHxAbsPath& path) const {
  if (!arrangement || !arrangement->RootEntry()) return Fail(0xE04BF101, 1);
  // Appends to what the path holds; on failure the path is unchanged.
  path.Push(arrangement->RootEntry());
  return {};
}
