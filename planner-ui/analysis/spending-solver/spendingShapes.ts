import {
  SOLVED_SPENDING_STEP_DOLLARS,
  type SpendingSolveResult,
} from '#engine/decisions/spendingSolver.ts';
import type { Plan } from '#engine/model/plan.ts';
import { retirementAgeOfPhases, setPhases } from '../../editor/spending/phaseChanges.ts';
import { type SpendingShape, spendingShapePhases } from '../../editor/spending/spendingShapes.ts';

/** The ways of spending that are compared, in the order in which they are shown. */
export const SPENDING_SHAPE_COMPARISON = ['flat', 'smile', 'smirk'] as const;
type ComparedShape = (typeof SPENDING_SHAPE_COMPARISON)[number];

export const SHAPE_LABELS: Readonly<Record<ComparedShape, string>> = {
  flat: 'Constant-real (no decline)',
  smile: 'Smile: average retiree (−10% at 75, −20% at 85)',
  smirk: 'Smirk: median retiree (−1%/yr real)',
};

/** The plan with spending that changes with age as the shape says, in place of its own phases. */
export function planWithSpendingShape(plan: Plan, shape: SpendingShape): Plan {
  const shaped = structuredClone(plan);
  const { expenses } = shaped;
  // Amortized spending follows from each year's savings, so there is no fixed level to look for.
  if (expenses.spendingPolicy?.mode === 'abw') delete expenses.spendingPolicy;
  setPhases(shaped, spendingShapePhases(shape, retirementAgeOfPhases(plan)));
  return shaped;
}

type SolvedAmount = Pick<SpendingSolveResult, 'maxBaseAnnual' | 'maxBaseAnnualRounding'>;

export interface SolvedShape extends SolvedAmount {
  readonly shape: ComparedShape;
}

export interface SpendingShapeRow {
  readonly id: ComparedShape;
  readonly label: string;
  readonly maxBaseAnnual: number | null;
  /** Null for the flat shape itself, and if this shape or the flat one has no amount. */
  readonly deltaVsFlatDollars: number | null;
}

/** Returns how much each shape allows per year, and the difference to constant spending. */
export function spendingShapeRows(solved: readonly SolvedShape[]): SpendingShapeRow[] {
  const amounts = new Map<ComparedShape, number | null>();
  for (const answer of solved) {
    if (amounts.has(answer.shape)) {
      throw new RangeError(`The spending-shape comparison lists ${answer.shape} twice.`);
    }
    amounts.set(answer.shape, publishedAmount(answer));
  }
  const flat = amounts.get('flat');
  if (flat === undefined) {
    throw new RangeError('The spending-shape comparison needs a flat (constant-real) row.');
  }
  return [...amounts].map(([id, amount]) => ({
    id,
    label: SHAPE_LABELS[id],
    maxBaseAnnual: amount,
    deltaVsFlatDollars: id === 'flat' || amount === null || flat === null ? null : amount - flat,
  }));
}

/**
 * Returns the amount to show. Null if the solver found none. Throws if the amount is negative or
 * not finite. Also throws if it contradicts `maxBaseAnnualRounding`, because the solver may then
 * merely have tried the amount.
 */
function publishedAmount({
  shape,
  maxBaseAnnual: amount,
  maxBaseAnnualRounding: rounding,
}: SolvedShape): number | null {
  const row = `The ${shape} row`;
  if (amount === null) {
    if (rounding === null) return null;
    throw new RangeError(
      `${row} has a rounding but no amount; pass the solver's published answer.`,
    );
  }
  if (!(amount >= 0 && amount < Infinity)) {
    throw new RangeError(
      `${row}'s amount must be a finite number of dollars at or above 0; got ${amount}.`,
    );
  }
  if (rounding === null) {
    throw new RangeError(
      `${row} has an amount but no rounding; pass the solver's published answer.`,
    );
  }
  if (rounding === 'down-to-hundred' && amount % SOLVED_SPENDING_STEP_DOLLARS !== 0) {
    throw new RangeError(
      `${row}'s amount ${amount} is marked as rounded down to ${SOLVED_SPENDING_STEP_DOLLARS} but is not a whole multiple of it; pass the solver's published answer, not the passing probe.`,
    );
  }
  return amount;
}
