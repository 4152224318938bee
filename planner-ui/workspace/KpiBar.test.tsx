import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { createEmptyPlan } from '#engine/model/plan.ts';
import type { MonteCarloSummary } from '#engine/montecarlo/monteCarloSummary.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { projectPlan } from '#engine/projection/projectPlan.ts';
import { fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import { stampDemo } from '../examples/demoRecords.ts';
import { tamselAccountHeadStart } from '../examples/households/tamselAccountHeadStart.ts';
import { underSavedSingle } from '../examples/households/underSavedSingle.ts';
import { publishMcHeadline } from '../headline/successRate.ts';
import { KpiBar } from './KpiBar.tsx';
import { PrivacyProvider, usePrivacy } from './privacy.tsx';
import { openPlan } from './testing/openPlan.tsx';

const figures = () =>
  page
    .getByRole('definition')
    .elements()
    .map(({ textContent }) => textContent);

test('says of a plan with nothing in it what comes first', async () => {
  await openPlan(createEmptyPlan(), <KpiBar />);
  await expect.poll(figures).toEqual(['Getting started', expect.stringMatching(/^Add income/)]);
});

test('leaves the plan in reach where no figures can be worked out', async () => {
  const plan = tamselAccountHeadStart.build();
  for (const account of plan.accounts) {
    if ('annualReturnPct' in account) account.annualReturnPct = 100;
  }
  await openPlan(plan, <KpiBar />);
  await expect.poll(figures).toEqual(['No figures', expect.stringMatching(/far too high/)]);
});

test('praises no plan that ends before it begins', async () => {
  const plan = underSavedSingle.build();
  for (const person of plan.household.people) person.dob = '1925-03-04';
  await openPlan(plan, <KpiBar />);
  await expect.poll(figures).toEqual(['No figures', expect.stringMatching(/no year to project/)]);
});

test('tells what a plan comes to, without the amounts where others look on', async () => {
  const open = await openPlan(
    stampDemo(underSavedSingle),
    <PrivacyProvider>
      <HideAmounts />
      <KpiBar />
    </PrivacyProvider>,
  );
  const summary = { successRate: 0.125, pathCount: 1000 } as MonteCarloSummary;
  publishMcHeadline(open.plan, summary, EXAMPLE_FIXED_YEAR);
  const { result, summary: projected } = projectPlan(open.plan, { startYear: EXAMPLE_FIXED_YEAR });
  const short = result.depletionYear ?? Number.NaN;
  const lasts = [`to ${short - 1}`, `steady markets · short in ${short}`];
  const success = ['13%', 'of 1,000 varied markets'];
  await expect
    .poll(figures)
    .toEqual([
      ...['$0', '$0 2026 $ · 2052'],
      ...lasts,
      ...success,
      ...[fmtMoneyCompact(projected.lifetimeTaxesAndPenalties), 'nominal $ · tax + penalties'],
      ...['$0', 'ending Roth $0'],
    ]);
  await userEvent.click(page.getByRole('button', { name: 'Hide amounts' }));
  const secret = ['•••', 'amounts hidden'];
  expect(figures()).toEqual([...secret, ...lasts, ...success, ...secret, ...secret]);
});

test('takes one line once the page is scrolled, and moves nothing for it', async () => {
  await openPlan(
    stampDemo(underSavedSingle),
    <>
      <KpiBar />
      <div style={{ height: 3_000 }} />
    </>,
  );
  const note = page.getByText('nominal $ · tax + penalties');
  await expect.element(note).toBeVisible();
  const bar = page.getByRole('region', { name: 'Plan headline results' }).element();
  const before = bar.getBoundingClientRect();
  scrollTo(0, 1_000);
  await expect.element(note).not.toBeVisible();
  const after = bar.getBoundingClientRect();
  expect(after.height).toBeCloseTo(before.height, 0);
  expect(after.bottom).toBeLessThan(before.bottom);
  expect(document.documentElement.scrollTop).toBe(1_000);
  scrollTo(0, 0);
  await expect.element(note).toBeVisible();
});

function HideAmounts() {
  const { setHideAmounts } = usePrivacy();
  return (
    <button type="button" onClick={() => setHideAmounts(true)}>
      Hide amounts
    </button>
  );
}
