/*
 * Plays transcripts back line by line as requests, and writes undo and redo steps into them.
 * ReplayFile checks the build line and hands the rest to ReplayLines, which resets the state of
 * one replay; Replay then calls ReplayOne for the lines in order until one fails. ReplayOne finds
 * the document and either undoes, redoes or lets ReplayRequest create the request and pass it to
 * GZxRequestRun. A line without a counter continues the run before it, through refRequestId_ and
 * stepsBeforeRun_.
 */
#include <istream>

#include "gz/GZxDocManager.h"
#include "gz/GZxRequestRun.h"
#include "gz/GZxSceneDoc.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/GZxTranscriptText.h"
#include "gz/SVxDocUtil.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxPath.h"
#include "hwx/HWxText.h"
#include "ulo/UloDatabase.h"

namespace {
constexpr HWxSource Fail{"gz\\GZxTranscriptReplay"};
constexpr std::uint32_t kBadLine = 0xE04BF032, kNoTranscript = 0xE04BF035, kUnknownRequest = 0xE04BF036,
                        kNoDocument = 0xE04BF037, kBusy = 0xE04BF038, kNothingToUndo = 0xE04BF039;
constexpr std::wstring_view kBuild = L"Build ";
const wchar_t* const kUndo = L"Undo";
const wchar_t* const kRedo = L"Redo";

bool ReadLine(std::istream& file, std::wstring& line) {
  std::string bytes;
  if (!std::getline(file, bytes)) return false;
  // The file is opened in binary mode, so a line that ends in CR LF still has its CR after
  // getline.
  if (bytes.ends_with('\r')) bytes.pop_back();
  line = HWxText::FromUtf8(bytes);
  return true;
}
}  // namespace

void GZxTranscriptMgr::WriteUndo(GZxSceneDoc* document, bool undone) {
  if (!recording_ || !writes_.allowed) return;
  std::wstring line;
  HWxResult written = BeginDocRequest(line, document);
  if (written.IsOk()) written = PutDocRequestName(line, undone ? kUndo : kRedo);
  if (written.IsOk()) written = EndDocRequest(line);
  if (written.IsOk()) written = Record(line);
  if (!written.IsOk()) written.PostResult();
}

HWxResult GZxTranscriptMgr::ReplayFile(const std::wstring& path, GZxSceneDoc* standIn) {
  failedLine_ = 0;
  std::ifstream file(HWxPath::OnDisk(path), std::ios::binary);
  std::wstring line;
  if (!ReadLine(file, line) || !line.starts_with(kBuild)) return Fail(kNoTranscript, 53, path);
  const int build = HWxText::ToInt(std::wstring_view(line).substr(kBuild.size()));
  std::vector<std::wstring> lines;
  while (ReadLine(file, line)) lines.push_back(line);
  replayedFile_ = path;
  // The build number of the file is in force only while its lines run; the old one is put back
  // also when a line fails.
  const std::uint32_t before = std::exchange(buildNumber_, static_cast<std::uint32_t>(build));
  HWxResult result = ReplayLines(std::move(lines), standIn);
  buildNumber_ = before;
  if (failedLine_ > 0) ++failedLine_;  // after the build number
  return result;
}

HWxResult GZxTranscriptMgr::ReplayLines(std::vector<std::wstring> lines, GZxSceneDoc* standIn) {
  // A recording that is under way keeps its entries in both; otherwise a replay starts with none
  // from an earlier one.
  if (!recording_) {
    objects_.clear();
    pairs_.clear();
  }
  replayedOrder_ = DocumentOrder::Now();
  preparedDocuments_.clear();
  standIn_ = standIn;
  standInKey_.clear();
  HWxResult result = Replay(lines);
  standIn_ = nullptr;
  return result;
}

HWxResult GZxTranscriptMgr::ReplayLine(const std::wstring& line) { return Replay({line}); }

