/*
 * Keeps the table of a part family in step with its document. Row 0 of the table holds the column
 * labels and the rows from 1 on hold one member each, which is why the loops start at 1. The table
 * is found through a node of the document, and a missing table, column or row mostly shows as null
 * or -1. Changed values go through AutoCaptureValue, and the scope set by SetEditScope decides
 * whether they reach one member or several.
 */
#include "yl/YLxPartDeselUtil.h"

#include <algorithm>
#include <filesystem>

#include "gz/GZxSceneDoc.h"
#include "hwx/HWxPath.h"
#include "qn/body/DYxFlatPattern.h"
#include "qn/feature/QNxClientFeature.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/XTxThreadInfo.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxDeselTable.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxReal.h"
#include "ulo/Ulo.h"

ULO_REGISTER(YLxCompNamingScheme)

namespace {
constexpr HWxSource Fail{"yl\\YLxPartDeselUtil"};

// A null table or a column of -1 counts as not having the text, which lets GetNewNames stop at its
// first try.
bool HasField(const QNxDeselTable* table, int column, const std::wstring& text) {
  for (std::size_t row = 1; table && column >= 0 && row < table->GetRowCount(); ++row) {
    if (table->GetField(row, static_cast<std::size_t>(column)) == text) return true;
  }
  return false;
}
}  // namespace

YLxCompNamingScheme::YLxCompNamingScheme(GZxSceneDoc* factory) : prefix_(HWxPath::FileNameNoExt(factory->GetTitle())) {}

// Counts last_ up before each try and keeps it, so the next call goes on from there. With the
// prefix Part, two digits and last_ at 0, the first try is Part-01; if the table has that name
// already, Part-02 follows. Both names come out the same.
void YLxCompNamingScheme::GetNewNames(const QNxDeselTable* table, std::wstring& name, std::wstring& memberName,
                                      UloDatabase*) {
  const int column = YLxPartDeselUtil::GetMemberNameCol(table);
  do {
    last_ = last_ + 1;
    std::wstring number = std::to_wstring(last_.Get());
    // The sizes are compared first because an unsigned difference would wrap for a number longer
    // than digits_; such a number simply stays unpadded.
    number.insert(0, number.size() < digits_ ? digits_ - number.size() : 0, L'0');
    memberName = prefix_.Get() + L"-" + number;
  } while (HasField(table, column, memberName));
  name = memberName;
}

// Scope 0 rules out a factory edit whatever the caller passes. The capturing functions read
// factoryEdit_, so the scope has to be set before them.
void YLxPartDeselUtil::SetEditScope(int scope, bool factoryEdit) {
  editScope_ = scope;
  factoryEdit_ = scope != 0 && factoryEdit;
}

// The conversion gives null for nodes of another kind, hence the test before the row index is
// read. Of several matches the first one found is used.
UloRef<QNxDeselTableNode> YLxPartDeselUtil::FindTopLevelTableNode(const UloRef<QNxFragment>& fragment) {
  QNxNodes found;
  if (fragment) {
    fragment->SearchForNodes(
        [](const UloRef<QNxNode>& node) {
          const UloRef<QNxDeselTableNode> table(node);
          return table && table->GetRowIndex() == QNxDeselTableNode::kTable;
        },
        found);
  }
  return found.empty() ? UloRef<QNxDeselTableNode>() : UloRef<QNxDeselTableNode>(found.front());
}

// The lookup also fills in a derived assembly, which is dropped here; of several derived parts the
// first one counts.
UloRef<QNxDerivedPart> YLxPartDeselUtil::GetDerivedPart(const UloRef<QNxComponent>& member) {
  QNxDerivedPartVec parts;
  UloRef<QNxDerivedAssembly> assembly;
  QNxDerivedPartUtil::GetDerivedComponentsIgnoreLink(UloRef<QNxPart>(member), parts, assembly);
  return parts.empty() ? UloRef<QNxDerivedPart>() : parts.front();
}

QNxDeselTable* YLxPartDeselUtil::GetTableAndDefaultRow(GZxSceneDoc* document, int* row) {
  const UloRef<QNxDesignUnit> unit = document ? document->GetDesignUnit() : nullptr;
  const UloRef<QNxDeselTableNode> node = unit ? FindTopLevelTableNode(unit->GetFragment()) : nullptr;
  QNxDeselTable* table = node ? node->Table().Get() : nullptr;
  // Written even when there is no table, so the caller gets -1 and not its old value.
  if (row) *row = GetDefaultRow(table);
  return table;
}

int YLxPartDeselUtil::GetMemberNameCol(const QNxDeselTable* table) {
  return table ? table->FindColumn(QNxPartDeselUtil::GetMemberNameStr()) : -1;
}

int YLxPartDeselUtil::GetDefaultRow(const QNxDeselTable* table) { return table ? table->GetDefaultRow() : -1; }

