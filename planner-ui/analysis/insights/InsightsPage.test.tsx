import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { InsightCard } from '#engine/insights/card.ts';
import type { MonteCarloSummary } from '#engine/montecarlo/monteCarloSummary.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { projectPlan } from '#engine/projection/projectPlan.ts';
import { applyScenarioPatch } from '#engine/scenarios/patch.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { noAnnuityBrokerage } from '../../examples/households/annuityPurchasesEstate.ts';
import { exampleCouple } from '../../examples/households/exampleCouple.ts';
import { rmdIrmaa } from '../../examples/households/rmdIrmaa.ts';
import { inItsYear } from '../../examples/testing/inItsYear.ts';
import { usePlan } from '../../form/planContext.ts';
import { publishMcHeadline } from '../../headline/successRate.ts';
import { STORAGE_KEYS } from '../../plans/localStore.ts';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { InsightCardView } from './InsightCardView.tsx';
import { InsightsPage } from './InsightsPage.tsx';

const GUARDRAILS = 'Preview dynamic spending guardrails';
const insight = (name: string | RegExp) => page.getByRole('article', { name });
const button = (name: string | RegExp) => page.getByRole('button', { name });

test('a preview says what the scenario then brings, to the dollar', async () => {
  const open = await openPlan(inItsYear(noAnnuityBrokerage.build()), <InsightsPage />);
  const card = insight('Your plan may support more spending');
  await userEvent.click(card.getByRole('button', { name: 'Preview impact' }));
  const estate = card.getByRole('definition').first();
  await expect.element(estate).toBeVisible();
  const promised = estate.element().textContent;

  await userEvent.click(card.getByRole('button', { name: 'Add as scenario' }));
  const { plan } = open;
  const applied = applyScenarioPatch(plan, plan.scenarios.at(-1)?.patch ?? {});
  if (!applied.ok) throw new Error(applied.issues.join());
  const [before, after] = [plan, applied.plan].map(
    (one) => projectPlan(one, { startYear: 2026 }).summary.endingAfterTaxEstate,
  );
  expect(promised).toBe(fmtMoney((after ?? 0) - (before ?? 0)));
  // The new scenario has changed the plan, so the preview is outdated and cannot be added again.
  await expect.element(card.getByRole('button', { name: 'Hide preview' })).toBeVisible();
  await expect
    .element(card.getByRole('button', { name: 'Add as scenario' }))
    .not.toBeInTheDocument();
});

test('a scenario with a bought annuity is not compared with balances of the past', async () => {
  const open = await openPlan(inItsYear(rmdIrmaa.build()), <InsightsPage />);
  const card = insight(/^Planning to 95/);
  await userEvent.click(card.getByRole('button', { name: 'Preview impact' }));
  await userEvent.click(card.getByRole('button', { name: 'Add as scenario' }));
  const { plan } = open;
  const patch = plan.scenarios.at(-1)?.patch ?? {};
  expect(applyScenarioPatch(plan, patch).ok).toBe(true);
  const accounts = plan.accounts.map((account) =>
    account.type === 'cash' ? { ...account, balance: account.balance + 1 } : account,
  );
  expect(applyScenarioPatch({ ...plan, accounts }, patch).ok).toBe(false);
});

test('room to spend in steady markets is none where varied ones run out', async () => {
  const plan = inItsYear(noAnnuityBrokerage.build());
  const open = await openPlan(plan, <InsightsPage />);
  const card = insight('Your plan may support more spending');
  await expect.element(card).toBeVisible();
  const markets = { successRate: 0.69, pathCount: 1_000 };
  publishMcHeadline(open.plan, markets as MonteCarloSummary, EXAMPLE_FIXED_YEAR);
  await expect.element(card.getByText(/already runs out in 310 of 1,000\.$/)).toBeVisible();
});

test('what cannot be compared leads to what is missing', async () => {
  await openPlan(inItsYear(exampleCouple.build()), <InsightsPage />);
  const card = insight(GUARDRAILS);
  await userEvent.click(card.getByRole('button', { name: 'Preview impact' }));
  await expect.element(card.getByText(/premium tax credit isn't counted/)).toBeVisible();
  const link = card.getByRole('alert').getByRole('link', { name: 'Go to Spending' });
  await expect.element(link).toBeVisible();
});

const SPEND_LESS: InsightCard = {
  id: 'spend-less',
  category: 'sequence-risk',
  title: 'Spend less',
  rationale: 'It leaves more.',
  impact: { qualitative: 'More is left.' },
  exact: false,
  confidence: 'high',
  severity: 'info',
  evidence: [],
  action: { kind: 'apply-toggle', patch: { expenses: { baseAnnual: 60_000 } } },
};

function SpendLess() {
  const { plan } = usePlan();
  return <InsightCardView card={SPEND_LESS} plan={plan} startYear={2026} onDismiss={() => {}} />;
}

test('a change is applied to the plan, and taken back without what was edited since', async () => {
  const plan = inItsYear(noAnnuityBrokerage.build());
  const open = await openPlan(plan, <SpendLess />);
  await userEvent.click(button('Apply to plan'));
  expect(open.plan.expenses.baseAnnual).toBe(60_000);
  open.context?.update((draft) => {
    draft.assumptions.inflationPct = 9;
  });
  await userEvent.click(button('Undo'));
  expect(open.plan.expenses).toEqual(plan.expenses);
  expect(open.plan.assumptions.inflationPct).toBe(9);
});

test('cards that are put aside stay so, and the focus goes on', async () => {
  localStorage.setItem(STORAGE_KEYS.insightsDismissed, 'no JSON');
  const open = await openPlan(inItsYear(noAnnuityBrokerage.build()), <InsightsPage />);
  const dismiss = () => button(/^Dismiss insight/).first();
  await expect.element(insight(GUARDRAILS)).toBeVisible();
  const count = button(/^Dismiss insight/).elements().length;
  await userEvent.click(dismiss());
  await expect.element(insight(GUARDRAILS)).not.toBeInTheDocument();
  // The focus is on the card that followed the dismissed one, even if its group has moved since.
  await expect.element(button(/^Dismiss insight: Your plan may support/)).toHaveFocus();
  const stored = JSON.parse(localStorage.getItem(STORAGE_KEYS.insightsDismissed) ?? '');
  expect(stored).toEqual({ [open.plan.id]: ['spending-guardrails'] });

  for (let left = count - 1; left > 0; left -= 1) await userEvent.keyboard('{Enter}');
  await expect.element(button('Restore dismissed insights')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(insight(GUARDRAILS)).toBeVisible();
  await expect.element(page.getByText(`Restored ${count} dismissed insights.`)).toBeInTheDocument();
});
