/*
 * Runs the lines of a transcript, from a file or from memory, as requests on documents. File
 * checks and splits the text, Lines resets what an earlier replay left, and GoOn walks the lines,
 * pairing a line with the one before it where it asks for that. One finds document and request;
 * Run processes them and sees to it that a recorder gets the line again. The line at hand is
 * indexed before its request runs, so that CheckAllRead can tell which keys nobody asked for. The
 * first failure ends the walk and leaves its line number in failedLine_.
 */
#include "gz/transcript/GZxTranscriptReplay.h"

#include <algorithm>
#include <set>

#include "gz/GZxCompositChangeRequest.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxRequestRun.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "gz/SVxUtil.h"
#include "gz/transcript/GZxReplayedFiles.h"
#include "gz/transcript/GZxTranscriptForm.h"
#include "gz/transcript/GZxTranscriptParts.h"
#include "gz/transcript/GZxTranscriptText.h"
#include "hwx/HWxFile.h"
#include "hwx/HWxPath.h"
#include "hwx/HWxSwitched.h"
#include "hwx/HWxText.h"
#include "qn/part/QNxFormInWork.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloMetaType.h"

namespace {
constexpr HWxSource Fail{"gz\\GZxTranscriptReplay"};
constexpr std::uint32_t kBadLine = 0xE04BF032, kNoTranscript = 0xE04BF035, kUnknownRequest = 0xE04BF036,
                        kNoDocument = 0xE04BF037, kCantOpen = 0xE04BF028, kBusy = 0xE04BF038,
                        kNothingToUndo = 0xE04BF039, kTooLarge = 0xE04BF03E, kUnknownKey = 0xE04BF042,
                        kUnusedKey = 0xE04BF043, kLonelyKey = 0xE04BF041, kUnreadKey = 0xA04BF03D, kTwice = 0xE04BF045,
                        kTakenNumber = 0xE04BF046, kNoBody = 0xE00D0110, kNamesBody = 0xE04BF049,
                        kNextThatFits = 0xE04BF04C;
// 256 * 2^20 = 268,435,456 bytes; File answers kTooLarge for what HWxFile::Read finds too large by
// this limit.
constexpr std::uintmax_t kMostBytes = 256 << 20;
constexpr std::wstring_view kSetsActive = L"Set ActiveDocument = ";

// A line that was written by hand may have several blanks where one would do.
std::wstring Tidied(std::wstring line) {
  if (!line.starts_with(L"[{}]")) return line;
  bool isQuoted = false;
  wchar_t before = L'\0';
  std::erase_if(line, [&](wchar_t& c) {
    // A quote sign inside a text is escaped as \q, so each one seen here opens or closes a text,
    // and blanks between the two stay. Outside, three blanks become one, as before is a blank for
    // the second and the third.
    isQuoted ^= c == L'"';
    const bool isExtra = !isQuoted && c == L' ' && before == L' ';
    before = c;
    return isExtra;
  });
  return line;
}

// People edit transcripts: the line ends of any editor will do, and its byte-order mark.
std::vector<std::wstring> Lines(std::string_view text) {
  constexpr std::string_view mark = "\xEF\xBB\xBF";
  if (text.starts_with(mark)) text.remove_prefix(mark.size());
  std::vector<std::wstring> lines;
  while (!text.empty()) {
    const std::size_t end = std::min(text.find_first_of("\r\n"), text.size());
    lines.push_back(Tidied(HWxText::FromUtf8(text.substr(0, end))));
    text.remove_prefix(end);
    // The pair \r\n counts as one end, and empty lines are kept, so that an index still leads to
    // the line number: a\r\n\r\nb gives a, an empty line and b.
    text.remove_prefix(text.starts_with("\r\n") ? 2 : !text.empty());
  }
  return lines;
}

// Says nothing to the replay.
bool IsRemark(std::wstring_view line) {
  const std::wstring_view text = HWxText::Trim(line);
  return text.empty() || text.starts_with(L'#');
}

// The name by which the lines that follow call the document that an application line makes or opens.
std::wstring NameIn(const std::wstring& line) {
  const std::optional<GZxTranscriptText::Head> head = GZxTranscriptText::ReadHead(line);
  if (!head || head->document.starts_with(L'{')) return {};
  for (const wchar_t* key : {L"Document", L"DbGuid"}) {
    const std::optional<std::wstring_view> value = GZxTranscriptText::FindValue(line, key);
    // The value may begin with a type word and a blank. Without a blank, npos + 1 is 0, and the
    // whole value is taken.
    if (value) return std::wstring(value->substr(value->find(L' ') + 1));
  }
  return {};
}

// Equal keys and numbers are refused: only the first key would count, and only the last line could be named.
HWxResult CheckRepeated(std::wstring_view line, const std::optional<int>& number, std::set<int>& numbers) {
  std::set<std::wstring_view> keys;
  for (std::size_t bar = line.find(L'|'); bar != line.npos; bar = line.find(L'|', bar + 1)) {
    const std::size_t key = GZxTranscriptText::KeyBehind(line, bar),
                      equals = line.find(GZxTranscriptText::kEquals, key);
    if (equals == line.npos) break;
    const std::wstring_view name = line.substr(key, equals - key);
    // Keys are compared as they are written, with their escapes.
    if (!keys.insert(name).second) return Fail(kTwice, 60, std::wstring(name));
  }
  // A line without a number can't clash with another.
  const bool isNew = !number || numbers.insert(*number).second;
  return isNew ? HWxResult() : Fail(kTakenNumber, 61, std::to_wstring(*number));
}
}  // namespace

