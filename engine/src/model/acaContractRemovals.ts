import type { AcaYearContract } from './acaYearContracts.ts';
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
  const { acaYears = [], acaYearsRemoved = [] } = healthcare;
  const isKept = ({ premiumBasis }: AcaYearContract) =>
    premiumBasis === 'premiumField' && !ROSTER_EDITS.has(edit);
  const kept = acaYears.filter(isKept);
  if (kept.length > 0) healthcare.acaYears = kept;
  else delete healthcare.acaYears;
  if (kept.length === acaYears.length) return false;
  const years = new Set(acaYears.filter((contract) => !isKept(contract)).map(({ year }) => year));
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
