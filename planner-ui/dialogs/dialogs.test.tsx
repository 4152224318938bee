/*
 * Runs the dialogs in a real browser, because focus, Escape and presses beside a dialog depend on
 * its behavior. Most tests render a small screen that hands its dialog functions to `ask`, call
 * one of them, act as a user and await the promised answer. The last test renders the adviser's
 * dialogs directly and collects what their callbacks receive.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from '../kit/renderForTest.tsx';
import { ConfirmModal, TextEntryModal } from './adviserDialogs.tsx';
import { type Dialogs, useDialogs } from './plannerDialogs.tsx';

/**
 * Set whenever `Screen` renders, so that tests can ask from outside React. It is usable only after
 * `open`.
 */
let ask: Dialogs;

function Screen() {
  const dialogs = useDialogs();
  ask = dialogs;
  return (
    <>
      <button type="button">Behind</button>
      {dialogs.dialogs}
    </>
  );
}

/**
 * The click puts the focus on the button behind, which is where it has to return when a dialog
 * closes.
 */
async function open() {
  render(<Screen />);
  await userEvent.click(page.getByText('Behind'));
}

/**
 * A locator is looked up anew at each use, so this one serves all tests, even before a dialog
 * exists.
 */
const dialog = page.getByRole('dialog');
/**
 * Without `exact`, "Close" would also match the button "Close dialog".
 */
const press = (name: string) => userEvent.click(page.getByRole('button', { name, exact: true }));

test('asks one question at a time, and gives the focus back', async () => {
  await open();
  const first = ask.confirm({ title: 'Delete?', body: 'All of it.' });
  // A question asked while another is open is answered with false at once. The first one stays on
  // the screen and still gets its own answer.
  expect(await ask.confirm({ title: 'Twice?', body: '' })).toBe(false);
  await expect.element(dialog).toHaveAccessibleName('Delete?');
  await expect.element(dialog).toHaveFocus();
  await press('OK');
  expect(await first).toBe(true);
  await expect.element(dialog).not.toBeInTheDocument();
  await expect.element(page.getByText('Behind')).toHaveFocus();
});

test('leaves the page behind it where it is', async () => {
  await open();
  // The width would change if opening the dialog took the page's scroll bar away.
  const { width } = document.body.getBoundingClientRect();
  ask.alert({ title: 'Stored', body: '' });
  await expect.element(dialog).toBeVisible();
  expect(document.body.getBoundingClientRect().width).toBe(width);
});

// The last case presses 20 pixels above the dialog's top edge, hence the negative `y`. `force`
// skips the check that the point can be clicked.
test.each([
  ['Escape', () => userEvent.keyboard('{Escape}')],
  ['its button', () => press('Close dialog')],
  ['a press beside it', () => userEvent.click(dialog, { position: { x: 2, y: -20 }, force: true })],
])('takes %s for no', async (_, leave) => {
  await open();
  const answer = ask.choice({ title: 'Which?', body: '', choices: [{ value: 'a', label: 'A' }] });
  await expect.element(dialog).toBeVisible();
  await leave();
  expect(await answer).toBeNull();
});

test('stays when the button that opened it is pressed twice in a row', async () => {
  await open();
  const behind = page.getByText('Behind');
  // The first click already opens the dialog, so the second press of the double click may land
  // beside its panel and must not close it.
  behind.element().addEventListener('click', () => ask.alert({ title: 'Stored', body: '' }));
  await userEvent.dblClick(behind);
  await expect.element(dialog).toBeVisible();
  await press('Close');
  await expect.element(dialog).not.toBeInTheDocument();
});

test('confirms only with the word that was asked for', async () => {
  await open();
  const answer = ask.confirm({ title: 'Delete?', body: '', typedConfirmation: 'My plan' });
  const entry = page.getByLabelText('Type My plan to confirm');
  await expect.element(entry).toHaveFocus();
  await userEvent.keyboard('my');
  await expect.element(page.getByRole('button', { name: 'OK' })).toBeDisabled();
  // The entry is now "my plan ", which is accepted for "My plan": neither case nor spaces at the
  // ends matter.
  await userEvent.keyboard(' plan ');
  await press('OK');
  expect(await answer).toBe(true);
});

test('answers with the text as typed, and keeps Tab inside', async () => {
  await open();
  const answer = ask.prompt({ title: 'Name', label: 'New name', defaultValue: 'Copy of Ann' });
  await expect.element(page.getByLabelText('New name')).toHaveFocus();
  // The word has four letters, so Tab is pressed four times, which leads once around the dialog
  // and back to the field.
  for (const _ of 'four') await userEvent.keyboard('{Tab}');
  await expect.element(page.getByLabelText('New name')).toHaveFocus();
  // "Bob" replaces the default text instead of being added to it, so that text must be selected
  // when the focus returns.
  await userEvent.keyboard('Bob{Enter}');
  expect(await answer).toBe('Bob');
});

const answers: string[] = [];

/**
 * Shows the text entry until it is closed, then the question. Neither `onConfirm` closes anything,
 * and closing the question only records it.
 */
function Records() {
  const [isOpen, setOpen] = useState(true);
  const close = () => setOpen(false);
  return isOpen ? (
    <TextEntryModal
      label="Reason"
      title="Why?"
      fieldLabel="Reason"
      confirmLabel="Record"
      onConfirm={(text) => answers.push(text)}
      onClose={close}
    />
  ) : (
    <ConfirmModal
      label="Sure"
      title="Sure?"
      confirmLabel="Yes"
      onConfirm={() => {}}
      onClose={() => answers.push('closed')}
    >
      Really.
    </ConfirmModal>
  );
}

test('the adviser’s dialogs stay until they are answered', async () => {
  answers.length = 0;
  render(<Records />);
  await expect.element(dialog).toHaveAccessibleName('Why?');
  await page.getByLabelText('Reason').fill('  ');
  await expect.element(page.getByRole('button', { name: 'Record' })).toBeDisabled();
  await page.getByLabelText('Reason').fill(' Moved ');
  await press('Record');
  // Recording has left the first dialog open, so it takes Escape to reach the second.
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).toHaveAccessibleName('Sure?');
  await expect.element(page.getByRole('button', { name: 'Cancel' })).toHaveFocus();
  // Enter presses the focused Cancel button, which is why "closed" is recorded.
  await userEvent.keyboard('{Enter}');
  expect(answers).toEqual(['Moved', 'closed']);
});
