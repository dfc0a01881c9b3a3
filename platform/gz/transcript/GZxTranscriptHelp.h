#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "afx/SmartPtr.h"

class GZxChangeRequest;
class GZxSceneDoc;

// Finds out what the line of a request can have. The code that reads the line is asked: meanwhile each key that it
// looks for is there, and noted. What it looks for depends on what it has read, so it is asked again with other
// answers, and at last with no key that may be missing, for others stand in its place: once with one thing in each
// list, and once with none.
class GZxTranscriptHelp {
 public:
  struct Key {
    std::wstring name;
    std::wstring type;           // as lines have it
    std::string kind;            // of the object or the choice, where it is known
    std::wstring other;          // without which it has no effect
    std::wstring usual;          // value of a line that doesn't say, if one may always do so
    bool isNeeded = false;       // lines may leave the others out
    bool isNeededThere = false;  // or only where they have an effect
  };

  template <class Make>
  std::vector<Key> KeysOf(Make make, GZxSceneDoc* document) {
    keys_.clear();
    asked_.clear();
    usual_.clear();
    for (answer_ = 0; answer_ <= kAnswers; ++answer_) Ask(make(), document);
    answer_ = kOff;
    return Tidied();
  }
  bool IsOn() const { return answer_ != kOff; }

  // Of the request that was asked last: whether it ever has a key, and which choices of a line may leave no use for
  // one, such as "Form 0"; empty when it is none. `given` answers the value that the line has for a choice.
  using Given = std::function<std::optional<std::wstring>(const std::wstring& choice)>;
  bool Knows(const std::wstring& key) const;
  std::wstring WhyUnused(const std::wstring& key, const Given& given) const;

  bool Has(const std::wstring&) const { return answer_ + 1 < kAnswers; }
  template <class T>
  void Answer(const std::wstring& key, const wchar_t* type, T& value) {
    Note(key, type);
    if constexpr (std::is_same_v<T, std::wstring>) {
      TellUsual(key, value);
    } else if constexpr (std::is_arithmetic_v<T>) {
      const std::wstring usual = TextOf(value);
      TellUsual(key, usual);
      value = static_cast<T>(std::is_same_v<T, bool> ? answer_ / (kChoices * kChoices) & 1
                             : IsCount(key)          ? answer_ < kAnswers
                                                     : NextChoice());
      NoteChoice(key, usual, TextOf(value));
    } else if constexpr (requires { value.resize(1); }) {
      value.resize(answer_ > 0);
      if constexpr (std::is_arithmetic_v<typename T::value_type>) value.assign(answer_ > 0, 1);
    }
  }
  void TellKind(const std::wstring& key, std::string_view kind);
  void TellOther(const std::wstring& key, const std::wstring& other);
  void TellNeeded(const std::wstring& key);

 private:
  static constexpr int kChoices = 8, kAnswers = 2 * kChoices * kChoices, kOff = -1;  // no choice has more

  // Each value of the first choice with each of the others
  int NextChoice() { return std::exchange(isFirstChoice_, false) ? answer_ % kChoices : answer_ / kChoices % kChoices; }
  static bool IsCount(const std::wstring& key) {
    return key.find(L"Count") != key.npos || key.starts_with(L"Num") || key.ends_with(L"Size");
  }
  static std::wstring TextOf(bool value) { return value ? L"true" : L"false"; }
  template <class T>
  static std::wstring TextOf(T value) {
    return std::to_wstring(value);
  }
  void Ask(const SmartPtr<GZxChangeRequest>& request, GZxSceneDoc* document);
  void Note(const std::wstring& key, const wchar_t* type);
  void TellUsual(const std::wstring& key, const std::wstring& usual);
  void NoteChoice(const std::wstring& key, const std::wstring& usual, const std::wstring& answer);
  std::vector<Key> Tidied() const;

  int answer_ = kOff;
  bool isFirstChoice_ = true;
  std::vector<Key> keys_;  // in the order of a line
  std::size_t next_ = 0;   // where a new one stands
  // An answer of a request, and what it was asked for.
  struct Asked {
    std::map<std::wstring, std::wstring> choices;
    std::set<std::wstring> keys;
  };
  std::vector<Asked> asked_;
  std::map<std::wstring, std::wstring> usual_;  // choices of a line that doesn't say
};
