import { type LibraryCore, type LibraryOptions, openLibraryCore } from './database/libraryCore.ts';
import { libraryStores } from './libraryStores.ts';

/** The open client library: its connection, and all that its stores can do. */
export type LibraryStore = LibraryCore & Together<ReturnType<typeof libraryStores>[number]>;

type Together<Store> = (Store extends unknown ? (store: Store) => void : never) extends (
  all: infer All,
) => void
  ? All
  : never;

export function openLibraryStore(options: LibraryOptions): LibraryStore {
  const core = openLibraryCore(options);
  try {
    const library: LibraryStore = Object.assign({ ...core }, ...libraryStores(core));
    if (!options.readOnly) library.backfillReviewQueueFromScanEntries();
    return library;
  } catch (error) {
    core.close();
    throw error;
  }
}
