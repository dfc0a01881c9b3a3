/*
 * Keeps state that the whole process shares: the host object, the names of loaded applets, two API
 * settings and the boxes. A box isn't displayed here; its text is collected for ShownBoxes to
 * return.
 */
#include "hwx/HWxUtil.h"

#include <charconv>
#include <cstdlib>
#include <filesystem>

#include "hwx/HWxGUID.h"
#include "hwx/HWxText.h"

namespace {

std::vector<std::string> applets;
std::vector<std::wstring> boxes;
bool inApiCall = false;
std::uint32_t apiRepresentation = 0;

}  // namespace

HWxHost& HWxHost::Get() {
  static HWxHost host;
  return host;
}

void HWxUtil::AppletsLoaded(std::string_view module, bool) { applets.emplace_back(module); }

const std::vector<std::string>& HWxUtil::LoadedApplets() { return applets; }

bool HWxUtil::GetInAPICall() { return inApiCall; }
void HWxUtil::SetInAPICall(bool inside) { inApiCall = inside; }
std::uint32_t HWxUtil::GetAPIRepresentation() { return apiRepresentation; }
void HWxUtil::SetAPIRepresentation(std::uint32_t id) { apiRepresentation = id; }

bool HWxUtil::IsEnvVarDefined(const char* name) { return std::getenv(name) != nullptr; }

bool HWxUtil::EnvVarExistsAndIsNonzeroInteger(const char* name) {
  const char* value = std::getenv(name);
  if (!value) return false;
  const std::string_view text(value);
  long long number = 0;
  // The number must take up the whole text: "1" counts, while "1x", "+1", " 1" and "0" don't.
  const auto read = std::from_chars(text.data(), text.data() + text.size(), number);
  return read.ec == std::errc() && read.ptr == text.data() + text.size() && number != 0;
}

std::wstring HWxUtil::StringFromCLSID(const HWxGUID& guid) { return guid.Text(); }

std::wstring HWx::GetDefaultProjectDir() {
  std::wstring folder = HWxHost::Get().projectDir;
  std::error_code none;
  // With the error code, a failure gives an empty path and no exception; the next line then makes
  // it "/".
  if (folder.empty()) folder = HWxText::FromUtf8(std::filesystem::current_path(none).string());
  if (folder.empty() || (folder.back() != L'/' && folder.back() != L'\\')) folder += L'/';
  return folder;
}

void HWx::BugAlertBox(std::wstring_view text, bool, const wchar_t* details) {
  boxes.emplace_back(text);
  // Details join the same entry on a new line, so that a call adds one box either way.
  if (details) boxes.back().append(L"\n").append(details);
}

void HWx::DiagnosticBox(std::wstring_view text) { boxes.emplace_back(text); }

const std::vector<std::wstring>& HWx::ShownBoxes() { return boxes; }
