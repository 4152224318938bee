import { runArchiveParserRequest } from './archive/parserRequest.ts';
import { fileSeekable } from './archive/seekableSource.ts';

/** Where the desktop process puts the open archive, behind input, output and errors. */
const ARCHIVE_FILE = 3;

// Whoever made the archive may be an enemy, so it is read in a process of its own, which may do
// nothing but write its spool. It lives for one request, its argument, and answers on its output.
const request: unknown = JSON.parse(process.argv[2] ?? 'null');
process.stdout.write(JSON.stringify(runArchiveParserRequest(request, fileSeekable(ARCHIVE_FILE))));
