#pragma once

#include <list>
#include <memory>
#include <string>
#include <vector>

#include "afx/SmartPtr.h"
#include "hwx/HWxGUID.h"
#include "hwx/HWxResult.h"
#include "qn/feature/QNxTemplate.h"
#include "qn/node/QNxFragment.h"

class GZxDataObject;
class GZxSceneDoc;
class GZxSelection;
class GZxSourceObject;
class KVxCopyObjectObserver;
class KVxCopyTxnObserver;

// A copy of features. Its templates hold all that is pasted, so the part it comes from may change or close.
class KVxPasteBufferItem {
 public:
  using Selections = std::list<SmartPtr<GZxSelection>>;
  // Two halves: the selected nodes, and these with all that depends on them. Where a type is asked for, both may be
  // added up.
  enum BufferType : int { eSelected = 1, eDependent = 2, eComplete = 3 };
  static inline int m_SessionBufferCount = 1;  // in the name of the next copy

  explicit KVxPasteBufferItem(const HWxGUID& guid = {});  // a new one for none
  KVxPasteBufferItem(const KVxPasteBufferItem&) = delete;
  KVxPasteBufferItem& operator=(const KVxPasteBufferItem&) = delete;
  ~KVxPasteBufferItem();

  // Whether a selection can be copied, and the copy of what can be; null when nothing is.
  static bool QualifySelection(const Selections& selections);
  static std::unique_ptr<KVxPasteBufferItem> BuildItem(const Selections& selections);
  static std::unique_ptr<KVxPasteBufferItem> BuildItem(const QNxNodes& nodes);

  const HWxGUID& BufferGuid() const { return guid_; }
  const std::wstring& BufferName() const { return name_; }
  GZxSceneDoc* GetDocCopiedFrom() const;  // null when it is closed or unknown
  void SetDocCopiedFrom(GZxSceneDoc* document);

  QNxNodes& GetSelectedNodes() { return Half(eSelected).nodes; }
  QNxNodes& GetDependentNodes() { return Half(eDependent).nodes; }
  void ClearSelectedNodes() { GetSelectedNodes().clear(); }
  void ClearDependentNodes() { GetDependentNodes().clear(); }
  void GetDependentFeatures();  // finds the dependent nodes of the selected ones

  // Made when they are first asked for; null when that fails. A line of the transcript makes them again.
  UloRef<QNxTemplate> GetSelectedTemplate() { return GetTemplate(eSelected); }
  UloRef<QNxTemplate> GetDependentTemplate() { return GetTemplate(eDependent); }
  void BuildSelectedTemplate() { BuildTemplates(eSelected); }
  void BuildDependentTemplate() { BuildTemplates(eDependent); }
  void BuildCompleteData() { BuildTemplates(eComplete); }
  void BuildTemplates(int type);
  bool IsSelectedTemplateInitialized() const { return Half(eSelected).state == eBuilt; }
  bool IsDependentTemplateInitialized() const { return Half(eDependent).state == eBuilt; }
  // A template that is not valid is not made any more.
  bool ValidSelectedTemplate() const { return Half(eSelected).state != eInvalid; }
  bool ValidDependentTemplate() const { return Half(eDependent).state != eInvalid; }
  void InvalidateSelectedTemplate() { Half(eSelected).state = eInvalid; }
  void InvalidateDependentTemplate() { Half(eDependent).state = eInvalid; }

  // Documents that show the features, for a dialog
  GZxSceneDoc* SelectedDoc() const { return DocumentOf(eSelected); }
  GZxSceneDoc* DependentDoc() const { return DocumentOf(eDependent); }
  GZxSceneDoc* BuildSelectedDoc() { return BuildDocument(eSelected); }
  GZxSceneDoc* BuildDependentDoc() { return BuildDocument(eDependent); }
  void DeleteSelectedDoc() { DeleteDocument(eSelected); }
  void DeleteDependentDoc() { DeleteDocument(eDependent); }

  // Steps of the requests for the above.
  HWxResult InternalBuildTemplates(int type);
  void InternalBuildDocs(GZxSceneDoc* document, int type);
  void InternalDeleteDocs(int type);

