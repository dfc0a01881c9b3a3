/*
 * Generates one final entry class for each line of the .def list, with its persistence data, its
 * facts and an accessor that answers the typed node.
 */
#pragma once

#include "lh/KVxEntryFrame.h"
#include "qn/node/QNxNamedNodes.h"

/* What follows guid initialises kFacts; a line that gives nothing there gets the defaults. */
#define ENTRY(Class, Subject, accessor, revision, guid, ...) \
  class Class final : public KVxEntryFrame<Class, Subject> { \
    ULO_PERSISTENT(Class, KVxEntryBase, revision, guid)      \
   public:                                                   \
    static constexpr KVxEntryFacts kFacts{__VA_ARGS__};      \
    using KVxEntryFrame::KVxEntryFrame;                      \
    UloRef<Subject> accessor() const { return Node(); }      \
                                                             \
   private:                                                  \
    Class() = default;                                       \
  };
#include "browser/KVxPlainEntries.def"
#undef ENTRY
