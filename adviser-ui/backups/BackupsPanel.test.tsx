import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answer, refuse } from '#archive-parser/records/answers.ts';
import { DEFAULT_BACKUP_SETTINGS } from '#archive-parser/records/firm/backupSettingsRules.ts';
import type { PlanSummary } from '#archive-parser/records/plans/planRules.ts';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import { refusedEdits, setRefusedEdits } from '#planner-ui/workspace/unstoredEdits.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import type {
  BackupStatus,
  CompleteRestorePreview,
  RestoreFailure,
  RestoreReceiptAnswer,
} from '#window-bridge/library/completeBackupsApi.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { LIBRARY_UPDATED_EVENT } from '../library/libraryUpdated.ts';
import { BackupsPanel } from './BackupsPanel.tsx';

const FIGURES = {
  exportId: 'e1',
  createdAtUtc: '2026-05-12T14:02:00.000Z',
  componentCount: 27,
  logicalCount: 40,
  totalBytes: 2048,
  manifestSha256: 'ab'.repeat(32),
};

const PREVIEW = {
  ...FIGURES,
  ok: true,
  sourceAppVersion: '1.4.0',
  stores: [
    { storeId: 'clients', group: 'plans', sourceCount: 9, outcomes: { insert: 2, identical: 7 } },
    {
      storeId: 'scan-sessions',
      group: 'practice-monitoring',
      sourceCount: 3,
      outcomes: { skip: 3 },
    },
  ],
  omissions: [],
  replaceable: { firmName: 'Hale & Co', backupSettings: null },
  addedClients: [],
} as unknown as CompleteRestorePreview;

const RECEIPT = {
  ...FIGURES,
  ok: true,
  archiveCreatedAtUtc: FIGURES.createdAtUtc,
  purpose: 'restore',
  recoveryPointStatement: 'Changes made after this archive was created are not in this archive.',
  equations: [{ storeId: 'clients', inserted: 2 }],
  decryptTested: 9,
  conflicts: 0,
  quarantines: 0,
} as unknown as RestoreReceiptAnswer;

/** Shows the panel. A restore runs until the test calls `end`. */
function open(library: Partial<LibraryApi> = {}) {
  let previews = 0;
  const restoring = Promise.withResolvers<RestoreReceiptAnswer | RestoreFailure>();
  const listeners = new Set<(nothing: undefined) => void>();
  const desktop = {
    library: {
      getOpenStatus: async () => answer(null),
      getBackupSettings: async () => answer(DEFAULT_BACKUP_SETTINGS),
      getBackupStatus: async () => ({ folder: '/backups', lastExportAtUtc: null }) as BackupStatus,
      listLocalBackups: async () => [],
      listConnectorConfigBackups: async () => [],
      previewCompleteRestore: async () => {
        previews += 1;
        return { ...PREVIEW, previewToken: `token-${previews}` };
      },
      applyCompleteRestore: vi.fn(() => restoring.promise),
      cancelCompleteRestore: vi.fn(async () => {}),
      onBackupStatusChanged: () => () => {},
      onRestoreActivating: (listener) => {
        listeners.add(listener);
        return () => listeners.delete(listener);
      },
      ...library,
    } satisfies Partial<LibraryApi>,
  };
  vi.stubGlobal('desktop', desktop);
  const onRestored = vi.fn();
  render(<BackupsPanel desktop={desktop as unknown as DesktopApi} onRestored={onRestored} />);
  const activate = () => {
    for (const listener of listeners) listener(undefined);
  };
  return { library: desktop.library, onRestored, activate, end: restoring.resolve };
}

const button = (name: string) => page.getByRole('button', { name, exact: true });
const press = (name: string) => userEvent.click(button(name));
const firmTick = page.getByLabelText('Use its firm profile (Hale & Co)');

test('a backup that the program makes meanwhile is told at once', async () => {
  const status = { folder: '/backups', lastExportAtUtc: null as string | null };
  let tell = () => {};
  open({
    getBackupStatus: async () => status as BackupStatus,
    onBackupStatusChanged: (listener) => {
      tell = () => listener(undefined);
      return () => {};
    },
  });
  await expect.element(page.getByText(/^No backup yet/)).toBeVisible();
  status.lastExportAtUtc = new Date().toISOString();
  tell();
  await expect.element(page.getByText(/^Last backup today/)).toBeVisible();
});

