#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "hwx/HWxGUID.h"
#include "hwx/HWxPath.h"
#include "hwx/HWxResult.h"
#include "hwx/HWxScopedValue.h"
#include "others/ufr/UFRxReference.h"
#include "ulo/Ulo.h"
#include "ulo/UloStream.h"

class GZxSceneDoc;
class UFRxInstance;
class UFRxRep;

// While one lives, no notification field changes.
struct UFRxNotificationPreventer : HWxScopedValue<UFRxNotificationPreventer, bool> {
  using HWxScopedValue::HWxScopedValue;
};

// Tells the users of a component that something of it changed.
struct UFRxNotificationField {
  enum ENumber : std::uint32_t { kShapeChangePending = 16, kMeshBodies = 17 };

  bool cumulative = false;
  HWxGUID revision;

  bool CumulativeBool() const { return cumulative; }
  bool operator==(const UFRxNotificationField&) const = default;
  template <class V>
  void Members(V visit) {
    visit(cumulative);
    visit(revision);
  }
};

// Settings that assemblies take over from a component
class UFRxCompSettings {
 public:
  std::uint32_t GetDefaultBOMStructure() const { return defaultBOMStructure_; }  // how bills of materials list it
  void SetDefaultBOMStructure(std::uint32_t structure) { defaultBOMStructure_ = structure; }

 protected:
  UloField<std::uint32_t> defaultBOMStructure_;
};

// The record of a document's component that other documents can read.
class UFRxComponent : public UloIDed, public UFRxCompSettings {
  ULO_PERSISTENT(UFRxComponent, UloIDed, 1)

 public:
  GZxSceneDoc* SceneDoc(int = 1) const;

  UFRxNotificationField Field(std::uint32_t number) const;
  void SetCumulativeBool(std::uint32_t number, bool value);
  void RevLocalGuid(std::uint32_t number);
  void Notfn_ClearShapeChangePending() { SetCumulativeBool(UFRxNotificationField::kShapeChangePending, false); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(fields_);
    a.Since(1, defaultBOMStructure_, std::uint32_t{0});
  }

 private:
  UloField<std::unordered_map<std::uint32_t, UFRxNotificationField>> fields_;
};

struct UFRxRepKey {
  explicit UFRxRepKey(std::uint32_t id) : id(id) {}
  std::uint32_t id;
};

struct UFRxFactoryRow {
  std::wstring name;
};

// The file of a document. The file of a table-driven part family is a factory, whose members are files of their own.
class UFRxDocument : public UloIDed {
  ULO_PERSISTENT(UFRxDocument, UloIDed, 0)

 public:
  static bool IsSuitableUserName(const std::wstring& name);
  // The file at a place, opened when it is not; null when there is none.
  static UFRxDocument* OpenExplicitlyOrFind(const HWxPathLocation& place, int option);

  HWxPath Path() const;
  UFRxRep* GetRep(UFRxRepKey key, bool load) const;  // null for an unknown key
  UFRxRep* LastActiveRep() const;
  UFRxRep* Persist_EditingRep() const { return LastActiveRep(); }
  bool Persist_MigratingToUFRx() const { return false; }  // there are no files of an older form

  bool IsFactory() const { return role_ == kFactory; }
  bool IsFactoryMember() const { return role_ == kMember; }
  bool IsFactoryModified() const { return modified_; }
  void CreateFactory(UFRxRep* rep) { role_ = kFactory; }
  // Rows are named by the member table.
  void SetFactoryRows(std::vector<std::wstring> names);
  std::optional<UFRxFactoryRow> GetFactoryRow(const std::wstring& name) const;
  void MakeFactoryMember(const UFRxFactoryRow& row);
  void MemberInitializationComplete() {}  // tells the factory that the member can be placed; nobody waits for it
  const std::wstring& GetFactoryOrRow() const { return factory_; }
  void MakeFactoryMember_MigratingToUFRx(const UFRxDocument* factory);
  void MakeFactoryMember_MigratingToUFRx(const HWxPathLocation& factory);

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(role_);
    a(modified_);
    a(rows_);
    a(factory_);
  }

 private:
  enum ERole : std::uint8_t { kPlain, kFactory, kMember };

  UloField<std::uint8_t> role_;
  UloField<bool> modified_;
  UloField<std::vector<std::wstring>> rows_;  // of a factory
  UloField<std::wstring> factory_;            // of a member: the factory's path or its own row
};

using UFRxFactory = UFRxDocument;  // the file of a family is its factory

// The reference of a rep to another file.
class UFRxInstance : public UloIDed {
  ULO_PERSISTENT(UFRxInstance, UloIDed, 2)

 public:
  UFRxInstance(std::uint32_t id, const HWxPathLocation& place, std::uint32_t repId);

