/*
 * Gives the browser tests a new part with its entry manager and root entry, and short ways to make
 * nodes and ask for their entries.
 */
#pragma once

#include "browser/model/KVxPartEntry.h"
#include "lh/KVxEntryManager.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxContext.h"
#include "qn/part/QNxPart.h"
#include "support/PartFixture.h"
#include "ulo/Ulo.h"

// A new part and the entries of its browser.
struct Entries : testing::Test {
  using Entry = UloRef<KVxEntryBase>;

  Entry Ask(KVxEntryCreateContext context) const {
    // A caller may leave the type out; the subject's own then decides.
    if (!context.subjectType) context.subjectType = context.subject.TypeOf();
    return Entry(manager->MakeBrowserEntry(context));
  }
  // Below the part, or another entry.
  Entry Ask(const UloRef<UloIDed>& subject, const UloMetaType* type = nullptr, const Entry& parent = {}) const {
    KVxEntryCreateContext context;
    context.subject = subject;
    context.entryType = type;
    context.parent = parent ? parent : Entry(root);
    return Ask(context);
  }
  template <class Node, class... Args>
  UloRef<Node> Make(const Args&... args) const {
    return QNx::Make<Node>(part->GetPart()->GetFragment(), args...);
  }
  // An empty entry gives an empty string and not null, so the result can be compared as text.
  static const char* ClassOf(const Entry& entry) { return entry ? entry.TypeOf()->Name().data() : ""; }
  LHxContext Below(const UloRef<LHxEntry>& entry) const {
    return LHxContext(LHxAbsPath(part->GetDefaultArrangement(), {entry}));
  }

  // The order matters: the manager and the root are initialised from the part, which must stand
  // before them.
  const LHxContext anywhere;
  Part part;
  UloRef<KVxEntryManager> manager = part->GetEntryManager();
  UloRef<KVxPartEntry> root{part->GetBrowserRoot()};
};
