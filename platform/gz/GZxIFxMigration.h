#pragma once

#include <cstdint>
#include <vector>

#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxResult.h"
#include "hwx/HWxVersionInfo.h"
#include "ulo/UloInterfaceOf.h"

class GZxIFxMigration;
class GZxSceneDoc;

class GZxImplementor {
 public:
  virtual ~GZxImplementor() = default;

 protected:
  explicit GZxImplementor(bool) {}
};

// Brings documents of older versions up to date when all their data is there.
class GZxIFxMigrationImplementor : public GZxImplementor {
 public:
  virtual void Migrate(HWxResult& result, GZxIFxMigration& migration) = 0;

 protected:
  using GZxImplementor::GZxImplementor;
};

class IFxMigration : public IFxInterface {
 public:
  enum EKind : std::int32_t { E_Rebuild = 1, E_RebuildFully = 2, E_LeaveAlone = 8 };

  virtual GZxSceneDoc* Document() const = 0;
  virtual void AddImplementor(GZxIFxMigrationImplementor* implementor) = 0;
  virtual bool IsOfKind(std::int32_t kind) const = 0;
  virtual bool IsSanctioned() const = 0;
};

// State of a migration; only a document that is being migrated has it.
class GZxIFxMigration : public UloInterfaceOf<IFxMigration> {
 public:
  explicit GZxIFxMigration(GZxSceneDoc* document) : UloInterfaceOf(HWxGuidForIFxMigration()), document_(document) {}

  GZxSceneDoc* Document() const override { return document_; }
  void AddImplementor(GZxIFxMigrationImplementor* implementor) override { implementors_.push_back(implementor); }
  bool IsOfKind(std::int32_t kind) const override { return (kinds_ & kind) != 0; }
  void SetKind(std::int32_t kind) { kinds_ |= kind; }
  bool IsSanctioned() const override { return sanctioned_; }
  void SetSanctioned(bool sanctioned) { sanctioned_ = sanctioned; }
  HWxVersionInfo GetStoredVersion() const;  // of the document

  // Each implementor once; what fails is told to the user and does not keep the document from opening.
  void Run();

 private:
  GZxSceneDoc* document_;
  std::vector<GZxIFxMigrationImplementor*> implementors_;
  std::int32_t kinds_ = 0;
  bool sanctioned_ = false;
};
