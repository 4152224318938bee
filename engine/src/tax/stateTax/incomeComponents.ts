/*
 * Translates two simpler forms of household facts, retirement income items and a single health
 * savings account, into the detailed facts that the state rules read. Lookup tables keyed by the
 * kind of income supply the source, the plan type and whether a public plan was contributory;
 * facts stated on the item win over the last two. What the simple form does not tell is left out
 * or marked as unknown, so that a rule can warn instead of relying on a made-up value.
 */
import type { HsaAccountYearFact } from '../hsaAndNjIraYearFacts.ts';
import { knownAmount, optionalKnownMoney, unknownAmount } from '../knownMoney.ts';
import type { StateSourceKind } from '../pensionSourceKinds.ts';
import type {
  DistributionCause,
  RetirementDistributionFact,
} from '../retirementDistributionFacts.ts';

/**
 * One item of a household's retirement income, in a simpler form than `RetirementDistributionFact`.
 */
export interface StateIncomeComponent
  extends Pick<
    RetirementDistributionFact,
    'planSystemCode' | 'survivorIssuer' | 'decedentWouldQualify' | 'survivorInsurableInterest'
  > {
  readonly ownerId: string;
  readonly kind: StateIncomeKind;
  readonly federalIncludedAmount: number;
  /**
   * Wins over the age at distribution as the recipient's age.
   */
  readonly ageAtYearEnd?: number;
  /**
   * Stands in for a missing `ageAtYearEnd`, and is passed on separately as
   * `ageAtDistributionYears` in any case.
   */
  readonly recipientAgeAtDistribution?: number;
  /** "disability", "death", "survivor", "early", "normal", or another. */
  readonly distributionReason?: string;
  readonly jurisdictionalFacts?: JurisdictionalFacts;
}

interface JurisdictionalFacts
  extends Pick<
    RetirementDistributionFact,
    | 'publicPlanContributory'
    | 'priorTaxState'
    | 'qualifiedPlanType'
    | 'deathOrDisabilitySurvivorUnder55'
  > {
  /** The code on the payer's Form 1099-R: "1" early, "7" normal. */
  readonly earlyDistributionCode?: string;
  readonly previouslyTaxedBasis?: number;
  /**
   * Sets `recipientDisabled` only; the cause of the distribution still follows from the reason and
   * the code.
   */
  readonly disabilityCertified?: boolean;
  readonly reciprocitySatisfied?: boolean;
}

/**
 * Taken from the table's keys, so a new kind of income needs an entry in `SOURCE_KINDS` and no
 * second list.
 */
type StateIncomeKind = keyof typeof SOURCE_KINDS;

export function mapStateIncomeComponent(
  component: StateIncomeComponent,
): RetirementDistributionFact {
  const { ageAtYearEnd, recipientAgeAtDistribution, distributionReason, kind } = component;
  const { jurisdictionalFacts = {} } = component;
  const { earlyDistributionCode, disabilityCertified, previouslyTaxedBasis } = jurisdictionalFacts;
  // With 67 at the end of the year and 66.5 at the distribution, the recipient's age is 67. A
  // stated age of 0 counts as known, because `??` passes over only null and undefined.
  const recipientAgeYears = ageAtYearEnd ?? recipientAgeAtDistribution;
  // The age falls back to 0 because the member is required; readers have to check
  // `recipientAgeKnown` first, as `knownAges` does in the bucket exclusion.
  return withoutAbsentMembers({
    ownerPersonId: component.ownerId,
    sourceKind: mapIncomeKind(kind),
    federallyIncludedAmount: component.federalIncludedAmount,
    recipientAgeYears: recipientAgeYears ?? 0,
    recipientAgeKnown: recipientAgeYears !== undefined,
    ageAtDistributionYears: recipientAgeAtDistribution,
    cause: mapCause(distributionReason, earlyDistributionCode),
    earlyDistributionDisqualifier: earlyDisqualifier(distributionReason, earlyDistributionCode),
    planSystemCode: component.planSystemCode,
    qualifiedPlanType: jurisdictionalFacts.qualifiedPlanType ?? PLAN_TYPES[kind],
    survivorIssuer: component.survivorIssuer,
    survivorSpouse: distributionReason === 'survivor',
    survivorInsurableInterest: component.survivorInsurableInterest,
    decedentWouldQualify: component.decedentWouldQualify,
    deathOrDisabilitySurvivorUnder55: jurisdictionalFacts.deathOrDisabilitySurvivorUnder55,
    recipientDisabled: disabilityCertified,
    publicPlanContributory: jurisdictionalFacts.publicPlanContributory ?? CONTRIBUTORY[kind],
    reciprocitySatisfied: tristate(jurisdictionalFacts.reciprocitySatisfied),
    priorTaxState: jurisdictionalFacts.priorTaxState,
    knownPreviouslyTaxedBasis: previouslyTaxedBasis,
  });
}

