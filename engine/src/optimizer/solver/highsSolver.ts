/*
 * Loads the HiGHS module and turns it into one `solve` function that takes LP text and gives back
 * plain data. `getHighs` keeps the promise of the load, and `persistentModelSolver` compares the
 * module's status codes with the tables here before it hands out a solver. Each solve then sets
 * the limits, runs the model and reads it within one `withModel` call. What does not fit the
 * expected codes or shapes throws, while a run that ends without a feasible solution is an
 * ordinary answer.
 */
import type { LocateFile, SolvedModel, SolveModel } from '../types/input.ts';

/** The members of the solver's module that are used here. */
export interface SolverRuntime {
  /**
   * The model is handed to `operation`, whose return value becomes the result, so whatever a
   * caller needs has to be copied out of the model inside that function.
   */
  readonly withModel: <Answer>(
    source: { readonly format: 'lp'; readonly data: string },
    operation: (model: SolverModel) => Answer,
  ) => Answer;
  readonly constants: {
    readonly modelStatus: Readonly<Record<string, number>>;
    readonly solutionStatus: Readonly<Record<string, number>>;
  };
}

export interface SolverModel {
  readonly options: { set(values: Readonly<Record<string, boolean | number>>): unknown };
  readonly info: { get(name: string): number | bigint };
  run(): { readonly status: number; readonly modelStatus: number };
  getModelStatus(): number;
  getObjectiveValue(): number;
  getSolution(): { readonly colValue: ArrayLike<number> };
  getLp(): { readonly numCols: number };
  getColName(index: number): string;
}

export interface Solver {
  readonly solve: SolveModel;
}

/**
 * Holds the promise and not the finished solver, so callers that arrive during the load share it.
 */
let loaded: Promise<Solver> | undefined;

/** Loads the solver once per thread. A load that failed is tried again by the next call. */
export function getHighs(locateFile?: LocateFile): Promise<Solver> {
  // A `locateFile` given after the first load has begun has no effect.
  if (loaded) return loaded;
  const load = loadSolver(locateFile);
  loaded = load;
  // This handler only clears the stored promise. The caller gets `load` itself, so the failure
  // still reaches it. The comparison keeps a failed load from clearing a promise other than its
  // own.
  load.catch(() => {
    if (loaded === load) loaded = undefined;
  });
  return load;
}

async function loadSolver(locateFile: LocateFile | undefined): Promise<Solver> {
  // Imported on demand, so the package is not loaded until a solver is first asked for.
  const { default: loadHighs } = await import('highs');
  return persistentModelSolver(await loadHighs(locateFile ? { locateFile } : {}));
}

/** The solver's constant for each status, and the status in words. The index is its code. */
const MODEL_STATUSES = [
  ['notSet', 'Not Set'],
  ['loadError', 'Load error'],
  ['modelError', 'Model error'],
  ['presolveError', 'Presolve error'],
  ['solveError', 'Solve error'],
  ['postsolveError', 'Postsolve error'],
  ['empty', 'Empty'],
  ['optimal', 'Optimal'],
  ['infeasible', 'Infeasible'],
  ['unboundedOrInfeasible', 'Primal infeasible or unbounded'],
  ['unbounded', 'Unbounded'],
  ['objectiveBound', 'Bound on objective reached'],
  ['objectiveTarget', 'Target for objective reached'],
  ['timeLimit', 'Time limit reached'],
  ['iterationLimit', 'Iteration limit reached'],
  ['unknown', 'Unknown'],
  ['solutionLimit', 'Solution limit reached'],
  ['interrupted', 'Interrupted by user'],
] as const;

/**
 * Indexes into `MODEL_STATUSES`, from 'Load error' to 'Postsolve error'. Limits that were reached,
 * or an infeasible model, are not among them: those are results that the caller gets to see.
 */
const SOLVE_FAILED_CODES: readonly number[] = [1, 2, 3, 4, 5];

/**
 * The index is again the code, here of `primal_solution_status`.
 */
const SOLUTION_STATUSES = ['None', 'Infeasible', 'Feasible'] as const;

