#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "hwx/HWxStringResource.h"

class HWxGUID;

// The host program as it describes itself: it sets this before it loads anything.
struct HWxHost {
  bool isServer = false;
  bool isCorvantaX = false;
  bool isVesper = false;
  bool reregistered = false;
  bool unregistered = false;
  bool reregisterFailed = false;
  std::wstring projectDir;  // the current directory when empty

  static HWxHost& Get();
};

namespace HWxUtil {

inline bool IsServer() { return HWxHost::Get().isServer; }
inline bool IsCorvantaX() { return HWxHost::Get().isCorvantaX; }
inline bool IsVesper() { return HWxHost::Get().isVesper; }

// A module reports itself when it is loaded.
void AppletsLoaded(std::string_view module, bool);
const std::vector<std::string>& LoadedApplets();

// Whether the host is inside a call of its programming interface, and the representation that the call names;
// 0 is the primary part.
bool GetInAPICall();
void SetInAPICall(bool inside);
std::uint32_t GetAPIRepresentation();
void SetAPIRepresentation(std::uint32_t id);

// The environment is read at each call; callers that want one answer for the process keep it.
bool IsEnvVarDefined(const char* name);
bool EnvVarExistsAndIsNonzeroInteger(const char* name);

std::wstring StringFromCLSID(const HWxGUID& guid);

}  // namespace HWxUtil

namespace HWx {

// Ends in a separator.
std::wstring GetDefaultProjectDir();

// Boxes for the developer; nobody waits for an answer.
void BugAlertBox(std::wstring_view text, bool serious, const wchar_t* details);
void DiagnosticBox(std::wstring_view text);
const std::vector<std::wstring>& ShownBoxes();

}  // namespace HWx
