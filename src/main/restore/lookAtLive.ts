import {
  type ExportSnapshot,
  type LibraryFiles,
  openExportSnapshot,
} from '../export/exportSnapshot.ts';

/** Calls `look` with a snapshot of the live library and its ledger, which may be open elsewhere. */
export function lookAtLive<Seen>(files: LibraryFiles, look: (live: ExportSnapshot) => Seen): Seen {
  const snapshot = openExportSnapshot(files);
  try {
    return look(snapshot);
  } finally {
    snapshot.close();
  }
}