/** Throws if the module's status codes do not have the meanings that are assumed here. */
export function persistentModelSolver(runtime: SolverRuntime): Solver {
  if (typeof runtime.withModel !== 'function') {
    throw solverUnreadable('the loaded module has no withModel');
  }
  const { modelStatus, solutionStatus } = runtime.constants;
  // The position in the table must equal the module's code. 'optimal' stands at index 7, so a
  // module that gives it 8 is refused, as is one that lacks the constant. Without this check a
  // status could be reported in the wrong words.
  for (const [code, [constant]] of MODEL_STATUSES.entries()) {
    if (modelStatus[constant] !== code) {
      throw solverUnreadable(
        `its model status ${constant} is ${modelStatus[constant]}, not ${code}`,
      );
    }
  }
  // The loop above finds constants that are missing or moved. This finds the opposite, a status in
  // the module that has no entry in the table.
  const known = new Set<string>(MODEL_STATUSES.map(([constant]) => constant));
  const others = Object.keys(modelStatus).filter((constant) => !known.has(constant));
  if (others.length > 0) {
    throw solverUnreadable(`it has model statuses the engine does not name: ${others.join(', ')}`);
  }
  const { none, infeasible, feasible } = solutionStatus;
  if (none !== 0 || infeasible !== 1 || feasible !== 2) {
    throw solverUnreadable('its solution status codes are not none 0, infeasible 1, feasible 2');
  }
  return {
    solve: (data, limits) =>
      runtime.withModel({ format: 'lp', data }, (model) => {
        // The limits must be set before the run that they are to restrict.
        model.options.set({ ...limits });
        const run = model.run();
        // A status of 0 or 1 goes on to be read. Whether there is a usable answer is then decided
        // by the model status and the solution status.
        if (run.status !== 0 && run.status !== 1) {
          throw solverUnreadable(`its run returned status ${run.status}`);
        }
        // `readSolvedModel` takes the status from the model, so it has to agree with what the run
        // itself reported.
        if (run.modelStatus !== model.getModelStatus()) {
          throw solverUnreadable(
            `its run reported model status ${run.modelStatus}, not the model's`,
          );
        }
        return readSolvedModel(model);
      }),
  };
}

/**
 * Reads in steps, each of which depends on the one before: the model status, then whether a
 * feasible solution exists, and only then the objective and the columns.
 */
export function readSolvedModel(model: SolverModel): SolvedModel {
  const code = model.getModelStatus();
  // A code outside the table gives undefined here and is refused on the next line.
  const modelStatus = MODEL_STATUSES[code]?.[1];
  if (modelStatus === undefined) throw solverUnreadable(`its model status code is ${code}`);
  if (SOLVE_FAILED_CODES.includes(code)) {
    throw new Error(`HiGHS did not solve the optimizer's model: ${modelStatus}`);
  }
  const primalCode = Number(model.info.get('primal_solution_status'));
  const primalStatus = SOLUTION_STATUSES[primalCode];
  if (primalStatus === undefined) {
    throw solverUnreadable(`its primal solution status code is ${primalCode}`);
  }
  // A time limit reached before a feasible solution was found ends here, with a null objective and
  // no columns. If one was found in time, its values are returned along with the status 'Time
  // limit reached'.
  if (primalStatus !== 'Feasible') {
    return { modelStatus, primalStatus, objective: null, columns: new Map() };
  }
  const objective = model.getObjectiveValue();
  if (typeof objective !== 'number' || Number.isNaN(objective)) {
    throw solverUnreadable(`its objective reads ${objective}, not a number`);
  }
  return { modelStatus, primalStatus, objective, columns: columnsOf(model) };
}

function columnsOf(model: SolverModel): Map<string, number> {
  // Copies the values into an array of their own, which can be counted and walked with an index.
  const values = Array.from(model.getSolution().colValue);
  const count = model.getLp().numCols;
  if (values.length !== count) {
    throw solverUnreadable(`its solution carries ${values.length} of the model's ${count} columns`);
  }
  const columns = new Map<string, number>();
  for (const [index, value] of values.entries()) {
    // Values and names are matched by column index. The result is keyed by name, so a repeated
    // name would silently replace an earlier value if it were not refused.
    const name = model.getColName(index);
    if (!name) throw solverUnreadable(`column ${index + 1} of ${count} has no name`);
    if (columns.has(name)) throw solverUnreadable(`column ${name} appears twice`);
    if (!Number.isFinite(value)) {
      throw solverUnreadable(`column ${name} reads ${value}, not a finite number`);
    }
    columns.set(name, value);
  }
  return columns;
}

const solverUnreadable = (detail: string): Error =>
  new Error(`The solver cannot be read: ${detail}`);
