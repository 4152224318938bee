import { expect, test } from 'vitest';
import type { YearConversion } from '../decisions/candidate.ts';
import { RETIRED_HOUSEHOLDS } from '../projection/testing/retiredHouseholds.ts';
import { taxCalculatorFor } from '../tax/taxCalculator.ts';
import { convergeSchedule, dampConvergenceStep, maxYearConversionMove } from './convergence.ts';
import { buildOptimizerInput } from './solver/optimizerInput.ts';
import { optimizeSchedule } from './solver/solveSchedule.ts';
import type { SolvedModel } from './types/input.ts';

test('a step goes part of the way, and no year further than the limit', () => {
  const before = [
    { year: 2026, amount: 40_000 },
    { year: 2028, amount: 9_000 },
  ];
  const solved = [
    { year: 2027, amount: 200_000 },
    { year: 2026, amount: 10_000 },
  ];
  expect(dampConvergenceStep(before, solved, { maxIterations: 2 })).toEqual([
    { year: 2026, amount: 10_000 },
    { year: 2027, amount: 50_000 },
  ]);
  const half = { maxIterations: 2, dampingFactor: 0.5, maxYearStepDollars: 12_000 };
  expect(dampConvergenceStep(before, solved, half)).toEqual([
    { year: 2026, amount: 28_000 },
    { year: 2027, amount: 12_000 },
    { year: 2028, amount: 4_500 },
  ]);
  expect(maxYearConversionMove(before, solved)).toBe(200_000);
  expect(maxYearConversionMove([], [])).toBe(0);
});

/** Converges with a solver that returns these answers, one per solve. */
async function converge(answers: readonly (readonly YearConversion[] | null)[]) {
  const pending = [...answers];
  const solve = (): SolvedModel => {
    const conversions = pending.shift() ?? null;
    const columns = new Map(
      conversions?.map(({ year, amount }) => [`conv${year - 2026}`, amount] as const),
    );
    return conversions
      ? { modelStatus: 'Optimal', primalStatus: 'Feasible', objective: 1, columns }
      : { modelStatus: 'Infeasible', primalStatus: 'None', objective: null, columns };
  };
  const simulateOptions = {
    startYear: 2026,
    taxCalculator: taxCalculatorFor(RETIRED_HOUSEHOLDS.single),
  };
  const convergence = { maxIterations: answers.length, maxYearStepDollars: 1e9 };
  const options = { ...simulateOptions, solver: { solve }, search: false, convergence } as const;
  const input = buildOptimizerInput(RETIRED_HOUSEHOLDS.single, options);
  const first = await optimizeSchedule(input);
  const converged = await convergeSchedule(
    RETIRED_HOUSEHOLDS.single,
    options,
    first,
    input,
    convergence,
    simulateOptions,
  );
  return { ...converged.diagnostics, isFirst: converged.schedule === first, ...converged };
}

const eachOf = (amount: number): YearConversion[] =>
  [2026, 2027, 2028, 2029].map((year) => ({ year, amount }));

test('the model is solved again for as long as the household gains by it', async () => {
  const gained = await converge([eachOf(20_000), eachOf(40_000), eachOf(40_400), null]);
  expect(gained).toMatchObject({ iterations: 3, converged: true, finalMaxYearMoveDollars: 400 });
  expect(gained.schedule).toMatchObject({
    conversions: eachOf(40_400),
    conversionTotal: 161_600,
  });
  const lost = await converge([eachOf(40_000), eachOf(150_000), eachOf(40_000)]);
  expect(lost).toMatchObject({ iterations: 2, converged: false, isFirst: true });
  const unsolved = await converge([eachOf(40_000), null]);
  expect(unsolved).toMatchObject({
    iterations: 2,
    converged: false,
    isFirst: true,
    estateGainOverFirstSolveDollars: 0,
  });
});