  // The sources have changed or are gone: what is built stays. False when nothing is.
  bool KeepWhatIsBuilt();
  void ForgetNodes(int type);

 private:
  enum EState { eNotBuilt, eBuilt, eInvalid };
  struct KVxPasteHalf {
    EState state = eNotBuilt;
    QNxNodes nodes;
    UloRef<QNxComplexTemplate> made;
    UloRef<UloIDed> shown;  // the part of its document, which anybody may close
  };
  KVxPasteHalf& Half(int type) { return halves_[type == eDependent]; }
  const KVxPasteHalf& Half(int type) const { return halves_[type == eDependent]; }
  UloRef<QNxTemplate> GetTemplate(BufferType half);
  HWxResult BuildTemplate(KVxPasteHalf& half);
  GZxSceneDoc* DocumentOf(BufferType half) const;
  GZxSceneDoc* BuildDocument(BufferType half);
  void DeleteDocument(BufferType half);

  HWxGUID guid_;
  std::wstring name_;
  KVxPasteHalf halves_[2];
  UloRef<UloIDed> source_;  // the part copied from
};

// The last copies of this process, the newest first.
class KVxPasteBufferServer {
 public:
  using BufferType = KVxPasteBufferItem::BufferType;

  static KVxPasteBufferServer* PasteBufferServer();
  static bool IsPastBufferServerValid() { return m_pPasteBufferServer; }  // it is made when it is first asked for
  static void Shutdown();
  ~KVxPasteBufferServer();

  // Copies what is selected, and hands it to the clipboard.
  bool QualifySelection(GZxSourceObject* source, const KVxPasteBufferItem::Selections& selections);
  KVxPasteBufferItem* PopulateClipboardFromPBS(GZxSourceObject* source,
                                               const KVxPasteBufferItem::Selections& selections, int type);
  // The copy that the clipboard stands for; null when there is none any more.
  KVxPasteBufferItem* PopulatePBSFromClipboard(GZxDataObject* data);
  bool QualifyPaste(GZxDataObject* data) { return PopulatePBSFromClipboard(data) != nullptr; }

  // Adds a copy, for which the oldest makes room. One that is observed goes with its nodes as long as it has no
  // template.
  KVxPasteBufferItem* AddItemAndObserver(std::unique_ptr<KVxPasteBufferItem> item, bool withObserver);
  void SetPasteBufferDepth(int depth);  // 1 to 10
  KVxPasteBufferItem* FindBuffer(const HWxGUID& guid) const;
  KVxPasteBufferItem* operator[](size_t index) const {
    return index < entries_.size() ? entries_[index].item.get() : nullptr;
  }
  KVxPasteBufferItem* CurrentPasteBuffer() const { return (*this)[0]; }
  size_t Size() const { return entries_.size(); }
  void DeleteBufferItem(KVxPasteBufferItem* item);
  // Deletes the copies; without `all` those stay that have a template.
  void DeleteAllBufferItems(bool all);
  void RemoveObserver(const KVxPasteBufferItem* item);

 private:
  friend class KVxCopyObjectObserver;
  struct Entry {
    std::unique_ptr<KVxPasteBufferItem> item;
    std::unique_ptr<KVxCopyObjectObserver> observer;
  };
  KVxPasteBufferServer();
  std::vector<Entry>::iterator Find(const KVxPasteBufferItem* item);
  void Trim();

  static inline KVxPasteBufferServer* m_pPasteBufferServer = nullptr;

  std::vector<Entry> entries_;
  size_t depth_ = 3;
  std::unique_ptr<KVxCopyTxnObserver> undo_;
};

// How the clipboard names a copy. Only this process knows the format; what other processes write isn't read.
namespace KVxCopyPasteFeatureClipboard {
void InitClipboardFormat();
bool PutNodesOnClipboard(GZxSourceObject* source, KVxPasteBufferItem* item);
// Features that are moved within the browser can be pasted, too: they are copied then.
bool GetNodesFromClipboard(GZxDataObject* data, KVxPasteBufferItem*& item);
}  // namespace KVxCopyPasteFeatureClipboard
