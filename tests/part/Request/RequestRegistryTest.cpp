#include "Request/RequestRegistry.h"

#include <dlfcn.h>
#include <gtest/gtest.h>

#include <map>
#include <set>
#include <string>

#include "gz/GZxChangeRequest.h"
#include "hwx/HWxText.h"

namespace {
struct Known {
  std::wstring name;
  std::string requestClass, base;
};
const Known kKnown[] = {
#define REQUEST(Name, Class, Base) {L##Name, #Class, #Base},
#include "RequestNames.def"
#undef REQUEST
};

// The record of a class, which is null as long as the library has no such class.
CRuntimeClass* FindClass(const std::string& name) {
  const std::string symbol = "_ZN" + std::to_string(name.size()) + name + "12GetThisClassEv";
  const auto record = reinterpret_cast<CRuntimeClass* (*)()>(dlsym(RTLD_DEFAULT, symbol.c_str()));
  return record ? record() : nullptr;
}
}  // namespace

// Transcripts and other modules know the requests by these names.
TEST(RequestRegistry, HasEachClassUnderItsName) {
  std::map<std::wstring, CRuntimeClass*> registered;
  std::set<CRuntimeClass*> classes;
  for (const RequestRow& row : RequestRows()) {
    const std::string name = HWxText::ToUtf8(row.name);
    EXPECT_TRUE(registered.emplace(row.name, row.requestClass()).second) << name;
    EXPECT_TRUE(classes.insert(row.requestClass()).second) << name;
    const SmartPtr<GZxChangeRequest> made(dynamic_cast<GZxChangeRequest*>(row.requestClass()->CreateObject()));
    ASSERT_TRUE(made) << name;
    EXPECT_EQ(made->GetRuntimeClass(), row.requestClass()) << name;
  }
  size_t built = 0;
  for (const Known& known : kKnown) {
    CRuntimeClass* const record = FindClass(known.requestClass);
    const auto row = registered.find(known.name);
    EXPECT_EQ(row == registered.end() ? nullptr : row->second, record) << known.requestClass;
    if (!record) continue;
    ++built;
    EXPECT_EQ(record->name, known.requestClass);
    const bool hasBase = FindClass(known.base);  // some are no classes of their own here
    EXPECT_TRUE(!hasBase || record->base()->name == known.base) << known.requestClass << ' ' << record->base()->name;
  }
  EXPECT_GT(built, 100u) << "classes are not found";
}
