import { MemoryRouter } from 'react-router';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { answer, type RefusalReason } from '#archive-parser/records/answers.ts';
import type { CpaMemoSummary } from '#archive-parser/records/taxRecords/cpaMemoBody.ts';
import type { TaxChecklistSummary } from '#archive-parser/records/taxRecords/taxChecklistBody.ts';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { refusedDeletion } from './refusedDeletion.tsx';

const library = {
  listTaxChecklists: async () =>
    answer([
      { baselineId: 'old', superseded: true },
      { baselineId: 'new', superseded: false },
    ] as TaxChecklistSummary[]),
  listCpaMemos: async () =>
    answer([
      { id: 'sent', status: 'finalized' },
      { id: 'written', status: 'draft' },
    ] as CpaMemoSummary[]),
} as Partial<LibraryApi> as LibraryApi;

test.each<[RefusalReason, string, string | null]>([
  [
    'has_tax_checklist',
    'Delete failed (has_tax_checklist). An active tax checklist still references this plan; supersede it first. Open the checklist',
    '/cockpit/plan?baseline=new',
  ],
  [
    'has_cpa_memo_draft',
    'Delete failed (has_cpa_memo_draft). A draft CPA discussion memo still references this plan; discard or finalize it first. Open the memo',
    '/memo/written',
  ],
  ['storage_error', 'Delete failed (storage_error).', null],
])('a plan that stays says why: %s', async (reason, text, address) => {
  const notice = await refusedDeletion(library, 'plan', reason);
  render(
    <MemoryRouter>
      <p>{notice}</p>
    </MemoryRouter>,
  );
  const paragraph = page.getByRole('paragraph');
  await expect.element(paragraph).toHaveTextContent(text);
  expect(paragraph.element().querySelector('a')?.getAttribute('href') ?? null).toBe(address);
});