  std::uint32_t Id() const { return id_; }
  std::uint32_t RepID() const { return repId_; }
  HWxPathLocation PathLoc() const { return HWxPathLocation(HWxPath(path_)); }
  bool Unresolved() const;  // its file is missing
  bool Suppressed() const { return suppressed_; }
  void SetSuppressed(bool suppressed) { suppressed_ = suppressed; }
  UFRxDocument* RefdDocument() const;  // null when the file is not open
  // Finds its file, and refers to it from then on.
  UFRxFileSearch::EResolution FindFile(UFRxFileSearch& search);
  UFRxReference Reference() const { return {path_, fromDocument_, database_}; }
  void ReferFrom(const std::wstring& document);

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(id_);
    a(path_);
    a(repId_);
    a(suppressed_);
    a.Since(1, database_, HWxGUID());
    a.Since(2, fromDocument_, std::wstring());
  }

 protected:
  void Appeared() override;
  void Vanished() override;

 private:
  UFRxInstance() = default;

  UloField<std::uint32_t> id_;
  UloField<std::wstring> path_;
  UloField<std::uint32_t> repId_;
  UloField<bool> suppressed_;
  UloField<HWxGUID> database_;
  UloField<std::wstring> fromDocument_;
};

// The representation of a file that a document holds, with its references to other files.
class UFRxRep : public UloIDed {
  ULO_PERSISTENT(UFRxRep, UloIDed, 0)

 public:
  static constexpr std::uint32_t kId = 1;

  // The records of an open document. A new document gets them by Create.
  static UFRxRep* Find(const UloDatabase* database);
  static UFRxRep* Create(UloDatabase* database);

  UFRxDocument* Document() const { return document_.Get().Get(); }
  UFRxComponent* Component() const { return component_.Get().Get(); }
  GZxSceneDoc* SceneDoc(int = 1) const;
  UloDatabase* Database(bool activate = false) const { return Ulo::DatabaseOf(this); }

  UFRxInstance* AddInstance(const HWxPathLocation& place, std::uint32_t repId = kId);
  UFRxInstance* FindInstance(std::uint32_t id) const;  // null for an unknown id
  void GetRefdDocFileIDs(std::vector<std::uint32_t>& ids, bool, bool, bool) const;
  // Finds the file of an instance; false when it is missing.
  bool ResolveFile(std::uint32_t id, int& resolution, bool) const;
  bool ResolveFiles() const;                               // all; true when one has another name or place now
  static bool RefdFilesResolved(const UFRxRep* rep, int);  // no file is missing
  void ReferFrom(const std::wstring& document) const;      // files are looked for as seen from there
  std::vector<UFRxRep*> GetInstancedReps() const;          // of open documents that refer to this file

  bool IsSubstitute() const { return substitute_; }
  void SetSubstitute(bool substitute) { substitute_ = substitute; }
  bool IsMemberDeleting() const { return memberDeleting_; }
  void SetMemberDeleting(bool deleting) { memberDeleting_ = deleting; }
  bool AllInstancesShouldBeDisabled() const { return false; }  // opened without what it refers to; none are

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(document_);
    a(component_);
    a(instances_);
    a(substitute_);
    a(memberDeleting_);
  }

 private:
  UloField<UloRef<UFRxDocument>> document_;
  UloField<UloRef<UFRxComponent>> component_;
  UloField<std::vector<UloRef<UFRxInstance>>> instances_;
  UloField<bool> substitute_;
  UloField<bool> memberDeleting_;
};

// Way to a referenced file by the ids of instances.
class UFRxPassiveOccPath {
 public:
  UFRxPassiveOccPath() = default;
  explicit UFRxPassiveOccPath(std::uint32_t instance) : ids_{instance} {}

  const std::vector<std::uint32_t>& Ids() const { return ids_; }
  std::vector<UFRxInstance*> ActiveOccPath(const UFRxRep* rep) const;  // empty when an id is unknown

  bool operator==(const UFRxPassiveOccPath&) const = default;
  template <class V>
  void Members(V visit) {
    visit(ids_);
  }

 private:
  std::vector<std::uint32_t> ids_;
};

namespace UFRx {
std::wstring FileNameAndExt(std::wstring_view path);

// The records of the document that an object, reference or segment is in; null outside documents.
template <class Object>
UFRxRep* RepOf(const Object& object) {
  return UFRxRep::Find(Ulo::DatabaseOf(object));
}
template <class Object>
UFRxDocument* DocumentOf(const Object& object) {
  UFRxRep* rep = RepOf(object);
  return rep ? rep->Document() : nullptr;
}
template <class Object>
UFRxComponent* ComponentOf(const Object& object) {
  UFRxRep* rep = RepOf(object);
  return rep ? rep->Component() : nullptr;
}
}  // namespace UFRx
