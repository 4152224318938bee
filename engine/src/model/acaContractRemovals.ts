import type { AcaYearContract } from './acaYearContracts.ts';
import type { AcaContractRemoval, HealthcareConfig } from './healthcare.ts';

/** The kind of edit that removed marketplace contracts. */
export type AcaContractEdit = AcaContractRemoval['edit'];

/** Edits that change who is on the tax return. They make every contract stale. */
const ROSTER_EDITS: ReadonlySet<AcaContractEdit> = new Set<AcaContractEdit>([
  'partnerAdded',
  'partnerRemoved',
  'peopleChanged',
  'filingStatusChanged',
]);

/**
 * Deletes the contracts that `edit` made stale from `healthcare` itself. If there are any, adds the
 * edit to `acaYearsRemoved` and returns true. Contracts with the basis `premiumField` are deleted
 * only if the edit is one of `ROSTER_EDITS`: otherwise each run derives them anew from the plan.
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
