/*
 * Renders a `ReviewChecklist` with items of two statuses in mixed order, and checks its headings
 * and lines as the page shows them.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { ReviewChecklist } from './ReviewChecklist.tsx';
import { render } from './renderForTest.tsx';

test('lists what was imported by what became of it, and no group that is empty', async () => {
  render(
    <ReviewChecklist
      items={[
        { status: 'mapped', source: 'Row 2', detail: 'Balance of the IRA.' },
        { status: 'unmapped', source: 'Row 7', detail: 'Options are not modeled.' },
        { status: 'mapped', source: 'Row 3', detail: 'Balance of the savings.' },
      ]}
    />,
  );
  await expect
    .element(page.getByRole('heading', { name: 'Review what was imported' }))
    .toBeVisible();
  const groups = page.getByRole('heading', { level: 3 }).elements();
  // Comparing the whole list also proves that a status without items gets no heading.
  expect(groups.map(({ textContent }) => textContent)).toEqual([
    'Could not be brought over (1)',
    'Brought over (2)',
  ]);
  const lines = page.getByRole('listitem').elements();
  // Row 7 is second in `items` but first here, because groups follow `IMPORT_STATUS_ORDER`; within
  // a group, rows 2 and 3 keep their order.
  expect(lines.map(({ textContent }) => textContent)).toEqual([
    'Row 7: Options are not modeled.',
    'Row 2: Balance of the IRA.',
    'Row 3: Balance of the savings.',
  ]);
});
