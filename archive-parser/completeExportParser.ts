import { runArchiveParserRequest } from './archive/parserRequest.ts';
import { fileSeekable } from './archive/seekableSource.ts';

/**
 * The file descriptor of the open archive, which the desktop process passes after the three
 * standard streams.
 */
const ARCHIVE_FILE = 3;

// The archive may be malicious, so it is read in a process of its own, which may write nothing but
// its spool. The process handles a single request, passed as its argument, and writes the response
// to its standard output.
const request: unknown = JSON.parse(process.argv[2] ?? 'null');
process.stdout.write(JSON.stringify(runArchiveParserRequest(request, fileSeekable(ARCHIVE_FILE))));