HWxResult GZxTranscriptReplay::File(const std::wstring& path, const GZxSceneDoc* standIn) {
  failedLine_ = 0;
  std::string text;
  const HWxFile::ERead read = HWxFile::Read(HWxPath::OnDisk(path), kMostBytes, text);
  if (read == HWxFile::E_Missing) return Fail(kCantOpen, 52, path);
  if (read == HWxFile::E_TooLarge) return Fail(kTooLarge, 54, path);
  // This also makes sure that there is a lines[0] that begins with kBuild, which the substr below
  // relies on; a byte-order mark is gone by then.
  if (!GZxTranscriptText::IsTranscript(text))
    return Fail(kNoTranscript, 53, path, L"Build " + std::to_wstring(ownBuild_));
  std::vector<std::wstring> lines = ::Lines(text);
  const int build = HWxText::ToInt(std::wstring_view(lines[0]).substr(GZxTranscriptText::kBuild.size()));
  lines.erase(lines.begin());
  file_ = path;
  // The file's number holds only while its lines run: CheckAllRead compares it with ownBuild_, and
  // a later replay from memory needs the old one again.
  const std::uint32_t before = std::exchange(buildNumber_, static_cast<std::uint32_t>(build));
  HWxResult result = Lines(lines, standIn, 2);  // after the build number
  buildNumber_ = before;
  return result;
}

HWxResult GZxTranscriptReplay::Lines(const std::vector<std::wstring>& lines, const GZxSceneDoc* standIn,
                                     std::size_t first) {
  // While a recording is on, the names given so far belong to it too and must outlive the replay.
  if (!parts_.recorder.IsOn()) parts_.refs.Clear();
  parts_.documents.ReplayBegins(standIn);
  // GoOn alone leaves this set as it is, so a continued replay doesn't prepare a document twice.
  preparedDocuments_.clear();
  GZxReplayedFiles::Begin();
  return GoOn(lines, first);
}

HWxResult GZxTranscriptReplay::GoOn(const std::vector<std::wstring>& lines, std::size_t first) {
  // Neither a replay nor a running request can start another replay inside itself: both would
  // share the index and the run's state.
  if (isRunning_ || GZxRequestRun::IsRunning()) return Fail(kBusy, 83);
  HWxSwitched running([this] { return isRunning_; },
                      [this](bool on) { parts_.documents.SetReplaying(isRunning_ = on); }, true);
  failedLine_ = 0;
  firstStepOfRun_ = UloDatabase::NextUndoStep();
  HWxResult result;
  const auto next = [&lines](std::size_t i) {
    while (i < lines.size() && IsRemark(lines[i])) ++i;
    return i;
  };
  std::set<int> numbers;
  // Remarks are passed over but keep their index, so that first + i is still the number of the
  // line.
  for (std::size_t i = next(0); i < lines.size() && result.IsOk(); i = next(i + 1)) {
    const std::size_t after = next(i + 1);
    const bool hasParent = after < lines.size() && lines[after].ends_with(GZxTranscriptText::kTakesLineBefore);
    const std::wstring* child = hasParent ? &lines[std::exchange(i, after)] : nullptr;
    const std::optional<GZxTranscriptText::Head> head = GZxTranscriptText::ReadHead(lines[i]);
    if (observer_) observer_(first + i, head ? head->name : std::wstring());
    // A repeated key or number is found before the request is made, so that the line changes
    // nothing.
    if (head && GZxTranscriptText::IsByHand(lines[i])) result = CheckRepeated(lines[i], head->counter, numbers);
    if (result.IsOk()) result = One(lines[i], child);
    if (!result.IsOk()) failedLine_ = first + i;
  }
  return result.IsOk() ? HWxResult() : result;
}

