import { MemoryRouter } from 'react-router';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answer } from '#archive-parser/records/answers.ts';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import type { LibraryKind } from '#window-bridge/adviserApi.ts';
import type { LedgerEntry } from '#window-bridge/aiConnectionsApi.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { LOCKED, MemoryConnections } from '../ai-connections/testing/memoryConnections.ts';
import { AuditLedgerSection } from './AuditLedgerSection.tsx';

function open(entries: readonly LedgerEntry[] | null, libraryKind: LibraryKind = 'firm') {
  const failures = Promise.withResolvers<(failure: { unrecordedEvents: number }) => void>();
  const mcp: Partial<DesktopApi['mcp']> = {
    ...new MemoryConnections().api,
    getUnlockState: async () => ({ ...LOCKED, unrecordedGovernanceEvents: 1 }),
    listLedger: async () => (entries ? { ok: true, entries } : { ok: false, error: 'unreadable' }),
    onGovernanceRecordFailed(listener) {
      failures.resolve(listener);
      return () => {};
    },
  };
  const getState = async () => answer({ acting: null, known: [], libraryKind });
  render(
    <MemoryRouter>
      <AuditLedgerSection desktop={{ mcp, adviser: { getState } } as unknown as DesktopApi} />
    </MemoryRouter>,
  );
  return failures.promise;
}

const entry = (id: string, more: Partial<LedgerEntry>): LedgerEntry => ({
  id,
  occurredAtIso: '2026-03-04T10:00:00.000Z',
  eventType: 'access',
  connectionLabel: null,
  toolName: null,
  householdNames: [],
  permissionKey: null,
  note: null,
  ...more,
});

test('tells who has seen which household, the last first', async () => {
  const clients = ['Callahan', 'Hale', 'Lee', 'Berg', 'Moss', 'Vance'];
  open([
    entry('1', {
      eventType: 'grant',
      permissionKey: 'allowLibraryRead',
      connectionLabel: 'Cursor',
    }),
    entry('2', { toolName: 'load_library_plan', householdNames: ['Callahan', 'Hale'] }),
    entry('3', { toolName: 'list_library_clients', householdNames: clients }),
    entry('4', { corrupted: true }),
    entry('5', { eventType: 'unlock', note: 'Firm library unlocked by Ann' }),
  ]);
  const rows = page.getByRole('listitem');
  await expect.element(rows.nth(0)).toMatchTextContent(/^Firm unlockFirm library unlocked by Ann/);
  await expect.element(rows.nth(1)).toMatchTextContent(/^Unreadable entry/);
  await expect.element(rows.nth(2)).toMatchTextContent(/^Library access6 households/);
  await userEvent.click(page.getByText('6 households'));
  await expect.element(page.getByText(clients.join(', '))).toBeVisible();
  await expect.element(rows.nth(3)).toMatchTextContent(/Callahan, Haleload_library_plan/);
  await expect.element(rows.nth(4)).toMatchTextContent(/^Library grantCursorallowLibraryRead/);
});

test('a household has no ledger, which is no failure', async () => {
  open(null, 'personal');
  await expect.element(page.getByText('No governance events recorded yet.')).toBeVisible();
  open(null);
  await expect.element(page.getByText(/^The firm audit ledger could not be read/)).toBeVisible();
});

test('warns of all that is missing, whatever is reported last', async () => {
  const report = await open([]);
  await expect.element(page.getByText(/^One change of AI access/)).toBeVisible();
  report({ unrecordedEvents: 3 });
  report({ unrecordedEvents: 2 });
  await expect.element(page.getByText(/^3 changes of AI access/)).toBeVisible();
});
