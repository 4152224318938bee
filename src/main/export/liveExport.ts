import { readExistingDataKey } from '../keys/dataKeyCustody.ts';
import type { LiveLibrary } from '../library/liveLibrary.ts';
import { createCompleteExport } from './completeExport.ts';
import type { CompleteExportReceipt, ExportTask } from './exportLibrary.ts';

type ExportedLive = Pick<LiveLibrary, 'userDataFolder' | 'codec' | 'appVersion' | 'exportMutex'>;

/** Writes the library of this process into an archive. */
export async function createCompleteExportFromStore(
  { userDataFolder, codec, appVersion, exportMutex }: ExportedLive,
  destinationPath: string,
  purpose: ExportTask['purpose'],
): Promise<CompleteExportReceipt> {
  // It loads the engine, for which the window should not have to wait.
  const { planRecordVersions } = await import('../planRecords/planRecordVersions.ts');
  const exported = {
    userDataFolder,
    exportMutex,
    exporter: planRecordVersions(appVersion),
    unsealKey: () => readExistingDataKey(codec, userDataFolder),
  };
  return createCompleteExport(exported, { destinationPath, purpose });
}