std::wstring YLxPartDeselUtil::GetRowName(const QNxDeselTable* table, int row) {
  const int column = GetMemberNameCol(table);
  // A null table has given column -1 by now, so this test covers it too.
  if (column < 0 || row < 0) return {};
  return table->GetField(static_cast<std::size_t>(row), static_cast<std::size_t>(column));
}

void YLxPartDeselUtil::SetColumnLabel(QNxDeselTable* table, int column, const std::wstring& label, bool) {
  if (column >= 0) table->SetField(0, static_cast<std::size_t>(column), label);
}

int YLxPartDeselUtil::FindRowMatchingTheseKeys(const QNxDeselTable* table, const std::vector<std::wstring>& values,
                                               const std::vector<std::wstring>& names) {
  // Names and values belong together by index, so their numbers must agree; std::equal below
  // relies on that, as it has no end for the values. Without names every row would match, so that
  // case is refused as well.
  if (!table || names.empty() || values.size() != names.size()) return -1;
  std::vector<std::size_t> columns;
  for (const std::wstring& name : names) {
    const int column = table->FindColumn(name);
    // One unknown name means no match at all, rather than a match on the remaining ones.
    if (column < 0) return -1;
    columns.push_back(static_cast<std::size_t>(column));
  }
  for (std::size_t row = 1; row < table->GetRowCount(); ++row) {
    if (std::equal(columns.begin(), columns.end(), values.begin(), [&](std::size_t column, const std::wstring& value) {
          return table->GetField(row, column) == value;
        })) {
      return static_cast<int>(row);
    }
  }
  return -1;
}

void YLxPartDeselUtil::BreakLinkOnOpen(GZxSceneDoc* document) {
  const UloRef<QNxDerivedPart> family = GetDerivedPart(UloRef<QNxComponent>(document->GetDesignUnit()));
  if (family) family->SetDerivedFlag(QNxDerivedCollector::kBroken, true);
}

void YLxPartDeselUtil::SyncTableOnOpen(GZxSceneDoc* document) {
  if (QNxDeselTable* table = FindDeselTable(document)) UpdateUFRxFactoryRows(document, table);
}

// The names go out in row order, the first one from row 1. Without a table the callback still
// runs, with an empty list.
void YLxPartDeselUtil::UpdateUFRxFactoryRows(GZxSceneDoc* document, QNxDeselTable* table) {
  if (!s_tellFactoryRows) return;
  std::vector<std::wstring> names;
  for (std::size_t row = 1; table && row < table->GetRowCount(); ++row) {
    names.push_back(GetRowName(table, static_cast<int>(row)));
  }
  s_tellFactoryRows(document, std::move(names));
}

// Adds a column for a new feature, and leaves an existing one as it is. With three members and row
// 2 as the default, row 2 gets the computed text and rows 1 and 3 the suppressed one; in a factory
// edit all three get the computed text.
void YLxPartDeselUtil::CreateNewExcludablePostExecute(GZxSceneDoc* document, const std::wstring& feature,
                                                      const std::wstring& computed, const std::wstring& suppressed) {
  int active = -1;
  QNxDeselTable* table = GetTableAndDefaultRow(document, &active);
  if (!table || table->FindColumn(feature) >= 0) return;
  // The count before the insertion is the index of the new column, which thus comes last.
  const std::size_t column = table->GetColumnCount();
  table->InsertColumn(column);
  table->SetField(0, column, feature);
  // A feature that is made while one member is edited belongs to that member only.
  for (std::size_t row = 1; row < table->GetRowCount(); ++row) {
    const bool belongs = factoryEdit_ || static_cast<int>(row) == active;
    table->SetField(row, column, belongs ? computed : suppressed);
  }
}

bool YLxPartDeselUtil::VacuumColumn(const std::wstring& feature, QNxDeselTable* table) {
  // An empty feature name is not looked up, so it can't remove a column whose label is empty.
  const int column = table && !feature.empty() ? table->FindColumn(feature) : -1;
  if (column >= 0) table->RemoveColumn(static_cast<std::size_t>(column));
  return column >= 0;
}

void YLxPartDeselUtil::GetParameterValue(const UloRef<QNxReal>& parameter, std::wstring& text,
                                         const UloRef<QNxUnitManager>& units) {
  // Cleared first, so that a null parameter gives an empty text instead of what the caller had in
  // it.
  text.clear();
  if (parameter) parameter->GetDisplayValue(units, text);
}

// The text before must be display text in the same units, since it is compared with the new one as
// a string; otherwise an unchanged parameter would count as changed.
void YLxPartDeselUtil::AutoCaptureParameter(const UloRef<QNxReal>& parameter, const std::wstring& before,
                                            QNxDeselTable* table, int row, const UloRef<QNxUnitManager>& units) {
  std::wstring text;
  GetParameterValue(parameter, text, units);
  if (parameter) AutoCaptureValue(table, row, parameter->GetName(), text, before);
}

