import type { AcaContractRemoval, HealthcareConfig } from './healthcare.ts';

/** What changed so that marketplace contracts no longer hold. */
export type AcaContractEdit = AcaContractRemoval['edit'];

/** These change who is on the tax return, which every contract rests on. */
const ROSTER_EDITS: ReadonlySet<AcaContractEdit> = new Set<AcaContractEdit>([
  'partnerAdded',
  'partnerRemoved',
  'peopleChanged',
  'filingStatusChanged',
]);

/**
 * Takes out of the record itself what an edit made stale, and notes which edit did. Contracts that
 * follow the plan's premium field survive all but roster edits, since each run derives them afresh.
 */
export function removeStaleAcaContracts(
  healthcare: HealthcareConfig,
  edit: AcaContractEdit,
): boolean {
  const { acaYears, acaYearsRemoved = [] } = healthcare;
  if (acaYears === undefined) return false;
  const kept = ROSTER_EDITS.has(edit)
    ? []
    : acaYears.filter(({ premiumBasis }) => premiumBasis === 'premiumField');
  if (kept.length === 0) delete healthcare.acaYears;
  else healthcare.acaYears = kept;
  if (kept.length === acaYears.length) return false;
  const years = new Set(
    acaYears.filter((contract) => !kept.includes(contract)).map(({ year }) => year),
  );
  healthcare.acaYearsRemoved = [
    ...acaYearsRemoved,
    { edit, years: [...years].sort((a, b) => a - b) },
  ];
  return true;
}

/** The edit that last removed a year's contract. */
export function acaContractRemovalFor(
  { acaYearsRemoved = [] }: Pick<HealthcareConfig, 'acaYearsRemoved'>,
  year: number,
): AcaContractEdit | null {
  return acaYearsRemoved.findLast(({ years }) => years.includes(year))?.edit ?? null;
}
