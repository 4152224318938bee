import { useState } from 'react';
import { MemoryRouter, useLocation } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answer } from '#archive-parser/records/answers.ts';
import type { AdvisorIdentity } from '#archive-parser/records/firm/advisorIdentity.ts';
import type {
  CpaMemoRecord,
  CpaMemoSummary,
} from '#archive-parser/records/taxRecords/cpaMemoBody.ts';
import type { RolloverReviewRecord } from '#archive-parser/records/taxRecords/rolloverReviewBody.ts';
import type { TaxChecklistRecord } from '#archive-parser/records/taxRecords/taxChecklistBody.ts';
import { computeTaxCockpit } from '#engine/compare/taxStrategy/cockpit.ts';
import { proposedActions } from '#engine/compare/taxStrategy/testing/proposedActions.ts';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { useRecordChanges } from '../library/useRecordChanges.ts';
import { ChecklistPanel } from './ChecklistPanel.tsx';
import type { ChecklistInput } from './checklistInput.ts';
import { taxChecklistErrorText } from './checklistTexts.ts';
import { buildCreateTaxChecklistInput } from './cockpitRun.ts';
import { MemoryChecklists } from './testing/memoryChecklists.ts';
import { useCockpitQuestions } from './useCockpitQuestions.tsx';

const actions = proposedActions();
const named = { ira: 'IRA', roth: 'Roth IRA' };
const request = {
  ...actions,
  proposalPlan: {
    ...actions.proposalPlan,
    accounts: actions.proposalPlan.accounts.map((account) => ({
      ...account,
      name: new Map(Object.entries(named)).get(account.id) ?? account.name,
    })),
  },
};
const result = computeTaxCockpit(request);
const run = {
  clientId: 'miller',
  planId: 'plan',
  baselineId: 'before',
  planSha: `sha256:${'0'.repeat(64)}`,
  result,
  objectivePolicyId: 'protect-survivor-liquidity' as const,
};

let records: MemoryChecklists;
let clock: Date;

beforeEach(async () => {
  await page.viewport(480, 1000);
  clock = new Date(2026, 11, 18);
});

/** Opens the panel as the tax cockpit would, with one adopted checklist. */
async function open(
  changes: Partial<ChecklistInput> = {},
  library: Partial<LibraryApi> = {},
  acting: AdvisorIdentity | null = null,
) {
  records = new MemoryChecklists();
  const adopted = await records.api.createTaxChecklist(
    buildCreateTaxChecklistInput(run, ['conversion', 'gift']),
  );
  if (!adopted.ok) throw new Error(adopted.reason);
  const desktop = {
    library: { ...records.api, getFirmProfile: async () => answer(null), ...library },
    adviser: { getState: async () => answer({ acting }) },
  } as unknown as DesktopApi;
  render(
    <MemoryRouter>
      <Cockpit desktop={desktop} adopted={adopted.value} changes={changes} />
    </MemoryRouter>,
  );
}

interface CockpitProps {
  readonly desktop: DesktopApi;
  readonly adopted: TaxChecklistRecord;
  readonly changes: Partial<ChecklistInput>;
}

function Cockpit({ desktop, adopted, changes }: CockpitProps) {
  const [checklist, setChecklist] = useState(adopted);
  const [notice, setNotice] = useState<string | null>(null);
  const questions = useCockpitQuestions();
  return (
    <div id="kestrix-app-root">
      <output aria-label="Notice">{notice}</output>
      <output aria-label="Address">{useLocation().pathname}</output>
      <ChecklistPanel
        desktop={desktop}
        proposal={request.proposalPlan}
        build={{ result, startYear: 2026 }}
        objectivePolicyId={run.objectivePolicyId}
        planSha={run.planSha}
        clock={() => clock}
        clockYear={2026}
        liveStartYear={() => clock.getFullYear()}
        checklists={[checklist]}
        checklistsRefusal={null}
        otherBaselineChecklistCount={1}
        active={checklist}
        setActiveId={() => {}}
        replaceChecklist={setChecklist}
        memos={{ state: 'ok', memos: [] }}
        restoredMemos={[]}
        addReview={() => {}}
        changes={useRecordChanges({ tell: setNotice, textOf: taxChecklistErrorText })}
        tell={setNotice}
        questions={questions}
        {...changes}
      />
      {questions.dialogs}
    </div>
  );
}

const button = (name: string) => page.getByRole('button', { name, exact: true });
/** The first field with this label, because each item of the checklist has the same fields. */
const field = (name: string) => page.getByLabelText(name, { exact: true }).first();
const notice = () => page.getByLabelText('Notice');
const stored = (actionId: string) =>
  records.checklists[0]?.items.find((item) => item.actionId === actionId);

