import { createMemoryRouter, RouterProvider } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import type {
  MigrationBatch,
  MigrationBatchEntry,
} from '#archive-parser/records/intake/migrationBatchBody.ts';
import {
  composeMigrationBatch,
  intakeSourceOf,
} from '#archive-parser/records/intake/migrationBatchState.ts';
import type { StoredMigrationBatch } from '#archive-parser/records/intake/storedMigrationBatch.ts';
import { sampleIntake } from '#archive-parser/records/testing/sampleIntake.ts';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { MemoryLibrary } from '../../library/testing/memoryLibrary.ts';
import { MigrationBatchScreen } from './MigrationBatchScreen.tsx';

let library: MemoryLibrary;
let batches: StoredMigrationBatch[];
const AT = '2026-02-01T09:00:00.000Z';
const ACCOUNT = 'jordan@hale.test';

beforeEach(() => {
  library = new MemoryLibrary();
  batches = [];
  for (const name of ['Abbott, Helen', 'Callahan, Maureen']) {
    library.addIntake(sampleIntake(library.addClient(name).id));
  }
});

function viewOf(batch: StoredMigrationBatch): MigrationBatch {
  return composeMigrationBatch(batch, {
    getClient: (id) => library.clients.get(id),
    getPlanClientId: (id) => library.plans.get(id)?.summary.clientId,
    getIntakeSession(id) {
      const session = library.intakes.find((intake) => intake.id === id);
      return session ? answer(session) : refuse('not_found');
    },
  });
}

function change(
  id: string,
  edit: (batch: StoredMigrationBatch) => StoredMigrationBatch,
): Answer<MigrationBatch> {
  batches = batches.map((batch) => (batch.batchId === id ? edit(batch) : batch));
  const changed = batches.find(({ batchId }) => batchId === id);
  return changed ? answer(viewOf(changed)) : refuse('not_found');
}

const changeEntry = (id: string, entryId: string, news: Partial<MigrationBatchEntry>) =>
  change(id, (batch) => ({
    ...batch,
    entries: batch.entries.map((entry) => (entry.id === entryId ? { ...entry, ...news } : entry)),
  }));

const migrations: DesktopApi['migrations'] = {
  listBatches: async () => batches.map(viewOf),
  loadBatch: async (id) => change(id, (batch) => batch),
  async createBatch(sessionIds) {
    const entries = library.intakes
      .filter(({ id }) => sessionIds.includes(id))
      .map((intake) => ({
        id: `entry-${intake.id}`,
        clientId: intake.clientId,
        clientName: library.clients.get(intake.clientId)?.name ?? '',
        clientCreatedAtIso: library.clients.get(intake.clientId)?.createdAtIso ?? '',
        sessionId: intake.id,
        source: intakeSourceOf(intake),
      }));
    const batchId = `batch-${batches.length}`;
    batches.push({ bodyVersion: 1, batchId, entries, createdAtIso: AT, updatedAtIso: AT });
    return change(batchId, (batch) => batch);
  },
  recordApproval: async (id, entryId) =>
    changeEntry(id, entryId, {
      clientApproval: { approvedAtIso: AT, approvedByAccount: ACCOUNT },
    }),
  excludeEntry: async (id, entryId, reason) =>
    changeEntry(id, entryId, {
      exclusion: { reason, excludedAtIso: AT, excludedByAccount: ACCOUNT },
    }),
  completeBatch: async (id) =>
    change(id, (batch) => ({ ...batch, completedAtIso: AT, completedByAccount: ACCOUNT })),
  async deleteBatch(id) {
    batches = batches.filter(({ batchId }) => batchId !== id);
    return answer(null);
  },
  saveReport: async () => refuse('canceled'),
};

function start(address: string, changed: Partial<DesktopApi['migrations']> = {}) {
  const acting = { accountId: 'j', displayName: 'Jordan Hale', email: ACCOUNT };
  const desktop = {
    library: library.api,
    intake: library.intake,
    migrations: { ...migrations, ...changed },
    adviser: { getState: async () => answer({ acting, known: [], libraryKind: 'firm' }) },
  } as unknown as DesktopApi;
  const element = <MigrationBatchScreen desktop={desktop} />;
  const router = createMemoryRouter([{ path: '/intake/migrations/:batchId?', element }], {
    initialEntries: [address],
  });
  render(<RouterProvider router={router} />);
  return router;
}

const { click } = userEvent;
const button = (name: string | RegExp) => page.getByRole('button', { name });
const says = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible();

