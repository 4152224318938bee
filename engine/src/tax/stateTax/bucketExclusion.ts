import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';
import {
  includedAmount,
  isInPrivateBucket,
  isInPublicBucket,
  rothConversionPart,
  rothConversionPartAtAge59HalfOrOlder,
} from './distributionRows.ts';
import type { RetirementRule, StateRecord } from './records/stateRecord.ts';
import { subtraction } from './stateAdjustment.ts';
import type { StateAdjustment, StateTaxWarning } from './stateTaxTypes.ts';

type Row = RetirementDistributionFact;

/**
 * Excludes private retirement income and public pensions, together by one rule if the record has
 * `retirementRuleShared`, otherwise each by its own.
 */
export function bucketExclusion(
  record: StateRecord,
  rows: readonly Row[],
  agesAlive: readonly number[],
  militaryTotal: number,
): StateAdjustment {
  const { retirementPrivate, retirementPublic, retirementRuleShared } = record;
  const perReturn = record.retirementCapPerReturn === true;
  const reduction = record.militaryRetirementExclusion?.reducesGeneralCap ? militaryTotal : 0;
  const warnings: StateTaxWarning[] = [];
  let excluded = 0;
  for (const ofRecipient of recipientGroups(rows, perReturn, warnings)) {
    const { exempt, privateAmount, publicAmount } = bucketAmounts(record, ofRecipient);
    excluded += exempt;
    const ages = perReturn ? agesAlive : knownAges(ofRecipient);
    if (!perReturn && isMinAgeUncertain(record, privateAmount, publicAmount, ages)) {
      warnings.push(RECIPIENT_AGE_UNKNOWN);
      continue;
    }
    const eligible = perReturn ? ages : [ages.length === 0 ? 0 : Math.min(...ages)];
    if (retirementRuleShared) {
      const income = privateAmount + publicAmount + reduction;
      excluded += Math.max(0, retirementExclusion(retirementPrivate, income, eligible) - reduction);
    } else {
      excluded +=
        retirementExclusion(retirementPrivate, privateAmount, eligible) +
        retirementExclusion(retirementPublic, publicAmount, eligible);
    }
  }
  return subtraction(excluded, warnings);
}

/**
 * The part of an income that a rule excludes. The rule's cap is multiplied by the number of `ages`
 * that have reached `minAge`.
 */
export function retirementExclusion(
  { kind, minAge = 0, capPerPerson = 0 }: RetirementRule,
  amount: number,
  ages: readonly number[],
): number {
  if (kind === 'none' || amount <= 0) return 0;
  let eligible = 0;
  for (const age of ages) if (age >= minAge) eligible += 1;
  if (eligible === 0) return 0;
  return kind === 'full' ? amount : Math.min(amount, capPerPerson * eligible);
}

function recipientGroups(
  rows: readonly Row[],
  perReturn: boolean,
  warnings: StateTaxWarning[],
): Iterable<readonly Row[]> {
  const groups = new Map<string, Row[]>();
  for (const row of rows) {
    if (row.ownerPersonId.trim() === '') {
      warnings.push(RECIPIENT_UNKNOWN);
      continue;
    }
    const key = perReturn ? '' : row.ownerPersonId;
    const group = groups.get(key);
    if (group === undefined) groups.set(key, [row]);
    else group.push(row);
  }
  return groups.values();
}

interface BucketAmounts {
  /** Excluded at any age and outside the caps. */
  readonly exempt: number;
  readonly privateAmount: number;
  readonly publicAmount: number;
}

function bucketAmounts(record: StateRecord, rows: readonly Row[]): BucketAmounts {
  let exempt = 0;
  let privateAmount = 0;
  let publicAmount = 0;
  for (const row of rows) {
    if (isInPublicBucket(row)) publicAmount += includedAmount(row);
    else if (isInPrivateBucket(row)) {
      const { ofConversion, isExempt } = conversionOutsideBucket(record, row);
      privateAmount += includedAmount(row) - ofConversion;
      if (isExempt) exempt += ofConversion;
    }
  }
  return { exempt, privateAmount, publicAmount };
}

/**
 * The part of a row that was converted to a Roth account and does not count as retirement income in
 * the state. `isExempt` means that it is not taxed either.
 */
function conversionOutsideBucket(
  { rothConversions }: StateRecord,
  row: Row,
): { readonly ofConversion: number; readonly isExempt: boolean } {
  const converted = rothConversionPart(row);
  switch (rothConversions) {
    case 'noRetirementIncome':
      return { ofConversion: converted, isExempt: false };
    case 'retirementIncomeFrom59Half':
      return {
        ofConversion: converted - rothConversionPartAtAge59HalfOrOlder(row),
        isExempt: false,
      };
    case 'exemptFromIras':
      return { ofConversion: row.sourceKind === 'ira' ? converted : 0, isExempt: true };
    default:
      return { ofConversion: 0, isExempt: false };
  }
}

function knownAges(rows: readonly Row[]): readonly number[] {
  const ages: number[] = [];
  for (const { recipientAgeKnown, recipientAgeYears } of rows) {
    if (recipientAgeKnown) ages.push(recipientAgeYears);
  }
  return ages;
}

/**
 * Whether it is uncertain that a recipient has reached the age that a rule requires, because the
 * rows state no age, or ages on both sides of the limit.
 */
function isMinAgeUncertain(
  { retirementPrivate, retirementPublic }: StateRecord,
  privateAmount: number,
  publicAmount: number,
  ages: readonly number[],
): boolean {
  const isOpen = ({ minAge }: RetirementRule) =>
    minAge !== undefined &&
    (ages.length === 0 || (Math.min(...ages) < minAge && Math.max(...ages) >= minAge));
  return (
    (privateAmount > 0 && isOpen(retirementPrivate)) ||
    (publicAmount > 0 && isOpen(retirementPublic))
  );
}

const RECIPIENT_UNKNOWN: StateTaxWarning = {
  code: 'state-retirement-owner-unknown',
  message:
    'Retirement exclusion requires the recipient owner; an unused household cap cannot establish entitlement.',
  missingFacts: ['ownerPersonId'],
};

const RECIPIENT_AGE_UNKNOWN: StateTaxWarning = {
  code: 'state-retirement-recipient-age-unknown',
  message:
    'Age-gated retirement exclusion requires this recipient age, not another household member age.',
  missingFacts: ['recipientAgeYears'],
};
