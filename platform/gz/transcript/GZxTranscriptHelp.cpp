#include "gz/transcript/GZxTranscriptHelp.h"

#include <algorithm>

#include "gz/GZxChangeRequest.h"
#include "hwx/HWxResultMessageParent.h"
#include "ulo/UloException.h"
#include "ulo/UloTransaction.h"

namespace {
// The numbers of a thing stand behind the key.
std::wstring WithoutNumbers(const std::wstring& name) {
  return name.substr(0, name.find_last_not_of(L"_0123456789") + 1);
}
}  // namespace

// Much is missing to the request, which may fail anywhere. What it makes meanwhile goes again.
void GZxTranscriptHelp::Ask(const SmartPtr<GZxChangeRequest>& request, GZxSceneDoc* document) {
  if (!request) return;  // programs make it, lines can't
  const HWxResultSuspendUserMessages quiet;
  const UloTransaction nothing(L"");
  next_ = 0;
  isFirstChoice_ = true;
  mayLack_.clear();
  (void)Ulo::ResultOf([&] { return request->InitFromTranscript(document, L"[{}] Help |;"); });
}

void GZxTranscriptHelp::Note(const std::wstring& key, const wchar_t* type) {
  const auto known = std::ranges::find(keys_, key, &Key::name);
  const auto at =
      known != keys_.end() ? known : keys_.insert(keys_.begin() + static_cast<std::ptrdiff_t>(next_), {key, type, {}});
  if (answer_ == 0) at->isNeeded = !mayLack_.contains(key);
  next_ = static_cast<std::size_t>(at - keys_.begin()) + 1;
}

void GZxTranscriptHelp::TellKind(const std::wstring& key, std::string_view kind) {
  const auto known = std::ranges::find(keys_, key, &Key::name);
  if (known != keys_.end()) known->kind = kind;
}

// Of keys that a line has for each thing of a list, the first one is enough.
std::vector<GZxTranscriptHelp::Key> GZxTranscriptHelp::Tidied() const {
  std::vector<Key> tidied;
  std::set<std::wstring> lists;
  for (const Key& key : keys_) {
    const std::wstring base = WithoutNumbers(key.name);
    const auto isAlike = [&](const Key& other) { return other.name != base && WithoutNumbers(other.name) == base; };
    const bool isOfList = key.name != base && std::ranges::count_if(keys_, isAlike) > 1;
    if (!isOfList || lists.insert(base).second) tidied.push_back(key);
  }
  return tidied;
}
