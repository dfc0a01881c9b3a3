// Loads the part library as a modeling program does, without a window, and works on one part.
#include <dlfcn.h>
#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <filesystem>
#include <iostream>
#include <new>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "Help.h"
#include "Picks.h"
#include "Progress.h"
#include "Show.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxSceneDoc.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxReport.h"
#include "hwx/HWxResultMessageParent.h"
#include "hwx/HWxText.h"
#include "hwx/HWxUserMessages.h"
#include "hwx/HWxUtil.h"
#include "ulo/UloException.h"
#include "yl/feature/EditParameterRequest.h"

namespace {
const char kUsage[] =
    "usage: kelvo-host ACTION...\n"
    "  new            makes a part\n"
    "  open FILE      opens a part\n"
    "  replay FILE    runs the requests of a transcript on the part\n"
    "  record FILE    writes the requests that follow to a transcript\n"
    "  set NAME TEXT  gives a parameter another value or expression: set height \"2 * width\"\n"
    "  undo, redo     the last request\n"
    "  switch         shows the flat pattern of a sheet-metal part, or the folded part again\n"
    "  save FILE      saves the part\n"
    "  show           prints the part: browser, parameters, bodies\n"
    "  picks FEATURE  prints which faces and edges a feature works on, and how each was found\n"
    "  tries          from there on, tells what was tried in vain before another way was found\n"
    "  help requests  lists the requests that a transcript can have\n"
    "  help REQUEST   lists what the line of one can have\n"
    "Actions run in order. After one that fails only `show` still runs; the part is as it was before the failure.\n"
    "Exit codes: 0 done, 1 failed, 2 done, but something can't be computed, brought up to date or saved.\n";

enum ExitCode { kDone = 0, kFailed = 1, kSick = 2 };

GZxDocManager& Documents() { return *SVxUtil::GetDocManager(); }
GZxTranscriptMgr& Transcript() { return *SVxUtil::GetTranscriptMgr(); }

// The part that the actions work on.
GZxSceneDoc* part = nullptr;

bool Take(GZxSceneDoc* document) {
  part = document;
  if (part) part->SetQuiet(true);  // nobody is there to answer
  return part;
}
void Close() {
  if (GZxSceneDoc* open = std::exchange(part, nullptr)) Documents().CloseDocument(open);
}

// The words behind an action: files, names, values.
using Words = std::vector<std::wstring>;

bool New(const Words&) {
  Close();
  return Take(Documents().NewDocument(Documents().Templates().front().get()));
}
bool Open(const Words& file) {
  Close();
  return Take(Documents().OpenDocument(file[0]));
}
bool Replay(const Words& file) {
  const bool replayed = Transcript().ReplayFile(file[0], part).IsOk();
  Take(Documents().GetActiveDocument());  // a transcript can begin with a new part
  return replayed;
}
bool Record(const Words& file) { return Transcript().StartRecording(file[0]).IsOk(); }
bool EndRecord(const Words&) { return Transcript().StopRecording(); }

bool Set(const Words& parameter) {
  return part->ProcessChangeRequest(new RQxEditParameterRequest(parameter[0], parameter[1])).IsOk();
}

// A request without inputs, by its name in transcripts
bool Request(const wchar_t* name) {
  std::wstring line;
  return Transcript().BeginDocRequest(line, part).IsOk() && Transcript().PutDocRequestName(line, name).IsOk() &&
         Transcript().EndDocRequest(line).IsOk() && Transcript().ReplayLine(line).IsOk();
}
bool Undo(const Words&) { return Request(L"Undo"); }
bool Redo(const Words&) { return Request(L"Redo"); }
bool Switch(const Words&) { return Request(L"Switch Part Representation"); }

bool Save(const Words& file) { return part->Save(file[0], GZxSceneDoc::E_Save).IsOk(); }
bool Print(const Words&) {
  Show(part, std::cout);
  std::cout.flush();
  if (!std::cout) std::cerr << "show: the output could not be written\n";
  return !!std::cout;
}

bool Picks(const Words& feature) {
  const bool known = ShowPicks(part, feature[0], std::cout);
  if (!known) (void)HWxError(0xE04BF03A, "host\\Picks", 0, {feature[0]});
  return known;
}

bool tellsTries = false;
bool Tries(const Words&) { return tellsTries = true; }

bool Help(const Words& request) {
  if (request[0] == L"requests") return ListRequests(std::cout), true;
  GZxSceneDoc* const made = part ? nullptr : Documents().NewDocument(Documents().Templates().front().get());
  const bool known = ListKeys(request[0], part ? part : made, std::cout);
  if (made) Documents().CloseDocument(made);
  if (!known) (void)HWxError(0xE04BF036, "host\\Help", 0, {request[0]});
  return known;
}

struct Action {
  const char* name;
  int words;
  bool needsPart;
  bool (*run)(const Words& words);
  bool changes = false;  // the part
};
constexpr Action kActions[] = {
    {"new", 0, false, New},        {"open", 1, false, Open},    {"replay", 1, false, Replay, true},
    {"record", 1, false, Record},  {"set", 2, true, Set, true}, {"undo", 0, true, Undo, true},
    {"redo", 0, true, Redo, true}, {"switch", 0, true, Switch}, {"save", 1, true, Save},
    {"show", 0, true, Print},      {"picks", 1, true, Picks},   {"tries", 0, false, Tries},
    {"help", 1, false, Help}};

constexpr Action kEnd{"record", 0, false, EndRecord};  // runs by itself after the others

struct Step {
  const Action* action;
  std::vector<std::string> words;
};

// False when the words are no list of actions; the user is told where that begins.
bool ReadSteps(int count, char** words, std::vector<Step>& steps) {
  for (int i = 0; i < count; ++i) {
    const std::string word = words[i];
    const Action* action =
        std::find_if(std::begin(kActions), std::end(kActions), [&](auto& a) { return a.name == word; });
    if (action == std::end(kActions)) return std::cerr << word << ": there is no such action\n\n", false;
    if (i + action->words >= count) {
      if (action->run != Help) std::cerr << word << ": a word is missing behind it\n\n";
      return false;
    }
    steps.push_back({action, {words + i + 1, words + i + 1 + action->words}});
    i += action->words;
  }
  return !steps.empty();
}

// Runs some work and takes an exception for a failure like others: a damaged part may throw one.
template <class Work>
bool Succeeds(const std::string& where, Work work) {
  try {
    return work();
  } catch (const UloException&) {  // its result is among the messages
  } catch (const std::bad_alloc&) {
    std::cerr << where << ": there is not enough memory\n";
  } catch (const std::exception& e) {
    std::cerr << where << ": " << e.what() << '\n';
  }
  return false;
}

// Messages come from where the work was when they came: an action, or a line of its file.
class Places {
 public:
  Places(HWxResultMessageParent& messages, const std::string& where) : messages_(messages) {
    Begins(where);
    Transcript().SetReplayObserver([this, where](std::size_t line, const std::wstring& request) {
      Begins(where + ':' + std::to_string(line) + (request.empty() ? "" : ": " + HWxText::ToUtf8(request)));
    });
  }
  Places(const Places&) = delete;
  Places& operator=(const Places&) = delete;
  ~Places() { Transcript().SetReplayObserver(nullptr); }

