#include "Request/CopyPaste/CopyPasteFeatureData.h"

#include <algorithm>
#include <cstring>

#include "Main/Document/KVxFeatureDoc.h"
#include "Main/KVxUtil.h"
#include "Request/Catalog/NewFeatureDocReq.h"
#include "Request/CopyPaste/CopyPasteFeatureRequest.h"
#include "afx/System.h"
#include "gz/GZxClipboard.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxDocUtil.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxDirectFeature.h"
#include "qn/feature/QNxExtraction.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "ulo/UloObjectObserver.h"
#include "ulo/UloTransaction.h"
#include "yl/select/KVxPartSelection.h"

namespace {
constexpr HWxSource Fail{"Request/CopyPasteFeatureData"};
constexpr uint32_t kCannotCopy = 0xE04B5EAE;

// A feature, the steps of a direct edit, or a work plane, axis or point; nothing for anything else.
QNxNodes NodesOf(const SmartPtr<GZxSelection>& selection) {
  const auto* picked = dynamic_cast<const KVxNodeSelection*>(selection.Get());
  const UloRef<QNxNode> node(picked ? picked->GetPick().object : UloRefBase());
  if (const UloRef<QNxDirectFeature> whole(node); whole) return whole->GetChildren();
  return UloRef<QNxFeature>(node) || UloRef<QNxGeometry3>(node) ? QNxNodes{node} : QNxNodes();
}

bool CanBeCopied(const UloRef<QNxNode>& node) { return QNxFeatureExtractionContext::ValidExtractionFeature(node); }

void AddDependents(const UloRef<QNxFragment>& fragment, const QNxNodes& nodes, QNxNodeSet& dependents) {
  (void)fragment->GetAllDependents(nodes, dependents, nullptr);
}
}  // namespace

// Watches the nodes of a copy that still needs them.
class KVxCopyObjectObserver final : public UloObjectObserver {
 public:
  explicit KVxCopyObjectObserver(KVxPasteBufferItem* item) : item_(item) {
    for (const UloRef<QNxNode>& node : item->GetDependentNodes()) {
      UloNotifier::NotifyOnEventTo(
          node, UloEventSet::Of({UloEvent::kDeleted, UloEvent::kDatabaseGoes}, UloNotifier::kPre), this);
    }
  }

  bool OnEvent(const UloEvent* event) override {
    if (event->Event() != UloEvent::kDeleted && event->Event() != UloEvent::kDatabaseGoes) return false;
    KVxPasteBufferServer* server = KVxPasteBufferServer::PasteBufferServer();
    if (item_->KeepWhatIsBuilt()) {
      server->RemoveObserver(item_);  // this is the end of the observer, too
    } else {
      server->DeleteBufferItem(item_);
    }
    return true;
  }

 private:
  KVxPasteBufferItem* item_;
};

// Empties the buffer after an undo, which may take away what was copied.
class KVxCopyTxnObserver final : public UloTxnObserver {
 public:
  HWxResult PostUndo(UloDatabase*) override { return Reduce(); }
  HWxResult PostRedo(UloDatabase*) override { return Reduce(); }

 private:
  static HWxResult Reduce() {
    KVxPasteBufferServer::PasteBufferServer()->DeleteAllBufferItems(false);
    return {};
  }
};

KVxPasteBufferItem::KVxPasteBufferItem(const HWxGUID& guid)
    : guid_(guid.IsNull() ? HWxGUID::New() : guid),
      name_(L"CopyPasteBuffer" + std::to_wstring(m_SessionBufferCount++)) {}

KVxPasteBufferItem::~KVxPasteBufferItem() {
  InternalDeleteDocs(eComplete);
  for (KVxPasteHalf& half : halves_) {
    if (half.made) Ulo::Delete(half.made);
  }
}

