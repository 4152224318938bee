import { workerData } from 'node:worker_threads';
import { connectedClient, type SampleCrm, storesIn } from './connectedClient.ts';
import { sampleChanges } from './sampleExport.ts';
import { standInFetch } from './standInFetch.ts';

/**
 * Describes the export that this thread runs. A test ends the thread in the middle, as if the
 * program had been killed.
 */
export interface ExportTask {
  readonly crm: SampleCrm;
  readonly userDataDir: string;
  readonly port: number;
}

const { crm, userDataDir, port }: ExportTask = workerData;
globalThis.fetch = standInFetch(() => port);
const { adapter, runner } = await connectedClient(crm, storesIn(userDataDir));
await runner.runExport(
  adapter,
  'connection-1',
  Object.values(sampleChanges('connection-1')).flat(),
);
