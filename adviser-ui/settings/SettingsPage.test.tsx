import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answer } from '#archive-parser/records/answers.ts';
import { DEFAULT_BACKUP_SETTINGS } from '#archive-parser/records/firm/backupSettingsRules.ts';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { MemoryConnections } from '../ai-connections/testing/memoryConnections.ts';
import { SettingsPage } from './SettingsPage.tsx';

/**
 * Opens the settings at `address`. The backups are read only when the returned function is called.
 */
function open(address: string): () => void {
  const backups = Promise.withResolvers<void>();
  const desktop = {
    library: {
      getOpenStatus: async () => answer(null),
      getRecordGovernanceSettings: async () => answer(null),
      getBackupSettings: async () => {
        await backups.promise;
        return answer(DEFAULT_BACKUP_SETTINGS);
      },
      getBackupStatus: async () => ({ folder: '/backups', lastExportAtUtc: null }),
      listLocalBackups: async () => [],
      listConnectorConfigBackups: async () => [],
      onBackupStatusChanged: () => () => {},
    },
    adviser: { getState: async () => answer({ acting: null, known: [], libraryKind: 'firm' }) },
    inactivityLock: { getSetting: async () => 15 },
    mcp: new MemoryConnections().api,
  } as unknown as DesktopApi;
  vi.stubGlobal('desktop', desktop);
  // The previous test may have scrolled down.
  scrollTo(0, 0);
  render(
    <MemoryRouter initialEntries={[address]}>
      <SettingsPage appVersion="1.2.3" desktop={desktop} lastImport={null} onImport={() => {}} />
    </MemoryRouter>,
  );
  return backups.resolve;
}

const topic = (name: string) => page.getByRole('link', { name, exact: true });
const isCurrent = (name: string) =>
  expect.element(topic(name)).toHaveAttribute('aria-current', 'page');
const topOf = (title: string) =>
  page.getByRole('region', { name: title }).element().getBoundingClientRect().top;

test('an address opens at its panel, however late those above it are there', async () => {
  await page.viewport(1280, 800);
  const readBackups = open('/settings#governance');
  await expect.element(page.getByText(/^No named advisors yet/)).toBeVisible();
  readBackups();
  await expect.element(page.getByRole('button', { name: 'Back up now' })).toBeInTheDocument();
  await expect.poll(() => topOf('Plan-record governance')).toBeLessThan(20);
  expect(topOf('Plan-record governance')).toBeGreaterThanOrEqual(0);
  await isCurrent('Record governance');
});

test('a pressed topic comes into sight, the keyboard goes on there, and the mark follows', async () => {
  await page.viewport(1280, 800);
  open('/settings')();
  await expect.element(page.getByRole('button', { name: 'Back up now' })).toBeVisible();
  await isCurrent('Who is working');
  await userEvent.click(topic('Backups and restoring'));
  await expect.poll(() => topOf('Backups')).toBeLessThan(20);
  await isCurrent('Backups and restoring');
  await userEvent.tab();
  await expect.element(page.getByRole('button', { name: 'Back up now' })).toHaveFocus();
  await userEvent.keyboard('{End}');
  await isCurrent('Legal & about');
  await expect.element(topic('Remove a client')).toHaveAttribute('href', '/settings/offboarding');
});
