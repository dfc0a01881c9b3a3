#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "gz/GZxChangeRequest.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxText.h"

class PickList;
class WrgMatrix3d;
template <class Object, class Request>
class Source;

// Input models keep several things of one sort as they are or by pointer.
namespace YLxItems {
template <class Item>
auto& Of(Item& item) {
  if constexpr (requires { *item; }) return *item;
  else return item;
}
template <class Items>
void Add(Items& items) {
  using Item = typename Items::value_type;
  if constexpr (requires { typename Item::element_type; })
    items.push_back(std::make_unique<typename Item::element_type>());
  else items.emplace_back();
}
}  // namespace YLxItems

// The inputs of a request, listed once: on their way into a transcript line or out of it, or looked at before a run. A
// list changes nothing unless it reads, and does what only a line needs when it writes. Stops at the first failure.
class YLxLine {
 public:
  // Into an empty line, or out of a complete one, which must stay as long.
  YLxLine() : manager_(*SVxUtil::GetTranscriptMgr()) {}
  explicit YLxLine(const std::wstring& line) : manager_(*SVxUtil::GetTranscriptMgr()), line_(&line) {}
  explicit YLxLine(std::wstring&& line) = delete;

  // The requests that make what the list passes: they run before its own.
  using Requests = std::vector<SmartPtr<GZxChangeRequest>>;
  template <class List>
  static Requests RequestsIn(List list) {
    Requests requests;
    YLxLine line;
    line.requests_ = &requests;
    list(line);
    return requests;
  }

  // Whether the inputs that a list passes can serve a request on the document: objects are there and belong to it, and
  // numbers can be computed with. Nothing at all is for the request to judge.
  using InputList = std::function<void(YLxLine&)>;
  static HWxResult Check(GZxSceneDoc* document, const InputList& list);
  static bool IsUsable(double number);  // finite, and far from what sums of it could lose

  bool IsReading() const { return line_; }
  bool IsWriting() const { return !line_ && !checks_ && !requests_; }
  std::wstring& Text() { return text_; }                // that was written
  const std::wstring& Given() const { return *line_; }  // that is read
  bool Has(const std::wstring& key) const { return line_ && TextWith(key + number_); }
  bool HasPick(const std::wstring& key) const;  // a face or an edge, and no object
  bool IsByHand() const;                        // written by a person, who is told more and may leave out more
  // Lets a key that the line lacks leave its value as it is from now on.
  void LeaveOthers() { leavesOthers_ = true; }
  // From now on it has the value that this list writes: the inputs as they were before an edit.
  void TakeOthersFrom(const InputList& before);
  // Who gives one of these keys anew has no use for what the others were.
  using Keys = std::initializer_list<std::wstring>;
  void Replaces(Keys given, Keys others);
  void HasOneOf(Keys keys) { Replaces(keys, keys); }
  // Passes what people can't give, such as what an edit doesn't change. Help doesn't list it, and a line written by
  // hand may only say what holds anyway; recorded lines have it all the same.
  template <class Pass>
  void Kept(Pass pass) {
    if (IsAsking()) return;
    if (!IsByHand()) return pass();
    aside_ = std::exchange(line_, &others_);
    pass();
    line_ = std::exchange(aside_, nullptr);
  }
  const HWxResult& Result() const { return result_; }