// Writes a changed value to the given row, and in a factory edit also to the rows that still have
// the old value. If rows 1 to 3 hold 10, 10 and 15 and row 1 goes from 10 to 12, the result is 12,
// 10, 15, or 12, 12, 15 in a factory edit. An unchanged text returns false and adds no column.
bool YLxPartDeselUtil::AutoCaptureValue(QNxDeselTable* table, int row, const std::wstring& name,
                                        const std::wstring& text, const std::wstring& before) {
  if (!table || text == before) return false;
  int column = table->FindColumn(name);
  if (column < 0) {
    column = static_cast<int>(table->GetColumnCount());
    table->InsertColumn(table->GetColumnCount());
    SetColumnLabel(table, column, name);
    // A new column starts with the old value in each member row, so members that don't follow keep
    // what they had, and in a factory edit all of them match and follow.
    for (std::size_t other = 1; other < table->GetRowCount(); ++other) {
      table->SetField(other, static_cast<std::size_t>(column), before);
    }
  }
  for (std::size_t other = 1; other < table->GetRowCount(); ++other) {
    const auto at = static_cast<std::size_t>(column);
    const bool follows = factoryEdit_ && table->GetField(other, at) == before;
    if (follows || static_cast<int>(other) == row) table->SetField(other, at, text);
  }
  return true;
}

void YLxPartDeselUtil::ModifyRowProperty(GZxSceneDoc* document, const std::wstring& category, const std::wstring& name,
                                         const std::wstring& value) {
  int row = -1;
  QNxDeselTable* table = GetTableAndDefaultRow(document, &row);
  const int column = table ? table->FindColumn(category + L":" + name) : -1;
  // Row 0 is left out because it holds the labels, and -1 stands for no default row. A property
  // without a column of its own isn't added.
  if (column >= 0 && row > 0) table->SetField(static_cast<std::size_t>(row), static_cast<std::size_t>(column), value);
}

void YLxPartDeselUtil::GetConfigurableFeatures(const UloRef<QNxFragment>& fragment, QNxNodeSet& features) {
  // Either kind of feature will do, but one that the browser doesn't show is passed over.
  const auto canBeLeftOut = [](const UloRef<QNxNode>& node) {
    return (UloRef<QNxFeature>(node) || UloRef<QNxClientFeature>(node)) && node->IsBrowserVisible();
  };
  if (fragment) fragment->SearchForNodes(canBeLeftOut, features);
}

std::wstring YLxPartDeselUtil::GetFlatOpStrIfNeeded(GZxSceneDoc* document) {
  const UloRef<QNxDesignUnit> part = document ? document->GetDesignUnit() : nullptr;
  // The leading space belongs to the text, so it can be put straight behind a name.
  return part && part->FindAttribute<DYxFlatPatternPartAttribute>() ? L" (Flat Pattern)" : L"";
}

YLxPartDeselUtil::ThreadTexts YLxPartDeselUtil::GetCurrentThreadAttribs(const UloRef<QNxFeature>& thread) {
  const auto attribute = thread ? thread->FindAttribute<QNxThreadAttribute>() : nullptr;
  if (!attribute) return {};
  const XTxThreadInfo& info = attribute->GetThreadInfo();
  // The order must stay that of kLabels in AutoCaptureThreadAttribs, which pairs the two by index.
  return {info.family, info.size, info.designation, info.threadClass, info.isRightHanded() ? L"Right" : L"Left"};
}

// The thread must not be null, as its name begins each label, such as Thread1:Size. The texts
// before must come from GetCurrentThreadAttribs ahead of the change. Each text is captured by
// itself, so a change of size alone adds no column for the direction.
void YLxPartDeselUtil::AutoCaptureThreadAttribs(const UloRef<QNxFeature>& thread, QNxDeselTable* table, int row,
                                                const ThreadTexts& before) {
  constexpr const wchar_t* kLabels[] = {L"Family", L"Size", L"Designation", L"Class", L"Direction"};
  const ThreadTexts now = GetCurrentThreadAttribs(thread);
  for (std::size_t i = 0; i < now.size(); ++i) {
    AutoCaptureValue(table, row, thread->GetName() + L":" + kLabels[i], now[i], before[i]);
  }
}

// Only makes up a path and creates no file; the new GUID keeps the names of two calls apart.
std::wstring YLxDeselTableUtil::GetTmpExcelFilePath(void*, void*) {
  return HWxPath::FromDisk(std::filesystem::temp_directory_path() / (HWxGUID::New().Text() + L".csv"));
}

HWxResult YLxDeselTableUtil::ImportTable(QNxDeselTable* table) { return table ? HWxResult() : Fail(0xE04BF220, 101); }

QNxDeselTable* YLxPartSaveMemberRequest::UpdateMemberTable(const UloRef<QNxComponent>& component,
                                                           const std::vector<std::wstring>& heading,
                                                           const std::vector<std::wstring>& data) {
  auto* table = Ulo::New<QNxDeselTable>(Ulo::SegmentOf(component));
  // The heading has to go in first, because row 0 is where columns are looked up by label; the
  // member then becomes row 1.
  table->AppendRow(heading);
  table->AppendRow(data);
  return table;
}
