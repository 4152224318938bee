import type { RetirementRule, StateRecord } from '../../params/state/stateRecord.ts';
import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';
import {
  includedAmount,
  isInPrivateBucket,
  isInPublicBucket,
  rothConversionPart,
  rothConversionPartAtAge59HalfOrOlder,
} from './distributionRows.ts';
import { subtraction } from './stateAdjustment.ts';
import { connecticutIraSubtractionFraction } from './states/connecticut.ts';
import type { RetirementDeltaContext, StateAdjustment, StateTaxWarning } from './stateTaxTypes.ts';

type Row = RetirementDistributionFact;

/**
 * Excludes private retirement income and public pensions by the record's two rules. Each recipient
 * has a cap of their own; in Michigan the return has one for every living member.
 */
export function bucketExclusion(
  record: StateRecord,
  rows: readonly Row[],
  agesAlive: readonly number[],
  militaryTotal: number,
  context: RetirementDeltaContext,
): StateAdjustment {
  const { code, retirementPrivate, retirementPublic, retirementRuleShared } = record;
  const perReturn = code === 'MI';
  const reduction = record.militaryRetirementExclusion?.reducesGeneralCap ? militaryTotal : 0;
  const warnings: StateTaxWarning[] = [];
  let excluded = 0;
  for (const ofRecipient of recipientGroups(rows, perReturn, warnings)) {
    excluded += ownIraRelief(record, ofRecipient, context);
    const { privateAmount, publicAmount } = bucketAmounts(record, ofRecipient);
    const ages = perReturn ? agesAlive : knownAges(ofRecipient);
    if (!perReturn && agesLeaveGateOpen(record, privateAmount, publicAmount, ages)) {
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

/** What a rule excludes of an income, with a cap for each of the ages that it admits. */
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

/** What Pennsylvania and Connecticut leave untaxed of IRA income, whatever the recipient's age. */
function ownIraRelief(
  { code, connecticutIraDistributionSchedule: schedule }: StateRecord,
  rows: readonly Row[],
  { married, federal }: RetirementDeltaContext,
): number {
  const takesConversions = code === 'PA';
  if (!takesConversions && schedule === undefined) return 0;
  let relief = 0;
  for (const row of rows) {
    if (row.sourceKind !== 'ira') continue;
    if (takesConversions) relief += rothConversionPart(row);
    else if (row.accountTaxTreatment !== 'roth') relief += includedAmount(row);
  }
  if (schedule === undefined || relief === 0) return relief;
  return relief * connecticutIraSubtractionFraction(schedule, married, federal().agi);
}

function bucketAmounts(
  record: StateRecord,
  rows: readonly Row[],
): { readonly privateAmount: number; readonly publicAmount: number } {
  const irasApart = record.connecticutIraDistributionSchedule !== undefined;
  let privateAmount = 0;
  let publicAmount = 0;
  for (const row of rows) {
    if (isInPublicBucket(row)) publicAmount += includedAmount(row);
    else if (isInPrivateBucket(row) && !(irasApart && row.sourceKind === 'ira')) {
      privateAmount += poolAmount(record.code, row);
    }
  }
  return { privateAmount, publicAmount };
}

/** Some states do not count a Roth conversion as retirement income. */
function poolAmount(code: string, row: Row): number {
  const amount = includedAmount(row);
  const converted = rothConversionPart(row);
  if (converted === 0) return amount;
  switch (code) {
    case 'ME':
      return amount - converted;
    case 'MI':
    case 'NY':
      return amount - converted + rothConversionPartAtAge59HalfOrOlder(row);
    case 'PA':
      return row.sourceKind === 'ira' ? amount - converted : amount;
    default:
      return amount;
  }
}

function knownAges(rows: readonly Row[]): readonly number[] {
  const ages: number[] = [];
  for (const { recipientAgeKnown, recipientAgeYears } of rows) {
    if (recipientAgeKnown) ages.push(recipientAgeYears);
  }
  return ages;
}

/** One person's rows may tell different ages. Where a gate lies between them, neither can decide. */
function agesLeaveGateOpen(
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
