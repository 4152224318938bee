import { dobYear, stateResidencySegmentsForYear } from '../model/household.ts';
import type { RecipientSocialSecurity } from '../model/householdYearFacts.ts';
import type { Plan } from '../model/planSchema.ts';
import { annualSocialSecurityPayableMonths } from '../socialSecurity/socialSecurityYear.ts';
import type { SocialSecurityStreamRow } from '../socialSecurity/streamRows.ts';
import { isSameAmount } from './amounts.ts';
import type { RailroadBenefit } from './railroadBenefits.ts';

/** One person's benefits of a year. An included amount that is absent is unknown. */
export interface RecipientBenefits {
  readonly ownerPersonId: string;
  readonly grossSocialSecurity: number;
  readonly grossRailroadTier1: number;
  readonly federallyIncludedSocialSecurity?: number;
  readonly federallyIncludedRailroadTier1?: number;
  /**
   * The months for which Social Security was paid. Given only in a year with a move between states,
   * if fewer than 12.
   */
  readonly paidMonths?: number;
}

export interface BenefitsOfYear {
  readonly taxYear: number;
  readonly socialSecurityStreams: readonly SocialSecurityStream[];
  /** Undefined: it is not known whether there are any. */
  readonly railroadBenefits?: readonly RailroadBenefit[] | undefined;
  /** What the household's federal return includes. */
  readonly taxableSocialSecurity: number;
  /** How the household itself divides `taxableSocialSecurity` among the recipients. */
  readonly storedAllocation?: readonly RecipientSocialSecurity[] | undefined;
}

export type SocialSecurityStream = Pick<
  SocialSecurityStreamRow,
  'personId' | 'streamId' | 'source' | 'annualAmount'
>;

type PlanOfRecipients = Readonly<Pick<Plan, 'household' | 'incomes'>>;

/**
 * Tells who received a year's Social Security and railroad tier 1, and how much of it the federal
 * return includes for each. Where only the household's total is known, it is not divided by guess.
 */
export function recipientSocialSecurity(
  plan: PlanOfRecipients,
  benefits: BenefitsOfYear,
): { readonly recipients: readonly RecipientBenefits[]; readonly warnings: readonly string[] } {
  const { railroadBenefits, taxableSocialSecurity, storedAllocation } = benefits;
  const received = receivedByPerson(benefits);
  const noTier1 = railroadBenefits !== undefined && received.every(({ tier1 }) => tier1 === 0);
  const allocated = noTier1 ? confirmedAllocation(received, benefits) : null;
  const paidPeople = received.filter(({ socialSecurity }) => socialSecurity > 0).length;
  const undivided =
    noTier1 && (paidPeople === 1 || taxableSocialSecurity === 0) ? taxableSocialSecurity : null;
  const months = paidMonthsByPerson(plan, benefits);

  const recipients = received.map((person): RecipientBenefits => {
    const { ownerPersonId, socialSecurity, tier1 } = person;
    const includedTier1 = person.includedTier1 ?? (tier1 === 0 ? 0 : null);
    const included = allocated?.get(ownerPersonId) ?? (socialSecurity === 0 ? 0 : undivided);
    const paidMonths = months.get(ownerPersonId) ?? 12;
    return {
      ownerPersonId,
      grossSocialSecurity: socialSecurity,
      grossRailroadTier1: tier1,
      ...(paidMonths < 12 && { paidMonths }),
      ...(included !== null && { federallyIncludedSocialSecurity: included }),
      ...(railroadBenefits !== undefined &&
        includedTier1 !== null && { federallyIncludedRailroadTier1: includedTier1 }),
    };
  });

  const warnings: string[] = [];
  if (recipients.some((recipient) => recipient.federallyIncludedSocialSecurity === undefined)) {
    warnings.push(
      'Per-recipient federally included Social Security is unknown; household inclusion was not proportionally allocated.',
    );
  }
  if (storedAllocation !== undefined && allocated === null) {
    warnings.push(
      'Stored recipient Social Security inclusion does not establish this candidate ledger allocation.',
    );
  }
  return { recipients, warnings };
}

