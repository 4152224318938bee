import { MemoryRouter, Route, Routes } from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answer, refuse } from '#archive-parser/records/answers.ts';
import type { CpaMemoRecord } from '#archive-parser/records/taxRecords/cpaMemoBody.ts';
import type { RolloverDispositionRow } from '#archive-parser/records/taxRecords/rolloverDispositions.ts';
import {
  applyRolloverReviewUpdate,
  cleanUpdateRolloverReviewInput,
  type RolloverReviewBody,
  rolloverReviewRecord,
} from '#archive-parser/records/taxRecords/rolloverReviewBody.ts';
import { asUsdCents } from '#engine/model/fieldKinds.ts';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import { PlanStoreProvider } from '#planner-ui/plans/PlanStoreProvider.tsx';
import { MemoryPlanStore } from '#planner-ui/plans/testing/memoryPlanStore.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { installedLawEngineIdentity } from '../lawIdentity.ts';
import { RolloverReviewScreen } from './RolloverReviewScreen.tsx';

const { engineVersion, ...law } = installedLawEngineIdentity;
const hash = 'fnv1a64:0123456789abcdef';

const unchanged: RolloverDispositionRow = {
  actionId: 'kept',
  kind: 'rothConversion',
  year: 2027,
  personId: 'ann',
  priorStatus: 'approved',
  priorReadiness: 'actionable',
  priorRequestedAmountCents: asUsdCents(2_000_000),
  freshReadiness: 'actionable',
  freshRequestedAmountCents: asUsdCents(2_000_000),
  freshOutcome: 'executed',
  freshReasons: null,
  disposition: 'unchanged',
};
const noPrior = { priorStatus: null, priorReadiness: null, priorRequestedAmountCents: null };
const noFresh = { freshReadiness: null, freshRequestedAmountCents: null, freshOutcome: null };
const reason = { code: 'too-young', predicate: 'age', outcome: 'refused', message: 'Not yet 70½.' };

const rows = [
  unchanged,
  { ...unchanged, ...noFresh, actionId: 'done', year: 2026, disposition: 'missing' },
  {
    ...unchanged,
    actionId: 'gift',
    kind: 'qcd',
    freshReadiness: 'nonActionable',
    freshOutcome: 'refused',
    freshReasons: [reason],
    disposition: 'invalidated',
  },
  { ...unchanged, ...noPrior, actionId: 'next', disposition: 'new' },
];

let review: RolloverReviewBody;

beforeEach(() => {
  review = {
    reviewId: 'review',
    clientId: 'miller',
    planId: 'plan',
    baselineId: 'before',
    priorChecklistId: 'checklist',
    priorChecklistRevision: 4,
    priorEvaluationHash: hash,
    priorViewHash: hash,
    priorTradeoffsHash: hash,
    priorEngineVersion: engineVersion,
    priorLawYearProvenance: { ...law, startYear: 2026, standInYears: [] },
    priorCreatedAtIso: '2026-12-18T10:00:00.000Z',
    freshEvaluationHash: hash,
    freshViewHash: hash,
    freshTradeoffsHash: hash,
    freshEngineVersion: engineVersion,
    freshLawYearProvenance: { ...law, startYear: 2027, standInYears: [] },
    freshPlanDocumentSha256: `sha256:${'0'.repeat(64)}`,
    coveredMemoIds: ['asked', 'lost'],
    dispositionsJson: JSON.stringify(rows),
    note: '',
    acknowledgedAtIso: null,
    revision: 1,
  } as unknown as RolloverReviewBody;
});

/** Opens a review of two memos: one of an older engine, and one that cannot be read. */
function open(address = '/rollover/review') {
  const memo = {
    id: 'asked',
    title: 'For the CPA',
    status: 'finalized',
    engineVersion: '0.1.0',
    lawYearProvenance: law,
  } as unknown as CpaMemoRecord;
  const library: Partial<LibraryApi> = {
    listClients: async () => [],
    loadRolloverReview: async (id) =>
      id === review.reviewId ? answer(rolloverReviewRecord(review)) : refuse('not_found'),
    loadCpaMemo: async (id) => (id === memo.id ? answer(memo) : refuse('corrupted')),
    updateRolloverReview: async (_id, value) => {
      const input = cleanUpdateRolloverReviewInput(value);
      if (!input) return refuse('invalid_input');
      const next = applyRolloverReviewUpdate(review, input, '2027-01-05T10:00:00.000Z');
      if (typeof next === 'string') return refuse(next);
      review = next;
      return answer(rolloverReviewRecord(review));
    },
  };
  const adviser = { getState: async () => refuse('storage_error') };
  const desktop = { library, adviser } as unknown as DesktopApi;
  render(
    <PlanStoreProvider store={new MemoryPlanStore()}>
      <MemoryRouter initialEntries={[address]}>
        <Routes>
          <Route path="/rollover/:reviewId" element={<RolloverReviewScreen desktop={desktop} />} />
        </Routes>
      </MemoryRouter>
    </PlanStoreProvider>,
  );
}

const button = (name: string) => page.getByRole('button', { name, exact: true });

test('tells what has become of each action, what needs an eye first', async () => {
  open();
  const table = page.getByRole('region', { name: 'Disposition table' });
  await expect.element(table).toBeVisible();
  const shown = table.getByRole('listitem').elements();
  expect(shown.map(({ textContent }) => textContent)).toEqual([
    'invalidatedqcd · 2027action giftPrior: Approved · actionable · $20,000.00Fresh: nonActionable · refused · $20,000.00too-young: Not yet 70½.',
    'too-young: Not yet 70½.',
    'missingrothConversion · 2026Tax year endedaction donePrior: Approved · actionable · $20,000.00Fresh: — · —',
    'newrothConversion · 2027action nextPrior: — · —Fresh: actionable · executed · $20,000.00',
    'unchangedrothConversion · 2027action keptPrior: Approved · actionable · $20,000.00Fresh: actionable · executed · $20,000.00',
  ]);
  await expect
    .element(table.getByRole('heading', { name: 'Missing from fresh model (1)' }))
    .toBeVisible();
  await expect
    .element(page.getByText('lost — referenced memo unavailable / unverified'))
    .toBeVisible();
  await expect.element(page.getByText(/^Produced under engine 0\.1\.0 /)).toBeVisible();
});

test('marking a review as discussed keeps the note, and later notes keep the day', async () => {
  open();
  await userEvent.fill(page.getByLabelText('Note', { exact: true }), 'Waits for the CPA');
  await userEvent.click(button('Mark as discussed'));
  await expect.element(page.getByText('Marked as discussed.')).toBeVisible();
  const { acknowledgedAtIso } = review;
  expect(acknowledgedAtIso).not.toBeNull();
  await expect
    .poll(() => document.activeElement?.textContent)
    .toBe(`Discussed at ${acknowledgedAtIso}`);
  await expect.element(button('Mark as discussed')).not.toBeInTheDocument();

  await userEvent.fill(page.getByLabelText('Note', { exact: true }), ' Answered ');
  await userEvent.click(button('Save note'));
  await expect.element(page.getByText('Note saved.')).toBeVisible();
  expect(review).toMatchObject({ note: 'Answered', acknowledgedAtIso, revision: 3 });
});

test('a review that is not there says so, and leads back', async () => {
  open('/rollover/other');
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('The rollover review was not found.');
  await expect.element(page.getByRole('link', { name: '← Back to library' })).toBeVisible();
});
