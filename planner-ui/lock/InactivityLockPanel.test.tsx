import { useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { InactivityLockSetResult } from '#window-bridge/inactivityLockApi.ts';
import type { InactivityLockMinutes } from '#window-bridge/inactivityLockMinutes.ts';
import { render } from '../kit/renderForTest.tsx';
import { InactivityLockPanel } from './InactivityLockPanel.tsx';

afterEach(() => {
  vi.useRealTimers();
});

function Panel({ ok, initial }: { ok: boolean; initial: InactivityLockMinutes | null }) {
  const [lockMinutes, setLockMinutes] = useState(initial);
  const setSetting = async (minutes: InactivityLockMinutes): Promise<InactivityLockSetResult> => ({
    ok,
    minutes,
  });
  return <InactivityLockPanel lock={{ setSetting }} {...{ lockMinutes, setLockMinutes }} />;
}

const choice = page.getByLabelText('Lock after');
const note = page.getByText(/^Could not save this setting\./);

test('waits for the stored setting, then lets one be chosen', async () => {
  render(<Panel ok initial={null} />);
  await expect.element(choice).toBeDisabled();
  await expect.element(choice).toHaveTextContent('Reading the saved setting…');

  render(<Panel ok initial={15} />);
  await expect.element(choice).toHaveTextContent('Off5 minutes15 minutes30 minutes60 minutes');
  await choice.selectOptions('30 minutes');
  await expect.element(choice).toHaveValue('30');
  expect(note.query()).toBeNull();
});

test('says for eight seconds that a setting was not stored', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  render(<Panel ok={false} initial={15} />);
  await choice.selectOptions('Off');
  await expect.element(note).toBeVisible();
  expect(choice.element()).toHaveValue('0');
  vi.advanceTimersByTime(7_999);
  await expect.element(note).toBeVisible();
  vi.advanceTimersByTime(1);
  await expect.poll(() => note.query()).toBeNull();
});
