/*
 * Looks up the request names of a table in the transcript manager and checks the class behind
 * each: its own name, that an object can be built from it, and its base. The first pass builds the
 * objects and gathers the names of their classes and bases; the second compares the bases and
 * needs that set complete.
 */
#include <gtest/gtest.h>

#include <set>
#include <string>

#include "gz/GZxChangeRequest.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "support/PartFixture.h"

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
}  // namespace

// Transcripts and other modules know the requests by these names.
TEST(RequestRegistry, HasEachClassUnderItsName) {
  const Part part;
  std::set<std::string> built;  // with what they are derived from
  size_t registered = 0;
  for (const Known& known : kKnown) {
    CRuntimeClass* const record = SVxUtil::GetTranscriptMgr()->GetRequestClass(known.name);
    // A name without a class is passed over, so the count after the loop keeps an empty registry
    // from passing.
    if (!record) continue;
    ++registered;
    EXPECT_EQ(record->name, known.requestClass);
    const SmartPtr<GZxChangeRequest> made(dynamic_cast<GZxChangeRequest*>(record->CreateObject()));
    ASSERT_TRUE(made) << known.requestClass;
    // Differs if a class has no runtime class of its own and answers with that of its base.
    EXPECT_EQ(made->GetRuntimeClass(), record) << known.requestClass;
    for (const CRuntimeClass* one = record; one; one = one->base()) built.insert(one->name);
  }
  EXPECT_GT(registered, 100u);
  for (const Known& known : kKnown) {
    const CRuntimeClass* const record = SVxUtil::GetTranscriptMgr()->GetRequestClass(known.name);
    if (!record || !built.contains(known.base)) continue;  // some are no classes of their own here
    EXPECT_EQ(record->base()->name, known.base) << known.requestClass;
  }
}