  template <class T>
  void operator()(const wchar_t* key, T& value) {
    if constexpr (std::is_enum_v<T>) {
      auto number = static_cast<std::int32_t>(value);
      Pass(key, number);
      value = static_cast<T>(number);
    } else {
      Pass(key, value);
    }
  }
  // A choice that is no kind of QNxEnum: 0 to the last one.
  template <class T>
  void operator()(const wchar_t* key, T& choice, std::type_identity_t<T> last) {
    (*this)(key, choice);
    TellKind(key, "0 to " + std::to_string(static_cast<std::int64_t>(last)));
    const auto number = static_cast<std::int64_t>(choice);
    if (number < 0 || number > static_cast<std::int64_t>(last)) RefuseNumber(key, std::to_wstring(number));
  }
  // Passes one of a kind of QNxEnum, whose Choices tell people the values.
  template <class T>
  void operator()(const wchar_t* key, T& choice, std::string (*choices)()) {
    (*this)(key, choice);
    if (IsByHand()) TakeChoice(key, static_cast<std::int64_t>(choice), choices());
  }
  // Passes a choice; the text tells people what its values mean.
  template <class T>
  void operator()(const wchar_t* key, T& choice, const char* choices) {
    (*this)(key, choice);
    if constexpr (std::is_class_v<T>) TellKind(key, choices);
    else if (IsByHand()) TakeChoice(key, static_cast<std::int64_t>(choice), choices);
  }
  template <class T>
  void operator()(const wchar_t* key, T& choice, std::type_identity_t<T> last, const char* choices) {
    IsByHand() ? (*this)(key, choice, choices) : (*this)(key, choice, last);
  }
  // How many things follow, each with keys of its own. No line has more of them than characters: a damaged count must
  // not fill the memory.
  enum Things { kThings };
  template <class T>
  void operator()(const wchar_t* key, T& count, Things) {
    (*this)(key, count);
    if (IsReading()) CheckCount(key, count);
  }
  // Values that are kept, but have an effect only together with another one, such as L"TwoWay false". Recorded lines
  // have them always; who writes them by hand is told, unless they say nothing new.
  void CountsIf(bool counts, Keys keys, const std::wstring& other);
  // A key that lines of earlier releases lack: the value then stays.
  template <class T, class... Kind>
  void Later(const wchar_t* key, T& value, Kind... kind) {
    if (IsReading() && !aside_ && !Has(key)) return;
    const bool before = std::exchange(mayLack_, true);
    (*this)(key, value, kind...);
    mayLack_ = before;
  }
  // A key that all recorded lines have, but people may leave out: the value then stays.
  template <class T, class... Kind>
  void Usual(const wchar_t* key, T& value, Kind... kind) {
    IsByHand() ? Later(key, value, kind...) : (*this)(key, value, kind...);
  }
  // A key that lines lack when there is nothing to say.
  template <class T, class... Kind>
  void IfAny(const wchar_t* key, T& value, Kind... kind) {
    const auto isAny = [&value] {
      if constexpr (requires { value.empty(); }) return !value.empty();
      else return static_cast<bool>(value);
    };
    if (!IsWriting() || isAny()) Later(key, value, kind...);
  }
  template <class T>
  void operator()(const wchar_t* key, UloRef<T>& ref) {
    UloRef<UloIDed> any(ref);
    Pass(key, any);
    TellKind(key, T::Meta()->Name());
    if (IsReading()) ref = As<T>(any);
  }
  template <class T>
  void operator()(const wchar_t* key, std::vector<UloRef<T>>& refs) {
    std::vector<UloRef<UloIDed>> any(refs.begin(), refs.end());
    Pass(key, any);
    TellKind(key, T::Meta()->Name());
    if (!IsReading()) return;
    refs.clear();
    for (const UloRef<UloIDed>& ref : any) refs.push_back(As<T>(ref));
  }
  void operator()(const wchar_t* key, PickList& picks);
  void operator()(const wchar_t* key, WrgMatrix3d& matrix);  // 16 numbers, row by row
  template <class Object, class Request>
  void operator()(const wchar_t* key, Source<Object, Request>& source);
  // IfAny for what may rightly belong to another document, such as a style.
  template <class T>
  void OfAny(const wchar_t* key, T& value) {
    GZxSceneDoc* const document = std::exchange(document_, nullptr);
    IfAny(key, value);
    document_ = document;
  }
  // Later for what lines of earlier releases have something else in the place of: null then.
  template <class T>
  void OrOther(const wchar_t* key, UloRef<T>& ref) {
    UloRef<UloIDed> any(ref);
    Later(key, any);
    if (IsReading()) ref = UloRef<T>(any);
  }

  // Several things of one sort: how many there are, then the keys of each with its number behind them.
  //   line.List(L"NumSections", sections_, [](LoftSet& section, YLxLine& own) { own(L"Weight", section.weight); });
  // has Weight0, Weight1 and so on. What stands between key and number is for the families that have something there.
  // A list inside has both numbers.
  template <class Items, class Pass>
  void List(const wchar_t* countKey, Items& items, Pass pass, const wchar_t* between = L"") {
    auto count = static_cast<std::int32_t>(items.size());
    (*this)(countKey, count, kThings);
    if (IsReading() && !Resize(items, count)) return;
    std::size_t number = 0;
    for (auto& item : items) {
      Numbered(between + std::to_wstring(number++), [&] { pass(YLxItems::Of(item), *this); });
    }
  }
  // Meanwhile this stands behind each key.
  template <class Pass>
  void Numbered(const std::wstring& number, Pass pass) {
    const std::wstring before = number_;
    number_ += number;
    pass();
    number_ = before;
  }
  // An object that the line names, and without which the rest of it has no meaning, isn't there.
  void Miss(const wchar_t* key, const UloRef<UloIDed>& object);
  void Try(HWxResult step) {
    if (result_.IsOk() && !IsAsking()) result_ = std::move(step);
  }