bool KVxPasteBufferItem::QualifySelection(const Selections& selections) {
  QNxFeatureExtractionContext context;
  for (const SmartPtr<GZxSelection>& selection : selections) {
    for (const UloRef<QNxNode>& node : NodesOf(selection)) {
      if (!context.AddFeature(node)) return false;
    }
  }
  HWxResultMessageParent quiet;
  const bool isWhole = context.IdentifyNodesToExtract().IsOk();
  quiet.AbortMessages();
  return isWhole;
}

std::unique_ptr<KVxPasteBufferItem> KVxPasteBufferItem::BuildItem(const Selections& selections) {
  QNxNodes nodes;
  for (const SmartPtr<GZxSelection>& selection : selections) {
    std::ranges::copy_if(NodesOf(selection), std::back_inserter(nodes), CanBeCopied);
  }
  if (nodes.empty()) return {};
  std::unique_ptr<KVxPasteBufferItem> item = BuildItem(nodes);
  item->SetDocCopiedFrom(SVxDocUtil::DocumentOf(nodes.front()));
  return item;
}

std::unique_ptr<KVxPasteBufferItem> KVxPasteBufferItem::BuildItem(const QNxNodes& nodes) {
  auto item = std::make_unique<KVxPasteBufferItem>();
  item->GetSelectedNodes() = nodes;
  item->GetDependentFeatures();
  return item;
}

GZxSceneDoc* KVxPasteBufferItem::GetDocCopiedFrom() const {
  return source_ ? SVxDocUtil::DocumentOf(source_) : nullptr;
}

void KVxPasteBufferItem::SetDocCopiedFrom(GZxSceneDoc* document) {
  source_ = document ? document->GetDesignUnit() : nullptr;
}

// Takes along the features on the body of the first selected one, but for what hangs on one that doesn't go along.
void KVxPasteBufferItem::GetDependentFeatures() {
  const QNxNodes& selected = GetSelectedNodes();
  GetDependentNodes() = selected;
  if (selected.empty()) return;
  const auto first =
      std::ranges::find_if(selected, [](const auto& node) { return !UloRef<QNxFeature>(node).IsNull(); });
  const UloRef<QNxBody> body = first == selected.end() ? nullptr : UloRef<QNxFeature>(*first)->GetOutputBody();
  const UloRef<QNxFragment> fragment = selected.front()->GetFragment();
  QNxNodeSet dependents, left;
  AddDependents(fragment, selected, dependents);
  QNxNodes features;
  for (const UloRef<QNxNode>& node : dependents.Nodes()) {
    const UloRef<QNxFeature> feature(node);
    if (!feature || std::ranges::find(selected, node) != selected.end()) continue;
    if (feature->FindAttribute<QNxPlacedNodesAttribute>()) continue;  // its features count by themselves
    if (CanBeCopied(node) && std::ranges::find(feature->GetOutputBodies(), body) != feature->GetOutputBodies().end()) {
      features.push_back(node);
    } else {
      left.Add(node);
      AddDependents(fragment, {node}, left);
    }
  }
  for (const UloRef<QNxNode>& feature : features) {
    if (!left.Contains(feature)) GetDependentNodes().push_back(feature);
  }
}

UloRef<QNxTemplate> KVxPasteBufferItem::GetTemplate(BufferType half) {
  if (Half(half).state == eNotBuilt) BuildTemplates(half);
  return Half(half).state == eBuilt ? UloRef<QNxTemplate>(Half(half).made) : UloRef<QNxTemplate>();
}

void KVxPasteBufferItem::BuildTemplates(int type) {
  const GZxSuspendTranscriptWrites writes(true);
  (void)SVxDocUtil::GetActiveDocument()->ProcessNoTxnRequest(new KVxBuildTemplateRequest(this, type));
}

GZxSceneDoc* KVxPasteBufferItem::DocumentOf(BufferType half) const {
  return Half(half).shown ? SVxDocUtil::DocumentOf(Half(half).shown) : nullptr;
}

