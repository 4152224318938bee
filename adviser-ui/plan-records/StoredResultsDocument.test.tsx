/*
 * Renders a stored report in a real browser page and checks that a block stored as null is told
 * apart from a block whose key is missing.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import { StoredResultsDocument } from './StoredResultsDocument.tsx';
import { parseStoredReport } from './storedReport.ts';
import { shownRecord } from './testing/shownRecord.ts';

test('does not take a part that a record lacks for an empty one', async () => {
  // Only `modeled-findings` has a key here, with null as its value, so the other known blocks are
  // the ones named as absent.
  const model = {
    kind: 'corvanta.report-model',
    version: 1,
    planName: 'Ours',
    generatedAtIso: '2026-01-05T10:00:00.000Z',
    startYear: 2026,
    endYear: 2060,
    provenance: {},
    blocks: { 'modeled-findings': null },
  };
  const report = parseStoredReport(JSON.stringify(model), 1);
  render(<StoredResultsDocument report={report} record={shownRecord('first', 'approved')} />);
  await expect.element(page.getByText(/blocks are absent/)).toBeVisible();
  const parts = page.getByRole('heading', { level: 2 }).elements();
  expect(parts.map(({ textContent }) => textContent)).toEqual(['What the optimizer found']);
});
