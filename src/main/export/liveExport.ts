import { readExistingDataKey } from '../keys/dataKeyCustody.ts';
import type { LiveLibrary } from '../library/liveLibrary.ts';
import { createCompleteExport } from './completeExport.ts';
import type { CompleteExportReceipt, ExportTask } from './exportLibrary.ts';

type ExportedLive = Pick<LiveLibrary, 'userDataFolder' | 'codec' | 'appVersion' | 'exportMutex'>;

export async function createCompleteExportFromStore(
  { userDataFolder, codec, appVersion, exportMutex }: ExportedLive,
  destinationPath: string,
  purpose: ExportTask['purpose'],
): Promise<CompleteExportReceipt> {
  // Loaded only now, because the program can start without it.
  const { planRecordVersions } = await import('../planRecords/planRecordVersions.ts');
  const exported = {
    userDataFolder,
    exportMutex,
    exporter: planRecordVersions(appVersion),
    unsealKey: () => readExistingDataKey(codec, userDataFolder),
  };
  return createCompleteExport(exported, { destinationPath, purpose });
}
