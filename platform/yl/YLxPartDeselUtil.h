#pragma once

#include <array>
#include <string>
#include <vector>

#include "hwx/HWxResult.h"
#include "ulo/UloIDed.h"

class GZxSceneDoc;
class QNxComponent;
class QNxDerivedPart;
class QNxDeselTable;
class QNxDeselTableNode;
class QNxFeature;
class QNxFragment;
class QNxNodeSet;
class QNxReal;
class QNxUnitManager;
class UloDatabase;

// Names for the members of a part family: the factory's name and a number.
class YLxCompNamingScheme : public UloIDed {
  ULO_PERSISTENT(YLxCompNamingScheme, UloIDed, 0)

 public:
  explicit YLxCompNamingScheme(GZxSceneDoc* factory);

  std::uint32_t GetDigitCount() const { return digits_; }
  void SetDigitCount(std::uint32_t digits) { digits_ = digits; }
  // The next names that no member has: of its file and in the table.
  void GetNewNames(const QNxDeselTable* table, std::wstring& name, std::wstring& memberName, UloDatabase* = nullptr);

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(prefix_);
    a(digits_);
    a(last_);
  }

 private:
  YLxCompNamingScheme() = default;

  UloField<std::wstring> prefix_;
  UloField<std::uint32_t> digits_{2};
  UloField<std::uint32_t> last_;
};

// Table-driven part families: a table of the document has a row for each member. Row 0 holds the headings.
class YLxPartDeselUtil {
 public:
  // The members that an edit applies to: 0 outside a family, 1 with IsFactoryEdit the family's factory.
  static int GetEditScope() { return editScope_; }
  static bool IsFactoryEdit(GZxSceneDoc* document) { return factoryEdit_; }
  static void SetEditScope(int scope, bool factoryEdit);

  // The table of the document, null without a family, and its active row.
  static QNxDeselTable* GetTableAndDefaultRow(GZxSceneDoc* document, int* row);
  // The same, only while edits are written into the table.
  static QNxDeselTable* GetTableInEditScope(GZxSceneDoc* document, int* row) {
    return GetEditScope() ? GetTableAndDefaultRow(document, row) : nullptr;
  }
  static QNxDeselTable* FindDeselTable(GZxSceneDoc* document) { return GetTableAndDefaultRow(document, nullptr); }
  static UloRef<QNxDeselTableNode> FindTopLevelTableNode(const UloRef<QNxFragment>& fragment);
  static UloRef<QNxDerivedPart> GetDerivedPart(const UloRef<QNxComponent>& member);  // of its family; null for none
  static void UpdateUFRxFactoryRows(GZxSceneDoc* document, QNxDeselTable* table);
  static void BreakLinkOnOpen(GZxSceneDoc* document);  // of a member that its family gives up
  static void SyncTableOnOpen(GZxSceneDoc* document);  // the file of a family names the members of its table again

  static int GetMemberNameCol(const QNxDeselTable* table);  // negative for none
  static int GetDefaultRow(const QNxDeselTable* table);     // -1 for none
  static std::wstring GetRowName(const QNxDeselTable* table, int row);
  static void SetColumnLabel(QNxDeselTable* table, int column, const std::wstring& label, bool = true);
  // Negative when there is none.
  static int FindRowMatchingTheseKeys(const QNxDeselTable* table, const std::vector<std::wstring>& values,
                                      const std::vector<std::wstring>& names);

  // Makes a column by which members can leave a new feature out.
  static void CreateNewExcludablePostExecute(GZxSceneDoc* document, const std::wstring& feature,
                                             const std::wstring& computed, const std::wstring& suppressed);

  // Takes the names of a factory's members; installed by the library that knows files.
  static inline void (*s_tellFactoryRows)(GZxSceneDoc* document, std::vector<std::wstring> names) = nullptr;

  // Deletes the column of a feature that was deleted. False when it has none.
  static bool VacuumColumn(const std::wstring& feature, QNxDeselTable* table);

  // An edit of a parameter writes the text that it has now into the active row, when that is not the text of before.
  // In an edit of the whole family all rows get it that had the text of before.
  static void GetParameterValue(const UloRef<QNxReal>& parameter, std::wstring& text,
                                const UloRef<QNxUnitManager>& units);
  static void AutoCaptureParameter(const UloRef<QNxReal>& parameter, const std::wstring& before, QNxDeselTable* table,
                                   int row, const UloRef<QNxUnitManager>& units);
  // The same for any other value, in the column of that name.
  static bool AutoCaptureValue(QNxDeselTable* table, int row, const std::wstring& column, const std::wstring& text,
                               const std::wstring& before);
  // A property of the document has another value: it stands in the active row, when the table has a column for it.
  static void ModifyRowProperty(GZxSceneDoc* document, const std::wstring& category, const std::wstring& name,
                                const std::wstring& value);

  // The features that members can leave out, and the end of their columns' names when the document shows a flat
  // pattern.
  static void GetConfigurableFeatures(const UloRef<QNxFragment>& fragment, QNxNodeSet& features);
  static std::wstring GetFlatOpStrIfNeeded(GZxSceneDoc* document);
  // The same for the kind of a thread: family, size, designation, class and hand, each in a column of its own.
  using ThreadTexts = std::array<std::wstring, 5>;
  static ThreadTexts GetCurrentThreadAttribs(const UloRef<QNxFeature>& thread);
  static void AutoCaptureThreadAttribs(const UloRef<QNxFeature>& thread, QNxDeselTable* table, int row,
                                       const ThreadTexts& before);

 private:
  static inline int editScope_ = 0;
  static inline bool factoryEdit_ = false;
};

// Tables live in the document. A client may link a spreadsheet to one, and then says which client item it is.
class YLxDeselTableUtil {
 public:
  static HWxResult ExportTable(QNxDeselTable* table) { return {}; }  // writes it to the linked spreadsheet
  static HWxResult ImportTable(QNxDeselTable* table);
  static inline bool (*s_isLinkedTo)(GZxSceneDoc* document, int item) = nullptr;
  static bool IsNeedUpdateTableAsLinkFile(GZxSceneDoc* document, int item) {
    return s_isLinkedTo && s_isLinkedTo(document, item);
  }
  static std::wstring GetTmpExcelFilePath(void*, void*);  // a new one each time
};

class YLxPartSaveMemberRequest {
 public:
  // The table of a member: the heading and its own row.
  static QNxDeselTable* UpdateMemberTable(const UloRef<QNxComponent>& component,
                                          const std::vector<std::wstring>& heading,
                                          const std::vector<std::wstring>& data);
};
