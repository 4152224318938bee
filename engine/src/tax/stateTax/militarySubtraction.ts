import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';
import type { OwnerStateTaxFacts } from '../stateHouseholdFacts.ts';
import { includedAmount, rowsByOwner, totalIncluded } from './distributionRows.ts';
import type { MilitaryRetirementExclusion } from './records/stateRecord.ts';
import type { StateTaxWarning } from './stateTaxTypes.ts';

type Row = RetirementDistributionFact;

export interface MilitarySubtraction {
  readonly subtracted: number;
  /** What is left for the rules that follow. */
  readonly rows: readonly Row[];
  readonly warnings: readonly StateTaxWarning[];
}

/**
 * Takes military retired pay and survivor benefits off a state's income, as far as its law allows.
 */
export function militaryRetirementSubtraction(
  exclusion: MilitaryRetirementExclusion,
  rows: readonly Row[],
  year: number,
  owners: readonly OwnerStateTaxFacts[] | undefined,
): MilitarySubtraction {
  const { survivor, wageAddition, wageLimitWindowFrom } = exclusion;
  const warnings: StateTaxWarning[] = [];
  const covered = rows.filter((row) => isCovered(row, exclusion, year, warnings));
  if (covered.length === 0) return { subtracted: 0, rows, warnings };

  const taken = new Map<Row, number>();
  let returnWagesLeft = wageLimitWindowFrom === undefined ? undefined : totalWages(owners);
  for (const [ownerPersonId, ofOwner] of rowsByOwner(covered)) {
    if (exclusion.byAge.length > 1 && ofOwner.some((row) => !row.recipientAgeKnown)) {
      warnings.push(unknownFact('recipientAgeYears'));
      continue;
    }
    const isRetiredPay = ({ sourceKind }: Row) =>
      survivor === 'retiredPay' || sourceKind === 'militaryRetirement';
    const retiredPay = totalIncluded(ofOwner.filter(isRetiredPay));
    let cap = capAtAge(exclusion, ofOwner[0]?.recipientAgeYears ?? 0, retiredPay);

    if (wageAddition !== undefined && cap > 0 && retiredPay > cap) {
      const wages = totalWages(owners?.filter((owner) => owner.ownerPersonId === ownerPersonId));
      if (wages === undefined) warnings.push(unknownFact('ownerStateTaxFacts.wages'));
      else if (wages > wageAddition) cap += wageAddition;
    }
    if (wageLimitWindowFrom !== undefined && retiredPay > 0) {
      if (returnWagesLeft === undefined) {
        warnings.push(unknownFact('ownerStateTaxFacts.wages'));
        cap = 0;
      } else {
        cap = Math.min(cap, returnWagesLeft);
        returnWagesLeft -= Math.min(cap, retiredPay);
      }
    }

    for (const row of ofOwner) {
      const amount = includedAmount(row);
      if (isRetiredPay(row)) {
        const part = Math.min(amount, cap);
        cap -= part;
        taken.set(row, part);
      } else if (typeof survivor === 'number') {
        taken.set(row, (amount * survivor) / 100);
      }
    }
  }
  return {
    subtracted: taken.values().reduce((total, part) => total + part, 0),
    rows: rows.flatMap((row) => whatIsLeft(row, taken.get(row) ?? 0)),
    warnings,
  };
}

/** For how many tax years an exclusion that is limited to wages applies. */
const WINDOW_YEARS = 5;

function isCovered(
  { sourceKind, paymentsBeganYear }: Row,
  { survivor, wageLimitWindowFrom }: MilitaryRetirementExclusion,
  year: number,
  warnings: StateTaxWarning[],
): boolean {
  const qualifies =
    sourceKind === 'militaryRetirement' ||
    (sourceKind === 'militarySurvivor' && survivor !== undefined);
  if (!qualifies || wageLimitWindowFrom === undefined) return qualifies;
  if (paymentsBeganYear === undefined) {
    warnings.push(unknownFact('paymentsBeganYear'));
    return false;
  }
  const start = Math.max(wageLimitWindowFrom, paymentsBeganYear);
  return year >= start && year < start + WINDOW_YEARS;
}

function capAtAge(
  { byAge, percent = 100 }: MilitaryRetirementExclusion,
  age: number,
  retiredPay: number,
): number {
  const tier = byAge.findLast(({ minAge }) => age >= minAge);
  if (tier === undefined) return 0;
  return Math.min(tier.cap ?? Number.POSITIVE_INFINITY, (retiredPay * percent) / 100);
}

function totalWages(owners: readonly OwnerStateTaxFacts[] | undefined): number | undefined {
  if (owners === undefined || owners.length === 0) return undefined;
  let total = 0;
  for (const { wages } of owners) {
    if (wages === undefined) return undefined;
    total += wages;
  }
  return total;
}

function whatIsLeft(row: Row, taken: number): readonly Row[] {
  if (taken <= 0) return [row];
  const federallyIncludedAmount = row.federallyIncludedAmount - taken;
  return federallyIncludedAmount > 0 ? [{ ...row, federallyIncludedAmount }] : [];
}

function unknownFact(missingFact: string): StateTaxWarning {
  return {
    code: 'state-military-facts-unknown',
    message: 'State military retirement subtraction withheld for want of a fact.',
    missingFacts: [missingFact],
  };
}