interface Received {
  readonly ownerPersonId: string;
  socialSecurity: number;
  tier1: number;
  /** Null (unknown) as soon as one payment's included amount is unknown. */
  includedTier1: number | null;
}

/** In the order of the Social Security streams, then of the railroad benefits. */
function receivedByPerson({ socialSecurityStreams, railroadBenefits }: BenefitsOfYear): Received[] {
  const byPerson = new Map<string, Received>();
  const receivedBy = (ownerPersonId: string): Received => {
    const known = byPerson.get(ownerPersonId);
    if (known !== undefined) return known;
    const received = { ownerPersonId, socialSecurity: 0, tier1: 0, includedTier1: 0 };
    byPerson.set(ownerPersonId, received);
    return received;
  };
  for (const { personId, annualAmount } of socialSecurityStreams) {
    receivedBy(personId).socialSecurity += annualAmount;
  }
  for (const benefit of railroadBenefits ?? []) {
    if (benefit.kind !== 'tier1') continue;
    const received = receivedBy(benefit.ownerPersonId);
    received.tier1 += benefit.grossAmount;
    received.includedTier1 =
      received.includedTier1 === null || benefit.federallyIncludedAmount === undefined
        ? null
        : received.includedTier1 + benefit.federallyIncludedAmount;
  }
  return [...byPerson.values()];
}

/**
 * The household's own division of `taxableSocialSecurity`. Null if there is none, or if it is about
 * other people or amounts than the year's.
 */
function confirmedAllocation(
  received: readonly Received[],
  { storedAllocation, taxableSocialSecurity }: BenefitsOfYear,
): ReadonlyMap<string, number> | null {
  if (storedAllocation?.length !== received.length) return null;
  const rows = new Map(storedAllocation.map((row) => [row.ownerPersonId, row]));
  const sameReceipts = received.every(({ ownerPersonId, socialSecurity, tier1 }) => {
    const row = rows.get(ownerPersonId);
    return (
      row !== undefined &&
      isSameAmount(row.grossSocialSecurity, socialSecurity) &&
      isSameAmount(row.grossRailroadTier1, tier1)
    );
  });
  const allocated = new Map<string, number>();
  let total = 0;
  for (const { ownerPersonId, federallyIncludedSocialSecurity } of storedAllocation) {
    allocated.set(ownerPersonId, federallyIncludedSocialSecurity);
    total += federallyIncludedSocialSecurity;
  }
  return sameReceipts && isSameAmount(total, taxableSocialSecurity) ? allocated : null;
}

/**
 * Empty in a year without a move, because months only matter where a year is split between states.
 */
function paidMonthsByPerson(
  plan: PlanOfRecipients,
  { taxYear, socialSecurityStreams }: BenefitsOfYear,
): ReadonlyMap<string, number> {
  const months = new Map<string, number>();
  if (stateResidencySegmentsForYear(plan.household, taxYear).length === 1) return months;
  for (const stream of socialSecurityStreams) {
    if (stream.annualAmount <= 0) continue;
    const paid = paidMonthsOfStream(plan, taxYear, stream);
    months.set(stream.personId, Math.max(paid, months.get(stream.personId) ?? 0));
  }
  return months;
}

/**
 * Counts the months of a person's own retirement benefit from the claim age. Any other benefit
 * counts as paid for 12 months.
 */
function paidMonthsOfStream(
  { household, incomes }: PlanOfRecipients,
  taxYear: number,
  { source, streamId, personId }: SocialSecurityStream,
): number {
  const income = incomes.find(({ id }) => id === streamId);
  const person = household.people.find(({ id }) => id === personId);
  if (source !== 'own-retirement' || income?.type !== 'socialSecurity' || person === undefined) {
    return 12;
  }
  // 0 months cannot be right for a benefit that paid something, so they count as 12.
  return annualSocialSecurityPayableMonths(taxYear - dobYear(person.dob), income.claimAge) || 12;
}
