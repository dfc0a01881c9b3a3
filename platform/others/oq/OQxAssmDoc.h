#pragma once

#include <deque>

#include "gz/GZxBorrowedDocument.h"
#include "gz/GZxSegWrapper.h"
#include "others/ufr/UFRxShape.h"
#include "yl/YLxSceneDoc.h"

class QNxAssembly;
class QNxComponent;
class QNxComponentInstance;
class WrgMatrix3d;

// An assembly: parts and other assemblies in their places, each from a file of its own. Those files are open as long as
// it is; what is missing leaves its place empty.
class OQxAssmDoc final : public YLxSceneDoc {
  AFX_RUNTIME_CLASS(OQxAssmDoc, YLxSceneDoc)
 public:
  explicit OQxAssmDoc(GZxIFxDocProvider* provider = nullptr);

  // Puts a component into an assembly. Refused when the assembly would contain itself, also by way of others.
  static HWxResult Insert(const UloRef<QNxAssembly>& assembly, const UloRef<QNxComponent>& component,
                          const WrgMatrix3d& place, UloRef<QNxComponentInstance>& instance);
  HWxResult Insert(const std::wstring& file, const WrgMatrix3d& place, UloRef<QNxComponentInstance>& instance);

  UloRef<QNxAssembly> GetAssembly() const;
  UFRxShape GetShape() const;
  UloRef<QNxDesignUnit> GetDesignUnit() override;
  UloRef<QNxDesignUnit> GetPrimaryDesignUnit() override { return GetDesignUnit(); }
  UloRef<TQxGroupNode> GetSceneRoot() override;
  UloRef<TQxGroupNode> GetPrimarySceneRoot() override { return GetSceneRoot(); }
  UloSegment* GetGraphicsSegment() override { return graphics_.Segment(); }
  UloRef<QNxUnitManager> GetUnitMgr() override;

  bool CreateInitialData() override;
  bool Resolve() override;
  bool InitializeOnOpen(GZxOpenFileOptions* options) override;
  HWxResult OnPreSave(const std::wstring& path) override;
  void OnStartingSave() override;

 private:
  void OpenComponents();
  void SaveComponents() const;

  GZxSegWrapper data_, graphics_;
  std::deque<GZxBorrowedDocument> components_;
};