  void Begins(const std::string& where) {
    places_.emplace_back(messages_.Pending().size(), where);
    progress_.Begins(where);
  }
  // Several features may fail for the same reason. What is wrong after the action may have been told of a line.
  void Tell() const {
    std::set<std::string> told, known;
    const std::vector<HWxResult> messages = messages_.Pending();
    auto place = places_.begin();
    bool hasFailed = false;  // there
    for (std::size_t i = 0; i < messages.size(); ++i) {
      for (; place + 1 != places_.end() && (place + 1)->first <= i; ++place) hasFailed = false;
      const std::string report = HWxUserMessages::Report(place->second, messages[i]);
      const bool isKnown = !known.insert(HWxUserMessages::Report({}, messages[i])).second;
      if (told.insert(report).second && !(isKnown && place + 1 == places_.end())) {
        std::cerr << (hasFailed ? HWxUserMessages::ReportNext(place->second, messages[i]) : report);
      }
      hasFailed = hasFailed || messages[i].Severity() == HWxResult::E_Error;
    }
  }
  const std::string& Last() const { return places_.back().second; }

 private:
  HWxResultMessageParent& messages_;
  std::vector<std::pair<std::size_t, std::string>> places_;  // with the number of messages before
  Progress progress_;
};

// Whether what comes from other files stays as it was, lacks some of them, or wasn't saved there. The user is told
// which.
bool IsBehind(const HWxResultMessageParent& messages, bool isChange) {
  constexpr std::uint32_t kNotFollowed = 0xA04BF208, kIncomplete = 0xA04BF291, kSourceBehind = 0xA04BF296,
                          kPartNotSaved = 0xA04BF297;
  return std::ranges::any_of(messages.Pending(), [&](const HWxResult& message) {
    const bool isOfChange =
        message.Code() == kNotFollowed || message.Code() == kIncomplete || message.Code() == kSourceBehind;
    return message.Code() == kPartNotSaved || (isChange && isOfChange);
  });
}

int Run(const Step& step) {
  const std::string where = step.words.empty() ? step.action->name : step.words.front();
  if (step.action->needsPart && !part) {
    std::cerr << where << ": there is no part; begin with `new` or `open FILE`\n";
    return kFailed;
  }
  Words words;
  for (const std::string& word : step.words) {
    words.push_back(HWxText::FromUtf8(word));
    if (HWxText::ToUtf8(words.back()) == word) continue;
    std::cerr << word << ": this is not in UTF-8; a file with such a name must be renamed\n";
    return kFailed;
  }
  if (step.action->words == 1 && words[0].find(L'\\') != std::wstring::npos) {
    std::cerr << where << ": a backslash parts folders here; rename the file\n";
    return kFailed;
  }
  HWxResultMessageParent messages;
  Places places(messages, where);
  const auto tellTry = [&](const HWxResult& failed) {
    std::cerr << HWxUserMessages::ReportNext(places.Last() + ": tried", failed);
  };
  if (tellsTries) HWxResultMessageParent::SetDropObserver(tellTry);
  const bool done = Succeeds(where, [&] { return step.action->run(words); });
  HWxResultMessageParent::SetDropObserver(nullptr);
  if (!done && !messages.HasPendingMessages()) std::cerr << places.Last() << ": " << step.action->name << " failed\n";
  if (done) places.Begins(where);
  const bool isBehind = IsBehind(messages, step.action->changes),
             isSick = done && step.action->changes && part && WarnOfSickFeatures(part);
  places.Tell();
  messages.AbortMessages();
  return !done ? kFailed : isSick || isBehind ? kSick : kDone;
}
}  // namespace

