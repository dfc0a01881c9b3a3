#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

// The user's preferences: a tree of keys with values, kept in memory.
using HKEY = std::uint32_t;
inline constexpr HKEY HKEY_CURRENT_USER = 0x80000001;

namespace HWxRegister {

bool Reregistered();
bool Unregistered();
bool DidReregisterFail();

}  // namespace HWxRegister

namespace HWxUtil {

// The key below which the host keeps its own; it needs no closing.
bool GetSystemKey(HKEY root, HKEY& key);
std::wstring GetSystemPreferencesKeyString();

}  // namespace HWxUtil

namespace HWxPref_Reg {

// Fails when the key is absent. Every key opened or created is closed by the caller.
bool OpenKey(HKEY parent, const std::wstring& name, HKEY& key, std::uint32_t access = 0x2001F);
bool CreateKey(HKEY parent, const std::wstring& name, HKEY& key, std::uint32_t access = 0x2001F);
bool CloseKey(HKEY key);
std::size_t OpenKeys();

bool Write(HKEY key, const std::wstring& name, bool value);
bool Read(HKEY key, const std::wstring& name, bool& value);

}  // namespace HWxPref_Reg
