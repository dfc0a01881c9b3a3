/*
 * Keeps the bytes that each segment of a database would be saved as, with an outline of the
 * objects and fields in them. Equality is decided on the bytes alone; the outline serves to leave
 * out empty segments and to put a difference into words. SameForm finds the first segment that
 * differs, and Difference then looks for the first object or field in it that does.
 */
#pragma once

#include <gtest/gtest.h>

#include <map>
#include <span>
#include <string>
#include <vector>

#include "hwx/HWxText.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloDump.h"
#include "ulo/UloLoader.h"
#include "ulo/UloMetaType.h"
#include "ulo/UloSegment.h"
#include "ulo/UloStream.h"

// All that a database would store now, for comparing it with a later state or with another database:
//   StoredForm before(database); …; EXPECT_TRUE(SameForm(before, StoredForm(database)));
// Segments without objects do not count.
class StoredForm {
 public:
  explicit StoredForm(const UloDatabase& database) {
    // Each segment is loaded before it is saved, and the save fills the outline that tells whether
    // it has objects.
    for (UloSegment* segment : database.Segments()) {
      EXPECT_TRUE(segment->Load().IsOk());
      Segment form;
      form.bytes = UloLoader::Save(*segment, &form.outline);
      if (!form.outline.objects.empty()) segments_[segment->GetName()] = std::move(form);
    }
  }

  // Not to be compared.
  void LeaveOut(const std::wstring& segment) { segments_.erase(segment); }

  friend testing::AssertionResult SameForm(const StoredForm& a, const StoredForm& b) {
    // Both forms are walked, because a segment that only the second has would not turn up among
    // the names of the first.
    for (const auto* form : {&a, &b}) {
      for (const auto& [name, segment] : form->segments_) {
        auto inA = a.segments_.find(name), inB = b.segments_.find(name);
        if (inA == a.segments_.end()) return Differ(name) << " is only in the second";
        if (inB == b.segments_.end()) return Differ(name) << " is only in the first";
        if (inA->second.bytes != inB->second.bytes) return Differ(name) << Difference(inA->second, inB->second);
      }
    }
    return testing::AssertionSuccess();
  }

 private:
  using Bytes = std::span<const std::byte>;
  struct Segment {
    std::vector<std::byte> bytes;
    UloOutline outline;
  };

  static std::string Narrow(const std::wstring& text) { return HWxText::ToUtf8(text); }
  static testing::AssertionResult Differ(const std::wstring& segment) {
    return testing::AssertionFailure() << "segment " << Narrow(segment);
  }
  static std::string NameOf(const UloOutline::Object& object) {
    return std::string(object.type->Name()) + " " + std::to_string(object.id);
  }
  // Zero is null, and the top bit marks a place elsewhere, which the two shifts clear: 0x80000005
  // gives "elsewhere 5". Other places count from one, so 3 gives "object 2".
  static std::wstring RefText(uint32_t place) {
    if (!place) return L"null";
    return place >> 31 ? L"elsewhere " + std::to_wstring(place << 1 >> 1) : L"object " + std::to_wstring(place - 1);
  }

  // The value is a view into the bytes of a Segment, which must outlive the field.
  struct Field {
    std::wstring name;
    const std::type_info* type;
    Bytes value;
    std::string Text() const { return Narrow(ulo::Shown(*type, value, RefText)); }
  };
  static std::vector<Field> FieldsOf(const Segment& segment, const UloOutline::Object& object) {
    std::span fields(segment.outline.fields.data() + object.firstField, object.endOfFields - object.firstField);
    std::vector<Field> all;
    for (size_t i = 0; i < fields.size(); ++i) {
      // A field reaches to the start of the next, and the last one to the end of the object:
      // starts at 10 and 14 in an object ending at 20 give 4 and 6 bytes.
      const size_t end = i + 1 < fields.size() ? fields[i + 1].from : object.to;
      all.push_back({ulo::NameOfField(fields, i), fields[i].type,
                     Bytes(segment.bytes).subspan(fields[i].from, end - fields[i].from)});
    }
    return all;
  }

  // Called once the bytes are known to differ. Objects are paired by position, not looked up by
  // id, so one inserted in the middle is reported as standing where another does.
  static std::string Difference(const Segment& a, const Segment& b) {
    const auto &inA = a.outline.objects, &inB = b.outline.objects;
    for (size_t i = 0; i < std::min(inA.size(), inB.size()); ++i) {
      if (inA[i].id != inB[i].id || inA[i].type != inB[i].type) {
        return ": " + NameOf(inA[i]) + " stands where " + NameOf(inB[i]) + " does in the second";
      }
      const auto before = FieldsOf(a, inA[i]), after = FieldsOf(b, inB[i]);
      for (size_t f = 0; f < std::min(before.size(), after.size()); ++f) {
        if (std::ranges::equal(before[f].value, after[f].value)) continue;
        return ": " + NameOf(inA[i]) + ", field " + Narrow(before[f].name) + ": " + before[f].Text() + " and " +
               after[f].Text();
      }
    }
    // All pairs matched so far, so the first surplus object is at the size of the shorter list.
    if (inA.size() > inB.size()) return ": only the first has " + NameOf(inA[inB.size()]);
    if (inA.size() < inB.size()) return ": only the second has " + NameOf(inB[inA.size()]);
    // No compared object or field differs, so the difference is in bytes outside them.
    return " differs in its roots, next id, registrations or bodies";
  }

  std::map<std::wstring, Segment> segments_;
};
