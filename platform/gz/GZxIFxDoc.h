#pragma once

#include <cstdint>
#include <string>

#include "hwx/HWxGUID.h"

class CArchive;
class IUnknown;
class UloDatabase;

// Interface through which the host program handles a document of any kind. The int answers are 0 for failure.
class GZxIFxDoc {
 public:
  virtual ~GZxIFxDoc() = default;

  virtual int OnNewDocument() = 0;
  virtual int OnOpenDocument(const wchar_t* path) = 0;
  virtual int OnSaveDocument(UloDatabase* database) = 0;
  virtual int OnCloseDocument(UloDatabase* database) = 0;
  virtual void DeleteContents() = 0;
  virtual int SaveModified() = 0;
  virtual void Serialize(CArchive& archive) = 0;

  virtual bool IsModified() const = 0;
  virtual void SetModifiedFlag(bool modified = true) = 0;
  virtual void SetPathName(const std::wstring& path) = 0;
  virtual std::wstring GetNewPathName() const = 0;

  virtual std::uint32_t GetDocType() const { return 0; }
  virtual HWxGUID GetTypeInfoGuid() const { return {}; }
  virtual void SetApcHost(void* host) {}
  // The interface with one more reference, which the caller releases; null when the document offers none.
  virtual IUnknown* QueryControllingUnknown() { return nullptr; }
};
