/*
 * Works out the relief that depends on income already added up, which is why the caller passes in
 * `IncomeSoFar`. The state's code selects one function, which gathers ages, rows and federal
 * amounts from the return and hands them to the state's own formula. A missing rule or nothing to
 * relieve gives an empty adjustment. For a part-year resident, New Jersey and Virginia scale the
 * relief by `capShare` but test income on the whole year.
 */
import type { NewJerseyPensionExclusion } from '../../params/state/stateOwnRules.ts';
import { emptyLeafAdjustment, mergeLeafAdjustments, subtraction } from './stateAdjustment.ts';
import type { StateReturn } from './stateReturn.ts';
import { newJerseyPensionExclusion, newJerseyPensionPayments } from './states/newJersey.ts';
import { rhodeIslandSocialSecurityModification } from './states/rhodeIsland.ts';
import {
  virginiaAdjustedFederalAgi,
  virginiaAgeDeduction,
  virginiaAgeDeductionClaimants,
} from './states/virginia.ts';
import { westVirginiaSocialSecuritySubtraction } from './states/westVirginia.ts';
import type { StateAdjustment } from './stateTaxTypes.ts';

/**
 * Totals that must be final before the relief is computed, since the relief is measured against
 * them.
 */
export interface IncomeSoFar {
  readonly socialSecurity: number;
  /** What the state made of the year's charitable distributions. */
  readonly charitableChange: number;
  readonly grossIncome: number;
}

/** What four states take off for age, pensions or Social Security after all income is added up. */
export function stateOwnRelief(stateReturn: StateReturn, income: IncomeSoFar): StateAdjustment {
  // Other states get an empty adjustment, so a caller can merge the result without checking the
  // code first.
  switch (stateReturn.record.code) {
    case 'NJ':
      return newJerseyRelief(stateReturn, income);
    case 'RI':
      return rhodeIslandRelief(stateReturn, income.socialSecurity);
    case 'VA':
      return virginiaRelief(stateReturn);
    case 'WV':
      return westVirginiaRelief(stateReturn, income.socialSecurity);
    default:
      return emptyLeafAdjustment();
  }
}

function newJerseyRelief(
  { record, input, rows, couple, slice }: StateReturn,
  { charitableChange, grossIncome }: IncomeSoFar,
): StateAdjustment {
  const config = record.newJerseyPensionExclusion;
  // The kind `none` on the private rule switches off the whole exclusion, including the part for
  // public pensions.
  if (config === undefined || record.retirementPrivate.kind === 'none') {
    return emptyLeafAdjustment();
  }
  const { payments, qualifyingPayments, warnings } = newJerseyPensionPayments(
    config.minAge,
    input,
    rows,
  );
  // Only the maximum shrinks with the resident months. The gross income that decides on
  // eligibility is the whole year's where the slice supplies it.
  const exclusion = newJerseyPensionExclusion({
    config: slice.capShare === 1 ? config : withShareOfMaximum(config, slice.capShare),
    married: couple,
    // The form has a gift that New Jersey taxes among the IRA income.
    qualifyingPayments: qualifyingPayments + charitableChange,
    payments: payments + charitableChange,
    grossIncome: slice.wholeYearGrossIncome ?? grossIncome,
  });
  // The subtraction of 0 exists to carry the warnings about payments into the merged adjustment.
  return mergeLeafAdjustments([subtraction(0, warnings), exclusion]);
}

/**
 * A copy with both maximums scaled: at a share of 0.5, a maximum of 100,000 becomes 50,000. The
 * record's own config stays as it is, because other returns may read it.
 */
function withShareOfMaximum(
  config: NewJerseyPensionExclusion,
  share: number,
): NewJerseyPensionExclusion {
  const { marriedFilingJointly, unmarried } = config.maximum;
  return {
    ...config,
    maximum: {
      marriedFilingJointly: marriedFilingJointly * share,
      unmarried: unmarried * share,
    },
  };
}

function rhodeIslandRelief(
  { record, facts, agesAlive, joint, federal }: StateReturn,
  includedSocialSecurity: number,
): StateAdjustment {
  const config = record.rhodeIslandSocialSecurityModification;
  // Without included benefits there is nothing to modify, and the federal AGI is not asked for.
  if (config === undefined || includedSocialSecurity === 0) return emptyLeafAdjustment();
  const { ownerStateTaxFacts, recipientSocialSecurity } = facts;
  // Undefined when the person has no facts or the facts lack an age.
  const ageOf = (personId: string) =>
    ownerStateTaxFacts?.find(({ ownerPersonId }) => ownerPersonId === personId)?.recipientAgeYears;
  // Ages from the owners' facts take precedence, with unknown ages dropped. `agesAlive` steps in
  // only when there are no such facts at all; an empty list of facts counts as known and gives no
  // ages.
  return rhodeIslandSocialSecurityModification({
    includedSocialSecurity,
    joint,
    config,
    federalAgi: federal().agi,
    claimantAges:
      ownerStateTaxFacts?.flatMap(({ recipientAgeYears }) => recipientAgeYears ?? []) ?? agesAlive,
    recipients: recipientSocialSecurity?.map(({ ownerPersonId, grossSocialSecurity }) => ({
      grossSocialSecurity,
      ageYears: ageOf(ownerPersonId),
    })),
  });
}

/** The income test is on the whole year, also for a part-year resident. */
function virginiaRelief({
  record,
  input,
  options,
  rows,
  status,
  couple,
  slice,
}: StateReturn): StateAdjustment {
  const config = record.virginiaAgeDeduction;
  if (config === undefined) return emptyLeafAdjustment();
  const { householdFacts, federalOverride } = options;
  const claimants = virginiaAgeDeductionClaimants(config, input, householdFacts);
  // Stops before the adjusted federal AGI is worked out, which matters only if somebody claims.
  if (claimants.fullAmount + claimants.incomeTested === 0) return emptyLeafAdjustment();
  // Spouses who file separately are tested as married too. The AGI is adjusted with the whole
  // year's rows where the slice has them, not with those of the resident months.
  const ofYear = virginiaAgeDeduction({
    config,
    fullAmountClaimants: claimants.fullAmount,
    incomeTestedClaimants: claimants.incomeTested,
    married: couple || status === 'marriedFilingSeparately',
    adjustedFederalAgi: virginiaAdjustedFederalAgi(
      input,
      householdFacts,
      slice.personRows ?? rows,
      federalOverride,
    ),
  });
  // Scaled after the income test, so a yearly deduction of 12,000 at a `capShare` of 0.5 counts as
  // 6,000.
  return { ...ofYear, taxableIncomeDelta: ofYear.taxableIncomeDelta * slice.capShare };
}

/** A record that taxes Social Security asks what the tax would be without the subtraction. */
function westVirginiaRelief(
  { record, input, status, federal }: StateReturn,
  federallyIncludedSocialSecurity: number,
): StateAdjustment {
  if (record.taxesSocialSecurity || federallyIncludedSocialSecurity === 0) {
    return emptyLeafAdjustment();
  }
  return subtraction(
    westVirginiaSocialSecuritySubtraction({
      federallyIncludedSocialSecurity,
      config: record.westVirginiaSocialSecurity,
      taxYear: input.year,
      filingStatus: status,
      federalAgi: federal().agi,
    }),
  );
}
