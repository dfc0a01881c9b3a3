/*
 * Prints help on the requests of a transcript, drawn largely from what the transcript manager
 * knows at that moment. The list of requests starts with the groups and phrases of Requests.def;
 * the rest follow with the name of their undo step, for which a request is made just to be asked.
 * The help on a single request goes through the keys of its line and puts kind, need and default
 * into words. Nothing is kept between calls.
 */
#include "Help.h"

#include <cctype>
#include <iomanip>
#include <ostream>
#include <set>

#include "gz/GZxChangeRequest.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxText.h"

// The name of a class as words, without the letters of its library: QNxPlanarSketch is a planar sketch.
static std::string Words(const std::string& kind) {
  // A name that doesn't begin with a capital, or has no x, is returned unchanged. The kind must
  // not be empty, which ListKeys checks before it calls.
  const std::size_t library = kind.find('x');
  if (!std::isupper(static_cast<unsigned char>(kind.front())) || library == kind.npos) return kind;
  std::string words;
  for (const char c : kind.substr(library + 1)) {
    const bool begins = std::isupper(static_cast<unsigned char>(c));
    if (begins && !words.empty()) words += ' ';
    words += static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
  }
  return words;
}

// The name of a request's undo step. Requests without one run inside of others, and what only reads changes nothing.
static std::string UndoStep(const std::wstring& request) {
  // The name must be one that the manager knows, since the class is used unchecked. An empty
  // result keeps the request out of the list.
  CRuntimeClass* const known = SVxUtil::GetTranscriptMgr()->GetRequestClass(request);
  const SmartPtr<GZxChangeRequest> made(dynamic_cast<GZxChangeRequest*>(known->CreateObject()));
  const bool isOwn = made && made->GetRequestIdentity().id != 0 && !made->IsKindOf(GZxNoTxnRequest::GetThisClass());
  return isOwn ? HWxText::ToUtf8(made->GetRequestIdentityString()) : "";
}

// What holds when a line doesn't say, if that is anything.
static std::string ByDefault(const GZxTranscriptHelp::Key& key) {
  const std::string usual = HWxText::ToUtf8(key.usual);
  // The default of an Int is told only when the kind names that number as a choice: with a default
  // of 2, "1 inside, 2 outside" leads to ", 2 by default", and a kind without "2 " to nothing.
  const bool isChoice = key.type != L"Int" || key.kind.find(usual + ' ') != key.kind.npos;
  return key.usual == L"false" || HWxText::IsZero(key.usual) || !isChoice ? "" : ", " + usual + " by default";
}

void ListRequests(std::ostream& out) {
  std::set<std::string> listed;
  const auto group = [&out](const char* title) { out << '\n' << title << '\n'; };
  const auto request = [&](const std::string& name, const std::string& phrase) {
    // The first entry of a name wins, so a phrase from Requests.def isn't followed by a second
    // entry with the undo step.
    if (listed.insert(name).second) out << "  " << std::left << std::setw(30) << name << "  " << phrase << '\n';
  };
  out << "help \"Create Shell\" tells what the line of one can have.\n";
#define GROUP(title) group(title);
#define REQUEST(name, phrase) request(name, phrase);
#include "Requests.def"
#undef GROUP
#undef REQUEST
  const auto others = [&](const char* title, bool edits) {
    group(title);
    for (const std::wstring& name : SVxUtil::GetTranscriptMgr()->GetRequestNames()) {
      const std::string step = UndoStep(name);
      if (name.starts_with(L"Edit ") == edits && !step.empty()) request(HWxText::ToUtf8(name), step);
    }
  };
  others("Edits; the line of a feature leaves out what stays as it is", true);
  others("More, by the name of the undo step", false);
}

bool ListKeys(const std::wstring& request, GZxSceneDoc* document, std::ostream& out) {
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  const bool isStep = request == L"Undo" || request == L"Redo";  // their lines have nothing but the name
  if (!isStep && !transcript.GetRequestClass(request)) return false;
  out << HWxText::ToUtf8(request) << '\n' << std::left;
  if (isStep) return true;
  const bool isEdit = request.starts_with(L"Edit ");  // which leaves all else as it is
  for (const GZxTranscriptHelp::Key& key : transcript.GetKeys(request, document)) {
    std::string about = key.kind.empty() ? "" : Words(key.kind);
    // A kind of QNxPlanarSketch that isn't needed becomes "planar sketch, not always". When the
    // key has an alternative, that is told instead of "not always".
    if (!key.other.empty()) about += (about.empty() ? "with " : ", with ") + HWxText::ToUtf8(key.other);
    else if (!key.isNeeded) about += about.empty() ? "not always" : ", not always";
    if (!isEdit) about += ByDefault(key);
    out << "  " << std::setw(31) << HWxText::ToUtf8(key.name) << ' ';
    // The type is padded only when something follows it, so that no line ends in blanks.
    about.empty() ? out << HWxText::ToUtf8(key.type) : out << std::setw(12) << HWxText::ToUtf8(key.type) << about;
    out << '\n';
  }
  return true;
}