HWxResult GZxTranscriptMgr::Replay(const std::vector<std::wstring>& lines) {
  // Refusing before the flag is taken matters: a nested replay that got further would clear
  // replaying_ at its end while the outer one still runs.
  if (replaying_ || GZxRequestRun::IsRunning()) return Fail(kBusy, 83);
  struct Replaying {
    explicit Replaying(bool& flag) : flag(flag) { flag = true; }
    ~Replaying() { flag = false; }
    bool& flag;
  } replaying(replaying_);
  failedLine_ = 0;
  HWxResult result;
  for (std::size_t i = 0; i < lines.size() && result.IsOk(); ++i) {
    if (HWxText::Trim(lines[i]).empty()) continue;
    result = ReplayOne(lines[i]);
    if (!result.IsOk()) failedLine_ = i + 1;
  }
  return result.IsOk() ? HWxResult() : result;
}

void GZxTranscriptMgr::IndexLine(const std::wstring* line) {
  indexedLine_ = line;
  index_.clear();
  if (!line) return;
  const std::wstring_view text = *line;
  for (std::size_t bar = text.find(L"| "); bar != text.npos; bar = text.find(L"| ", bar + 1)) {
    const std::size_t equals = text.find(GZxTranscriptText::kEquals, bar + 2);
    // With no equals sign left in the text, no later bar can start an entry either.
    if (equals == text.npos) break;
    const std::size_t value = equals + GZxTranscriptText::kEquals.size();
    index_.emplace(text.substr(bar + 2, equals - bar - 2), GZxTranscriptText::ValueAt(text, value));
  }
}

HWxResult GZxTranscriptMgr::ReplayOne(const std::wstring& line) {
  const std::optional<GZxTranscriptText::Head> head = GZxTranscriptText::ReadHead(line);
  if (!head) return Fail(kBadLine, 114);
  const bool isApplication = !head->document.starts_with(L'{');
  if (standIn_ && standInKey_.empty() && !isApplication) standInKey_ = head->document;
  GZxSceneDoc* document = isApplication ? SVxDocUtil::GetActiveDocument() : DocumentOfKey(head->document);
  if (!document && !isApplication) return Fail(kNoDocument, 118, std::wstring(head->document));
  // The insertion succeeds only for a serial that is new, so a document is prepared once per
  // replay, before the first line that names it.
  if (document && !isApplication && preparedDocuments_.insert(document->Serial()).second) document->PrepareForReplay();

  if (head->name == kUndo || head->name == kRedo) {
    const bool done = document && (head->name == kUndo ? document->Undo() : document->Redo());
    return done ? HWxResult() : Fail(kNothingToUndo, 123);
  }
  auto requestClass = requests_.find(head->name);
  if (requestClass == requests_.end()) return Fail(kUnknownRequest, 126, head->name);
  if (head->counter) refRequestId_ = *head->counter;

  IndexLine(&line);
  const std::size_t written = linesWritten_;
  HWxResult result = ReplayRequest(document, requestClass->second, line, !head->counter);
  // Done after success and failure alike, since indexedLine_ points at a string that belongs to
  // the caller.
  IndexLine(nullptr);
  // A request that keeps silent on replay is recorded by its old line.
  if (result.IsOk() && recording_ && writes_.allowed && linesWritten_ == written) HWX_TRY(Record(line));
  return result;
}

HWxResult GZxTranscriptMgr::ReplayRequest(GZxSceneDoc* document, CRuntimeClass* requestClass, const std::wstring& line,
                                          bool continues) {
  SmartPtr<GZxChangeRequest> request = dynamic_cast<GZxChangeRequest*>(requestClass->CreateObject());
  if (!request) return Fail(kUnknownRequest, 139);
  if (request->IsKindOf(GZxNoTxnRequest::GetThisClass())) {
    const GZxRequestRun::Replayed replayed{line, false};
    return GZxRequestRun::Process(document, request.Get(), GZxRequestRun::E_NoTxn, &replayed);
  }
  const std::size_t steps = document && document->GetUloDb() ? document->GetUloDb()->CountUndoSteps() : 0;
  if (!continues) stepsBeforeRun_ = steps;
  // The flag tells whether the run has added undo steps so far. If its first line finds 4 steps, 4
  // > 4 is false; if that request adds one, the next line without a counter finds 5, and 5 > 4 is
  // true.
  const GZxRequestRun::Replayed replayed{line, steps > stepsBeforeRun_};
  return GZxRequestRun::Process(document, request.Get(), GZxRequestRun::E_Change, &replayed);
}
