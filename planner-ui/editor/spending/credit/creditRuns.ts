import type { AcaYearContract } from '#engine/model/acaYearContracts.ts';
import type { HealthcareConfig } from '#engine/model/plan.ts';

/** Consecutive years with the same details. Actual premiums always make a run of a single year. */
export interface CreditRun {
  readonly firstYear: number;
  readonly lastYear: number;
  /** The details of the first year. Those of the others differ only in the year. */
  readonly contract: AcaYearContract;
}

export function creditRunsOf({ acaYears = [] }: HealthcareConfig): CreditRun[] {
  const runs: CreditRun[] = [];
  for (const contract of acaYears.toSorted((a, b) => a.year - b.year)) {
    const { year } = contract;
    const run = runs.at(-1);
    const goesOn =
      run?.lastYear === year - 1 &&
      !hasActualPremiums(contract) &&
      haveSameDetails(run.contract, contract);
    if (goesOn) runs.splice(-1, 1, { ...run, lastYear: year });
    else runs.push({ firstYear: year, lastYear: year, contract });
  }
  return runs;
}

export const hasActualPremiums = ({ premiumBasis }: AcaYearContract): boolean =>
  premiumBasis !== 'premiumField';

function haveSameDetails(one: AcaYearContract, other: AcaYearContract): boolean {
  return JSON.stringify({ ...one, year: null }) === JSON.stringify({ ...other, year: null });
}

/**
 * Puts new contracts in the place of a run, or of one of its years. Also removes older contracts
 * for the same years, because a year with two contracts has no credit. Changes `healthcare` itself.
 */
export function replaceCredit(
  healthcare: HealthcareConfig,
  run: CreditRun | null,
  contracts: readonly AcaYearContract[],
): void {
  const kept = partedCredit(healthcare, run, contracts).get('kept') ?? [];
  const acaYears = [...kept, ...contracts].sort((a, b) => a.year - b.year);
  if (acaYears.length > 0) healthcare.acaYears = acaYears;
  else delete healthcare.acaYears;
}

/** The years whose actual premiums `replaceCredit` would delete for good. */
export function actualPremiumYearsLost(
  healthcare: HealthcareConfig,
  run: CreditRun | null,
  contracts: readonly AcaYearContract[],
): number[] {
  const enteredAgain = contracts.filter(hasActualPremiums).map(({ year }) => year);
  return (partedCredit(healthcare, run, contracts).get('replaced') ?? [])
    .filter((contract) => hasActualPremiums(contract) && !enteredAgain.includes(contract.year))
    .map(({ year }) => year);
}

function partedCredit(
  { acaYears = [] }: HealthcareConfig,
  run: CreditRun | null,
  contracts: readonly AcaYearContract[],
) {
  const years = new Set(contracts.map(({ year }) => year));
  // Actual premiums for one year of a run leave the details of its other years as they are.
  const replacesRun =
    run !== null && (hasActualPremiums(run.contract) || !contracts.some(hasActualPremiums));
  const isOfRun = (contract: AcaYearContract) =>
    replacesRun &&
    contract.year >= run.firstYear &&
    contract.year <= run.lastYear &&
    haveSameDetails(contract, run.contract);
  return Map.groupBy(acaYears, (contract) =>
    years.has(contract.year) || isOfRun(contract) ? 'replaced' : 'kept',
  );
}
