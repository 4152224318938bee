import { MemoryRouter } from 'react-router';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { answer, refuse } from '#archive-parser/records/answers.ts';
import type { MeetingDecisionSummary } from '#archive-parser/records/meetings/meetingDecisionRules.ts';
import type { BaselineSummary } from '#archive-parser/records/plans/baselineRules.ts';
import type { PlanSummary } from '#archive-parser/records/plans/planRules.ts';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import type { SitePage } from '#planner-ui/routes/pageRecord.ts';
import { collectPages, PagesProvider } from '#planner-ui/routes/pages.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { shownRecord } from '../plan-records/testing/shownRecord.ts';
import { dispatchLibraryUpdated } from './libraryUpdated.ts';
import { PapersCard } from './PapersCard.tsx';

const PLAN = { id: 'plan', clientId: 'lee', name: 'Retire in 2031' } as PlanSummary;

/** The card of a client with one plan, in a program that has pages at `addresses`. */
function show(library: Partial<DesktopApi['library']>, ...addresses: SitePage['address'][]) {
  const nothing = async () => answer([]);
  const desktop = {
    library: {
      listPlanRecords: nothing,
      listBaselines: async () => [],
      listMeetingDecisions: nothing,
      listTaxChecklists: nothing,
      listCpaMemos: nothing,
      listRolloverReviews: nothing,
      ...library,
    },
    annualReviews: { list: nothing },
    intake: { listSessions: async () => [] },
  } as unknown as DesktopApi;
  const pages = collectPages(
    addresses.map((address) => ({
      kind: 'site',
      address,
      title: '',
      load: async () => () => null,
    })),
  );
  render(
    <MemoryRouter>
      <PagesProvider pages={pages}>
        <PapersCard desktop={desktop} clientId="lee" plans={[PLAN]} arePlansRead />
      </PagesProvider>
    </MemoryRouter>,
  );
}

const baseline = (name: string, sourcePlanId: string) =>
  ({
    id: name,
    clientId: 'lee',
    name,
    sourcePlanId,
    createdAtIso: '2026-02-01',
  }) as BaselineSummary;
const decision = (scenarioLabel: string, proposalPlanId: string) =>
  ({
    id: scenarioLabel,
    scenarioLabel,
    proposalPlanId,
    baselineId: 'then',
    scenarioId: 'claim-at-70',
    status: 'accepted',
    createdAtIso: '2026-03-01',
  }) as MeetingDecisionSummary;

const leadsTo = () =>
  page
    .getByRole('rowheader')
    .elements()
    .map((cell) => [cell.textContent, cell.querySelector('a')?.getAttribute('href') ?? null]);

test('a paper leads to where the program has a page that still shows it', async () => {
  show(
    {
      listPlanRecords: async () => answer([shownRecord('r', 'approved')]),
      listBaselines: async () => [baseline('Then', 'plan'), baseline('Before', 'gone')],
      listMeetingDecisions: async () => answer([decision('Stay', 'plan'), decision('Go', 'gone')]),
    },
    '/meeting/:planId',
    '/meeting/:planId/view',
    '/meeting/client/:clientId',
  );
  await expect.poll(leadsTo).toEqual([
    ['Decision: Stay', '/meeting/plan/view?baseline=then&scenario=claim-at-70'],
    ['Decision: Go', null],
    ['Baseline “Then”', '/meeting/plan?baseline=Then'],
    ['Baseline “Before”', '/meeting/client/lee?baseline=Before'],
    ['Plan record', null],
  ]);
  expect(page.getByText('Deleted plan').elements()).toHaveLength(2);
});

test('says what it could not read, and shows what a restore has brought back', async () => {
  const failure = page.getByText(/^The baselines and CPA memos could not be read/);
  let isRestored = false;
  show({
    listBaselines: async () => {
      if (!isRestored) throw new Error('closed');
      return [baseline('Then', 'plan')];
    },
    listCpaMemos: async () => (isRestored ? answer([]) : refuse('storage_error')),
  });
  await expect.element(failure).toBeVisible();
  await expect.element(page.getByText(/will stand here/)).not.toBeInTheDocument();
  isRestored = true;
  dispatchLibraryUpdated();
  await expect.element(page.getByText('Baseline “Then”')).toBeVisible();
  await expect.element(failure).not.toBeInTheDocument();
});

test('says what belongs there while there is nothing', async () => {
  show({});
  await expect.element(page.getByText(/^What you record, .* will stand here/)).toBeVisible();
});