 private:
  bool IsAsking() const { return line_ && manager_.IsAsking(); }  // for the keys, whatever the values are
  void TellKind(const wchar_t* key, std::string_view kind) {
    if (IsAsking()) manager_.TellKind(key + number_, kind);
  }
  // Takes one of the choices that people are told, such as "0 none, 1 XY".
  void TakeChoice(const wchar_t* key, std::int64_t choice, const std::string& choices);

  // An object of another kind is none, which is not the same as nothing.
  template <class T>
  UloRef<T> As(const UloRef<UloIDed>& any) {
    const UloRef<T> ref(any);
    return ref || any.IsNull() ? ref : UloRef<T>::Trusted(any ? manager_.Lose(any) : any);
  }

  template <class T>
  void Pass(const wchar_t* key, T& value) {
    if (!result_.IsOk() || requests_) return;
    if (IsWriting()) {
      result_ = manager_.Put<T>(text_, key + number_, value);
      return;
    }
    const std::wstring* text = line_ ? TextWith(key + number_) : nullptr;
    const bool isAsItWas = (leavesOthers_ || aside_) && !text;
    const T usual = value;
    if (line_ && !isAsItWas) result_ = manager_.Get<T>(text ? *text : *line_, key + number_, value);
    if (aside_) return TakeAside(key + number_, value);
    if (isAsItWas) return;
    if (IsAsking() && !mayLack_) manager_.TellNeeded(key + number_);
    if (result_.IsOk() && text == line_ && IsByHand() && !IsAsking()) NoteNews(key + number_, value, usual);
    if (result_.IsOk()) Look(key, value);
  }
  // Whether a value that was written by hand says more than what holds without it.
  template <class T>
  static bool IsNews(const T& given, const T& usual) {
    if (given == usual) return false;
    if constexpr (std::is_same_v<T, std::wstring>) return !HWxText::IsZero(given);
    else if constexpr (requires { given.IsNull(); }) return !given.IsNull();
    else return given != T{};
  }
  template <class T>
  void NoteNews(const std::wstring& key, const T& given, T usual) {
    if (manager_.ArgumentExists(others_, key)) (void)manager_.Get<T>(others_, key, usual);
    if (IsNews(given, usual)) news_.push_back(key);
  }
  template <class T>
  void TakeAside(const std::wstring& key, const T& kept) {
    T given = kept;
    const std::wstring unmarked = *aside_;
    if (!manager_.ArgumentExists(unmarked, key) || !manager_.Get<T>(unmarked, key, given).IsOk()) return;
    if (!IsNews(given, kept)) (void)manager_.ArgumentExists(*aside_, key);  // which takes it as read
  }
  const std::wstring* TextWith(const std::wstring& key) const;  // null when there is none
  void CheckCount(const wchar_t* key, std::int64_t count);
  template <class Items>
  bool Resize(Items& items, std::int32_t count) {
    if (!result_.IsOk()) return false;
    if (leavesOthers_ && static_cast<std::size_t>(count) == items.size()) return true;
    items.clear();
    while (items.size() < static_cast<std::size_t>(count)) YLxItems::Add(items);
    return true;
  }

  // Objects are looked at before the run, numbers also when they are read: a vector becomes a plane at once.
  void Look(const wchar_t* key, const UloRef<UloIDed>& object);
  void Look(const wchar_t* key, const _GeomId& name);
  void Look(const wchar_t* key, const WrgPoint3d& point);
  void Look(const wchar_t* key, double number);
  void Look(const wchar_t* key, float number) { Look(key, static_cast<double>(number)); }
  template <class T>
  void Look(const wchar_t* key, const std::vector<T>& values) {
    if constexpr (!std::is_integral_v<T>) {
      for (const T& value : values) Look(key, value);
    }
  }
  template <class T>
  void Look(const wchar_t*, const T&) {}  // the rest can't be wrong by itself
  void RefuseNumber(const wchar_t* key, const std::wstring& number);

  GZxTranscriptMgr& manager_;
  const std::wstring* line_ = nullptr;  // that is read
  Requests* requests_ = nullptr;        // that are looked for
  bool checks_ = false, leavesOthers_ = false, mayLack_ = false;
  GZxSceneDoc* document_ = nullptr;  // to which the objects belong
  std::wstring text_, number_, others_;
  const std::wstring* aside_ = nullptr;  // line by hand, while what it can't change is passed
  std::vector<std::wstring> replaced_;   // keys of the others for which the line has something else
  std::vector<std::wstring> news_;       // keys under which a line by hand says something new
  HWxResult result_;
};
