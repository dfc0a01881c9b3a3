#pragma once

#include "lh/KVxEntryManager.h"
#include "ulo/Ulo.h"

// Tests of the subject by which a supplier decides whether it makes the entry
template <class Subject>
struct KVxBaseSMTQualifier {
  static bool Accepts(const KVxEntryCreateContext& asked) { return Subject::Meta()->IsMetaBaseOf(asked.subjectType); }
};
template <class Subject>
struct KVxExactSMTQualifier {
  static bool Accepts(const KVxEntryCreateContext& asked) { return asked.subjectType == Subject::Meta(); }
};

// and of the entry that is wanted
template <class Entry>
struct KVxBaseEMTQualifier {
  static bool Accepts(const KVxEntryCreateContext& asked) {
    if (!asked.entryType) return true;
    return asked.exactEntryType ? asked.entryType == Entry::Meta() : asked.entryType->IsMetaBaseOf(Entry::Meta());
  }
};
template <class Entry>
struct KVxExactEMTQualifier {
  static bool Accepts(const KVxEntryCreateContext& asked) { return asked.entryType == Entry::Meta(); }
};

template <class OfSubject, class OfEntry>
struct KVxEntryQualifier {
  static bool Accepts(const KVxEntryCreateContext& asked) {
    return OfSubject::Accepts(asked) && OfEntry::Accepts(asked);
  }
};

template <class Qualifier, class Builder>
struct KVxEntrySupplier final : KVxEntrySupplierBase {
  bool Qualify(const KVxEntryCreateContext& context) const override { return Qualifier::Accepts(context); }
  KVxEntryBase* Build(KVxEntryCreateContext& context) override { return Builder::Build(context); }
};

// A subject has one entry of a class, which may stand under several parents.
template <class Subject, class Entry>
struct KVxTypedEntryBuilder {
  static KVxEntryBase* Build(const KVxEntryCreateContext& context) {
    const UloRef<Subject> subject(context.subject);
    if (!subject || (!context.parent && !context.arrangement)) return nullptr;
    if (KVxEntryBase* known = context.manager->FindBrowserEntry(subject, Entry::Meta())) {
      if (!context.parent) return nullptr;
      context.parent->AddChild(UloRef<LHxEntry>(known), context.anchor, context.before);
      return known;
    }
    Entry* entry = context.parent
                       ? Ulo::New<Entry>(context.segment, context.parent, subject, context.anchor, context.before)
                       : Ulo::New<Entry>(context.segment, context.arrangement, subject);
    context.manager->MapSubjectToEntry(subject, entry);
    return entry;
  }
};

// These entries are new each time, and whoever asks for them keeps track of them.
template <class Subject, class Entry>
struct PatternOccuranceEntryBuilder {
  static KVxEntryBase* Build(const KVxEntryCreateContext& context) {
    const UloRef<Subject> subject(context.subject);
    if (!subject) return nullptr;
    return Ulo::New<Entry>(context.segment, context.parent, subject, context.index, UloRef<LHxEntry>(), true);
  }
};
template <class Subject, class Entry>
struct PatternPartEntryBuilder {
  static KVxEntryBase* Build(const KVxEntryCreateContext& context) {
    const UloRef<Subject> subject(context.subject);
    return subject ? Ulo::New<Entry>(context.segment, context.parent, subject, UloRef<LHxEntry>(), true) : nullptr;
  }
};
template <class Subject, class Entry>
struct ErrorEntryBuilder {
  static KVxEntryBase* Build(const KVxEntryCreateContext& context) {
    const UloRef<Subject> subject(context.subject);
    return subject ? Ulo::New<Entry>(context.segment, context.parent, subject, context.anchor, context.before)
                   : nullptr;
  }
};
template <class Subject, class Entry>
using ErrorEntryGroupBuilder = ErrorEntryBuilder<Subject, Entry>;
