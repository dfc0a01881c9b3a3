/*
 * Turns typed values into the text behind a key on a transcript line, and back. The manager's Put
 * appends a field, and its Get looks the key up, checks the type name and parses the rest with a
 * Cursor that must end exactly where the value does. Both hand the value itself to a codec, whose
 * overloads of Put and Get are picked by type and build on one another, down to the numbers.
 * References to objects go through the shared refs and documents, so what a text yields depends on
 * their state. One macro list names and instantiates the types that a line can carry.
 */
#include <charconv>
#include <concepts>

#include "gz/GZxSceneDoc.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxDocUtil.h"
#include "gz/transcript/GZxTranscriptForm.h"
#include "gz/transcript/GZxTranscriptText.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFaceOrigin.h"
#include "ulo/UloDatabase.h"
#include "zo/entities/GeomId.h"

using GZxTranscriptText::Cursor;

namespace {
constexpr HWxSource Fail{"gz\\GZxTranscriptValues"};
constexpr std::uint32_t kNoArgument = 0xE04BF030, kWrongArgument = 0xE04BF031;
constexpr std::wstring_view kNull = L"null";

template <class T>
concept Number = std::integral<T> || std::floating_point<T>;

// Numbers are written in the C locale whatever the locale is, and exactly: doubles read back bit by bit.
template <Number T>
void Write(std::wstring& out, T number) {
  // Without a precision, to_chars gives the shortest text that reads back as the same number. A
  // 64-bit integer takes at most 20 characters and a double 24, so 32 are enough and the error
  // code needs no look.
  char digits[32];
  out.append(digits, std::to_chars(digits, digits + sizeof digits, number).ptr);
}
template <Number T>
bool Read(std::wstring_view text, T& number) {
  char digits[400];
  if (text.empty() || text.size() > sizeof digits) return false;
  std::copy(text.begin(), text.end(), digits);
  const char* end = digits + text.size();
  // from_chars stops at the first character that does not fit, so the end is compared as well:
  // "12mm", or "2.5" for an integer, is refused instead of being read as 12 or 2. A number too
  // large for T comes back as an error.
  auto [stop, error] = std::from_chars(digits, end, number);
  return error == std::errc() && stop == end;
}
// Leaves the end sign in the cursor, so that the caller can Skip it and thereby check which of the
// ends it was.
template <Number T>
bool Read(Cursor& in, std::wstring_view ends, T& number) {
  return Read(in.Until(ends), number);
}

// Any missing link, from the document to its database, the segment and the object, gives null, and
// so does a reference without a target.
UloRef<UloIDed> Find(const std::wstring& name, std::uint32_t id, const GZxSceneDoc* document) {
  UloDatabase* database = document ? document->GetUloDb() : nullptr;
  UloSegment* segment = database ? database->FindSegment(name) : nullptr;
  const UloRef<UloIDed> object = segment ? UloRef<UloIDed>::Trusted(segment->Find(id)) : nullptr;
  return object.HasTarget() ? object : nullptr;
}
}  // namespace

// How each type of value is written and read: its name in the line, and one value without blanks outside quotes.
struct GZxTranscriptCodec {
  GZxTranscriptRefs& refs;
  const GZxTranscriptDocuments& documents;

  // Stays null for a type outside the list; the macro below specialises it for the others.
  template <class T>
  static constexpr const wchar_t* kName = nullptr;

  // How people write a value, for those who wrote it otherwise.
  template <class T>
  static std::wstring Example(std::wstring_view key) {
    // The order matters: bool is integral too and would show "1", and a wstring has a value_type
    // and would show up as a list. A vector of doubles gives "2.5 2.5".
    if constexpr (std::is_same_v<T, bool>) return L"true";
    else if constexpr (std::integral<T>) return L"1";
    else if constexpr (std::floating_point<T>) return L"2.5";
    else if constexpr (std::is_same_v<T, std::wstring>) return ExampleText(key);
    else if constexpr (std::is_same_v<T, WrgPoint3d>) return L"4,2.5,2";
    else if constexpr (std::is_same_v<T, _GeomId>) return L"@4,2.5,2";
    else if constexpr (std::is_same_v<T, UloRef<UloIDed>>) return L"31.2";
    else if constexpr (requires { typename T::value_type; }) return Twice(Example<typename T::value_type>(key));
    else return L"…";
  }
  // Most texts are lengths; a word in the key tells the others.
  static std::wstring ExampleText(std::wstring_view key) {
    // The first word found in the key wins, so longer words stand before those they contain:
    // "PartFileName" must come before "File" and "Name", or its example would be the one for
    // "File". Case counts.
    constexpr std::pair<std::wstring_view, const wchar_t*> kOthers[] = {
        {L"PartFileName", L"\"cover\""}, {L"File", L"\"tray.vqe\""},       {L"Assembly", L"\"stack.vqa\""},
        {L"Name", L"\"cover\""},         {L"Plane", L"\"XY Plane\""},      {L"Origin", L"\"Z Axis\""},
        {L"Shape", L"\"Block\""},        {L"Designation", L"\"M10x1.5\""}, {L"Angle", L"\"30 deg\""},
        {L"Taper", L"\"5 deg\""},        {L"Twist", L"\"30 deg\""},        {L"Count", L"\"3\""},
        {L"Revolutions", L"\"3\""},      {L"Scale", L"\"0.5\""},           {L"Weight", L"\"0.5\""}};
    for (const auto& [word, example] : kOthers) {
      if (key.find(word) != key.npos) return example;
    }
    return L"\"20 mm\"";
  }
  static std::wstring Twice(const std::wstring& one) { return one + L' ' + one; }

