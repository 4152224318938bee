/*
 * Checks how the policy card asks for dollar thresholds and what it does with the answer.
 * `startSolve` replaces the global worker, opens a plan and clicks the button, which leaves the
 * solve pending. A test can then change the plan before it sends an answer or an error with
 * `reply`. The last test starts no solve and reads only what the card says about thresholds
 * already stored.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { createEmptyPlan, type Plan, type SpendingPolicy } from '#engine/model/plan.ts';
import { DEFAULT_MONTE_CARLO_SEED } from '#engine/montecarlo/monteCarloPaths.ts';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { SpendingPolicyCard } from './SpendingPolicyCard.tsx';

/** A worker that answers only when the test calls `reply`. */
class HeldWorker extends EventTarget {
  /**
   * The tested code creates the worker itself, so this static field is how a test gets hold of it.
   */
  static last: HeldWorker | null = null;
  question: unknown;

  postMessage(question: unknown): void {
    this.question = question;
    // Set only when a question arrives, so null means that nothing was asked.
    HeldWorker.last = this;
  }

  reply(data: object): void {
    // Sends the data as a message event, the way a real worker's answer reaches its listeners.
    this.dispatchEvent(new MessageEvent('message', { data }));
  }

  terminate(): void {}
}

// Keeps the replaced worker from reaching the next test.
afterEach(() => vi.unstubAllGlobals());

/**
 * Only the cut side is solved here: `upper` and the suggested raise are null.
 */
const answer = {
  lower: { balancePct: 62.5 },
  upper: null,
  lowerOutcome: 'solved',
  lowerBandPct: 70,
  suggestedCut: { monthlyDollars: 410 },
  suggestedRaise: null,
  seed: DEFAULT_MONTE_CARLO_SEED,
};

const text = (part: string) => page.getByText(part, { exact: false });
const button = (name: string) => page.getByRole('button', { name });

async function openPolicy(policy: Partial<SpendingPolicy> = {}, balance = 800_000) {
  const plan = createEmptyPlan();
  plan.expenses.baseAnnual = 40_000;
  plan.expenses.spendingPolicy = { mode: 'riskBasedGuardrails', ...policy };
  plan.accounts.push({
    id: 'savings',
    type: 'cash',
    name: 'Savings',
    ownerPersonId: plan.household.people[0]?.id ?? null,
    annualReturnPct: null,
    balance,
    annualContribution: 0,
  });
  return openPlan(plan, <SpendingPolicyCard />);
}

async function startSolve(policy?: Partial<SpendingPolicy>) {
  vi.stubGlobal('Worker', HeldWorker);
  const open = await openPolicy(policy);
  // The pattern fits both "Solve" and "Re-solve", since the button's name depends on whether
  // thresholds are stored.
  await userEvent.click(page.getByRole('button', { name: /dollar thresholds$/ }));
  await expect.element(button('Solving thresholds…')).toBeDisabled();
  // Looks up the worker at the time of the reply, not when this function is made.
  const reply = (data: object) => HeldWorker.last?.reply(data);
  return { open, policy: () => open.plan.expenses.spendingPolicy, reply };
}

test('stores the thresholds with their draw, and says them in dollars', async () => {
  // The old raise threshold of 150 is there to be removed, as the answer has none.
  const { policy, reply } = await startSolve({ upperBalanceThresholdPct: 150 });
  expect(HeldWorker.last?.question).toMatchObject({
    name: 'riskBasedGuardrails',
    question: { pathCount: 200, seed: DEFAULT_MONTE_CARLO_SEED },
  });
  reply({ kind: 'answer', answer });
  await expect.element(button('Re-solve dollar thresholds')).toBeEnabled();
  expect(policy()).toEqual({
    mode: 'riskBasedGuardrails',
    lowerBalanceThresholdPct: 62.5,
    balanceThresholdSeed: DEFAULT_MONTE_CARLO_SEED,
  });
  // The $500,000 is 62.5% of the balance of 800,000.
  await expect
    .element(
      text(
        "Solved dollar guardrails for the 70–95% success band: cut spending if the portfolio falls below $500,000; no raise threshold was solved for this band. Thresholds are in today's dollars",
      ),
    )
    .toBeVisible();
  const notes = text('At the cut threshold, trimming about $410/mo restores');
  await expect.element(notes).toBeVisible();
  // The suggested cut belongs to the solved band, so editing an edge has to remove it.
  await page.getByLabelText('Raise when success rises above').fill('90');
  await expect.element(notes).not.toBeInTheDocument();
});

