/*
 * Tests the template panel in a browser against a faked reviews API. open renders the panel with
 * working defaults that each test overrides, and returns the spy that collects the notices. stored
 * turns the input of a save into the kind of template the API answers with. The tests cover
 * creating, a conflicting change, failed calls that are repeated, deletion, and a list that cannot
 * be read.
 */
import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answer, refuse } from '#archive-parser/records/answers.ts';
import type { AnnualReviewTemplate } from '#archive-parser/records/monitoring/annualReviewTemplateRules.ts';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { AnnualReviewTemplatesPanel } from './AnnualReviewTemplatesPanel.tsx';

type Reviews = DesktopApi['annualReviews'];

/**
 * Completes an input to a template: its checks gain the fields that the input lacks, and the
 * revision is chosen by the caller.
 */
function stored(
  input: Parameters<Reviews['createTemplate']>[0],
  revision: number,
): AnnualReviewTemplate {
  // Ids follow the position, so the first check becomes check-0. The spread comes last, so a field
  // that the input does bring wins over the filler.
  const checks = input.checks.map((check, place) => ({
    id: `check-${place}`,
    detectorVersion: 1,
    category: 'a',
    ...check,
  }));
  // checks stands after the spread input, so the completed checks replace the raw ones. The id is
  // the same for each template built here, and the deletion test relies on it.
  return { id: 'first', revision, ...input, checks } as unknown as AnnualReviewTemplate;
}

/**
 * One saved template at revision 1, with a single required check on the detector that the default
 * catalog holds.
 */
const TEMPLATE = stored(
  {
    name: 'Annual',
    description: '',
    checks: [
      {
        ...{ kind: 'detector', detectorId: 'gap', label: 'Gap' },
        ...{ instructions: '', requirement: 'required' },
      },
    ],
  },
  1,
);

/**
 * The changes are spread last and win over the defaults. A test that passes its own listTemplates
 * can therefore leave the first argument empty.
 */
function open(templates: readonly AnnualReviewTemplate[], changes: Partial<Reviews> = {}) {
  const onNotice = vi.fn();
  const reviews = {
    listTemplates: async () => answer(templates),
    // The catalog has this one detector only, so a template that already uses it has no other to
    // add.
    getDetectorCatalog: async () => answer([{ id: 'gap', version: 1, category: 'a' }]),
    ...changes,
  } as unknown as Reviews;
  render(
    <MemoryRouter>
      <AnnualReviewTemplatesPanel reviews={reviews} onNotice={onNotice} />
    </MemoryRouter>,
  );
  return onNotice;
}

