import { expect, test } from 'vitest';
import type { AuditLedger } from '#main/auditLedger/auditLedger.ts';
import { fillLibrary } from '#main/library/testing/fullLibrary.ts';
import { openedLibrary } from '#main/library/testing/startedLibrary.ts';
import type { ApiOf } from '#window-bridge/channelTable.ts';
import { DESKTOP_CHANNELS } from '#window-bridge/desktopApi.ts';
import type { LibraryMethod } from '#window-bridge/library/libraryMethod.ts';
import { type ClientPapers, readClientPapers } from './clientPapers.ts';

/**
 * Opens an empty library. `fill` adds records, and `read` reads a client's papers as a page does.
 */
async function openProgram() {
  const { ask, store, library } = await openedLibrary();
  const methods = <Table extends object>(table: Table) =>
    Object.fromEntries(
      Object.entries(table).map(([name, row]: [string, LibraryMethod]) => [
        name,
        (...values: readonly unknown[]) => ask(row, ...values),
      ]),
    ) as ApiOf<Table>;
  const desktop = {
    library: methods(DESKTOP_CHANNELS.library),
    annualReviews: methods(DESKTOP_CHANNELS.annualReviews),
    intake: methods(DESKTOP_CHANNELS.intake),
  };
  return {
    store: store(),
    fill: () => fillLibrary(store(), library.auditLedger.getOrMakeAuditLedger() as AuditLedger),
    read: (clientId: string) => readClientPapers(desktop, clientId),
  };
}

const statesOf = ({ papers }: ClientPapers) =>
  papers.map(({ name, state }) => `${name}: ${state?.label ?? ''}`);

test('the newest paper comes first, whatever was done with another since', async () => {
  const { store, fill, read } = await openProgram();
  fill();
  const before = await read('miller');
  expect(before.unread).toEqual([]);
  expect(statesOf(before)).toEqual([
    'Annual review, Yearly: Draft',
    'Annual rollover review: To discuss',
    'Baseline “A year later”: ',
    '2026: Draft',
    '2026: Finalized',
    'Tax checklist, 1 action: In force',
    'Intake: Guided 1040 entry: Open',
    'Intake: Guided 1040 entry: Approved',
    'Decision: As it is: Proposed',
    'Baseline “Today”: ',
    'Baseline “Before”: ',
    'Plan record: Content removed (retention)',
    'Plan record: Approved',
    'Plan record: Superseded',
  ]);

  const memo = before.papers[3]?.id ?? '';
  expect(store.finalizeCpaMemo(memo, { expectedRevision: 1 }, null)).toMatchObject({ ok: true });
  expect(statesOf(await read('miller'))).toEqual(statesOf(before).with(3, '2026: Finalized'));
});

test('what cannot be read stops nothing else', async () => {
  const { store, fill, read } = await openProgram();
  fill();
  for (const table of [
    'meeting_decisions',
    'tax_checklists',
    'annual_reviews',
    'intake_sessions',
  ]) {
    store.db.exec(`UPDATE ${table} SET body = x'00'`);
  }
  for (const table of ['plan_baselines', 'cpa_memos']) {
    store.db.exec(`ALTER TABLE ${table} RENAME TO lost_${table}`);
  }
  const left = await read('miller');
  expect(left.unread).toEqual(['baselines', 'CPA memos']);
  expect(statesOf(left).slice(0, 7)).toEqual([
    'Annual review: Unreadable',
    'Annual rollover review: To discuss',
    'Tax checklist: Unreadable',
    'Intake: Unreadable',
    'Intake: Unreadable',
    'Decision: Unreadable',
    'Plan record: Content removed (retention)',
  ]);
});

test('a household’s own library has all families, and nothing in them', async () => {
  const { read } = await openProgram();
  expect(await read('nobody')).toEqual({ papers: [], unread: [] });
});
