#pragma once

// Makes the library's requests known to the transcript, each under the name that its lines have.
void RegisterRequests();