GZxSceneDoc* KVxPasteBufferItem::BuildDocument(BufferType half) {
  DeleteDocument(half);
  if (!GetTemplate(half)) return nullptr;
  const GZxSuspendTranscriptWrites writes(true);
  (void)SVxDocUtil::GetActiveDocument()->ProcessNoTxnRequest(new KVxBuildFeatureDocRequest(this, half));
  return DocumentOf(half);
}

void KVxPasteBufferItem::DeleteDocument(BufferType half) {
  if (!DocumentOf(half)) return;
  const GZxSuspendTranscriptWrites writes(true);
  (void)SVxDocUtil::GetActiveDocument()->ProcessNoTxnRequest(new KVxDeleteFeatureDocRequest(this, half));
}

HWxResult KVxPasteBufferItem::InternalBuildTemplates(int type) {
  for (const BufferType half : {eSelected, eDependent}) {
    if ((type & half) && Half(half).state == eNotBuilt) HWX_TRY(BuildTemplate(Half(half)));
  }
  return {};
}

// A node that can't be copied any more would be missing without a word.
HWxResult KVxPasteBufferItem::BuildTemplate(KVxPasteHalf& half) {
  half.state = eInvalid;
  QNxFeatureExtractionContext context;
  for (const UloRef<QNxNode>& node : half.nodes) {
    if (!context.AddFeature(node)) return Fail(kCannotCopy, 503);
  }
  if (!context.IdentifyNodesToExtract().IsOk()) return Fail(kCannotCopy, 511);
  const HWxResult made = context.ExtractFeaturesToTemplate(name_, Ulo::TemplateSegment(), half.made);
  if (made.IsOk()) {
    half.state = eBuilt;
  } else if (half.made) {
    Ulo::Delete(half.made);
  }
  return made;
}

void KVxPasteBufferItem::InternalBuildDocs(GZxSceneDoc* document, int type) {
  for (const BufferType which : {eSelected, eDependent}) {
    KVxPasteHalf& half = Half(which);
    if (!(type & which) || DocumentOf(which) || half.state != eBuilt) continue;
    const GZxSuspendTranscriptWrites silent(false);
    GZxSceneDoc* active = SVxDocUtil::GetActiveDocument();
    const SmartPtr<KVxNewFeatureDocRequest> show = new KVxNewFeatureDocRequest(name_, nullptr, half.made->GetGUID());
    (void)show->Execute(document);  // else there is none
    SVxUtil::GetDocManager()->SetActiveDocument(active);
    GZxSceneDoc* made = show->ResultingFeatureDocument();
    half.shown = made ? made->GetDesignUnit() : nullptr;
  }
}

void KVxPasteBufferItem::InternalDeleteDocs(int type) {
  for (const BufferType which : {eSelected, eDependent}) {
    GZxSceneDoc* document = (type & which) ? DocumentOf(which) : nullptr;
    if (!document) continue;
    const GZxSuspendTranscriptWrites silent(false);
    document->SetQuiet(true);
    SVxUtil::GetDocManager()->CloseDocument(document);
  }
}

bool KVxPasteBufferItem::KeepWhatIsBuilt() {
  if (!IsSelectedTemplateInitialized() && !IsDependentTemplateInitialized()) return false;
  for (KVxPasteHalf& half : halves_) {
    if (half.state != eBuilt) half.state = eInvalid;
  }
  ForgetNodes(eComplete);
  return true;
}

void KVxPasteBufferItem::ForgetNodes(int type) {
  for (const BufferType half : {eSelected, eDependent}) {
    if (type & half) Half(half).nodes.clear();
  }
}

KVxPasteBufferServer::KVxPasteBufferServer() : undo_(std::make_unique<KVxCopyTxnObserver>()) {}
KVxPasteBufferServer::~KVxPasteBufferServer() { DeleteAllBufferItems(true); }

KVxPasteBufferServer* KVxPasteBufferServer::PasteBufferServer() {
  if (!m_pPasteBufferServer) m_pPasteBufferServer = new KVxPasteBufferServer;
  return m_pPasteBufferServer;
}

