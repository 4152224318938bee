/*
 * Defines the shape of the facts that a household's state returns hold for one year, and derives
 * the types from it. Small building blocks for amounts, counts and flags come first, then the rows
 * kept per person, and one strict object joins them. Only `year` is required: a fact that is not
 * known is left out, and no default is filled in, so code that reads the result can tell absence
 * from zero or `false`. Each member is checked by itself; no rule here compares two of them.
 */
import * as z from 'zod';
import { STATE_FILING_STATUSES } from '../params/stateFilingStatus.ts';
import { calendarYear, idSchema, nonNegative, variants } from './fieldKinds.ts';
import { count, evidenceDate, fraction, signedAmount } from './taxEvidenceKinds.ts';

/**
 * The statuses come from the shared list in the parameters, so a status added there is accepted
 * here without a change.
 */
export const stateFilingStatusSchema = z.enum(STATE_FILING_STATUSES);

/**
 * `exactOptional` lets the member be missing but refuses an explicit `undefined`, and null is
 * refused, too. The amount may be negative: -1200.5 passes.
 */
const optionalAmount = z.exactOptional(signedAmount);
/**
 * Whole numbers only: 0 is accepted and differs from absence, while 1.5 is refused.
 */
const optionalCount = z.exactOptional(count);
/**
 * Three states are possible: true, false and not stated. Code that tests only for truth merges the
 * last two.
 */
const optionalFlag = z.exactOptional(z.boolean());

/**
 * Unlike a plain `z.object`, which drops names it does not know, a strict object refuses them, so
 * a misspelt fact fails instead of vanishing. Only `personId` is required; nothing here checks
 * that it names a person of the household.
 */
const taxpayerEligibilitySchema = z.strictObject({
  personId: idSchema,
  blind: optionalFlag,
  claimedAsDependent: optionalFlag,
  exemptionEligible: optionalFlag,
});

/**
 * A row must state its election; an owner without one is left out of the list.
 */
const arkansasRetirementElectionSchema = z.strictObject({
  ownerPersonId: idSchema,
  election: z.enum(['military', 'ordinary', 'larger']),
});

/**
 * The four amounts are required together. A row with only `grossSocialSecurity` is refused, so a
 * reader never has to guess whether a missing part means zero. None of them may be negative. That
 * an included amount does not exceed its gross amount is not checked here.
 */
const recipientSocialSecuritySchema = z.strictObject({
  ownerPersonId: idSchema,
  grossSocialSecurity: nonNegative,
  federallyIncludedSocialSecurity: nonNegative,
  grossRailroadTier1: nonNegative,
  federallyIncludedRailroadTier1: nonNegative,
});

/**
 * Here, in contrast to the Social Security rows, each fact beside the owner may be missing by
 * itself, since the members for one state are of no use to another.
 */
const ownerStateTaxFactsSchema = z.strictObject({
  ownerPersonId: idSchema,
  remainingScIncome: optionalAmount,
  westVirginiaEligibleAge65OrDisabled: optionalFlag,
  westVirginiaSurvivorEligible: optionalFlag,
  westVirginiaRemainingFederalAgiIncome: optionalAmount,
  westVirginiaPriorNamedModifications: optionalAmount,
});

/**
 * What the household's state returns of one year say, whichever states it lived in. A member named
 * for a state concerns no other state.
 */
export const stateTaxYearHouseholdFactsSchema = z.strictObject({
  year: calendarYear,
  /** Absent: the status of the year's federal return. */
  stateFilingStatus: z.exactOptional(stateFilingStatusSchema),
  exemptionTaxpayerCount: optionalCount,
  exemptionDependentCount: optionalCount,
  /** Absent: counted from the dates of birth. */
  age65EligibleCount: optionalCount,
  /** The household's qualifications for age and for blindness together (IRC § 63(f)). */
  section63fQualificationCount: optionalCount,
  federalExemptionCount: z.exactOptional(
    variants('known', [
      z.object({ known: z.literal(true), value: count }),
      z.object({ known: z.literal(false) }),
    ]),
  ),
  zeroFederalExemptionReason: z.exactOptional(z.enum(['irc151d2', 'other', 'unknown'])),
  survivingSpouseQualification: z.exactOptional(
    z.object({ deathYear: calendarYear, remarried: z.boolean() }),
  ),
  utahCreditElection: z.exactOptional(
    z.enum(['military', 'retirement', 'larger', 'socialSecurityAndMilitary', 'auto']),
  ),
  connecticutAgi: optionalAmount,
  missouriIncome: optionalAmount,
  oregonHouseholdIncome: optionalAmount,
  montanaNetTaxableLtcg: optionalAmount,
  wisconsinIncomeForStandardDeduction: optionalAmount,
  vermontUsObligationAdjustment: optionalAmount,
  vermontRetirementElection: z.exactOptional(z.enum(['civilService', 'socialSecurity'])),
  claimedAsDependent: optionalFlag,
  claimantDatesOfBirth: z.exactOptional(z.array(evidenceDate)),
  southCarolinaAgi: optionalAmount,
  iowaAlternateTaxFactsComplete: optionalFlag,
  iowaAlternateTaxEligible: optionalFlag,
  stateBaseFactsComplete: optionalFlag,
  idahoSpouseOwnershipComplete: optionalFlag,
  taxpayerEligibility: z.exactOptional(z.array(taxpayerEligibilitySchema)),
  oregonCreditClaimantPersonId: z.exactOptional(idSchema),
  arkansasRetirementElections: z.exactOptional(z.array(arkansasRetirementElectionSchema)),
  recipientSocialSecurity: z.exactOptional(z.array(recipientSocialSecuritySchema)),
  interestExcludedFromFederalAgi: optionalAmount,
  utahSection59_10_114Additions: optionalAmount,
  socialSecurityIncludedInUtahTaxableIncome: optionalAmount,
  railroadRetirementActBenefitsPaid: optionalAmount,
  railroadRetirementActBenefitsIncludedInFederalAgi: optionalAmount,
  railroadRetirementSocialSecurityOverlapIncludedInUtahTaxableIncome: z.exactOptional(nonNegative),
  utahCreditApportionment: z.exactOptional(fraction),
  ownerStateTaxFacts: z.exactOptional(z.array(ownerStateTaxFactsSchema)),
  iowaTestNetIncome: optionalAmount,
  iowaCombinedSpouseTestNetIncome: optionalAmount,
  iowaSpouseTaxableIncome: optionalAmount,
  iowaSpouseNolCarryElection: optionalFlag,
  iowaClaimedAsDependent: optionalFlag,
  iowaClaimantTestNetIncome: optionalAmount,
  iowaClaimantJointThreshold: optionalFlag,
  iowaSeniorForThreshold: optionalFlag,
});

/**
 * The type of a row after parsing, derived from the schema so that the two cannot drift apart.
 */
export type RecipientSocialSecurity = z.output<typeof recipientSocialSecuritySchema>;
/**
 * Because of `exactOptional`, optional members are typed without `undefined`. With
 * `exactOptionalPropertyTypes` on, code that builds such facts must omit a member instead of
 * setting it to `undefined`.
 */
export type StateTaxYearHouseholdFacts = z.output<typeof stateTaxYearHouseholdFactsSchema>;
