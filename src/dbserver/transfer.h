#pragma once

// The company's way between its file and the server. Every failure is thrown.

class CompanyFile;
class ServerLink;
class QString;

// Makes the file's tables, indexes and views on the server and copies all rows, in one
// transaction. Fails, naming it, at whatever would not behave there as in the file.
void load(CompanyFile &file, ServerLink &server, const QString &path, const QString &token);

// Fills an empty file with the company as it is at one moment, while desks work on. The same
// company gives the same bytes. The file is not synced, and is rubbish after a failure.
void unload(ServerLink &server, CompanyFile &file);