void KVxPasteBufferServer::Shutdown() { delete std::exchange(m_pPasteBufferServer, nullptr); }

bool KVxPasteBufferServer::QualifySelection(GZxSourceObject* source, const KVxPasteBufferItem::Selections& selections) {
  const bool canCopy = KVxPasteBufferItem::QualifySelection(selections);
  if (canCopy) source->SetIsPopulated(true);
  return canCopy;
}

KVxPasteBufferItem* KVxPasteBufferServer::PopulateClipboardFromPBS(GZxSourceObject* source,
                                                                   const KVxPasteBufferItem::Selections& selections,
                                                                   int type) {
  std::unique_ptr<KVxPasteBufferItem> made = KVxPasteBufferItem::BuildItem(selections);
  if (!made) return nullptr;
  KVxPasteBufferItem* item = AddItemAndObserver(std::move(made), type != KVxPasteBufferItem::eComplete);
  item->BuildTemplates(type);
  KVxCopyPasteFeatureClipboard::PutNodesOnClipboard(source, item);
  return item;
}

KVxPasteBufferItem* KVxPasteBufferServer::PopulatePBSFromClipboard(GZxDataObject* data) {
  KVxPasteBufferItem* item = nullptr;
  return KVxCopyPasteFeatureClipboard::GetNodesFromClipboard(data, item) ? item : nullptr;
}

KVxPasteBufferItem* KVxPasteBufferServer::AddItemAndObserver(std::unique_ptr<KVxPasteBufferItem> item,
                                                             bool withObserver) {
  KVxPasteBufferItem* added = item.get();
  entries_.insert(entries_.begin(),
                  {std::move(item), withObserver ? std::make_unique<KVxCopyObjectObserver>(added) : nullptr});
  Trim();
  return added;
}

void KVxPasteBufferServer::SetPasteBufferDepth(int depth) {
  depth_ = static_cast<size_t>(std::clamp(depth, 1, 10));
  Trim();
}

void KVxPasteBufferServer::Trim() {
  while (entries_.size() > depth_) DeleteBufferItem(entries_.back().item.get());
}

std::vector<KVxPasteBufferServer::Entry>::iterator KVxPasteBufferServer::Find(const KVxPasteBufferItem* item) {
  return std::ranges::find_if(entries_, [item](const Entry& entry) { return entry.item.get() == item; });
}

KVxPasteBufferItem* KVxPasteBufferServer::FindBuffer(const HWxGUID& guid) const {
  const auto found =
      std::ranges::find_if(entries_, [&](const Entry& entry) { return entry.item->BufferGuid() == guid; });
  return found == entries_.end() ? nullptr : found->item.get();
}

void KVxPasteBufferServer::DeleteBufferItem(KVxPasteBufferItem* item) {
  const auto found = Find(item);
  if (found == entries_.end()) return;
  const Entry gone = std::move(*found);  // its documents may ask for the buffer while they close
  entries_.erase(found);
}

void KVxPasteBufferServer::DeleteAllBufferItems(bool all) {
  for (size_t i = 0; i < entries_.size();) {
    KVxPasteBufferItem* item = entries_[i].item.get();
    if (!all && item->KeepWhatIsBuilt()) {
      entries_[i++].observer.reset();
    } else {
      DeleteBufferItem(item);
    }
  }
}

void KVxPasteBufferServer::RemoveObserver(const KVxPasteBufferItem* item) {
  if (const auto found = Find(item); found != entries_.end()) found->observer.reset();
}

