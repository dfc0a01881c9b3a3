/*
 * Builds the small document the entry tests run in. The part lives in the design segment; the
 * document manager, arrangement, entry manager and entries live in the browser segment. The root
 * entry comes from the manager, which asks the supplier whether it takes the part and lets it
 * build the entry; further entries come from Make and have no node. Transacting starts only when
 * all this stands.
 */
#include "Browser.h"

#include "qn/browser/QNxBrowserNodes.h"
#include "ulo/UloStream.h"
#include "zo/handles/ZOxENTITY.h"

ULO_REGISTER(NodeEntry)

namespace {
struct NodeSupplier final : KVxEntrySupplierBase {
  bool Qualify(const KVxEntryCreateContext& context) const override {
    // Derived node classes are taken too, but the stop node's class itself is excluded.
    return QNxNode::Meta()->IsMetaBaseOf(context.subjectType) && context.subjectType != QNxStopNode::Meta();
  }
  KVxEntryBase* Build(KVxEntryCreateContext& context) override {
    const UloRef<QNxNode> node(context.subject);
    // With a parent the entry takes its place beside the anchor; without one it hangs on the
    // arrangement, as the root does.
    auto* entry = context.parent
                      ? Ulo::New<NodeEntry>(context.segment, context.parent, node, context.anchor, context.before)
                      : Ulo::New<NodeEntry>(context.segment, context.arrangement, node);
    context.manager->MapSubjectToEntry(node, entry);
    return entry;
  }
};
}  // namespace

bool NodeEntry::OnEvent(const UloEvent* event) {
  if (auto* child = dynamic_cast<const LHxChildEvent*>(event)) {
    // Keeps the class as seen at the time of the event, which tells whether the child was already
    // complete. Child events end here and do not reach the base class.
    heard.emplace_back(event->Event(), child->GetChild().TypeOf());
    return false;
  }
  return KVxEntryFrame::OnEvent(event);
}

Browser::Browser() {
  // The constructor runs for each test, but the static registers the supplier once per process.
  static bool supplied = (KVxEntryManager::AddEntrySupplier(new NodeSupplier), true);
  (void)supplied;
  part = UloRef<QNxPart>(Ulo::New<QNxPart>(design, L"Part", nullptr, ZOxBODY(), false, false));
  documents = UloRef<LHxDocManager>(Ulo::New<LHxDocManager>(segment));
  arrangement = UloRef<LHxArrangement>(Ulo::New<LHxArrangement>(segment, documents, L"KvDefault"));
  manager = UloRef<KVxEntryManager>(Ulo::New<KVxEntryManager>(segment, part));
  KVxEntryCreateContext context;
  context.subject = part;
  context.subjectType = part->GetMeta();
  context.arrangement = arrangement;
  root = UloRef<NodeEntry>(UloRef<KVxEntryBase>(manager->MakeBrowserEntry(context)));
  manager->Start();
  database.StartTransacting();
}

UloRef<NodeEntry> Browser::Make(const UloRef<LHxEntry>& parent, const UloRef<LHxEntry>& anchor, bool before) {
  return UloRef<NodeEntry>(Ulo::New<NodeEntry>(Ulo::SegmentOf(parent), parent, nullptr, anchor, before));
}

std::vector<std::wstring> Browser::Labels(const UloRef<LHxEntry>& parent) const {
  std::vector<std::wstring> labels;
  const LHxContext context;
  for (const UloRef<LHxEntry>& child : parent->Children(context)) labels.push_back(child->Text(context));
  return labels;
}