/**
 * The match is exact, so a button whose name merely contains the given text is not found.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });

test('a new template is stored once nothing is wrong with it', async () => {
  const createTemplate = vi.fn<Reviews['createTemplate']>(async (input) =>
    answer(stored(input, 1)),
  );
  const onNotice = open([], { createTemplate });
  await userEvent.click(button('Add annual-review template'));
  // The new template already comes with a check on "gap", as the last expectation confirms, so
  // adding another detector ends in a notice instead of a second check.
  await userEvent.click(button('Add detector'));
  expect(onNotice).toHaveBeenLastCalledWith(
    'No additional active detectors are available for this template.',
  );
  await userEvent.click(page.getByText('Save template'));
  // A missing name is caught before the API is called, which the next line proves.
  expect(onNotice).toHaveBeenLastCalledWith('Every annual-review template needs a name.');
  expect(createTemplate).not.toHaveBeenCalled();
  await page.getByLabelText('Template name').fill('Yearly');
  await userEvent.click(page.getByText('Save template'));
  // Saving is asynchronous, so the notice is polled for instead of being read right after the
  // click.
  await expect.poll(() => onNotice.mock.lastCall).toEqual(['Annual-review template saved.']);
  expect(createTemplate.mock.lastCall?.[0]).toMatchObject({
    name: 'Yearly',
    checks: [{ kind: 'detector', detectorId: 'gap' }],
  });
});

test('a template that somebody else has changed is shown as it is stored', async () => {
  const newer = { ...TEMPLATE, name: 'Theirs', revision: 2 };
  // The first read gives revision 1, and later reads give the newer one. This plays a change made
  // elsewhere while the panel is open.
  const listTemplates = vi
    .fn<Reviews['listTemplates']>()
    .mockResolvedValueOnce(answer([TEMPLATE]))
    .mockResolvedValue(answer([newer]));
  const onNotice = open([], {
    listTemplates,
    updateTemplate: async () => refuse('revision_conflict'),
  });
  await userEvent.click(page.getByText('Annual', { exact: true }));
  await page.getByLabelText('Template name').fill('Mine');
  await userEvent.click(page.getByText('Save template'));
  // The stored name replaces the typed "Mine": after a conflict the panel reads again and drops
  // the local edit.
  await expect.element(page.getByLabelText('Template name')).toHaveValue('Theirs');
  expect(onNotice.mock.lastCall?.[0]).toMatch(/changed elsewhere/);
});

test('what is lost on its way is told, and can be done again', async () => {
  // Only the first call rejects; the second falls through to the implementation and answers with
  // revision 2. The deletion below is set up the same way.
  const updateTemplate = vi
    .fn<Reviews['updateTemplate']>(async (_id, input) => answer(stored(input, 2)))
    .mockRejectedValueOnce(new Error('gone'));
  const deleteTemplate = vi
    .fn<Reviews['deleteTemplate']>(async () => answer(null))
    .mockRejectedValueOnce(new Error('gone'));
  const onNotice = open([TEMPLATE], { updateTemplate, deleteTemplate });
  // Reads the last notice afresh at each use, so one poll serves for the successive messages.
  const told = expect.poll(() => onNotice.mock.lastCall?.[0]);
  await userEvent.click(page.getByText('Annual', { exact: true }));
  await userEvent.click(page.getByText('Save template'));
  // A rejected promise is reported with the code storage_error, not with the text of the thrown
  // error.
  await told.toBe('Could not save annual-review template (storage_error).');
  await userEvent.click(page.getByText('Save template'));
  await told.toBe('Annual-review template saved.');

  // The confirming button has the same name as the one that opens the dialog, so the second click
  // searches within the dialog.
  const remove = async () => {
    await userEvent.click(button('Delete template'));
    await userEvent.click(
      page.getByRole('dialog').getByRole('button', { name: 'Delete template' }),
    );
  };
  await remove();
  await told.toBe('Could not delete annual-review template (storage_error).');
  // After a failed deletion the record is still there, and the focus returns to the button so that
  // it can be tried again.
  await expect.element(button('Delete template')).toHaveFocus();
  await remove();
  await expect.element(page.getByText('No annual-review templates yet.')).toBeVisible();
});

test('a template is deleted once that was confirmed, and a list that cannot be read is left alone', async () => {
  const deleteTemplate = vi.fn<Reviews['deleteTemplate']>(async () => answer(null));
  open([TEMPLATE], { deleteTemplate });
  await userEvent.click(page.getByText('Annual', { exact: true }));
  await userEvent.click(button('Delete template'));
  // The focus starts on Cancel, so pressing Enter at once does not delete.
  await expect.element(button('Cancel')).toHaveFocus();
  await userEvent.click(page.getByRole('dialog').getByRole('button', { name: 'Delete template' }));
  await expect.element(page.getByText('No annual-review templates yet.')).toBeVisible();
  // The revision that was read goes along with the id, here 1 from TEMPLATE.
  expect(deleteTemplate).toHaveBeenCalledWith('first', { expectedRevision: 1 });

  // A refused read must not look like an empty list: a warning appears and adding is disabled.
  open([], { listTemplates: async () => refuse('corrupted') });
  await expect.element(page.getByText(/not an empty template list/)).toBeVisible();
  await expect.element(button('Add annual-review template')).toBeDisabled();
});