test.each<[string, (plan: Plan) => void]>([
  [
    'another band',
    ({ expenses }) => {
      // No edge was set before, so the upper one moves from the default of 95 to 90.
      expenses.spendingPolicy = { mode: 'riskBasedGuardrails', targetSuccessUpperPct: 90 };
    },
  ],
  [
    'another policy',
    ({ expenses }) => {
      expenses.spendingPolicy = { mode: 'withdrawalRateGuardrails' };
    },
  ],
  [
    'another plan',
    (plan) => {
      plan.id = 'other';
    },
  ],
])('drops an answer that finds %s', async (_, change) => {
  const { open, policy, reply } = await startSolve();
  // The plan changes while the solve is pending, so the answer meets a plan other than the one it
  // was asked for.
  open.context?.update(change);
  reply({ kind: 'answer', answer });
  // Waits for the solve to end. Before that, the checks below would pass without proving anything.
  await expect.element(button('Solving thresholds…')).not.toBeInTheDocument();
  expect(policy()).not.toHaveProperty('balanceThresholdSeed');
  await expect.element(text('At the cut threshold')).not.toBeInTheDocument();
});

test('stores nothing where income alone holds the band', async () => {
  const { policy, reply } = await startSolve();
  const without = { lower: null, lowerOutcome: 'always-above-band', suggestedCut: null };
  reply({ kind: 'answer', answer: { ...answer, ...without } });
  await expect.element(text('The plan stays above the 70% cut edge')).toBeVisible();
  await expect.element(text('No dollar thresholds solved yet')).toBeVisible();
  // With neither threshold found, no seed is stored either.
  expect(policy()).toEqual({ mode: 'riskBasedGuardrails' });
});

test('says why a solve failed, and can be asked again', async () => {
  const { reply } = await startSolve();
  reply({ kind: 'error', message: 'The success band is inverted' });
  await expect.element(text('The success band is inverted')).toBeVisible();
  // The button has to come back after a failure too, or the user could not try again.
  await expect.element(button('Solve dollar thresholds')).toBeEnabled();
});

test('asks nothing of a plan that cannot be read', async () => {
  vi.stubGlobal('Worker', HeldWorker);
  // The static field outlives each test, so a worker from an earlier one would spoil the last
  // check.
  HeldWorker.last = null;
  const open = await openPolicy();
  // With an empty name the edited plan is no longer the sound plan, and the solve stops before it
  // asks the worker.
  open.context?.update((plan) => {
    plan.name = '';
  });
  await userEvent.click(button('Solve dollar thresholds'));
  await expect.element(text('An entry of this plan has to be put right first')).toBeVisible();
  expect(HeldWorker.last).toBeNull();
});

// Without a seed the card speaks of an older draw, and with a seed of 7 of a different one. With a
// balance of 0 it gives percentages of the portfolio.
test.each([
  ['Found with an older draw.', {}, 800_000],
  ['Found with a different draw.', { balanceThresholdSeed: 7 }, 800_000],
  ['cut below 60% and raise above 50% of the portfolio.', { balanceThresholdSeed: 7 }, 0],
  ['so the rule holds spending every year until you re-solve.', {}, 800_000],
])('says of stored thresholds: %s', async (words, policy, balance) => {
  // The raise threshold lies below the cut threshold on purpose, which the last case needs for its
  // message.
  const stored = { lowerBalanceThresholdPct: 60, upperBalanceThresholdPct: 50 };
  await openPolicy({ ...stored, ...policy }, balance);
  await expect.element(text(words)).toBeVisible();
});
