import { runArchiveParserRequest } from './archive/parserRequest.ts';
import { fileSeekable } from './archive/seekableSource.ts';

/** Where the desktop process puts the open archive, behind input, output and errors. */
const ARCHIVE_FILE = 3;

// Whoever made the archive may be an enemy, so it is read in a process of its own, which may do
// nothing but write its spool. It lives for one request.
process.once('message', (request) => {
  process.send?.(runArchiveParserRequest(request, fileSeekable(ARCHIVE_FILE)));
});
