import { compareCodeUnits } from '../../foundation/codeUnitOrder.ts';
import { deriveActionStructuralId } from '../../foundation/structuralIds.ts';
import { planDollarsToLedgerCents } from '../../model/exactCents.ts';
import type { UsdCents } from '../../model/fieldKinds.ts';
import type { Plan } from '../../model/planSchema.ts';
import type { ProjectionResult } from '../../projection/simulate/simulatePlan.ts';

export interface QcdAnnualTarget {
  readonly year: number;
  readonly requestedAmount: UsdCents;
}

/**
 * The household's gifts in each year's dollars. Null if there are none, or if they cannot be stated
 * for each projected year.
 */
export function qcdEfficiencyAnnualTargets(
  plan: Pick<Plan, 'strategies'>,
  { startYear, endYear, years }: ProjectionResult,
): QcdAnnualTarget[] | null {
  const charitable = charitableGiving(plan);
  const areWhole =
    years[0]?.inflationScale === 1 &&
    years.length === endYear - startYear + 1 &&
    years.every(({ year }, index) => year === startYear + index);
  if (!areWhole || charitable <= 0) return null;
  const targets = valueOrNull(() =>
    years.map(({ year, inflationScale }) => ({
      year,
      requestedAmount: planDollarsToLedgerCents(charitable * inflationScale),
    })),
  );
  return targets?.every(({ requestedAmount }) => requestedAmount > 0) ? targets : null;
}

/**
 * Identifies the `qcdEfficiencyAnnualTargets`, together with the plan's facts and the inflation
 * from which they follow. Null if there are none, or if the id cannot be derived.
 */
export function qcdEfficiencyProjectionBindingId(
  plan: Plan,
  projection: ProjectionResult,
): string | null {
  const annualTargets = qcdEfficiencyAnnualTargets(plan, projection);
  if (annualTargets === null) return null;
  const { schemaVersion, id: planId, updatedAtIso, household, strategies, assumptions } = plan;
  const { startYear, endYear, years } = projection;
  // The order of this record's members is part of the id.
  const binding = {
    sourcePlan: {
      schemaVersion,
      planId,
      updatedAtIso,
      charitable: charitableGiving(plan),
      qcdAnnual: strategies.qcdAnnual,
      inflationPct: assumptions.inflationPct,
      horizonPeople: household.people
        .map(({ id: personId, dob, longevity: { planningAge } }) => ({
          personId,
          dob,
          planningAge,
        }))
        .toSorted((a, b) => compareCodeUnits(a.personId, b.personId)),
    },
    projectionPath: {
      startYear,
      endYear,
      years: years.map(({ year, inflationScale }) => ({ year, inflationScale })),
    },
    annualTargets,
  };
  return valueOrNull(() =>
    deriveActionStructuralId('qcd-efficiency-projection-binding', [binding]),
  );
}

export function charitableGiving({ strategies }: Pick<Plan, 'strategies'>): number {
  return strategies.itemizedDeductions?.charitable ?? 0;
}

/**
 * Null if `make` throws, because of figures that ledger and ids refuse. This leaves out one card
 * instead of failing the whole screening.
 */
function valueOrNull<Value>(make: () => Value): Value | null {
  try {
    return make();
  } catch {
    return null;
  }
}
