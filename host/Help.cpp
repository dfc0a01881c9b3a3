#include "Help.h"

#include <cctype>
#include <iomanip>
#include <ostream>

#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxText.h"

// The name of a class as words, without the letters of its library: QNxPlanarSketch is a planar sketch.
static std::string Words(const std::string& kind) {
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

void ListRequests(std::ostream& out) {
  for (const std::wstring& name : SVxUtil::GetTranscriptMgr()->GetRequestNames()) out << HWxText::ToUtf8(name) << '\n';
}

bool ListKeys(const std::wstring& request, GZxSceneDoc* document, std::ostream& out) {
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  if (!transcript.GetRequestClass(request)) return false;
  out << HWxText::ToUtf8(request) << '\n' << std::left;
  for (const GZxTranscriptHelp::Key& key : transcript.GetKeys(request, document)) {
    std::string about = key.kind.empty() ? "" : Words(key.kind);
    if (!key.isNeeded) about += about.empty() ? "not always" : ", not always";
    out << "  " << std::setw(31) << HWxText::ToUtf8(key.name) << ' ';
    about.empty() ? out << HWxText::ToUtf8(key.type) : out << std::setw(12) << HWxText::ToUtf8(key.type) << about;
    out << '\n';
  }
  return true;
}
