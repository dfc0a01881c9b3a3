#pragma once

#include <string>
#include <vector>

#include "hwx/HWxGuidForIFx.h"
#include "ulo/UloInterfaceOf.h"

class QNxDeselTable;
class QNxPart;

// Answers whether a part heads a family of table-driven parts or is a member of one.
class IFxDesel : public IFxInterface {
 public:
  using Texts = std::vector<std::wstring>;

  virtual bool IsPartFactoryDesel() = 0;
  virtual bool IsCustomMember() = 0;  // a member that was changed by itself
  virtual bool IsCustomUKestrelMember() = 0;
  virtual bool IsPartMemberDesel() = 0;
  virtual bool IsUKestrelFactory() = 0;  // a family of catalog features
  virtual bool GetKeyNames(Texts& names) = 0;
  virtual bool GetKeyValues(Texts& values) = 0;
  virtual bool GetExplicitKeys() = 0;
  virtual bool IsLocked() = 0;  // members follow their family
  virtual bool IsNotEditable() = 0;
};

class QNxIFxDesel : public UloInterfaceOf<IFxDesel> {
 public:
  static constexpr HWxGUID guidFactoryStandardIcon = HWxGUID::FromName("QNxIFxDesel::guidFactoryStandardIcon");
  static constexpr HWxGUID guidMemberStandardIcon = HWxGUID::FromName("QNxIFxDesel::guidMemberStandardIcon");
  static constexpr HWxGUID guidCustomStandardIcon = HWxGUID::FromName("QNxIFxDesel::guidCustomStandardIcon");

  QNxIFxDesel() : UloInterfaceOf(HWxGuidForIFxDesel()) {}

  bool IsPartFactoryDesel() override;
  // Members here are locked and follow their row: only a host lets one be changed by itself.
  bool IsCustomMember() override { return false; }
  bool IsCustomUKestrelMember() override { return false; }
  bool IsPartMemberDesel() override;
  bool IsUKestrelFactory() override;
  bool GetKeyNames(Texts& names) override;
  bool GetKeyValues(Texts& values) override;
  bool GetExplicitKeys() override;
  bool IsLocked() override { return IsPartMemberDesel(); }
  bool IsNotEditable() override { return IsPartMemberDesel(); }

 private:
  UloRef<QNxPart> Part() const;
  UloRef<QNxDeselTable> Table() const;
};
