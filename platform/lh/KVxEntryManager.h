#pragma once

#include <unordered_map>
#include <vector>

#include "lh/KVxEntryBase.h"

class KVxEntryManager;
class LHxArrangement;
class QNxBody;
class QNxComputeContext;
class QNxPart;

// A request for an entry, as its maker gets it. The manager and the segment are set by MakeBrowserEntry.
struct KVxEntryCreateContext {
  KVxEntryManager* manager = nullptr;
  UloSegment* segment = nullptr;
  UloRef<UloIDed> subject;
  const UloMetaType* subjectType = nullptr;  // the subject's class, or one that it is to be taken for
  bool exactEntryType = false;
  const UloMetaType* entryType = nullptr;  // null: any
  UloRef<LHxArrangement> arrangement;
  UloRef<LHxEntry> parent;
  bool before = true;  // in front of the anchor, not behind it
  UloRef<LHxEntry> anchor;
  uint32_t index = 0;
};

struct KVxEntryFindContext {
  UloRef<UloIDed> subject;
  bool exactEntryType = false;
  const UloMetaType* entryType = nullptr;  // null: any
};

// Makes the entries of a kind of subject.
struct KVxEntrySupplierBase {
  virtual ~KVxEntrySupplierBase() = default;
  virtual bool Qualify(const KVxEntryCreateContext& context) const = 0;
  virtual KVxEntryBase* Build(KVxEntryCreateContext& context) = 0;
};

// The list of a part's entries by their subjects; it keeps them in line with the part.
class KVxEntryManager final : public UloIDed {
  ULO_PERSISTENT(KVxEntryManager, UloIDed, 0)

 public:
  explicit KVxEntryManager(const UloRef<QNxPart>& part);

  // Entries follow the part from here on, at once.
  void Start();
  const UloRef<QNxPart>& GetObservingPart() const { return part_; }
  // While it is not empty only these bodies are listed.
  const std::vector<UloRef<QNxBody>>& GetBodies() const { return bodies_; }

  // Suppliers are kept for the life of the process; the first that qualifies builds.
  static void AddEntrySupplier(KVxEntrySupplierBase* supplier);
  KVxEntryBase* MakeBrowserEntry(KVxEntryCreateContext& context);  // null when there is no entry for it

  // Finds the entries of a subject, in the order of mapping.
  void FindBrowserEntry(const KVxEntryFindContext& context, std::vector<KVxEntryBase*>& entries) const;
  KVxEntryBase* FindBrowserEntry(const UloRef<UloIDed>& subject, const UloMetaType* type = nullptr) const;  // the first
  void MapSubjectToEntry(const UloRef<UloIDed>& subject, const UloRef<KVxEntryBase>& entry);
  // The entry shows another subject, and is found by it.
  void ChangeSubject(const UloRef<KVxEntryBase>& entry, const UloRef<UloIDed>& subject);
  void RemoveEntryMapping(const UloRef<KVxEntryBase>& entry);

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(part_);
    a(entries_);
    a(started_);
    a(bodies_);
  }

 protected:
  void Appeared() override;

 private:
  friend class KVxRowPlaces;

  // Hears of the part and of the end of subjects. What it is registered for follows from the fields.
  class Observer final : public UloObjectObserver {
   public:
    explicit Observer(KVxEntryManager& manager) : manager_(manager) {}
    bool OnEvent(const UloEvent* event) override;

   private:
    KVxEntryManager& manager_;
  };

  KVxEntryManager() = default;
  void Follow(const UloRef<QNxNode>& node);
  void FollowUpdate(const QNxComputeContext& update);
  void TouchEntriesOf(const UloRef<UloIDed>& subject, KVxEntryBase::ETouchHint hint = KVxEntryBase::E_All);
  KVxEntryBase* EntryOf(const UloRef<QNxNode>& node);
  // Bodies are listed by their folders and below the features that use them, not by their browser parents.
  static bool PlacesItself(const UloRef<UloIDed>& node);

  UloField<UloRef<QNxPart>> part_;
  UloField<std::unordered_map<UloRef<UloIDed>, std::vector<UloRef<KVxEntryBase>>>> entries_;
  UloField<bool> started_;
  UloField<std::vector<UloRef<QNxBody>>> bodies_;
  Observer observer_{*this};
};
