import type { ExpensePhase } from '#engine/model/plan.ts';

/** How spending changes during retirement. */
export type SpendingShape = 'flat' | 'smile' | 'smirk' | 'frontLoaded';

const SMIRK_ANNUAL_REAL_DELTA_PCT = -1;
/**
 * The distance between the phases that approximate a steady yearly change, and from the last phase
 * to one that the user adds.
 */
export const STEP_YEARS = 5;
const LAST_STEP_AGE = 100;
/** The earliest age at which a plan lets a phase start. */
const FIRST_PHASE_AGE = 40;
const MOST_MULTIPLIER = 3;
const FRONT_LOADED_UNTIL = 75;

export function spendingShapePhases(shape: SpendingShape, retirementAge: number): ExpensePhase[] {
  switch (shape) {
    case 'flat':
      return [];
    case 'smile':
      return [
        { fromAge: 75, multiplier: 0.9 },
        { fromAge: 85, multiplier: 0.8 },
      ];
    case 'smirk':
      return annualDeltaPhases(SMIRK_ANNUAL_REAL_DELTA_PCT, retirementAge);
    case 'frontLoaded': {
      const fromAge = firstAgeOf(retirementAge);
      if (fromAge >= FRONT_LOADED_UNTIL) return [];
      return [
        { fromAge, multiplier: 1.1 },
        { fromAge: FRONT_LOADED_UNTIL, multiplier: 1 },
      ];
    }
  }
}

/** Phases for spending that changes by `deltaPct` percent a year, in steps of `STEP_YEARS`. */
export function annualDeltaPhases(deltaPct: number, retirementAge: number): ExpensePhase[] {
  if (deltaPct === 0) return [];
  const startAge = firstAgeOf(retirementAge);
  const phases: ExpensePhase[] = [];
  for (let fromAge = startAge + STEP_YEARS; fromAge <= LAST_STEP_AGE; fromAge += STEP_YEARS) {
    const multiplier = (1 + deltaPct / 100) ** (fromAge - startAge);
    const rounded = Math.round(multiplier * 100) / 100;
    phases.push({ fromAge, multiplier: Math.min(MOST_MULTIPLIER, Math.max(0, rounded)) });
  }
  return phases;
}

const firstAgeOf = (retirementAge: number): number =>
  Math.max(FIRST_PHASE_AGE, Math.round(retirementAge));
