#pragma once

#include <atomic>
#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "afx/SmartPtr.h"
#include "hwx/HWxGUID.h"

class HWxResultMessageParent;

// Outcome of an operation: success, or a code with the place that raised it. Success is a null pointer and costs
// nothing. The top two bits of the code are its severity. Errors and warnings are posted to the message scope of
// the thread as soon as they are made.
class [[nodiscard]] HWxResult {
 public:
  enum ESeverity { E_Informative = 0, E_Text = 1, E_Warning = 2, E_Error = 3 };
  using Texts = std::vector<std::wstring>;

  static constexpr HWxGUID c_commonFacility{L"{6C1F0A52-8B0E-4F6D-9A37-2E5D41C7B980}"};

  HWxResult() = default;
  // Source and line lead support to the check: the line is its number. The source is a literal: it is not copied.
  HWxResult(std::uint32_t code, const char* source, int line, const HWxGUID& facility = c_commonFacility,
            Texts arguments = {});

  // An informative result is not OK: it ends the operation, though quietly.
  bool IsOk() const { return !record_ || Severity() == E_Warning; }
  std::uint32_t Code() const;
  ESeverity Severity() const { return static_cast<ESeverity>(Code() >> 30); }
  const char* Source() const;
  int Line() const;
  HWxGUID Facility() const;
  const Texts& Arguments() const;
  const std::vector<HWxResult>& Adopted() const;

  // Message of the code with the arguments filled in.
  std::wstring Text() const;
  static std::wstring GetStringFromId(std::uint32_t id);

  // Moves the pending messages of a scope under this error, which stays the only one pending there.
  void Adopt(HWxResultMessageParent& scope);
  // Shows the message to the user now, past all scopes.
  void PostResult() const;

  bool operator==(std::uint32_t code) const { return Code() == code; }

 private:
  struct Record;

  SmartPtr<Record> record_;
};

struct HWxResult::Record {
  std::uint32_t code;
  int line;
  const char* source;
  HWxGUID facility;
  Texts arguments;
  std::vector<HWxResult> adopted;
  std::atomic<int> count{0};

  void AddRef() { count.fetch_add(1, std::memory_order_relaxed); }
  void Release() {
    if (count.fetch_sub(1, std::memory_order_acq_rel) == 1) delete this;
  }
};

inline std::uint32_t HWxResult::Code() const { return record_ ? record_->code : 0; }
inline const char* HWxResult::Source() const { return record_ ? record_->source : ""; }
inline int HWxResult::Line() const { return record_ ? record_->line : 0; }
inline HWxGUID HWxResult::Facility() const { return record_ ? record_->facility : HWxGUID(); }

class HWxError : public HWxResult {
 public:
  HWxError(std::uint32_t code, const char* source, int line, Texts arguments = {})
      : HWxResult(code, source, line, c_commonFacility, std::move(arguments)) {}
};

class HWxWarning : public HWxResult {
 public:
  explicit HWxWarning(std::uint32_t code, Texts arguments = {})
      : HWxResult(code, "", 0, c_commonFacility, std::move(arguments)) {}
};

// Names a source file once and makes its results: static constexpr HWxSource Fail{"Main\\KVxPartDoc"};
struct HWxSource {
  const char* name;

  template <class... Text>
  HWxResult operator()(std::uint32_t code, int line, Text&&... arguments) const {
    return HWxResult(code, name, line, HWxResult::c_commonFacility, {std::wstring(std::forward<Text>(arguments))...});
  }
};

// Leaves the function with the result of a step that is not OK. A warning counts as OK.
#define HWX_TRY(...)                                                           \
  do {                                                                         \
    if (HWxResult hwxTried = (__VA_ARGS__); !hwxTried.IsOk()) return hwxTried; \
  } while (false)
