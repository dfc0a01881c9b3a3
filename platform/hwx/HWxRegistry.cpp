/*
 * Keeps a tree of named keys with boolean values in memory and gives out numbers as handles to its
 * nodes. Opening or creating a key enters a new handle in a table; reading, writing and closing
 * look it up there. The tree and the table live in one static object, made at its first use.
 */
#include "hwx/HWxRegistry.h"

#include <map>
#include <memory>

#include "hwx/HWxUtil.h"

namespace {

struct Key {
  // A child stays at its address while siblings are added, which the raw pointers in
  // Registry::open rely on.
  std::map<std::wstring, std::unique_ptr<Key>> keys;
  std::map<std::wstring, bool> values;
};

struct Registry {
  Key user;
  std::map<HKEY, Key*> open;
  HKEY last = 0;

  Registry() { user.keys[HWxUtil::GetSystemPreferencesKeyString()] = std::make_unique<Key>(); }

  Key* Find(HKEY key) {
    if (key == HKEY_CURRENT_USER) return &user;
    const auto found = open.find(key);
    return found == open.end() ? nullptr : found->second;
  }
};

Registry& TheRegistry() {
  static Registry registry;
  return registry;
}

}  // namespace

bool HWxRegister::Reregistered() { return HWxHost::Get().reregistered; }
bool HWxRegister::Unregistered() { return HWxHost::Get().unregistered; }
bool HWxRegister::DidReregisterFail() { return HWxHost::Get().reregisterFailed; }

bool HWxUtil::GetSystemKey(HKEY root, HKEY& key) {
  if (root != HKEY_CURRENT_USER) return false;
  key = root;
  return true;
}

std::wstring HWxUtil::GetSystemPreferencesKeyString() { return L"Preferences"; }

bool HWxPref_Reg::OpenKey(HKEY parent, const std::wstring& name, HKEY& key, std::uint32_t) {
  Registry& registry = TheRegistry();
  Key* above = registry.Find(parent);
  if (!above) return false;
  const auto found = above->keys.find(name);
  if (found == above->keys.end()) return false;
  // Each opening gets a handle of its own, so a key opened twice has to be closed twice.
  key = ++registry.last;
  registry.open[key] = found->second.get();
  return true;
}

bool HWxPref_Reg::CreateKey(HKEY parent, const std::wstring& name, HKEY& key, std::uint32_t access) {
  Key* above = TheRegistry().Find(parent);
  if (!above) return false;
  // A key that exists is kept with its values; OpenKey then gives out the handle for either case.
  std::unique_ptr<Key>& made = above->keys[name];
  if (!made) made = std::make_unique<Key>();
  return OpenKey(parent, name, key, access);
}

// Gives up the handle only; the key and its values stay in the tree.
bool HWxPref_Reg::CloseKey(HKEY key) { return TheRegistry().open.erase(key) == 1; }

std::size_t HWxPref_Reg::OpenKeys() { return TheRegistry().open.size(); }

bool HWxPref_Reg::Write(HKEY key, const std::wstring& name, bool value) {
  Key* at = TheRegistry().Find(key);
  if (at) at->values[name] = value;
  return at != nullptr;
}

bool HWxPref_Reg::Read(HKEY key, const std::wstring& name, bool& value) {
  const Key* at = TheRegistry().Find(key);
  if (!at || !at->values.contains(name)) return false;
  value = at->values.at(name);
  return true;
}
