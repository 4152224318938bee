/*
 * Checks how solver answers are read and when they are refused. The module's real constants, with
 * one thing changed, go through `persistentModelSolver`, and a hand-made model goes through
 * `readSolvedModel`. The last test loads the real solver through `getHighs` and solves a small
 * program, so it depends on the promise that the module keeps between calls.
 */
import loadHighs from 'highs';
import { expect, test, vi } from 'vitest';
import {
  getHighs,
  persistentModelSolver,
  readSolvedModel,
  type SolverModel,
} from './highsSolver.ts';

const runtime = await loadHighs();
const { modelStatus, solutionStatus } = runtime.constants;
const LIMITS = { output_flag: false, time_limit: 10, mip_max_nodes: 1 } as const;

test.each<[string, object]>([
  ['its model status optimal is 8, not 7', { modelStatus: { ...modelStatus, optimal: 8 } }],
  ['does not name: paused', { modelStatus: { ...modelStatus, paused: 18 } }],
  ['its solution status codes', { solutionStatus: { ...solutionStatus, feasible: 1 } }],
])('a solver of another kind is refused: %s', (detail, constants) => {
  // The spread copies the constants, so the module shared by the cases stays as it was loaded.
  const other = { ...runtime, constants: { ...runtime.constants, ...constants } };
  expect(() => persistentModelSolver(other)).toThrow(detail);
});

test.each<[string, Partial<SolverModel>]>([
  ['did not solve the optimizer’s model: Solve error', { getModelStatus: () => 4 }],
  ['its objective reads NaN', { getObjectiveValue: () => Number.NaN }],
  ['1 of the model’s 2 columns', { getSolution: () => ({ colValue: [1] }) }],
  ['column x appears twice', { getColName: () => 'x' }],
  ['column x1 reads Infinity', { getSolution: () => ({ colValue: [1, Infinity] }) }],
])('a solution that cannot be trusted is refused: %s', (detail, members) => {
  // A model that reads well: status 7 is optimal, 2 is a feasible solution, and two values go with
  // two columns.
  const model: SolverModel = {
    options: { set: vi.fn() },
    info: { get: () => 2 },
    run: () => ({ status: 0, modelStatus: 7 }),
    getModelStatus: () => 7,
    getObjectiveValue: () => 5,
    getSolution: () => ({ colValue: [1, 2] }),
    getLp: () => ({ numCols: 2 }),
    getColName: (index) => `x${index}`,
  };
  // The unchanged model is read first, so a refusal below is due to the one replaced member.
  expect(readSolvedModel(model).columns).toEqual(
    new Map([
      ['x0', 1],
      ['x1', 2],
    ]),
  );
  // The titles have a typographic apostrophe and the messages a plain one.
  expect(() => readSolvedModel({ ...model, ...members })).toThrow(detail.replace('’', "'"));
});

test('the solver is loaded once, and again after a failure', async () => {
  // The failure has to come first: once a load has succeeded, `getHighs` returns it and ignores
  // the path.
  await expect(getHighs(() => '/nowhere/highs.wasm')).rejects.toThrow();
  const loading = getHighs();
  expect(getHighs()).toBe(loading);
  const { solve } = await loading;
  // With y fixed at 1, x + y <= 3 leaves x at most 2, which is the objective.
  const lp = 'Maximize\n obj: x\nSubject To\n most: x + y <= 3\nBounds\n y = 1\nEnd';
  expect(await solve(lp, LIMITS)).toMatchObject({ modelStatus: 'Optimal', objective: 2 });
});
