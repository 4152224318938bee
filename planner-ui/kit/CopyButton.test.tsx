import { useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { CopyButton } from './CopyButton.tsx';
import { render } from './renderForTest.tsx';

afterEach(() => vi.restoreAllMocks());

function Screen() {
  const [note, setNote] = useState('');
  return (
    <>
      <CopyButton label="Copy" copiedLabel="Copied" text={() => `Ann ${note}`} />
      <input aria-label="Note" value={note} onChange={({ target }) => setNote(target.value)} />
    </>
  );
}

test('shows the text where the clipboard refuses it, until it takes it', async () => {
  const write = vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValueOnce(new Error('No'));
  render(<Screen />);
  await userEvent.click(page.getByRole('button', { name: 'Copy' }));
  const text = page.getByLabelText('Copy this text manually');
  await expect.element(text).toHaveValue('Ann ');
  await expect.element(text).toHaveSelection('Ann ');

  const note = page.getByLabelText('Note');
  await userEvent.click(note);
  await userEvent.keyboard('and Bob');
  await expect.element(note).toHaveValue('and Bob');

  write.mockResolvedValueOnce();
  await userEvent.click(page.getByRole('button', { name: /^Clipboard unavailable/ }));
  await expect.element(page.getByRole('button', { name: 'Copied' })).toBeVisible();
  await expect.element(text).not.toBeInTheDocument();
  expect(write).toHaveBeenLastCalledWith('Ann and Bob');
});
