import { setTimeout as wait } from 'node:timers/promises';
import { afterEach, expect, test, vi } from 'vitest';
import { ConnectorProviderError } from './actionableError.ts';
import type { ConnectorAdapter } from './adapterContract.ts';
import { createMemoryProviderReceiptStore } from './providerReceipts.ts';
import { createMemoryConnectorRecordStore } from './recordStore.ts';
import { createRedtailAdapter } from './redtail/adapter.ts';
import { RedtailStandIn } from './testing/redtailStandIn.ts';
import {
  exportAll,
  sampleChanges,
  sampleConnection,
  sampleContactLink,
  sampleContext,
} from './testing/sampleExport.ts';
import type { Fault } from './testing/standIn.ts';
import { standInFetch } from './testing/standInFetch.ts';
import { CONNECTOR_REQUEST_TIMEOUT_MS } from './tokenTransport.ts';

const CONTACT = 7;

function redtail() {
  const service = new RedtailStandIn();
  for (const fieldId of [11, 12]) service.fillIn(CONTACT, fieldId, 'old');
  return {
    service,
    token: 'api-key:user-key',
    fields: { planStatusFieldId: 'Plan status', reviewDateFieldId: 'Review date' },
    createAdapter: createRedtailAdapter,
    written: () => ({
      fields: service.udfs.map(({ field_value }) => field_value),
      tasks: service.activities.map(({ subject }) => subject).sort(),
      notes: service.notes.length,
    }),
  };
}

const FAULTS: Readonly<Record<string, Fault>> = {
  'is cut before it arrives': 'cut-before',
  'is cut before its answer': 'cut-after',
  'is done after the time limit': 'too-late',
  'is refused with 503': { status: 503 },
  'is refused with 429': { status: 429, headers: { 'retry-after': '0.01' } },
};
const CASES = [{ name: 'Redtail', connect: redtail }].flatMap((crm) =>
  Object.entries(FAULTS).map(([what, fault]) => ({ ...crm, what, fault })),
);

/** The half minute that a request may take, and the times around it, are shorter here. */
const SCALE = 300;

afterEach(() => {
  vi.unstubAllGlobals();
});

test.each(CASES)('$name: whichever request $what, all stands there once', async (crm) => {
  const ownTimeout = setTimeout;
  vi.stubGlobal('setTimeout', (work: () => void, ms: number, ...given: []) =>
    ownTimeout(work, ms === CONNECTOR_REQUEST_TIMEOUT_MS ? ms / SCALE : ms, ...given),
  );
  for (let broken = 0; ; broken += 1) {
    const { service, token, fields, createAdapter, written } = crm.connect();
    const port = await service.start();
    vi.stubGlobal(
      'fetch',
      standInFetch(() => port),
    );
    const records = createMemoryConnectorRecordStore();
    await records.putConnection(sampleConnection('connection-1', fields));
    await records.putLink(sampleContactLink('connection-1', String(CONTACT)));
    const receipts = createMemoryProviderReceiptStore();
    const adapter = createAdapter({ records, receipts, resolveToken: async () => token });
    service.faults.set(broken, crm.fault);
    service.lateMs = 5_000 / SCALE;

    await exportUntilDone(adapter);
    const isOver = service.requests.length <= broken;
    expect(written(), `request ${broken}: ${service.requests[broken]}`).toEqual({
      fields: ['approved', '2027-03-01'],
      tasks: ['Look at item-1', 'Look at item-2'],
      notes: 2,
    });
    service.stop();
    if (isOver) return;
  }
});

/** Repeats what may pass, as a run does, and else begins another run somewhat later. */
async function exportUntilDone(adapter: ConnectorAdapter): Promise<void> {
  for (;;) {
    try {
      await exportAll(adapter, sampleContext('connection-1'), sampleChanges('connection-1'));
      return;
    } catch (error) {
      if (!(error instanceof ConnectorProviderError)) throw error;
      await wait(error.actionable.retryable ? 2_000 / SCALE : 30_000 / SCALE);
    }
  }
}