/**
 * Several kinds share one source, and what tells them apart survives in `PLAN_TYPES` and
 * `CONTRIBUTORY`. "other" becomes `unknownPublic` and so falls into the public bucket. `satisfies`
 * checks the values but keeps the literal keys, which a `Record<string, …>` annotation would widen
 * to string.
 */
const SOURCE_KINDS = {
  privatePension: 'ordinaryPrivatePension',
  ira: 'ira',
  qualifiedPlan401: 'employerPlan',
  plan403b: 'employerPlan',
  plan457b: 'employerPlan',
  federalCivilService: 'federalCivilService',
  publicContributory: 'stateLocalPublic',
  publicNoncontributory: 'stateLocalPublic',
  militaryRetirement: 'militaryRetirement',
  militarySurvivor: 'militarySurvivor',
  governmentSurvivor: 'governmentSurvivor',
  railroadTier1: 'railroadTier1',
  railroadTier2: 'railroadTier2',
  railroadLumpSum: 'railroadTier2',
  railroadRetirementAct: 'railroadRetirementAct',
  other: 'unknownPublic',
} as const satisfies Record<string, StateSourceKind>;

export function mapIncomeKind(kind: StateIncomeKind): StateSourceKind {
  return SOURCE_KINDS[kind];
}

/**
 * Code 1 decides before any reason is looked at. Other codes have no say here: code 7 without a
 * reason still gives "unknown".
 */
export function mapCause(
  reason: string | undefined,
  earlyCode: string | undefined,
): DistributionCause {
  if (earlyCode === '1') return 'earlyDistributionCode1';
  switch (reason) {
    case 'disability':
      return 'disability';
    case 'death':
    case 'survivor':
      return 'death';
    case 'early':
      return 'earlyDistributionCode1';
    case undefined:
      return 'unknown';
    // Takes "normal" and any other text, so a reason that is not listed above counts as ordinary,
    // not as unknown.
    default:
      return 'ordinary';
  }
}

/**
 * Signs of an early distribution are tested first and win over a contradicting "normal" or code 7.
 * The result is a string because "unknown" has to stay distinct from "false".
 */
function earlyDisqualifier(reason: string | undefined, earlyCode: string | undefined) {
  if (earlyCode === '1' || reason === 'early') return 'true';
  return earlyCode === '7' || reason === 'normal' ? 'false' : 'unknown';
}

const PLAN_TYPES: {
  readonly [Kind in StateIncomeKind]?: RetirementDistributionFact['qualifiedPlanType'];
} = { qualifiedPlan401: '401k', plan403b: '403b', plan457b: '457b', ira: 'ira' };

/**
 * Kinds that are missing here leave the question open. The false is a statement of its own and
 * survives both the `??` at the lookup and the removal of undefined members.
 */
const CONTRIBUTORY: { readonly [Kind in StateIncomeKind]?: boolean } = {
  publicContributory: true,
  publicNoncontributory: false,
};

function tristate(fact: boolean | undefined) {
  if (fact === undefined) return 'unknown';
  return fact ? 'true' : 'false';
}

/**
 * Lets optional members be given as an explicit undefined, while required ones must still have a
 * value. The object above can thus list each member without a condition.
 */
