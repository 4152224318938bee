import {
  type ExportSnapshot,
  type LibraryFiles,
  openExportSnapshot,
} from '../export/exportSnapshot.ts';

/** Shows the live library and its ledger as their files are now, whoever has them open. */
export function lookAtLive<Seen>(files: LibraryFiles, look: (live: ExportSnapshot) => Seen): Seen {
  const snapshot = openExportSnapshot(files);
  try {
    return look(snapshot);
  } finally {
    snapshot.close();
  }
}