namespace KVxCopyPasteFeatureClipboard {
namespace {
uint32_t format = 0;

// Counts of the selected and of all nodes, the item, then the nodes by their addresses, which nobody reads.
struct Head {
  uint32_t selected, dependent;
  HWxGUID guid;
};

// The features that are moved within the browser: the address of their document, their count, and their ids.
bool FindReordered(const HGLOBAL& block, QNxNodes& nodes) {
  uint64_t address = 0;
  uint32_t count = 0;
  constexpr size_t kHead = sizeof address + sizeof count;
  if (GlobalSize(block) < kHead) return false;
  const std::byte* bytes = GlobalLock(block);
  std::memcpy(&address, bytes, sizeof address);
  std::memcpy(&count, bytes + sizeof address, sizeof count);
  if ((GlobalSize(block) - kHead) / sizeof(uint32_t) < count) return false;
  GZxSceneDoc* source = nullptr;
  for (const auto& [_, document] : SVxUtil::GetDocManager()->Documents()) {
    if (reinterpret_cast<std::uintptr_t>(document) == address) source = document;
  }
  const UloRef<QNxPart> part(source ? source->GetDesignUnit() : nullptr);
  const UloRef<QNxFragment> fragment = part ? part->GetFragment() : nullptr;
  if (!fragment) return false;
  QNxFeatureExtractionContext context;
  for (uint32_t i = 0; i < count; ++i) {
    uint32_t id = 0;
    std::memcpy(&id, bytes + kHead + i * sizeof id, sizeof id);
    nodes.push_back(fragment->GetNode(id));
    if (!nodes.back() || !context.AddFeature(nodes.back())) return false;
  }
  return context.IdentifyNodesToExtract().IsOk();
}
}  // namespace

void InitClipboardFormat() {
  if (format) return;
  unsigned number = 0;
  (void)rand_s(&number);
  format = RegisterClipboardFormatW(L"FeaturePasteLocalData:" + std::to_wstring(static_cast<int>(number)));
}

bool PutNodesOnClipboard(GZxSourceObject* source, KVxPasteBufferItem* item) {
  const QNxNodes &selected = item->GetSelectedNodes(), &dependent = item->GetDependentNodes();
  const Head head{static_cast<uint32_t>(selected.size()), static_cast<uint32_t>(dependent.size()), item->BufferGuid()};
  const HGLOBAL block = GlobalAlloc(GHND, sizeof head + 8 * (selected.size() + dependent.size() + 1));
  if (!block) return false;
  std::byte* at = GlobalLock(block);
  std::memcpy(at, &head, sizeof head);
  at += sizeof head;
  const auto put = [&at](uint64_t value) {
    std::memcpy(at, &value, sizeof value);
    at += sizeof value;
  };
  for (const QNxNodes* nodes : {&selected, &dependent}) {
    for (const UloRef<QNxNode>& node : *nodes) put(reinterpret_cast<std::uintptr_t>(node.Get()));
  }
  put(~uint64_t{0});
  source->SetIsPopulated(true);
  source->SetHGlobal(block);
  source->SetClipFormat(format);
  source->SetDropEffect(kDropCopy | kDropMove);
  return true;
}

bool GetNodesFromClipboard(GZxDataObject* data, KVxPasteBufferItem*& item) {
  item = nullptr;
  KVxPasteBufferServer* server = KVxPasteBufferServer::PasteBufferServer();
  const COleDataObject& received = data->GetOleDataObject();
  if (format && received.IsDataAvailable(format)) {
    const HGLOBAL block = received.GetGlobalData(format);
    Head head{};
    if (GlobalSize(block) < sizeof head) return false;
    std::memcpy(&head, GlobalLock(block), sizeof head);
    item = server->FindBuffer(head.guid);
    if (item) data->SetAccepted(true);
    return item;
  }
  const uint32_t reorder = KVxClipboardUtil::GetReorderClipboardFormatId();
  QNxNodes nodes;
  if (!received.IsDataAvailable(reorder) || !FindReordered(received.GetGlobalData(reorder), nodes)) return false;
  item = server->AddItemAndObserver(KVxPasteBufferItem::BuildItem(nodes), true);
  data->SetAccepted(true);
  data->SetDropEffect(kDropCopy);
  return true;
}
}  // namespace KVxCopyPasteFeatureClipboard