  template <Number T>
  void Put(std::wstring& out, T value) {
    Write(out, value);
  }
  template <Number T>
  bool Get(Cursor& in, T& value) {
    return Read(in, L" ", value);
  }

  // bool satisfies Number as well, but a plain function is preferred to a template that matches
  // equally well, so it is written as a word and not as a digit.
  void Put(std::wstring& out, bool value) { out += value ? L"true" : L"false"; }
  bool Get(Cursor& in, bool& value) {
    const std::wstring_view word = in.Until(L" ");
    value = word == L"true";
    return value || word == L"false";
  }

  void Put(std::wstring& out, const std::wstring& value) { GZxTranscriptText::AppendQuoted(out, value); }
  bool Get(Cursor& in, std::wstring& value) { return in.Quoted(value); }

  void Put(std::wstring& out, const HWxGUID& value) { out += value.Text(); }
  bool Get(Cursor& in, HWxGUID& value) {
    std::optional<HWxGUID> guid = HWxGUID::FromText(in.Until(L" "));
    if (guid) value = *guid;
    return guid.has_value();
  }

  void Put(std::wstring& out, const WrgPoint3d& value) {
    Write(out, value.x);
    Write(out += L',', value.y);
    Write(out += L',', value.z);
  }
  bool Get(Cursor& in, WrgPoint3d& value) {
    // The last number ends at a slash too, because in a pick the body follows the point.
    return Read(in, L",", value.x) && in.Skip(L',') && Read(in, L",", value.y) && in.Skip(L',') &&
           Read(in, L" /", value.z);
  }

  // Writes low.high.kind, then the point if there is one, then the body with its node id, as in
  // 7.0.2@4,2.5,2/5:31.2 for node 5 and object 31.2. Get depends on this order.
  void Put(std::wstring& out, const _GeomId& value) {
    Write(out, value.low);
    Write(out += L'.', value.high);
    Write(out += L'.', value.kind);
    if (value.HasPoint()) Put(out += L'@', value.point);
    const UloRef<QNxBody> body = QNxFaceOrigin::BodyOf(value.body);
    if (!body) return;
    Write(out += L'/', body->GetNodeId());  // where a replay gives it another one, the ids of entities differ, too
    Put(out += L':', UloRef<UloIDed>(body));
  }
  bool Get(Cursor& in, _GeomId& value) {
    value.origin = _GeomId::E_Line;
    // A pick that starts with @ is a point and nothing more. It takes no body, so a slash behind
    // it is left over and makes the caller refuse the value.
    if (in.Skip(L'@')) {
      value.high = _GeomId::kPointOnly;
      return Get(in, value.point);
    }
    bool isRead = Read(in, L".", value.low) && in.Skip(L'.') && Read(in, L".", value.high) && in.Skip(L'.') &&
                  Read(in, L"@/ ", value.kind);
    value.point = _GeomId::kNoPoint;
    if (in.Skip(L'@')) isRead = isRead && Get(in, value.point);
    if (!isRead || !in.Skip(L'/')) return isRead;
    std::uint32_t node = 0;
    UloRef<UloIDed> object;
    if (!Read(in, L":", node) || !in.Skip(L':') || !Get(in, object)) return false;
    const UloRef<QNxBody> body(object);
    // A body that cannot be had does not fail the reading: the pick keeps its numbers and its
    // point.
    if (!body) return true;
    value.body = body->GetWrapper();
    // If the line says node 5 and the body now has node 8, the pick is still accepted, but marked,
    // since its entity ids come from another numbering.
    if (body->GetNodeId() != node) value.origin = _GeomId::E_ForeignLine;
    return true;
  }

