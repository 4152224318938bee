import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { compareRelocationCandidates } from '#engine/compare/relocation/compareCandidates.ts';
import { projectPlan } from '#engine/projection/projectPlan.ts';
import { applyScenarioPatch } from '#engine/scenarios/patch.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { noAnnuityBrokerage } from '../../examples/households/annuityPurchasesEstate.ts';
import { inItsYear } from '../../examples/testing/inItsYear.ts';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { RelocationComparePage } from './RelocationComparePage.tsx';
import { ResultsCard } from './ResultsCard.tsx';

const button = (name: string) => page.getByRole('button', { name });
const results = page.getByRole('heading', { name: 'Ranked results' });

test('keeps a state as a scenario that comes to what its row says', async () => {
  const plan = inItsYear(noAnnuityBrokerage.build());
  plan.household.state = 'CA';
  const open = await openPlan(plan, <RelocationComparePage />);
  await userEvent.click(page.getByRole('checkbox', { name: /^Success rate/ }));
  await userEvent.click(button('Run compare'));
  await expect.element(results).toBeVisible();
  await expect.element(page.getByText(/^Living in Florida would save you/)).toBeVisible();
  const ranking = page.getByRole('combobox', { name: 'Rank by' });
  await userEvent.selectOptions(ranking, 'Ending after-tax estate (high to low)');

  // The results disappear, because they belong to the states as they were before the edit.
  await userEvent.fill(page.getByLabelText('Move year (optional)'), '2030');
  await expect.element(results).not.toBeInTheDocument();
  await expect.element(page.getByText(/Compare again/)).toBeVisible();
  await userEvent.click(button('Run compare'));
  await expect.element(ranking).toHaveValue('estate');
  const row = page.getByRole('row', { name: /^FL \(move 2030\)/ });
  await expect.element(row).toBeVisible();
  const shown = row.element().textContent;

  await userEvent.click(page.getByText('What drives "FL (move 2030)"?'));
  await userEvent.click(button('Add as scenario'));
  const [scenario] = open.plan.scenarios;
  expect(scenario?.name).toBe('Relocate to FL in 2030');
  const moved = applyScenarioPatch(open.plan, scenario?.patch ?? {});
  if (!moved.ok) throw new Error(moved.issues.join('; '));
  const { summary } = projectPlan(moved.plan, { startYear: 2026 });
  expect(shown).toContain(fmtMoney(summary.lifetimeTaxesAndPenalties));
});

test('compares up to five states, and keeps the focus where one was removed', async () => {
  await openPlan(inItsYear(noAnnuityBrokerage.build()), <RelocationComparePage />);
  for (let added = 0; added < 4; added += 1) await userEvent.click(button('Add state'));
  await expect.element(button('Add state')).toBeDisabled();
  await userEvent.click(button('Remove Florida'));
  expect(document.activeElement?.textContent).toContain('Texas');
  for (let left = 4; left > 0; left -= 1) await userEvent.click(button('Remove Texas').first());
  await expect.element(button('Add state')).toHaveFocus();
  await expect.element(button('Run compare')).toBeDisabled();
});

test('says across the row why a state could not be priced', async () => {
  const plan = inItsYear(noAnnuityBrokerage.build());
  const candidates = [{ state: 'NY', localRatePct: 99 }, { state: 'TX' }];
  const comparison = compareRelocationCandidates(plan, candidates, { startYear: 2026 });
  const ranking = { chosen: 'lifetimeTax', onChoose: () => {} } as const;
  await openPlan(plan, <ResultsCard plan={plan} comparison={comparison} {...ranking} />);
  await expect.element(page.getByText(/^Candidate is invalid: /)).toBeVisible();
  expect(page.getByRole('row').last().getByRole('cell').elements()).toHaveLength(1);
  await expect.element(page.getByText('What drives "TX"?')).toBeVisible();
  await expect.element(page.getByText('What drives "NY"?')).not.toBeInTheDocument();
});
