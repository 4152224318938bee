import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { AssetAllocationPolicy } from '#engine/model/plan.ts';
import { samplePlan } from '#engine/model/testing/samplePlan.ts';
import { usePlan } from '../../form/planContext.ts';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { AllocationPanel } from './AllocationPanel.tsx';
import { ReturnEstimatorModal } from './ReturnEstimatorModal.tsx';

const press = (name: string) => userEvent.click(page.getByRole('button', { name }));
const field = (label: string) => page.getByLabelText(label, { exact: true });
const thisYear = new Date().getFullYear();
const rebalancing = 'none';
const weights = { usStocks: 40, intlStocks: 20, bonds: 40, cash: 0 };

function FirstAllocation() {
  const [account] = usePlan().plan.accounts;
  return account && <AllocationPanel account={account} index={0} />;
}

/** Opens the allocation panel of a brokerage account that has this policy. */
async function openAllocation(allocation: AssetAllocationPolicy) {
  const plan = samplePlan();
  plan.accounts = plan.accounts.flatMap((account) =>
    account.type === 'taxable' ? { ...account, allocation } : [],
  );
  const open = await openPlan(plan, <FirstAllocation />);
  return {
    open,
    policy: () => {
      const [account] = open.plan.accounts;
      return account?.type === 'taxable' ? account.allocation : undefined;
    },
  };
}

test('goes on from this year’s mix in whatever way is chosen', async () => {
  const { policy } = await openAllocation({ mode: 'static', rebalancing, weights });
  await expect
    .element(page.getByText('5.8% return · 1.6% interest + 1.2% dividends'))
    .toBeVisible();
  const mode = field('Allocation over time');
  await mode.selectOptions('Linear glidepath (from → to)');
  const [startYear, endYear] = [thisYear, thisYear + 20];
  const linear = { mode: 'linear', rebalancing, from: weights, to: weights, startYear, endYear };
  expect(policy()).toEqual(linear);

  await field('From year').fill(String(thisYear - 10));
  await field('To year').fill(String(thisYear + 10));
  const endingMix = page.getByRole('group', { name: 'Ending mix' });
  await endingMix.getByLabelText('Bonds').fill('0');
  await endingMix.getByLabelText('Cash').fill('40');
  await mode.selectOptions('Custom year targets');
  const halfway = { ...weights, bonds: 20, cash: 20 };
  const custom = { mode: 'custom', rebalancing, targets: [{ year: thisYear, weights: halfway }] };
  expect(policy()).toEqual(custom);
  await mode.selectOptions('Static target mix');
  expect(policy()).toEqual({ mode: 'static', rebalancing, weights: halfway });
});

test('adds stages after the last one listed, and keeps one', async () => {
  const stages = [2040, 2026].map((fromYear) => ({ fromYear, weights }));
  const { open, policy } = await openAllocation({ mode: 'staged', rebalancing, stages });
  await press('+ Add stage');
  expect(policy()).toEqual({
    mode: 'staged',
    rebalancing,
    stages: [...stages, { fromYear: 2031, weights }],
  });
  await press('Remove stage 1');
  await press('Remove stage 1');
  await expect.element(page.getByRole('button', { name: /^Remove/ })).not.toBeInTheDocument();
  await field('From year').fill('2033.5');
  expect(policy()).toMatchObject({ stages: [{ fromYear: 2034, weights }] });
  expect(open.issues).toEqual([]);
});

test('says when a mix is not whole, by the measure of the plan', async () => {
  const thirds = { usStocks: 33.3, intlStocks: 33.3, bonds: 33.4, cash: 0 };
  const { open } = await openAllocation({ mode: 'static', rebalancing, weights: thirds });
  await field('Allocation over time').selectOptions('Staged (step changes)');
  const refusal = '(weights must sum to 100%; not saved until they do)';
  await expect.element(page.getByRole('alert')).toHaveTextContent(`Total 99% ${refusal}`);
  expect(open.issues).toHaveLength(1);
  await field('Cash').fill('1.5');
  await expect.element(page.getByText('Total 101%', { exact: true })).toBeVisible();
  expect(open.issues).toEqual([]);
  await field('Cash').fill('1.6');
  await expect.element(page.getByText(`Total 101% ${refusal}`)).toBeVisible();
  await field('Cash').fill('');
  await field('Bonds').fill('34');
  expect(open.issues).toEqual([]);
});

const openEstimator = async (initialPct: number | null) => {
  const apply = vi.fn();
  const modal = <ReturnEstimatorModal initialPct={initialPct} onApply={apply} onClose={() => {}} />;
  await openPlan(samplePlan(), modal);
  return apply;
};

const stocks = () => page.getByRole('slider', { name: 'Stocks percent' });
const bonds = () => page.getByRole('slider', { name: 'Bonds percent' });

test.each([
  [null, '60', '30'],
  [5.5, '65', '30'],
  [1, '0', '30'],
  [9, '100', '0'],
])('estimates from a return of %s on', async (initialPct, stockShare, bondShare) => {
  await openEstimator(initialPct);
  await expect.element(stocks()).toHaveValue(stockShare);
  await expect.element(bonds()).toHaveValue(bondShare);
});

test('takes bonds away for more stocks, and hands over what it shows', async () => {
  const apply = await openEstimator(null);
  await stocks().fill('90');
  await expect.element(bonds()).toHaveValue('10');
  await stocks().fill('65');
  await expect.element(bonds()).toHaveValue('10');
  await bonds().fill('15');
  // The exact return is 5.65%. With inexact fractions it would round down to 5.6%.
  await press('Use 5.7%');
  expect(apply).toHaveBeenCalledExactlyOnceWith(5.7);
});
