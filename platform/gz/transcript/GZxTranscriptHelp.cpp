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
  const UloTransaction::Child nothing;
  next_ = 0;
  isFirstChoice_ = true;
  asked_.emplace_back();
  (void)Ulo::ResultOf([&] { return request->InitFromTranscript(document, L"[{}] Help |;"); });
}

void GZxTranscriptHelp::Note(const std::wstring& key, const wchar_t* type) {
  const auto known = std::ranges::find(keys_, key, &Key::name);
  const auto at = known != keys_.end()
                      ? known
                      : keys_.insert(keys_.begin() + static_cast<std::ptrdiff_t>(next_), {key, type, {}, {}, {}});
  next_ = static_cast<std::size_t>(at - keys_.begin()) + 1;
  asked_.back().keys.insert(key);
}

void GZxTranscriptHelp::NoteChoice(const std::wstring& key, const std::wstring& usual, const std::wstring& answer) {
  if (usual.find(L'.') != usual.npos) return;  // a measure is no choice
  usual_.emplace(key, usual);
  asked_.back().choices[key] = answer;
}

bool GZxTranscriptHelp::Knows(const std::wstring& key) const {
  return std::ranges::any_of(keys_,
                             [&](const Key& known) { return WithoutNumbers(known.name) == WithoutNumbers(key); });
}

std::wstring GZxTranscriptHelp::WhyUnused(const std::wstring& key, const Given& given) const {
  // Of a list that has fewer things: how many there are stands before them.
  const std::wstring first = WithoutNumbers(key) + L'0';
  const auto at = std::ranges::find(keys_, first, &Key::name);
  const auto count = std::find_if(std::make_reverse_iterator(at), keys_.rend(),
                                  [](const Key& before) { return IsCount(before.name); });
  if (key != first && at != keys_.end() && count != keys_.rend()) {
    return count->name + L' ' + given(count->name).value_or(L"0");
  }
  // How many things a list has stands before them, too, where its key doesn't tell that it is a count.
  const bool isOfList = key != WithoutNumbers(key);
  std::wstring choices;
  for (const Key& each : keys_) {
    if (isOfList && each.name == key) break;
    const auto found = usual_.find(each.name);
    if (found == usual_.end()) continue;
    const auto& [choice, usual] = *found;
    const std::wstring value = given(choice).value_or(usual);
    bool wasAnswered = false, isUsed = false;
    for (const Asked& asked : asked_) {
      const auto answer = asked.choices.find(choice);
      if (answer == asked.choices.end() || answer->second != value) continue;
      wasAnswered = true;
      isUsed = isUsed || asked.keys.contains(key);
    }
    if (!wasAnswered || isUsed) continue;
    if (isOfList) choices.clear();
    choices += (choices.empty() ? L"" : L", ") + choice + L' ' + value;
  }
  return choices;
}

void GZxTranscriptHelp::TellKind(const std::wstring& key, std::string_view kind) {
  const auto known = std::ranges::find(keys_, key, &Key::name);
  if (known != keys_.end()) known->kind = kind;
}

// The first answer leaves all as the request has it.
void GZxTranscriptHelp::TellUsual(const std::wstring& key, const std::wstring& usual) {
  const auto known = std::ranges::find(keys_, key, &Key::name);
  if (asked_.size() == 1 && known != keys_.end()) known->usual = usual;
}

void GZxTranscriptHelp::TellNeeded(const std::wstring& key) {
  const auto known = std::ranges::find(keys_, key, &Key::name);
  if (known != keys_.end()) known->isNeededThere = true;
}

void GZxTranscriptHelp::TellOther(const std::wstring& key, const std::wstring& other) {
  const auto known = std::ranges::find(keys_, key, &Key::name);
  if (known != keys_.end()) known->other = other;
}

// Keys without repetition: of those that a line has for each thing of a list the first one is enough.
std::vector<GZxTranscriptHelp::Key> GZxTranscriptHelp::Tidied() const {
  std::vector<Key> tidied;
  std::set<std::wstring> lists;
  for (Key key : keys_) {
    key.isNeeded = std::ranges::all_of(asked_, [&](const Asked& asked) { return asked.keys.contains(key.name); });
    if (key.isNeededThere) key.usual.clear();
    const std::wstring base = WithoutNumbers(key.name);
    const auto isAlike = [&](const Key& other) { return other.name != base && WithoutNumbers(other.name) == base; };
    const bool isOfList = key.name != base && std::ranges::count_if(keys_, isAlike) > 1;
    if (!isOfList || lists.insert(base).second) tidied.push_back(key);
  }
  return tidied;
}