void GZxTranscriptReplay::IndexLine(const std::wstring* line) {
  // The index holds views into this very string, and FindValue knows it by its address. The string
  // must therefore live and stay unchanged until the next call of IndexLine.
  indexedLine_ = line;
  index_.clear();
  if (!line) return;
  const std::wstring_view text = *line;
  for (std::size_t bar = text.find(L'|'); bar != text.npos; bar = text.find(L'|', bar + 1)) {
    const std::size_t key = GZxTranscriptText::KeyBehind(text, bar),
                      equals = text.find(GZxTranscriptText::kEquals, key);
    if (equals == text.npos) break;
    const std::size_t value = equals + GZxTranscriptText::kEquals.size();
    // Of equal keys the first one stays, as in GZxTranscriptText::FindValue. Keys are kept
    // escaped, so whoever searches must escape too.
    index_.emplace(text.substr(key, equals - key), Field{GZxTranscriptText::ValueAt(text, value)});
  }
}

// What is left out without a word isn't what the writer wants, whatever version the first line tells: people copy that.
// Recorded lines also have keys for other programs, and those of earlier releases some that nobody needs any more.
HWxResult GZxTranscriptReplay::CheckAllRead(GZxSceneDoc* document, const std::wstring& request) {
  std::vector<std::wstring> unread;
  for (const auto& [key, field] : index_) {
    // A key with a broken escape is told as it is written.
    if (!field.isRead) unread.push_back(GZxTranscriptText::Unescaped(key).value_or(std::wstring(key)));
  }
  const bool isByHand = GZxTranscriptText::IsByHand(*indexedLine_);
  if (unread.empty() || (buildNumber_ < ownBuild_ && !isByHand)) return {};
  // The index has no order of its own; sorting gives the same messages each time.
  std::ranges::sort(unread);
  // In a recorded line an unread key is worth a warning but is no failure.
  if (!isByHand) {
    for (const std::wstring& key : unread) (void)HWxWarning(kUnreadKey, {key});
    return {};
  }
  std::wstring names;
  for (const GZxTranscriptHelp::Key& key :
       parts_.help.KeysOf([&] { return parts_.requests.Make(request); }, document)) {
    names += (names.empty() ? L"" : L", ") + key.name;
  }
  // Gives WhyUnused what the line says for another key, without the type word. It goes to the
  // index directly, as FindValue would mark that key as read.
  const auto given = [this](const std::wstring& choice) -> std::optional<std::wstring> {
    const auto field = index_.find(GZxTranscriptText::Escaped(choice));
    if (field == index_.end()) return std::nullopt;
    return std::wstring(field->second.value.substr(field->second.value.find(L' ') + 1));
  };
  HWxResult refused;
  for (const std::wstring& key : unread) {
    // Each unknown key makes a failure of its own; the last one in sorted order is answered.
    if (!parts_.help.Knows(key)) refused = Fail(kUnknownKey, 105, request, key, names);
  }
  if (!refused.IsOk()) return refused;  // what is right may only seem unused without the misspelled one
  for (const std::wstring& key : unread) {
    const std::wstring why = parts_.help.WhyUnused(key, given);
    refused = why.empty() ? Fail(kLonelyKey, 106, key) : Fail(kUnusedKey, 107, key, why);
  }
  return refused;
}

std::optional<std::wstring_view> GZxTranscriptReplay::FindValue(const std::wstring& line,
                                                                const std::wstring& key) const {
  // Only the indexed string itself counts. An equal copy of it is searched from its start, and
  // nothing is marked as read.
  if (&line != indexedLine_) return GZxTranscriptText::FindValue(line, key);
  auto found = index_.find(GZxTranscriptText::Escaped(key));
  if (found == index_.end()) return std::nullopt;
  found->second.isRead = true;
  return found->second.value;
}

