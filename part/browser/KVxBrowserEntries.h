#pragma once

class LHxExternalEntryType;

// Start-up of the browser, once, before there are documents.
namespace KVx {
void InitializeBrowserEntries();  // all of these

void MakeEntryBuilders();      // which entry shows which kind of node
void RegisterEntryPrefixes();  // what the labels of new nodes begin with
// The kind of the entries that programs outside add; one for the process.
LHxExternalEntryType* GetExternalBrowserEntryType();
}  // namespace KVx
