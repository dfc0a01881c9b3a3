/*
 * Answers questions about families from the table of the document's part, which is looked up anew
 * through IFxPart on each call. Without a part or a table the answers are false. A row value of 0
 * makes the part a factory and another one a member, so it is never both.
 */
#include "qn/part/QNxIFxDesel.h"

#include "qn/node/QNxAttributes.h"
#include "qn/part/QNxDeselTable.h"
#include "qn/part/QNxIFxPart.h"

UloRef<QNxPart> QNxIFxDesel::Part() const {
  IFxPart* part = InterfaceSet() ? InterfaceSet()->Find<IFxPart>(HWxGuidForIFxPart()) : nullptr;
  return part ? part->GetPart() : nullptr;
}

UloRef<QNxDeselTable> QNxIFxDesel::Table() const { return Part() ? Part()->GetFamilyTable() : nullptr; }

// A member is told by its table: only that remembers the row of its family from which it was made.
bool QNxIFxDesel::IsPartMemberDesel() { return Table() && Table()->GetRowValue() != 0; }
bool QNxIFxDesel::IsPartFactoryDesel() { return Table() && !IsPartMemberDesel(); }

bool QNxIFxDesel::IsUKestrelFactory() {
  return IsPartFactoryDesel() && Part()->FindAttribute<QNxPrimaryGUIDAttribute>();
}

bool QNxIFxDesel::GetExplicitKeys() { return Table() && Table()->HasExplicitKeys(); }

bool QNxIFxDesel::GetKeyNames(Texts& names) {
  const UloRef<QNxDeselTable> table = Table();
  // Row 0 holds the names of the keys; they are appended to what the caller passed in.
  for (size_t i = 0; table && i < table->GetColumnCount(); ++i) names.push_back(table->GetField(0, i));
  return static_cast<bool>(table);
}

bool QNxIFxDesel::GetKeyValues(Texts& values) {
  const UloRef<QNxDeselTable> table = Table();
  // Row 0 has names, not values, so only a default row from 1 up counts; 0, or -1 without a table,
  // adds nothing and gives false.
  const int row = table ? table->GetDefaultRow() : -1;
  for (size_t i = 0; row > 0 && i < table->GetColumnCount(); ++i)
    values.push_back(table->GetField(static_cast<size_t>(row), i));
  return row > 0;
}
