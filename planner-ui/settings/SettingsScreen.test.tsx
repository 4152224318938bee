import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { InactivityLockApi } from '#window-bridge/inactivityLockApi.ts';
import { DisclaimerPage } from '../disclaimer/DisclaimerPage.tsx';
import { render } from '../kit/renderForTest.tsx';
import { PlannerEditionProvider } from '../shell/edition.tsx';
import { KESTRIX_EDITION } from '../shell/kestrixEdition.tsx';
import { SettingsScreen } from './SettingsScreen.tsx';

const inactivityLock = { getSetting: async () => 15 } as unknown as InactivityLockApi;

const open = (desktop: Parameters<typeof SettingsScreen>[0]['desktop'] = { inactivityLock }) =>
  render(
    <MemoryRouter>
      <SettingsScreen appVersion="1.2.3" desktop={desktop} />
    </MemoryRouter>,
  );

test('shows the lock as it is set, and the legal documents', async () => {
  const longText = `1. What you may do${'\n'.repeat(200)}`;
  vi.spyOn(window, 'fetch').mockResolvedValueOnce(new Response(longText));
  open();
  await expect.element(page.getByLabelText('Lock after')).toHaveValue('15');
  const agreement = page.getByRole('button', { name: 'End User License Agreement' });
  await userEvent.click(agreement);
  const dialog = page.getByRole('dialog', { name: 'End User License Agreement' });
  await expect.element(dialog.getByText('1. What you may do')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Close' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  await expect.element(agreement).toHaveFocus();
});

test('lists what there is to set: a plain browser has no lock', async () => {
  const topics = () =>
    [...document.querySelectorAll('nav a')].map(({ textContent }) => textContent);
  open();
  await expect.poll(topics).toEqual(['Inactivity lock', 'Legal & about']);
  open(null);
  await expect.poll(topics).toEqual(['Legal & about']);
});

test('says so where a document cannot be read', async () => {
  vi.spyOn(window, 'fetch').mockRejectedValueOnce(new TypeError('Failed to fetch'));
  open();
  await userEvent.click(page.getByRole('button', { name: 'Third-party notices' }));
  await expect.element(page.getByText(/^This document is missing/)).toBeVisible();
});

test('speaks in the disclaimer of the place where this edition keeps its plans', async () => {
  const title = page.getByRole('heading', { name: 'Your data stays with you' });
  render(
    <MemoryRouter>
      <DisclaimerPage />
    </MemoryRouter>,
  );
  await expect.element(title).toBeVisible();
  await expect.element(page.getByText(/"Clear all data"/)).toBeVisible();
  render(
    <MemoryRouter>
      <PlannerEditionProvider edition={KESTRIX_EDITION}>
        <DisclaimerPage />
      </PlannerEditionProvider>
    </MemoryRouter>,
  );
  await expect.element(title).toBeVisible();
  await expect.element(page.getByText(/"Clear all data"/)).not.toBeInTheDocument();
});
