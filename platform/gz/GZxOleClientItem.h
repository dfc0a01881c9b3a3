#pragma once

#include <cstdint>
#include <string>

#include "hwx/HWxGUID.h"
#include "ulo/UloEvent.h"

class CArchive;

// A document embedded in another one, or linked to it.
class GZxOleClientItem {
 public:
  enum EType { E_Link = 1, E_Embedded = 2 };

  GZxOleClientItem(int number, int type) : number_(number), type_(type) {}

  int GetItemNumber() const { return number_; }
  int GetType() const { return type_; }
  const std::wstring& GetDisplayName(bool) const { return displayName_; }
  void SetDisplayName(std::wstring name, bool) { displayName_ = std::move(name); }
  const HWxGUID& GetClassId() const { return classId_; }
  void SetClassId(const HWxGUID& id) { classId_ = id; }
  int GetUloDbId() const { return databaseId_; }
  void SetUloDbId(int id) { databaseId_ = id; }
  // Everything but the number.
  bool CreateCloneFrom(const GZxOleClientItem* item);

  void Write(CArchive& archive) const;
  [[nodiscard]] bool Read(CArchive& archive);

 private:
  int number_;
  int type_;
  std::wstring displayName_;
  HWxGUID classId_;
  int databaseId_ = 0;
};

// Stands for all embedded documents of one document where they are observed.
class GZxCntrItemObserverManager {};

class GZxCntrItemEvent : public UloEvent {
 public:
  enum ECode : std::uint32_t { E_Added = 0, E_Changed = 1, E_Deleted = 2 };

  GZxCntrItemEvent(const GZxCntrItemObserverManager* source, ECode code, GZxOleClientItem* item)
      : UloEvent(source, code), item_(item) {}
  GZxOleClientItem* GetItem() const { return item_; }

 private:
  GZxOleClientItem* item_;
};

// A file that a document refers to.
class GZxRefdFile {
 public:
  GZxRefdFile(std::wstring displayName, GZxOleClientItem* item) : displayName_(std::move(displayName)), item_(item) {}

  const std::wstring& GetDisplayName(bool) const { return displayName_; }
  GZxOleClientItem* GetClientItem() const { return item_; }

 private:
  std::wstring displayName_;
  GZxOleClientItem* item_;
};

// A linked file that has changed.
class GZxLinkInfo {
 public:
  explicit GZxLinkInfo(int itemNumber) : itemNumber_(itemNumber) {}
  int GetItemNumber() const { return itemNumber_; }

 private:
  int itemNumber_;
};
