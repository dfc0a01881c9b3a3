#pragma once

#include <initializer_list>

#include "PartFixture.h"
#include "qn/part/QNxDeselTable.h"

// Makes the part a family, whose table has only the names of its members. The first one is active.
inline UloRef<QNxDeselTable> MakeFamily(KVxPartDoc* document, std::initializer_list<const wchar_t*> members) {
  const UloRef<QNxDeselTable> table(Ulo::New<QNxDeselTable>(document->GetRVSegment()));
  table->AppendRow({L"Member"});
  for (const wchar_t* member : members) table->AppendRow({member});
  table->SetDefaultRow(1);
  QNx::Make<QNxDeselTableNode>(document->GetPart()->GetFragment(), nullptr, QNxDeselTableNode::kTable)->SetTable(table);
  return table;
}