  void Put(std::wstring& out, GZxSceneDoc* value) { out += value ? documents.KeyOf(value) : L"none"; }
  // An unknown key fails here, while an unknown object is passed to refs.Lose. Null is a good
  // result only for the word "none".
  bool Get(Cursor& in, GZxSceneDoc*& value) {
    const std::wstring_view key = in.Until(L" ");
    value = key == L"none" ? nullptr : documents.Find(key);
    return value || key == L"none";
  }

  // An object is known by the request that made it, or else by its place in the store. After its part was saved and
  // opened again it has both: the first holds when a replay has it in the same document.
  void Put(std::wstring& out, const UloRef<UloIDed>& value) {
    // Four forms can come out: 31.2 for an object with a current name, "Segment":12@key for one
    // known by its place, 31.2/"Segment":12@key for one with a former name as well, and null for
    // one without an address.
    if (std::optional<GZxTranscriptRefs::Name> name = refs.NameOf(value)) return Put(out, *name);
    const UloAddress address = value.IsNull() ? UloAddress{} : UloDatabase::AddressOf(value);
    if (address.segment.empty() || address.database.IsNull()) {
      out += kNull;
      return;
    }
    if (std::optional<GZxTranscriptRefs::Name> name = refs.FormerNameOf(value)) {
      Put(out, *name);
      out += L'/';
    }
    Put(out, address);
    out += L'@' + documents.KeyOf(address.database, SVxDocUtil::DocumentOf(value));
  }
  // Fails only on malformed text. A well-formed reference whose object is not found goes to
  // refs.Lose with exactly the characters read, which is why the cursor is copied before. A
  // written null stays null.
  bool Get(Cursor& in, UloRef<UloIDed>& value) {
    const Cursor start = in;
    if (!GetObject(in, value)) return false;
    const std::wstring_view text = in.Since(start);
    if (!value && text != kNull) value = refs.Lose(text);
    return true;
  }
  bool GetObject(Cursor& in, UloRef<UloIDed>& value) {
    value = {};
    std::wstring segment;
    // A quote at the start means a place, anything else a request. This needs Quoted to leave the
    // cursor alone when there is no quote, or the request number would be gone.
    if (Get(in, segment)) return GetPlaced(in, segment, value);
    const std::wstring_view request = in.Until(L" .");
    if (request == kNull) return true;
    GZxTranscriptRefs::Name name;
    if (!Read(request, name.request) || !in.Skip(L'.') || !Read(in, L" /", name.index)) return false;
    value = refs.Find(name);
    // What the name found, even null, is passed on, and GetPlaced decides whether it may stay.
    return !in.Skip(L'/') || (Get(in, segment) && GetPlaced(in, segment, value));
  }
  // This Put and the next use neither refs nor documents; being static, they serve GetPlace and
  // GetNumber without a codec.
  static void Put(std::wstring& out, const UloAddress& address) {
    GZxTranscriptText::AppendQuoted(out, address.segment);
    Write(out += L':', address.id);
  }
  static void Put(std::wstring& out, const GZxTranscriptRefs::Name& name) {
    Write(out, name.request);
    Write(out += L'.', name.index);
  }
  // Keeps an object that is in the document already. People who write lines leave the document out.
  bool GetPlaced(Cursor& in, const std::wstring& segment, UloRef<UloIDed>& value) {
    std::uint32_t id = 0;
    if (!in.Skip(L':') || !Read(in, L"@ ", id)) return false;
    const GZxSceneDoc* document =
        in.Skip(L'@') ? documents.DocumentOfObject(in.Until(L" ")) : documents.DocumentOfLine();
    // An object found by name is replaced by the one at the place only if it is null or belongs to
    // another document. The result may be null, and that is no error of reading.
    if (!value || SVxDocUtil::DocumentOf(value) != document) value = Find(segment, id, document);
    return true;
  }

  template <class T>
  void Put(std::wstring& out, const std::vector<T>& values) {
    for (std::size_t i = 0; i < values.size(); ++i) {
      if (i > 0) out += L' ';
      // The cast matters for vector<bool>, whose elements are proxies: it makes them real bools,
      // which pick the overload for words.
      Put(out, static_cast<T>(values[i]));
    }
  }
  // Appends to what the vector holds, so callers pass an empty one. Empty text gives no values and
  // succeeds, and a single blank at the end is accepted.
  template <class T>
  bool Get(Cursor& in, std::vector<T>& values) {
    while (!in.AtEnd()) {
      T value{};
      if (!Get(in, value)) return false;
      values.push_back(std::move(value));
      if (!in.Skip(L' ') && !in.AtEnd()) return false;
    }
    return true;
  }
};

