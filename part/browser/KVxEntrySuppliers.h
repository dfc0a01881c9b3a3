#pragma once

namespace KVx {
// Tells the browser which entry shows which kind of node. Called once, before there are documents.
void MakeEntryBuilders();
}  // namespace KVx
