import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { FieldShell } from './FieldShell.tsx';
import { render } from './renderForTest.tsx';

const error = 'Must be at most 15';
const note = '40 was not kept.';
const warning = 'Unusually high.';

test.each([
  [{ error, note, warning }, error, true],
  [{ note, warning }, note, false],
  [{ error: null, warning }, warning, false],
  [{}, '', false],
])(
  'of %o shows one message and describes the control by it',
  async (messages, shown, isInvalid) => {
    render(
      <FieldShell label="Expected return" unitAfter="% a year" {...messages}>
        {(control) => <input {...control} />}
      </FieldShell>,
    );
    const control = page.getByLabelText('Expected return');
    await expect.element(control).toHaveAccessibleDescription(`% a year ${shown}`.trim());
    await expect.element(control).toHaveAttribute('aria-invalid', String(isInvalid));
    const others = [error, note, warning].filter((text) => text !== shown);
    for (const text of others) await expect.element(page.getByText(text)).not.toBeInTheDocument();
  },
);

test('a note appears in a status that was there before it, so that it is read out', async () => {
  render(<AgeField />);
  await expect.element(page.getByRole('status')).toBeEmptyDOMElement();
  const status = page.getByRole('status').element();
  await page.getByLabelText('Age').fill('115');
  await expect.element(status).toHaveTextContent('115 was not kept.');
});

test('a long note moves what is below once the field was left, and never while someone types', async () => {
  render(
    <div style={{ width: 60 }}>
      <AgeField />
      <button type="button">Below</button>
    </div>,
  );
  await expect.element(page.getByRole('button', { name: 'Below' })).toBeVisible();
  const below = page.getByRole('button', { name: 'Below' }).element();
  const top = below.getBoundingClientRect().top;
  await page.getByLabelText('Age').fill('115');
  await expect.element(page.getByText('115 was not kept.')).toBeVisible();
  expect(below.getBoundingClientRect().top).toBe(top);
  await userEvent.tab();
  await expect.poll(() => below.getBoundingClientRect().top).toBeGreaterThan(top);
});

function AgeField() {
  const [age, setAge] = useState('65');
  const note = age === '115' ? '115 was not kept.' : null;
  return (
    <FieldShell label="Age" note={note}>
      {(control) => (
        <input {...control} value={age} onChange={({ target }) => setAge(target.value)} />
      )}
    </FieldShell>
  );
}
