import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  type Account,
  createEmptyPlan,
  type Plan,
  type RetirementActionRequest,
} from '#engine/model/plan.ts';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { makeAccount } from '../accounts/accountDefaults.ts';
import { StrategySection } from './StrategySection.tsx';

const YEAR = new Date().getFullYear();

const choose = (label: string, option: string) =>
  userEvent.selectOptions(page.getByRole('combobox', { name: label }), option);

const openStrategy = (changes: Partial<Plan['strategies']>) => {
  const plan = createEmptyPlan();
  Object.assign(plan.strategies, changes);
  return openPlan(plan, <StrategySection />);
};

test('each way to convert starts valid, and is as it was after a look at another', async () => {
  const open = await openStrategy({});
  await choose('Convert', 'Up to a target');
  const filled = { mode: 'fillToTarget', startYear: YEAR, endYear: YEAR + 4 };
  const conversion = () => open.plan.strategies.rothConversion;
  expect(conversion()).toEqual({ ...filled, target: 'topOfBracket', targetValue: 12 });

  await choose('Fill up to', 'Medicare surcharge tier');
  expect(conversion()).toEqual({ ...filled, target: 'irmaaTier', targetValue: 1 });

  // A target without an amount is not stored, and trying one does not change the stored target.
  await choose('Target', '2');
  await choose('Fill up to', 'Fixed MAGI');
  await choose('Fill up to', 'Medicare surcharge tier');
  await choose('Fill up to', 'Fixed MAGI');
  expect(conversion()).toEqual({ ...filled, target: 'irmaaTier', targetValue: 2 });
  await userEvent.fill(page.getByRole('textbox', { name: 'Target' }), '90,000');
  expect(conversion()).toEqual({ ...filled, target: 'fixedMagi', targetValue: 90_000 });

  await userEvent.fill(page.getByRole('spinbutton', { name: 'Start year' }), String(YEAR + 9));
  expect(conversion()).toMatchObject({ startYear: YEAR + 9, endYear: YEAR + 9 });
  const entered = conversion();

  await choose('Convert', 'Set amounts');
  await userEvent.click(page.getByRole('button', { name: '+ Conversion' }));
  await userEvent.fill(page.getByRole('textbox', { name: 'Amount, conversion 1' }), '5000');
  expect(conversion()).toEqual({ mode: 'manual', conversions: [{ year: YEAR, amount: 5000 }] });
  await choose('Convert', 'Up to a target');
  expect(conversion()).toEqual(entered);
  expect(open.issues).toEqual([]);
});

test('who lacks a Roth IRA is named, and gets one', async () => {
  const plan = createEmptyPlan();
  const [person] = plan.household.people;
  if (!person) throw new Error('An empty plan is for somebody');
  person.name = 'Sam';
  plan.accounts.push({ ...makeAccount('traditional', person.id, YEAR), balance: 1 } as Account);
  const open = await openPlan(plan, <StrategySection />);
  const add = page.getByRole('button', { name: 'Add an empty one' });
  await expect.element(add).not.toBeInTheDocument();
  await choose('Convert', 'Set amounts');
  await expect.element(page.getByText(/^Sam has no Roth IRA, so nothing of Sam's/)).toBeVisible();
  await userEvent.click(add);
  expect(open.plan.accounts.at(-1)).toMatchObject({ type: 'roth', kind: 'ira', balance: 0 });
  expect(open.issues).toEqual([]);
  expect(document.activeElement?.textContent).toMatch(/^The Roth IRA is under Accounts/);
});

test('takes over the optimizer’s schedule', async () => {
  const conversions = [{ year: YEAR + 1, amount: 30_000 }];
  const open = await openStrategy({ rothConversion: { mode: 'optimized', conversions } });
  await userEvent.click(page.getByRole('button', { name: 'Accept as manual' }));
  expect(open.plan.strategies.rothConversion).toEqual({ mode: 'manual', conversions });
});

test('deductions exist while there are any', async () => {
  const open = await openStrategy({});
  await userEvent.click(page.getByText('Itemized deductions'));
  const interest = page.getByRole('textbox', { name: 'Mortgage interest' });
  await userEvent.fill(interest, '9000');
  expect(open.plan.strategies.itemizedDeductions).toMatchObject({ mortgageInterest: 9000 });
  await userEvent.fill(interest, '');
  expect(open.plan.strategies).not.toHaveProperty('itemizedDeductions');
});

test('removes a conversion together with the withdrawal that pays its tax', async () => {
  const open = await openStrategy({});
  // Two of these actions name accounts that do not exist, so the plan is invalid until both are
  // removed.
  open.context?.update(({ strategies }) => {
    strategies.retirementActions = recordedActions();
  });
  await expect.poll(() => open.issues).not.toEqual([]);
  await userEvent.click(page.getByRole('button', { name: /^Remove Roth conversion/ }));
  await userEvent.click(page.getByRole('button', { name: 'Remove', exact: true }));
  expect(open.plan.strategies.retirementActions.map(({ actionId }) => actionId)).toEqual([
    'migrated',
  ]);
  expect(open.issues).toEqual([]);
});

function recordedActions(): RetirementActionRequest[] {
  const allocations = [{ allocationId: 'a', sourceAccountId: 'gone', requestedAmount: 100_00 }];
  const named = {
    year: YEAR,
    executionSequence: 1,
    requestedAmount: 100_00,
    provenance: { source: 'manual' },
    personId: 'gone',
    allocations,
  };
  return [
    {
      ...named,
      actionId: 'conversion',
      kind: 'rothConversion',
      destinationRothAccountId: 'gone too',
      taxFunding: { kind: 'linkedWithdrawal', withdrawalActionId: 'tax' },
    },
    { ...named, actionId: 'tax', kind: 'ordinaryWithdrawal', purpose: { kind: 'taxPayment' } },
    {
      actionId: 'migrated',
      kind: 'legacyAggregateQcd',
      year: YEAR,
      requestedAmount: 100_00,
      provenance: { source: 'migration' },
      legacyField: 'qcdAnnual',
    },
  ] as RetirementActionRequest[];
}