HWxResult GZxTranscriptReplay::One(const std::wstring& line, const std::wstring* childLine) {
  const std::optional<GZxTranscriptText::Head> head = GZxTranscriptText::ReadHead(line);
  // Without a child line this is the head of the line itself, so the counter below comes from the
  // right line in both cases.
  const std::optional<GZxTranscriptText::Head> child = GZxTranscriptText::ReadHead(childLine ? *childLine : line);
  if (!head || !child) return Fail(kBadLine, 121);
  const bool isApplication = !head->document.starts_with(L'{');
  // An application line takes the active document and may go on without one; a line with braces
  // can't.
  GZxSceneDoc* document = isApplication ? SVxDocUtil::GetActiveDocument() : parts_.documents.OfLine(head->document);
  if (!document && !isApplication) return Fail(kNoDocument, 125, std::wstring(head->document));
  // The insertion succeeds once for each serial number, so a document is prepared before its first
  // line only.
  if (document && !isApplication && preparedDocuments_.insert(document->Serial()).second) document->PrepareForReplay();
  // Undo and redo act on the document at once: no request is made, and the counter stays as it is.
  if (head->name == GZxTranscriptText::kUndo || head->name == GZxTranscriptText::kRedo) {
    const bool done = document && (head->name == GZxTranscriptText::kUndo ? document->Undo() : document->Redo());
    return done ? HWxResult() : Fail(kNothingToUndo, 129);
  }

  SmartPtr<GZxChangeRequest> request = parts_.requests.Make(head->name);
  if (!request) return Fail(kUnknownRequest, 133, head->name);
  if (childLine) {
    SmartPtr<GZxCompositChangeRequest> composite(request);
    SmartPtr<GZxChangeRequest> first = parts_.requests.Make(child->name);
    // Both are needed: a composite that can take the child, and a request for the child's name.
    if (!composite || !first) return Fail(kUnknownRequest, 137, child->name);
    composite->AddRequest(first);
    composite->SetFirstRequestLine(*childLine);
  }
  // The first line of a recorded run knows the counter; those without one continue the run.
  if (child->counter) {
    parts_.counter.GoOnFrom(*child->counter);
    firstStepOfRun_ = UloDatabase::NextUndoStep();
  }
  // Requests make their input models with a part, before they read what else the line has.
  const QNxFormInWork form(document ? document->GetUloDb() : nullptr);
  // Has to come before the search for the form's key, which marks it as read; otherwise
  // CheckAllRead would count that key as unread.
  IndexLine(&line);
  const std::optional<std::wstring_view> told = FindValue(line, GZxTranscriptForm::kKey);
  GZxTranscriptForm::Take(parts_, told ? &*told : nullptr, {childLine ? *childLine : line, line});
  return Run(document, request.Get(), head->name, line);
}

// Tells by which key a line would name the body that a feature has missed.
void GZxTranscriptReplay::AskForBody(GZxSceneDoc* document, const std::wstring& name, const std::wstring& line) {
  for (const GZxTranscriptHelp::Key& key : parts_.help.KeysOf([&] { return parts_.requests.Make(name); }, document)) {
    // Tells the first body key that the line leaves out. The failure made here is dropped, and Run
    // still answers the one of the request.
    if (key.kind != "QNxBody" || GZxTranscriptText::FindValue(line, key.name)) continue;
    (void)Fail(kNamesBody, 109, key.name);
    return;
  }
}