test('a batch is completed once every household has come over or is excluded', async () => {
  start('/intake/migrations');
  await expect.element(button('Create batch')).toBeDisabled();
  await click(page.getByRole('option', { name: /^Abbott/ }));
  await click(page.getByRole('option', { name: /^Callahan/ }));
  await click(button('Create batch'));

  await says('2 households are not done.');
  await click(page.getByRole('row', { name: /^Abbott/ }));
  await says(/^The household has not agreed to the move yet/);
  await click(button('Record the client’s approval'));
  await says('The household has agreed. Its intake can be reviewed and approved.');
  await click(page.getByRole('row', { name: /^Callahan/ }));
  await click(button('Exclude…'));
  await userEvent.keyboard('Moves to another firm{Enter}');
  await says('Moves to another firm');
  await says('1 household is not done.');

  const abbott = library.intakes.find(({ clientId }) => clientId === 'client-1');
  await library.intake.approve(abbott?.id ?? '', abbott?.draftPlanJson);
  start('/intake/migrations/batch-0');
  await click(button('Complete batch…'));
  await click(button('Complete batch'));
  await says(/^Completed Feb 1/);
  await expect.poll(() => document.activeElement?.textContent).toBe('Completed Feb 1');
  await click(page.getByRole('row', { name: /^Callahan/ }));
  await says('This household stayed out of the move. Its intake can be approved by itself.');
  await expect.element(button('Save completion record…')).toBeVisible();
  await expect.element(button('Delete batch…')).not.toBeInTheDocument();
});

test('says what to do about a household whose intake was deleted', async () => {
  await migrations.createBatch(library.intakes.map(({ id }) => id));
  library.intakes = library.intakes.slice(1);
  start('/intake/migrations/batch-0');
  await says('The intake was deleted');
  await says(/^Its intake was deleted\. Only deleting the whole batch/);
  await expect.element(button('Exclude…')).not.toBeInTheDocument();

  // A completed batch shows a missing intake only if the batch was restored from a backup.
  await migrations.completeBatch('batch-0');
  start('/intake/migrations/batch-0');
  await says('This batch is completed. Since then: The intake was deleted.');
});

test('an intake that was closed without a plan is not said to have lost one', async () => {
  const [intake] = library.intakes;
  await migrations.createBatch([intake?.id ?? '']);
  await library.intake.updateSession(intake?.id ?? '', { status: 'closed' });
  start('/intake/migrations/batch-0');
  await says('There is no plan');
});

test('an unreadable batch can be deleted, and one that is not there cannot', async () => {
  const unread = {
    id: 'batch-9',
    createdAtIso: AT,
    updatedAtIso: AT,
    entries: [],
    corrupted: true,
  } as const;
  const deleteBatch = vi.fn(migrations.deleteBatch);
  const router = start('/intake/migrations/batch-9', {
    loadBatch: async (id) => refuse(id === unread.id ? 'corrupted' : 'not_found'),
    listBatches: async () => [unread],
    deleteBatch,
  });
  await click(button('Delete batch…'));
  await click(button('Delete batch'));
  await expect.poll(() => router.state.location.pathname).toBe('/intake/migrations');
  expect(deleteBatch).toHaveBeenCalledWith('batch-9');
  await router.navigate('/intake/migrations/batch-8');
  await says(/^Could not load the migration batch\./);
  await expect.element(button('Delete batch…')).not.toBeInTheDocument();
});

test('a report that nobody wanted says nothing, and one that failed says so', async () => {
  await migrations.createBatch(library.intakes.map(({ id }) => id));
  const saveReport = vi.fn(migrations.saveReport);
  start('/intake/migrations/batch-0', { saveReport });
  const save = async () => {
    await click(button('Save error report…'));
    await click(button('Save…'));
  };
  await save();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(saveReport).toHaveBeenCalledWith('batch-0', 'errors');
  await expect.element(page.getByText(/report could not/)).not.toBeInTheDocument();
  saveReport.mockResolvedValue(refuse('write_error'));
  await save();
  await says('The report could not be saved.');
});

test('an answer for a batch that was left reaches no other', async () => {
  const [first, second] = library.intakes;
  await migrations.createBatch([first?.id ?? '']);
  await migrations.createBatch([second?.id ?? '']);
  const approving = Promise.withResolvers<Answer<MigrationBatch>>();
  const router = start('/intake/migrations/batch-0', { recordApproval: () => approving.promise });
  await click(button('Record the client’s approval'));
  await router.navigate('/intake/migrations/batch-1');
  await expect.element(page.getByRole('heading', { name: 'Abbott, Helen' })).toBeVisible();
  approving.resolve(await migrations.recordApproval('batch-0', `entry-${first?.id}`));
  await expect.element(page.getByRole('heading', { name: 'Abbott, Helen' })).toBeVisible();
  await says(/^The household has not agreed/);
});