test('an action is planned, discussed, approved and carried out with evidence', async () => {
  await open();
  await expect.element(page.getByText('Ann, from IRA to Roth IRA')).toBeVisible();
  await userEvent.fill(field('Planned amount (cents)'), '1950000.7');
  await expect.element(page.getByText('$19,500.00')).toBeVisible();
  await userEvent.fill(field('Planned range max (cents)'), '2000000');
  await userEvent.fill(field('Planned range min (cents)'), '3000000');
  await expect.element(button('Save workflow fields')).toBeDisabled();
  await userEvent.fill(field('Planned range min (cents)'), '1000000');
  await userEvent.click(button('Save workflow fields'));
  await expect.element(page.getByText('Not saved')).not.toBeInTheDocument();
  expect(stored('conversion')).toMatchObject({
    plannedAmountCents: 1_950_000,
    plannedAmountRangeCents: { minCents: 1_000_000, maxCents: 2_000_000 },
  });

  await userEvent.click(button('Discuss with CPA'));
  // The pressed button is gone, so the new status has the focus.
  await expect.poll(() => document.activeElement?.tagName).toBe('DIV');
  await userEvent.click(button('Approved'));
  await userEvent.click(button('Mark approved'));
  await userEvent.click(button('Executed'));
  await expect.element(button('Mark executed')).toBeDisabled();
  await userEvent.fill(field('Verification evidence (required)'), ' Confirmation 4711 ');
  await userEvent.click(button('Mark executed'));
  await expect.element(field('Verification')).toHaveValue('Confirmation 4711');
  expect(stored('conversion')?.statusHistory.map(({ status }) => status)).toEqual([
    'proposed',
    'discussWithCpa',
    'approved',
    'executed',
  ]);
  await userEvent.click(button('Save workflow fields'));
  await expect
    .element(notice())
    .toHaveTextContent('This checklist item conflicts with the current library state.');
});

test('a first range is one amount, and whatever is stored takes the place of what was typed', async () => {
  await open();
  await userEvent.type(field('Planned range min (cents)'), '5000');
  await expect.element(field('Planned range max (cents)')).toHaveValue(5000);
  await userEvent.click(page.getByText('qcd · 2026'));
  await expect.element(page.getByText('Not saved')).toBeVisible();
  await userEvent.click(button('Discuss with CPA'));
  await expect.element(page.getByText('Not saved')).not.toBeInTheDocument();
});

test('nobody approves an action of a year that is over', async () => {
  await open();
  await userEvent.click(button('Approved'));
  clock = new Date(2027, 0, 1);
  await userEvent.click(button('Mark approved'));
  await expect
    .element(notice())
    .toHaveTextContent('Tax year 2026 has ended, so this item can no longer be approved.');
  expect(stored('conversion')?.status).toBe('proposed');

  await open({ clockYear: 2027 });
  await expect.element(page.getByText('Tax year ended').first()).toBeVisible();
  await expect.element(button('Approved')).not.toBeInTheDocument();
});

test('a retired checklist stays readable and takes no change', async () => {
  await open();
  await userEvent.click(button('Supersede checklist…'));
  await userEvent.fill(field('Supersede reason (required)'), 'A new law');
  await userEvent.click(button('Supersede checklist'));
  await expect
    .element(notice())
    .toHaveTextContent(
      'Checklist superseded. Run a fresh cockpit build to adopt a new plan of record.',
    );
  await expect.element(button('Draft CPA memo')).toBeDisabled();
  await expect.element(field('Note')).toBeDisabled();
  await expect
    .element(field('Active checklist'))
    .toHaveDisplayValue('2026-12-18 · Protect survivor liquidity (superseded)');
});

test('a memo is drafted in the name of whoever is working', async () => {
  const createCpaMemo = vi.fn(async () => answer({ id: 'memo-1' } as CpaMemoRecord));
  const acting = { accountId: 'a', displayName: 'Jordan Hale', email: 'jordan@hale.test' };
  await open({}, { createCpaMemo }, acting);
  await userEvent.click(button('Draft CPA memo'));
  await expect.element(page.getByLabelText('Address')).toHaveTextContent('/memo/memo-1');
  expect(createCpaMemo).toHaveBeenCalledWith({
    clientId: 'miller',
    planId: 'plan',
    checklistId: 'checklist-0',
    title: `CPA discussion memo — ${request.proposalPlan.name} 2026`,
    questionsForCpa: [],
    annotation: '',
    advisorContact: { name: 'Jordan Hale', firmName: '', email: 'jordan@hale.test', phone: '' },
  });
});

const memo = (id: string, status: 'draft' | 'finalized') =>
  ({ id, status, title: id }) as CpaMemoSummary;

test('a review holds a checklist against a build that says something else', async () => {
  await open();
  await expect.element(button('Draft CPA memo')).toBeVisible();
  await expect.element(button('Create annual rollover review')).not.toBeInTheDocument();

  const objectivePolicyId = 'max-after-tax-estate';
  const fresh = computeTaxCockpit({ ...request, objectivePolicyId });
  const build = { result: fresh, startYear: 2026 };
  await open({ build, memos: { state: 'error', text: 'Some memos could not be read.' } });
  await expect.element(button('Create annual rollover review')).toBeDisabled();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Some memos could not be read.');

  const createRolloverReview = vi.fn(async () => answer({ id: 'review' } as RolloverReviewRecord));
  const memos = [memo('asked', 'finalized'), memo('written', 'draft')];
  await open({ build, objectivePolicyId, memos: { state: 'ok', memos } }, { createRolloverReview });
  await userEvent.click(button('Create annual rollover review'));
  clock = new Date(2027, 0, 1);
  await userEvent.click(button('Create review'));
  await expect
    .element(notice())
    .toHaveTextContent(
      'This cockpit was built for 2026, but the plans now start in 2027. Build it again.',
    );
  clock = new Date(2026, 11, 31);
  await userEvent.click(button('Create annual rollover review'));
  await userEvent.click(button('Create review'));
  await expect.element(page.getByLabelText('Address')).toHaveTextContent('/rollover/review');
  expect(createRolloverReview).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({
      priorChecklistId: 'checklist-0',
      coveredMemoIds: ['asked'],
      evaluationHash: fresh.evaluationHash,
      objectivePolicyId,
    }),
  );
});
