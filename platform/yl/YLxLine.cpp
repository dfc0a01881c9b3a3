/*
 * Finds the text that holds a key, judges values once they are read or checked, and turns a bad
 * one into a failure. The class templates send a value through Pass, which reads it and hands it
 * to the Look overloads here; these report through Try, which keeps the first failure and ignores
 * later ones. One list serves reading, writing, checking and asking for help, so what happens here
 * depends on line_, checks_ and the manager's asking state.
 */
#include "yl/YLxLine.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <cmath>
#include <span>

#include "gz/GZxSceneDoc.h"
#include "gz/transcript/GZxTranscriptText.h"
#include "hwx/HWxFormat.h"
#include "hwx/HWxText.h"
#include "qn/part/QNxFormInWork.h"
#include "ulo/Ulo.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/handles/UloKernelEntityWrapper.h"

namespace {
constexpr HWxSource Fail{"yl\\YLxLine"};
constexpr std::uint32_t kGone = 0xE04BF03A, kElsewhere = 0xE04BF03B, kNoNumber = 0xE04BF03C, kWrongValue = 0xE04BF031,
                        kOtherForm = 0xE04BF044, kNoChoice = 0xE04BF040, kUnused = 0xE04BF04A;
}  // namespace

HWxResult YLxLine::Check(GZxSceneDoc* document, const InputList& list) {
  YLxLine line;
  line.checks_ = true;
  line.document_ = document;
  list(line);
  return line.result_;
}

bool YLxLine::IsByHand() const { return line_ && GZxTranscriptText::IsByHand(*line_); }

// Expects the key with its number already behind it, and a line to read. The line itself wins over
// others_, and a key in replaced_ is looked for in the line alone, so an old value can't return
// beside what took its place.
const std::wstring* YLxLine::TextWith(const std::wstring& key) const {
  if (manager_.ArgumentExists(*line_, key)) return line_;
  const bool stays = !others_.empty() && std::ranges::find(replaced_, key) == replaced_.end();
  return stays && manager_.ArgumentExists(others_, key) ? &others_ : nullptr;
}

bool YLxLine::HasPick(const std::wstring& key) const {
  const std::wstring* const text = TextWith(key + number_);
  const auto value = text ? GZxTranscriptText::FindValue(*text, key + number_) : std::nullopt;
  return value && value->starts_with(L"ENTITY");
}

// A line made without arguments writes, so running the list on it gives the former inputs as text.
// Its failure becomes one of this line.
void YLxLine::TakeOthersFrom(const InputList& before) {
  YLxLine whole;
  before(whole);
  Try(whole.result_);
  others_ = whole.text_;
}

// Only what the line itself says counts as given, not what others_ has. HasOneOf passes the same
// keys twice: giving A then drops the old A and B. This works only for keys passed afterwards.
void YLxLine::Replaces(Keys given, Keys others) {
  const auto isGiven = [this](const std::wstring& key) {
    return GZxTranscriptText::FindValue(*line_, key + number_).has_value();
  };
  if (others_.empty() || std::ranges::none_of(given, isGiven)) return;
  for (const std::wstring& key : others) replaced_.push_back(key + number_);
}

// Written so that NaN, which compares false with everything, is refused along with infinity.
bool YLxLine::IsUsable(double number) { return std::abs(number) < 1e30; }

void YLxLine::Miss(const wchar_t* key, const UloRef<UloIDed>& object) {
  const std::wstring said = manager_.TextOfLost(object);
  Try(Fail(kGone, 25, said.empty() ? key : key + (L" = " + said)));
}

// A null reference passes, while one that names an object that can't be reached is a miss. Without
// a document_ the question of where the object belongs is skipped, which OfAny relies on.
void YLxLine::Look(const wchar_t* key, const UloRef<UloIDed>& object) {
  if (IsReading() || object.IsNull()) return;
  if (!object) return Miss(key, object);
  if (document_ && Ulo::DatabaseOf(object) != document_->GetUloDb()) return Try(Fail(kElsewhere, 18, key));
  if (checks_ && !QNxFormInWork::Take(object)) Try(Fail(kOtherForm, 19, key));
}

void YLxLine::Look(const wchar_t* key, const _GeomId& name) {
  if (name.HasPoint()) Look(key, name.point);
  Look(key, UloRef<UloIDed>(name.body));
}