// Loads a library from beside the program. It stays loaded until the process ends.
static void* Load(const char* file) {
  const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
  void* library = dlopen((program.parent_path() / file).c_str(), RTLD_NOW);
  if (!library) std::cerr << dlerror() << '\n';
  return library;
}

// The part library has one function that a program calls.
static GZxIApplet* LoadApplet() {
  void* library = Load("libkelvo.so");
  void* applet = library ? dlsym(library, "KVxAppletInterface") : nullptr;
  return applet ? reinterpret_cast<GZxIApplet* (*)()>(applet)() : nullptr;
}

// A file that is opened takes the place of a stream that was closed, and what is printed would go into it.
static void OpenClosedStreams() {
  int file = open("/dev/null", O_RDWR);
  while (file >= 0 && file <= STDERR_FILENO) file = open("/dev/null", O_RDWR);
  if (file >= 0) close(file);
}

int main(int count, char** words) {
  OpenClosedStreams();
  std::vector<Step> steps;
  if (!ReadSteps(count - 1, words + 1, steps)) {
    std::cerr << kUsage;
    return kFailed;
  }
  std::signal(SIGXFSZ, SIG_IGN);  // what can't be written fails, and the user is told
  HWxHost::Get().isServer = true;
  GZxIApplet* applet = LoadApplet();
  // The sheet-metal library works on parts: loaded after theirs, it adds its requests.
  if (!applet || !Documents().AttachApplet(applet) || !Load("libsheetmetal.so")) return kFailed;
  bool failed = false;
  int health = kDone;
  const auto run = [&](const Step& step) {
    const int code = Run(step);
    failed |= code == kFailed;
    if (step.action->changes || code == kSick) health = code;
  };
  for (const Step& step : steps) {
    if (!failed || (step.action->run == Print && part)) run(step);
  }
  run({&kEnd, {}});
  failed |= !Succeeds("close", [] { return Close(), true; });
  Documents().DetachApplet(applet);
  return failed ? kFailed : health;
}
