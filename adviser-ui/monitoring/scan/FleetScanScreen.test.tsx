import { MemoryRouter, Route, Routes } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answer } from '#archive-parser/records/answers.ts';
import type {
  ScanEntryResult,
  ScanSession,
} from '#archive-parser/records/monitoring/scanRecords.ts';
import { ENGINE_VERSION } from '#engine/version.ts';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { FleetScanScreen } from './FleetScanScreen.tsx';

test('a scan of the chosen households goes on while another page is shown', async () => {
  let session = {
    id: 'scan',
    status: 'running',
    entryCount: 0,
    okCount: 0,
    entries: {},
  } as ScanSession;
  const storing = Promise.withResolvers<void>();
  const recorded: ScanEntryResult[] = [];
  let created = 0;
  const scans: Partial<DesktopApi['scans']> = {
    list: async () => answer([]),
    load: async () => answer(session),
    create: async (selection) => {
      created += 1;
      // Leaves time for the second click of the double click, which must not create another scan.
      await new Promise((resolve) => setTimeout(resolve, 100));
      const createdAtIso = new Date().toISOString();
      session = {
        ...session,
        selection,
        createdAtIso,
        updatedAtIso: createdAtIso,
        engineVersion: ENGINE_VERSION,
        projectionStartYear: new Date().getFullYear(),
      };
      return answer(session);
    },
    claim: async () => answer({ session, runToken: 'mine' }),
    loadPlanSnapshotForScan: async () =>
      answer({
        planId: 'plan',
        schemaVersion: 7,
        updatedAtIso: '',
        document: 'no plan',
        sha256: `sha256:${'0'.repeat(64)}`,
      }),
    recordEntry: async (_id, _token, entry) => {
      recorded.push(entry);
      await storing.promise;
      session = { ...session, entryCount: 1, failedCount: 1 };
      return answer(session);
    },
    complete: async (_id, _token, status) => {
      session = { ...session, status };
      return answer(session);
    },
  };
  const listClients = async () =>
    ['Ann', 'Bea'].map((name) => ({ id: name.toLowerCase(), name, archived: false }));
  const desktop = { scans, library: { listClients }, onPowerState: () => () => {} };
  vi.stubGlobal('desktop', desktop);
  const show = (address: string) =>
    render(
      <MemoryRouter initialEntries={[address]}>
        <Routes>
          <Route
            path="/scan/:sessionId?"
            element={<FleetScanScreen desktop={desktop as unknown as DesktopApi} />}
          />
        </Routes>
      </MemoryRouter>,
    );

  show('/scan?clientId=bea');
  await expect.element(page.getByText('1 of 2 households chosen')).toBeVisible();
  await expect.element(page.getByRole('option', { selected: true })).toHaveTextContent('Bea');
  render('Another page');
  show('/scan');
  await expect.element(page.getByText('2 of 2 households chosen')).toBeVisible();
  page.getByRole('listbox').element().focus();
  await userEvent.keyboard(' ');
  await userEvent.dblClick(page.getByRole('button', { name: 'Start scan' }));
  await expect.element(page.getByText('0 of 1 household done')).toBeVisible();
  expect(created).toBe(1);
  render('Another page');

  await expect.poll(() => recorded).toMatchObject([{ clientId: 'bea', error: 'plan_invalid' }]);
  storing.resolve();
  show('/scan');
  await expect.element(page.getByText('0 households screened, 1 could not be.')).toBeVisible();
});
