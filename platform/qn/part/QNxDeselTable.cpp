/*
 * Edits a grid of texts whose row 0 holds the headings, and writes it out as comma-separated text.
 * The first row sets the width for the whole grid, so inserting, removing and appending keep the
 * rows equally wide, and GetField relies on that when it indexes a row.
 */
#include "qn/part/QNxDeselTable.h"

#include <fstream>

#include "hwx/HWxStream.h"
#include "hwx/HWxText.h"

ULO_REGISTER(QNxDeselTable)
ULO_REGISTER(QNxDeselTableNode)
ULO_REGISTER(QNxDeselRowDescriptor)

const std::wstring& QNxDeselTable::GetField(size_t row, size_t column) const {
  static const std::wstring none;
  return row < GetRowCount() && column < GetColumnCount() ? rows_.Get()[row][column] : none;
}

void QNxDeselTable::SetField(size_t row, size_t column, const std::wstring& text) {
  // An unchanged text returns here as well, so the row is replaced only for a real change.
  if (row >= GetRowCount() || column >= GetColumnCount() || GetField(row, column) == text) return;
  Row changed = rows_.Get()[row];
  changed[column] = text;
  rows_.Replace(row, std::move(changed));
}

int QNxDeselTable::FindColumn(const std::wstring& heading) const {
  for (size_t column = 0; column < GetColumnCount(); ++column) {
    if (GetField(0, column) == heading) return static_cast<int>(column);
  }
  return -1;
}

void QNxDeselTable::InsertColumn(size_t index) {
  // An empty table first gets an empty heading row, or the new column would have nowhere to go.
  if (rows_.empty()) rows_.Append({});
  index = std::min(index, GetColumnCount());
  for (Row& row : rows_.Edit()) row.insert(row.begin() + static_cast<std::ptrdiff_t>(index), std::wstring());
}

void QNxDeselTable::RemoveColumn(size_t index) {
  if (index >= GetColumnCount()) return;
  for (Row& row : rows_.Edit()) row.erase(row.begin() + static_cast<std::ptrdiff_t>(index));
}

void QNxDeselTable::AppendRow(const Row& row) {
  Row added = row;
  // The first row appended sets the width; later ones are fitted to it.
  if (!rows_.empty()) added.resize(GetColumnCount());
  rows_.Append(std::move(added));
}

bool QNxDeselTable::WriteExcelFile(const std::wstring& path) const {
  HWxStream<std::ofstream> file(HWxText::ToUtf8(path), std::ios::binary);
  file << "\xEF\xBB\xBF";
  for (const Row& row : rows_) {
    for (size_t column = 0; column < row.size(); ++column) {
      // Quotes within a cell are doubled: a"b is written as "a""b".
      file << (column ? ",\"" : "\"") << HWxText::ToUtf8(HWxText::Replace(row[column], L"\"", L"\"\"")) << '"';
    }
    file << "\r\n";
  }
  return static_cast<bool>(file.flush());
}

QNxDeselTableNode::QNxDeselTableNode(const UloRef<QNxFragment>& fragment, const UloRef<QNxNode>& parent, int row)
    : QNxNode(fragment), parent_(parent), row_(row) {}