// A line that makes several things gives each a number, and people may take the wrong one. Tells the next that fits.
static void TellWhatFits(const std::vector<GZxTranscriptHelp::Key>& keys, const GZxTranscriptRefs& refs,
                         const std::wstring& line) {
  constexpr int kFurther = 20;
  for (const GZxTranscriptHelp::Key& key : keys) {
    constexpr std::wstring_view type = L"UloRef ";
    const std::wstring_view given = GZxTranscriptText::FindValue(line, key.name).value_or(L"");
    const UloMetaType* const kind = UloMetaType::Get(key.kind);
    // Looks only at values such as UloRef 12.3, which name an object by request and index, and at
    // keys whose kind is a known type.
    if (!kind || !given.starts_with(type) || given.find(L'.') == given.npos) continue;
    GZxTranscriptRefs::Name name{HWxText::ToInt(given.substr(type.size())),
                                 HWxText::ToInt(given.substr(given.find(L'.') + 1))};
    const GZxTranscriptRefs::Ref object = refs.Find(name);
    // A name whose object is gone, or whose object has the right type, isn't the mistake sought
    // here.
    if (!object || kind->IsAMetaOf(object.Get())) continue;
    // For 12.3 this tries 12.1 to 12.19, then 13.1 and so on up to 31.19, and ends with the first
    // object of the right type. The limits keep the search short.
    for (const int last = name.request + kFurther; name.request < last; ++name.request) {
      for (name.index = 1; name.index < kFurther; ++name.index) {
        const GZxTranscriptRefs::Ref other = refs.Find(name);
        if (!other || !kind->IsAMetaOf(other.Get())) continue;
        return (void)Fail(kNextThatFits, 110, key.name, std::wstring(given.substr(type.size())),
                          std::to_wstring(name.request) + L'.' + std::to_wstring(name.index));
      }
    }
  }
}

HWxResult GZxTranscriptReplay::Run(GZxSceneDoc* document, GZxChangeRequest* request, const std::wstring& name,
                                   const std::wstring& line) {
  UloDatabase* database = document ? document->GetUloDb() : nullptr;
  // The flag tells whether the document's last undo step was made since the recorded run began,
  // and so belongs to it. The check has to be called before Process returns, as the index is
  // emptied right after.
  const GZxRequestRun::Replayed replayed{line, database && database->LastUndoStep() >= firstStepOfRun_,
                                         [&] { return CheckAllRead(document, name); }};
  const bool isPlain = request->IsKindOf(GZxNoTxnRequest::GetThisClass());
  // Compared after the run, to see whether the request has written a line itself.
  const std::size_t written = parts_.recorder.CountWritten();
  const GZxSceneDoc* const before = SVxDocUtil::GetActiveDocument();
  // DocumentReplayed sets this during the run; a document left from an earlier line would be taken
  // for one of this line.
  document_ = nullptr;
  HWxResult result =
      GZxRequestRun::Process(document, request, isPlain ? GZxRequestRun::E_NoTxn : GZxRequestRun::E_Change, &replayed);
  // Ends the use of the views into line. The searches below go through the text instead, so the
  // hints don't depend on the index.
  IndexLine(nullptr);
  if (result == kNoBody && GZxTranscriptText::IsByHand(line)) AskForBody(document, name, line);
  if (!result.IsOk() && GZxTranscriptText::IsByHand(line)) {
    TellWhatFits(parts_.help.KeysOf([&] { return parts_.requests.Make(name); }, document), parts_.refs, line);
  }
  if (!result.IsOk()) return result;
  // People mean the document at hand, also when the line has made or opened another one.
  const GZxSceneDoc* const active = SVxDocUtil::GetActiveDocument();
  const bool isRecorded = line.starts_with(L"[{") && !GZxTranscriptText::IsByHand(line);
  // From now on empty braces mean the new active document. A recorded line with braces is left
  // out, as its document was named when it was recorded.
  if (active && active != before && !isRecorded) parts_.documents.Replayed(active, L"{}");
  const std::wstring again = TakeDocument(line);
  // A request that keeps silent on replay is recorded by its old line.
  if (parts_.recorder.IsWriting() && parts_.recorder.CountWritten() == written) HWX_TRY(parts_.recorder.Write(again));
  return result;
}

// From here on the lines mean the document that this one has made or opened. Answers the line as it would be recorded
// now.
std::wstring GZxTranscriptReplay::TakeDocument(const std::wstring& line) {
  // Taken and reset in one step, so that the next line doesn't find it again.
  GZxSceneDoc* document = std::exchange(document_, nullptr);
  if (!document) return line;
  if (line.starts_with(kSetsActive)) SVxUtil::GetDocManager()->SetActiveDocument(document);
  const std::wstring name = NameIn(line);
  parts_.documents.Replayed(document, name);
  if (name.empty()) return line;
  // The old name tells what kind the new one must be: with a # it is replaced by the document's
  // key, otherwise by the GUID of its database.
  const bool isKey = name.find(L'#') != name.npos;
  return HWxText::Replace(line, name,
                          isKey ? parts_.documents.KeyOf(document) : document->GetUloDb()->GetGuid().Text());
}
