#pragma once

#include <string>
#include <vector>

#include "qn/node/QNxNode.h"
#include "ulo/UloStream.h"

class QNxDeselTableNode;

// The members of a part family: a row of texts for each, below the heading.
class QNxDeselTable : public UloIDed {
  ULO_PERSISTENT(QNxDeselTable, UloIDed, 1)
 public:
  using Row = std::vector<std::wstring>;

  QNxDeselTable() = default;

  size_t GetRowCount() const { return rows_.size(); }
  size_t GetColumnCount() const { return rows_.empty() ? 0 : rows_->front().size(); }
  const std::wstring& GetField(size_t row, size_t column) const;       // empty outside the table
  void SetField(size_t row, size_t column, const std::wstring& text);  // nothing outside the table
  int FindColumn(const std::wstring& heading) const;                   // -1: none
  void InsertColumn(size_t index);
  void RemoveColumn(size_t index);
  void AppendRow(const Row& row);  // cut or filled to the columns that there are

  // Has the table keep the earlier values of cells.
  void EnableHist(bool enable) { keepsHistory_ = enable; }
  uint32_t GetRowValue() const { return rowValue_; }
  void SetRowValue(uint32_t value) { rowValue_ = value; }
  int GetDefaultRow() const { return defaultRow_; }  // -1: none
  void SetDefaultRow(int row) { defaultRow_ = row; }
  // Whether members are looked for by their keys, not by their names.
  bool HasExplicitKeys() const { return explicitKeys_; }
  void SetExplicitKeys(bool explicitKeys) { explicitKeys_ = explicitKeys; }
  UloRef<UloIDed> GetNamingScheme() const { return namingScheme_; }
  void SetNamingScheme(const UloRef<UloIDed>& scheme) { namingScheme_ = scheme; }
  UloRef<QNxDeselTableNode> GetNode() const { return node_; }
  void SetNode(const UloRef<QNxDeselTableNode>& node) { node_ = node; }

  // Writes the table as text that spreadsheets read.
  bool WriteExcelFile(const std::wstring& path) const;
  bool IsNeedImportExcel() const { return importPending_; }
  void SetNeedImportExcel(bool need) { importPending_ = need; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(rows_);
    a(keepsHistory_);
    a(rowValue_);
    a(defaultRow_);
    a(namingScheme_);
    a(node_);
    a(importPending_);
    a.Since(1, explicitKeys_, false);
  }

 private:
  UloField<std::vector<Row>> rows_;
  UloField<bool> keepsHistory_;
  UloField<uint32_t> rowValue_;
  UloField<int> defaultRow_ = -1;
  UloField<UloRef<UloIDed>> namingScheme_;
  UloField<UloRef<QNxDeselTableNode>> node_;
  UloField<bool> importPending_;
  UloField<bool> explicitKeys_;
};

// Shows the table in the browser, or a folder or row of it.
class QNxDeselTableNode : public QNxNode {
  ULO_PERSISTENT(QNxDeselTableNode, QNxNode, 3)
 public:
  static constexpr int kTable = -1, kFolder = -2;

  QNxDeselTableNode(const UloRef<QNxFragment>& fragment, const UloRef<QNxNode>& parent, int row);

  UloRef<QNxDeselTable> Table() const { return table_; }
  void SetTable(const UloRef<QNxDeselTable>& table) { table_ = table; }
  const std::wstring& Name() const { return GetName(); }
  UloRef<QNxNode> Parent() const { return parent_; }
  int GetRowIndex() const { return row_; }
  uint8_t IsActiveRow() const { return active_; }
  void SetActiveRow(uint8_t active) { active_ = active; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxNode>(this);
    a(table_);
    a(parent_);
    a(row_);
    a(active_);
  }

 protected:
  QNxDeselTableNode() = default;

 private:
  UloField<UloRef<QNxDeselTable>> table_;
  UloField<UloRef<QNxNode>> parent_;
  UloField<int> row_;
  UloField<uint8_t> active_;
};

struct QNxPartDeselUtil {
  static std::wstring GetMemberNameStr() { return L"Member"; }
  static std::wstring GetSuppressStr() { return L"Suppress"; }
  static std::wstring GetUnSuppressStr() { return L"Compute"; }
  static std::wstring GetExcludeStr() { return L"Exclude"; }
  static std::wstring GetIncludeStr() { return L"Include"; }
};

// The row from which a member of a family was made
class QNxDeselRowDescriptor : public UloIDed {
  ULO_PERSISTENT(QNxDeselRowDescriptor, UloIDed, 0)
 public:
  QNxDeselRowDescriptor(QNxDeselTable::Row heading, QNxDeselTable::Row data, uint32_t value)
      : heading_(std::move(heading)), data_(std::move(data)), value_(value) {}

  const QNxDeselTable::Row& GetHeadingRow() const { return heading_; }
  const QNxDeselTable::Row& GetDataRow() const { return data_; }
  uint32_t GetRowValue() const { return value_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(heading_);
    a(data_);
    a(value_);
  }

 private:
  QNxDeselRowDescriptor() = default;

  UloField<QNxDeselTable::Row> heading_;
  UloField<QNxDeselTable::Row> data_;
  UloField<uint32_t> value_;
};
