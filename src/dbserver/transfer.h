#pragma once

// These functions copy the company from its file to the server and back. Every failure is thrown.

class CompanyFile;
class ServerLink;
class QString;

// Creates the file's tables, indexes and views on the server and copies all rows, in one
// transaction. Fails, naming the object, if anything would behave differently there.
void load(CompanyFile &file, ServerLink &server, const QString &path, const QString &token);

// Fills an empty file with a snapshot of the company while desks go on working. The same company
// gives the same bytes. The file is not synced, and is unusable after a failure.
void unload(ServerLink &server, CompanyFile &file);
