#pragma once

// Makes the requests known to the transcript that have no facts; the others do that themselves (KVX_REQUEST).
void RegisterRequests();