void YLxLine::Look(const wchar_t* key, const WrgPoint3d& point) {
  for (const double coordinate : {point.x, point.y, point.z}) Look(key, coordinate);
}

void YLxLine::Look(const wchar_t* key, double number) {
  if (!IsUsable(number)) RefuseNumber(key, HWx::FormatString16(L"%g", number));
}

void YLxLine::RefuseNumber(const wchar_t* key, const std::wstring& number) {
  if (result_.IsOk()) Try(Fail(kNoNumber, 34, key + (L" = " + number)));
}

// In a line of 200 characters a count of 200 passes and 201 fails. The failure also makes Resize
// give up before it adds items.
void YLxLine::CheckCount(const wchar_t* key, std::int64_t count) {
  if (count >= 0 && count <= static_cast<std::int64_t>(line_->size())) return;
  Try(Fail(kWrongValue, 101, key, L"Int " + std::to_wstring(count), L"Int 1"));
}

void YLxLine::TakeChoice(const wchar_t* key, std::int64_t choice, const std::string& choices) {
  TellKind(key, choices);
  if (!result_.IsOk()) return;                                             // it was not read any more
  if (!std::isdigit(static_cast<unsigned char>(choices.front()))) return;  // true or false
  const std::string number = std::to_string(choice) + ' ';
  // With "0 none, 1 XY" the choice 1 is found as ", 1 ". The space behind keeps 1 from matching
  // 10, and the comma before keeps it from matching 21.
  if (choices.starts_with(number) || choices.find(", " + number) != choices.npos) return;
  Try(Fail(kNoChoice, 46, key + number_, std::to_wstring(choice), HWxText::FromUtf8(choices)));
}

// Must follow the passing of these keys, because Pass is what fills news_.
void YLxLine::CountsIf(bool counts, Keys keys, const std::wstring& other) {
  for (const std::wstring& key : keys) {
    const bool isSaid = std::ranges::find(news_, key + number_) != news_.end();
    if (IsAsking()) manager_.TellOther(key + number_, other);
    else if (isSaid && !counts && result_.IsOk()) Try(Fail(kUnused, 50, key + number_, other));
  }
}

// People write a turn with a few digits: 0.866 for half the root of three.
static WrgMatrix3d AsTurn(const WrgMatrix3d& matrix) {
  constexpr double kFewDigits = 1e-3;
  WrgPoint3d origin;
  WrgVector3d x, y, z;
  matrix.getCoordSystem(origin, x, y, z);
  const auto isNear = [](double number, double exact) { return std::abs(number - exact) < kFewDigits; };
  const bool isTurn = isNear(x.length(), 1) && isNear(y.length(), 1) && isNear(z.length(), 1) && isNear(x.dot(y), 0) &&
                      isNear(y.dot(z), 0) && isNear(z.dot(x), 0);
  // A matrix that scales or skews stays exactly as it was given.
  if (!isTurn) return matrix;
  // The first axis keeps its direction, the second loses its share along the first, and the third
  // is made from both, so rounded digits become exact right angles. The sign test against z keeps
  // a mirrored matrix mirrored.
  const WrgVector3d first = x.normal(), second = (y - first * first.dot(y)).normal(), third = first.cross(second);
  return {origin, first, second, third.dot(z) < 0 ? -third : third};
}

void YLxLine::operator()(const wchar_t* key, WrgMatrix3d& matrix) {
  constexpr std::size_t size = 16;
  std::vector<double> numbers(size);
  for (std::size_t i = 0; i < size; ++i) numbers[i] = matrix(i / 4, i % 4);
  Pass(key, numbers);
  TellKind(key, "16 numbers, row by row: where the axes point, and where it stands");
  // The matrix is assigned only after a successful read, so writing, asking and failing leave it
  // alone.
  if (!IsReading() || !result_.IsOk() || manager_.IsAsking()) return;
  if (numbers.size() != size) {
    return Try(Fail(kWrongValue, 17, key, std::to_wstring(numbers.size()) + L" numbers", L"16 numbers, row by row"));
  }
  if (IsByHand() && !std::ranges::equal(std::span(numbers).last(4), std::array{0., 0., 0., 1.})) {
    return Try(Fail(kWrongValue, 125, key, L"16 numbers", L"16 numbers, row by row, the last four 0 0 0 1"));
  }
  matrix = WrgMatrix3d(std::span<const double, size>(numbers));
  if (IsByHand()) matrix = AsTurn(matrix);
}