test('a backup is looked at, and restored with what was ticked for it', async () => {
  const { library, onRestored, activate, end } = open();
  const onLibraryUpdated = vi.fn();
  addEventListener(LIBRARY_UPDATED_EVENT, onLibraryUpdated, { once: true });
  await press('Preview and restore');
  await expect.element(page.getByText('2 records will be added.')).toBeVisible();
  await expect.element(page.getByText('clients: 9 source · insert 2 · identical 7')).toBeVisible();
  await expect.element(page.getByText('scan-sessions: 3 source · skip 3')).toBeVisible();
  expect(page.getByText('Client workflow').query()).toBeNull();
  await userEvent.click(firmTick);
  await press('Preview and restore');
  await expect.element(firmTick).not.toBeChecked();
  await userEvent.click(firmTick);
  await press('Restore');

  const dialogButton = page.getByRole('dialog').getByRole('button');
  await expect.element(dialogButton).toHaveAccessibleName('Cancel');
  activate();
  await expect.element(page.getByText(/^Putting the restored library in place/)).toBeVisible();
  expect(dialogButton.query()).toBeNull();
  await userEvent.keyboard('{Escape}{Escape}');
  await expect.element(page.getByRole('dialog')).toBeVisible();
  expect(library.cancelCompleteRestore).not.toHaveBeenCalled();
  end(RECEIPT);
  await expect
    .element(page.getByText('Restored 2 record(s). 9 value(s) decrypt-tested.'))
    .toBeVisible();
  expect(library.applyCompleteRestore).toHaveBeenCalledWith({
    previewToken: 'token-2',
    confirmations: { replaceFirmProfile: true, replaceBackupSettings: false },
  });
  expect(onRestored).toHaveBeenCalledOnce();
  expect(onLibraryUpdated).toHaveBeenCalledOnce();
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Preview and restore')).toHaveFocus();
  expect(firmTick.query()).toBeNull();
});

test('a restore waits for a backup that is being written', async () => {
  open({ createCompleteExport: () => new Promise(() => {}) });
  await press('Preview and restore');
  await press('Back up now');
  await expect.element(button('Restore')).toHaveAttribute('aria-disabled', 'true');
});

test('a refused restore drops its preview, and names its receipt', async () => {
  const { end } = open();
  await press('Preview and restore');
  await press('Restore');
  end({
    ...refuse('preview_stale_regenerate_required'),
    activation: 'rolled-back',
    failureReceiptName: 'restore-failure-1.json',
  });
  await expect
    .element(
      page.getByText(/nothing was partially restored\. .+ saved as restore-failure-1\.json\.$/),
    )
    .toBeVisible();
  expect(button('Restore').query()).toBeNull();
});

test('edits of a plan that is gone do not go over the one that a restore brings back', async () => {
  const [gone, kept] = [createEmptyPlan({ name: 'Gone' }), createEmptyPlan({ name: 'Kept' })];
  for (const plan of [gone, kept]) setRefusedEdits(plan.id, { plan, draft: null });
  onTestFinished(() => setRefusedEdits(kept.id, null));
  const { library } = open({
    getPlanSummary: async (id) =>
      id === gone.id ? refuse('not_found') : answer({ id } as PlanSummary),
  });
  await press('Preview and restore');
  await press('Restore');
  await expect.poll(() => library.applyCompleteRestore).toHaveBeenCalled();
  expect(refusedEdits(gone.id)).toBeNull();
  expect(refusedEdits(kept.id)).not.toBeNull();
  render(null);
});

test('whoever leaves the page cancels the restore', async () => {
  const { library } = open();
  await press('Preview and restore');
  await press('Restore');
  await expect.element(page.getByRole('dialog')).toBeVisible();
  render(null);
  await expect.poll(() => library.cancelCompleteRestore).toHaveBeenCalledOnce();
});

test('where the library is closed, a backup can be checked', async () => {
  open({
    getOpenStatus: async () => ({ ok: false, reason: 'key_unavailable' }),
    getBackupSettings: async () => refuse('storage_error'),
    listLocalBackups: () => Promise.reject(new Error('closed')),
    verifyCompleteExport: async () => ({
      ...FIGURES,
      ok: true,
      purpose: 'rolling',
      destinationKind: 'user-selected',
    }),
  });
  await expect.element(page.getByText(/^The library is closed\./)).toBeVisible();
  expect(button('Preview and restore').query()).toBeNull();
  expect(page.getByText(/could not be listed/).query()).toBeNull();
  await press('Check a backup');
  await expect
    .element(page.getByText('The backup matches its checksums and counts.'))
    .toBeVisible();
});

test('copies of AI apps’ settings are told of as long as there are any, and removed at once', async () => {
  const copy = (id: string, timestampLabel: string) =>
    ({ id, clientKind: 'claude-desktop', timestampLabel, sizeBytes: 300 }) as never;
  let copies = [copy('a', '2026-05-12T14-02-00-000Z'), copy('b', '2026-05-11T14-02-00-000Z')];
  const deleteConnectorConfigBackups = vi.fn(async () => {
    copies = copies.slice(1);
    return { ok: true, removed: 1, failed: 1, byClientKind: [] } as const;
  });
  open({ listConnectorConfigBackups: async () => copies, deleteConnectorConfigBackups });
  await userEvent.click(page.getByText('Copies of AI apps’ settings (2)'));
  await expect
    .element(page.getByRole('row', { name: /^Claude Desktop May 12, 2026/ }))
    .toBeVisible();
  await press('Remove all…');
  await press('Remove copies');
  await expect
    .element(page.getByText('Removed 1 MCP configuration backup(s); 1 could not be removed.'))
    .toBeVisible();
  expect(deleteConnectorConfigBackups).toHaveBeenCalledWith({
    ids: ['a', 'b'],
    confirmation: 'REMOVE LOCAL MCP CONFIGURATION BACKUPS',
  });
  await expect.element(page.getByText('Copies of AI apps’ settings (1)')).toBeVisible();
  copies = [];
  await press('Remove all…');
  await press('Remove copies');
  await expect.poll(() => page.getByText(/^Copies of AI apps/).query()).toBeNull();
});