type WithAbsentMembers<Fact> = {
  [Member in keyof Fact]: undefined extends Fact[Member] ? Fact[Member] | undefined : Fact[Member];
};

function withoutAbsentMembers(
  fact: WithAbsentMembers<RetirementDistributionFact>,
): RetirementDistributionFact {
  // Removes undefined only; false, 0 and empty strings are facts and stay.
  const given = Object.entries(fact).filter(([, value]) => value !== undefined);
  // `Object.fromEntries` loses the member types. The cast holds because the parameter type allows
  // undefined for optional members alone, so no required member can have been removed.
  return Object.fromEntries(given) as unknown as RetirementDistributionFact;
}

/**
 * A year of a household's only health savings account, in a simpler form than `HsaAccountYearFact`.
 */
export interface LegacyHsaYearFacts extends Pick<HsaAccountYearFact, 'njAssetDispositions'> {
  readonly federalHsaDeduction: number;
  readonly employerContributionExcludedFederally: number;
  readonly interest: number;
  readonly dividends: number;
  readonly realizedGains: number;
  readonly unrealizedAppreciation: number;
  readonly qualifiedCashWithdrawals: number;
  readonly stateBasisBeforeYear: number;
  /**
   * May be omitted without loss only if the employer contributed 0.
   */
  readonly employerContributionAlreadyInStateWages?: number;
  /**
   * Has to be stated, even as 0, for the year to count as complete.
   */
  readonly nonqualifiedDistributionFederalAmount?: number;
  readonly documentedOtherStateTaxed401aBasis?: number;
}

/**
 * Without `ids`, each call gives the same two identifiers, so a caller with more than one account
 * or owner has to pass them.
 */
export function legacyHsaToAccountFacts(
  facts: LegacyHsaYearFacts,
  ids: { readonly accountId?: string; readonly ownerPersonId?: string } = {},
): HsaAccountYearFact {
  const { documentedOtherStateTaxed401aBasis, njAssetDispositions } = facts;
  // A stated share wins. Otherwise an excluded contribution of 0 proves a share of 0, while one of
  // 500 leaves the share undefined, which becomes an unknown amount and makes the year incomplete.
  const alreadyInStateWages =
    facts.employerContributionAlreadyInStateWages ??
    (facts.employerContributionExcludedFederally === 0 ? 0 : undefined);
  // The simple form has no member for nonqualified cash withdrawals, so that amount is unknown
  // even in a year marked as complete. The two optional members are spread in conditionally, which
  // leaves their keys out altogether when nothing was stated.
  return {
    accountId: ids.accountId ?? 'legacy-hsa',
    ownerPersonId: ids.ownerPersonId ?? 'legacy-owner',
    federalHsaDeduction: knownAmount(facts.federalHsaDeduction),
    employerContributionExcludedFederally: knownAmount(facts.employerContributionExcludedFederally),
    employerContributionAlreadyInStateWages: optionalKnownMoney(alreadyInStateWages),
    interest: knownAmount(facts.interest),
    dividends: knownAmount(facts.dividends),
    realizedGains: knownAmount(facts.realizedGains),
    unrealizedAppreciation: knownAmount(facts.unrealizedAppreciation),
    qualifiedCashWithdrawals: knownAmount(facts.qualifiedCashWithdrawals),
    nonqualifiedCashWithdrawals: unknownAmount(),
    nonqualifiedDistributionFederalAmount: optionalKnownMoney(
      facts.nonqualifiedDistributionFederalAmount,
    ),
    stateBasisBeforeYear: knownAmount(facts.stateBasisBeforeYear),
    ...(documentedOtherStateTaxed401aBasis !== undefined && {
      documentedOtherStateTaxed401aBasis: knownAmount(documentedOtherStateTaxed401aBasis),
    }),
    ...(njAssetDispositions !== undefined && { njAssetDispositions }),
    annualActivityComplete:
      alreadyInStateWages !== undefined &&
      facts.nonqualifiedDistributionFederalAmount !== undefined,
  };
}