// Collects what the reference and pick fields of a line point to, without reporting errors: a
// value that cannot be read ends its own field, and the search goes on at the next bar. References
// that are well formed but not found are added as null, since GetObject is called directly and not
// through Get.
std::vector<UloRefBase> GZxTranscriptForm::ObjectsIn(GZxTranscriptParts& parts, std::wstring_view line) {
  GZxTranscriptCodec codec{parts.refs, parts.documents};
  std::vector<UloRefBase> objects;
  for (std::size_t bar = line.find(L'|'); bar != line.npos; bar = line.find(L'|', bar + 1)) {
    const std::size_t equals = line.find(GZxTranscriptText::kEquals, bar);
    if (equals == line.npos) break;
    Cursor in(GZxTranscriptText::ValueAt(line, equals + GZxTranscriptText::kEquals.size()));
    const std::wstring_view type = in.Until(L" ");
    const bool isObject = type.starts_with(L"UloRef"), isPick = type.starts_with(L"ENTITY");
    while ((isObject || isPick) && in.Skip(L' ')) {
      UloRef<UloIDed> object;
      // Made anew in each round, because Get does not touch the body of a pick that is only a
      // point; a reused one would bring back the body of the round before.
      _GeomId pick;
      if (isObject ? !codec.GetObject(in, object) : !codec.Get(in, pick)) break;
      objects.push_back(isObject ? UloRefBase(object) : UloRefBase(pick.body));
    }
  }
  return objects;
}

// Must stand before the instantiations at the end, which use these names. The name is also what
// Get compares, so renaming an entry makes lines written before unreadable.
#define GZX_VALUE_NAME(Name, Type) \
  template <>                      \
  constexpr const wchar_t* GZxTranscriptCodec::kName<Type> = L## #Name;
GZX_TRANSCRIPT_VALUES(GZX_VALUE_NAME)

template <class T>
HWxResult GZxTranscriptMgr::Put(std::wstring& line, const std::wstring& key, const T& value) {
  HWX_TRY(CountCall());
  line += GZxTranscriptText::kFieldStart;
  line += GZxTranscriptText::Escaped(key);
  line += GZxTranscriptText::kEquals;
  line += GZxTranscriptCodec::kName<T>;
  line += L' ';
  GZxTranscriptCodec{parts_.refs, parts_.documents}.Put(line, value);
  return {};
}

template <class T>
HWxResult GZxTranscriptMgr::Get(const std::wstring& line, const std::wstring& key, T& value) {
  HWX_TRY(CountCall());
  // In help mode the line is not looked at; the key, the type name and the value go to the help
  // instead.
  if (parts_.help.IsOn()) {
    parts_.help.Answer(key, GZxTranscriptCodec::kName<T>, value);
    return {};
  }
  std::optional<std::wstring_view> found = replay_.FindValue(line, key);
  const std::wstring name = GZxTranscriptCodec::kName<T>;
  const auto example = [&] { return name + L' ' + GZxTranscriptCodec::Example<T>(key); };
  if (!found) return Fail(kNoArgument, 168, key, example());
  Cursor in(*found);
  T read{};
  // A type name with nothing behind it passes this test, so that an empty list may lose its last
  // blank; a number or a text then fails in the codec. Anything left over, as in "int 3 4", is
  // refused.
  if (in.Until(L" ") != name || !(in.Skip(L' ') || in.AtEnd()) ||
      !GZxTranscriptCodec{parts_.refs, parts_.documents}.Get(in, read) || !in.AtEnd()) {
    return Fail(kWrongArgument, 173, key, std::wstring(*found), example());
  }
  // Assigned only after everything was read, so a failure leaves the caller's value as it was.
  value = std::move(read);
  return {};
}

// Gives refs the same text that Put would write for the object.
GZxTranscriptMgr::Ref GZxTranscriptMgr::Lose(const Ref& object) {
  std::wstring text;
  GZxTranscriptCodec{parts_.refs, parts_.documents}.Put(text, object);
  return parts_.refs.Lose(text);
}

std::wstring GZxTranscriptMgr::GetPlace(const Ref& object) {
  std::wstring place;
  GZxTranscriptCodec::Put(place, UloDatabase::AddressOf(object));
  return place;
}

// Empty for an object without a current name; a former name does not count.
std::wstring GZxTranscriptMgr::GetNumber(const Ref& object) const {
  std::wstring number;
  if (const auto name = parts_.refs.NameOf(object)) GZxTranscriptCodec::Put(number, *name);
  return number;
}

// The templates are defined in this file, so other files can link only to the types instantiated
// here. A new type in the list also needs a Put and a Get in the codec.
#define GZX_INSTANTIATE(Name, Type)                                                                \
  template HWxResult GZxTranscriptMgr::Put<Type>(std::wstring&, const std::wstring&, Type const&); \
  template HWxResult GZxTranscriptMgr::Get<Type>(const std::wstring&, const std::wstring&, Type&);
GZX_TRANSCRIPT_VALUES(GZX_INSTANTIATE)
