/*
 * Defines the codes that say why a year's premium tax credit can or cannot be priced, and finds
 * those that do not depend on income. The checks go from the year as a whole to its contract,
 * whose details are examined only if there is exactly one. All findings are collected rather than
 * stopping at the first, so a plan's owner can see every open point at once. Whether a code blocks
 * pricing is decided separately, by its absence from a short list of informational codes.
 */
import type { Plan } from '../../../model/planSchema.ts';
import type { YearFacts } from '../yearFacts.ts';
import type { EffectiveAcaYearContract } from './marketplaceContract.ts';

/** Why the premium tax credit of a year can be calculated, or why not. */
export type AcaSupportCode =
  | InitialAcaSupportCode
  | 'tax-exempt-interest-plan-derived'
  | 'tax-exempt-interest-contract-contradicted'
  | 'below-100-fpl-exception-unsupported'
  | 'hsa-cap-fixed-point-nonconvergent'
  | 'fixed-point-nonconvergent'
  | 'conflicting-cliff-fixed-points'
  | 'actionable'
  | 'income-tax-parameters-projected';

/** Codes that can be determined before the year's income is known. */
export type InitialAcaSupportCode =
  | 'tax-year-parameters-unsupported'
  | 'guardrail-interaction-unsupported'
  | 'missing-year-contract'
  | 'duplicate-year-contract'
  | 'tax-family-structure-unsupported'
  | 'covered-member-duplicate'
  | 'medicare-overlap-unsupported'
  | 'tax-family-member-unknown'
  | 'dependent-filing-status-unknown'
  | 'dependent-modeled-person-overlap'
  | 'tax-exempt-interest-unknown'
  | 'foreign-exclusion-addback-unknown'
  | 'slcsp-benchmark-missing'
  | 'benchmark-only-coverage-unsupported'
  | 'coverage-eligibility-unsupported'
  | 'form-8814-unsupported'
  | 'special-allocation-unsupported'
  | 'mfs-exception-unsupported'
  | 'self-employed-deduction-unsupported'
  | 'other-material-facts-unsupported';

/**
 * Codes that do not keep a year's credit from being priced. `actionable` and
 * `income-tax-parameters-projected` are not listed, because they are added only to priced credits.
 */
export const INFORMATIONAL_ACA_SUPPORT_CODES: ReadonlySet<AcaSupportCode> = new Set([
  'tax-exempt-interest-plan-derived',
] as const);

/**
 * Blocking is the default: a code added to the type blocks pricing until it is also put on the
 * informational list. `actionable` and `income-tax-parameters-projected` would count as blocking
 * here, so codes have to be tested before those two are added.
 */
export const isBlockingAcaSupportCode = (code: AcaSupportCode): boolean =>
  !INFORMATIONAL_ACA_SUPPORT_CODES.has(code);

export interface MarketplaceSupportYear
  extends Pick<YearFacts, 'peopleStates' | 'filingStatusForYear'> {
  readonly plan: Plan;
  readonly contracts: readonly EffectiveAcaYearContract[];
  /**
   * The number of months from January on in which a person can have marketplace coverage. A person
   * without an entry counts as having none.
   */
  readonly marketplaceMonthsByPerson: ReadonlyMap<string, number>;
  /** Whether the year lacks published marketplace figures of its own. */
  readonly acaParametersStandIn: boolean;
  /** Whether the plan's own accounts settle how much tax-exempt interest there is. */
  readonly taxExemptInterestIsPlanDerived: boolean;
}

/**
 * An empty result means that nothing known before the income stands in the way; the search for
 * withdrawals can still add codes later.
 */
export function initialAcaSupportCodes(year: MarketplaceSupportYear): InitialAcaSupportCode[] {
  const { contracts } = year;
  // A plan without a spending policy is treated like one with a fixed target.
  const mode = year.plan.expenses.spendingPolicy?.mode ?? 'fixedTarget';
  const codes: InitialAcaSupportCode[] = [];
  if (year.acaParametersStandIn) codes.push('tax-year-parameters-unsupported');
  if (mode !== 'fixedTarget') codes.push('guardrail-interaction-unsupported');
  const [contract] = contracts;
  // With no contract or several, there is no single one to examine, so this code appears without
  // any of those from `contractCodes`.
  if (contract === undefined) codes.push('missing-year-contract');
  else if (contracts.length > 1) codes.push('duplicate-year-contract');
  else codes.push(...contractCodes(contract, year));
  return codes;
}

function contractCodes(
  contract: EffectiveAcaYearContract,
  year: MarketplaceSupportYear,
): InitialAcaSupportCode[] {
  const { taxFamilyMembers, coveredMembers, assertions } = contract;
  const stateOf = new Map(year.peopleStates.map((person) => [person.personId, person]));
  const familyIds = new Set(taxFamilyMembers.map(({ personId }) => personId));
  const adults = taxFamilyMembers.filter(({ relationship }) => relationship !== 'dependent');
  const dependents = taxFamilyMembers.filter(({ relationship }) => relationship === 'dependent');
  // Premium and benchmark are paired for each member and month, not summed over the household.
  // Otherwise one member's benchmark could hide that another's is missing. A benchmark that is
  // absent counts as 0.
  const coveredMonths = coveredMembers.flatMap((member) =>
    member.enrollmentPremiumByMonth.map((premium, month) => ({
      premium,
      benchmark: member.slcspBenchmarkPremiumByMonth[month] ?? 0,
    })),
  );

  // Every condition is evaluated, and the order of the pairs is the order in which the codes are
  // returned.
  const found: [InitialAcaSupportCode, boolean][] = [
    ['tax-family-structure-unsupported', !isFamilyOfReturn(contract, year)],
    [
      'covered-member-duplicate',
      new Set(coveredMembers.map(({ personId }) => personId)).size < coveredMembers.length,
    ],
    [
      'medicare-overlap-unsupported',
      coveredMembers.some(({ personId, enrollmentPremiumByMonth }) => {
        // `month` counts from 0 while `months` is a number of months, hence `>=`. With 6 months,
        // the indexes 0 to 5 are allowed, and a premium at index 6, which is July, raises the
        // code.
        const months = year.marketplaceMonthsByPerson.get(personId) ?? 0;
        // Someone who has died or is not among the plan's people does not raise this code.
        return (
          stateOf.get(personId)?.alive === true &&
          enrollmentPremiumByMonth.some((premium, month) => premium > 0 && month >= months)
        );
      }),
    ],
    [
      'tax-family-member-unknown',
      adults.some(
        ({ personId, requiredToFile }) =>
          stateOf.get(personId)?.alive !== true || requiredToFile === 'unknown',
      ) || coveredMembers.some(({ personId }) => !familyIds.has(personId)),
    ],
    [
      'dependent-filing-status-unknown',
      dependents.some(({ requiredToFile }) => requiredToFile === 'unknown'),
    ],
    ['dependent-modeled-person-overlap', dependents.some(({ personId }) => stateOf.has(personId))],
    [
      'tax-exempt-interest-unknown',
      contract.taxExemptInterest.state === 'unknown' && !year.taxExemptInterestIsPlanDerived,
    ],
    ['foreign-exclusion-addback-unknown', contract.foreignExclusionAddback.state === 'unknown'],
    [
      'slcsp-benchmark-missing',
      coveredMonths.some(({ premium, benchmark }) => premium > 0 && benchmark <= 0),
    ],
    [
      'benchmark-only-coverage-unsupported',
      coveredMonths.some(({ premium, benchmark }) => premium <= 0 && benchmark > 0),
    ],
    ['coverage-eligibility-unsupported', assertions.coverageEligibility !== 'supported'],
    ['form-8814-unsupported', assertions.form8814 !== 'notApplicable'],
    ['special-allocation-unsupported', assertions.specialAllocation !== 'notApplicable'],
    ['mfs-exception-unsupported', assertions.marriedFilingSeparatelyException !== 'notApplicable'],
    [
      'self-employed-deduction-unsupported',
      assertions.selfEmployedHealthInsuranceDeduction !== 'notApplicable',
    ],
    ['other-material-facts-unsupported', assertions.otherMaterialFacts !== 'none'],
  ];
  return found.filter(([, holds]) => holds).map(([code]) => code);
}

/** Whether the contract names who is on the year's return. */
function isFamilyOfReturn(
  { taxFamilyMembers }: Pick<EffectiveAcaYearContract, 'taxFamilyMembers'>,
  { peopleStates, filingStatusForYear }: MarketplaceSupportYear,
): boolean {
  // Fewer ids than members means that a person is listed twice, which fails the check below.
  const ids = new Set(taxFamilyMembers.map(({ personId }) => personId));
  const count = (wanted: string) =>
    taxFamilyMembers.filter(({ relationship }) => relationship === wanted).length;
  // A joint return needs one primary and one spouse, while any other status allows no spouse. A
  // qualifying surviving spouse also needs a dependent. Everyone alive in the plan has to be
  // named, but someone who has died may be left out.
  return (
    ids.size === taxFamilyMembers.length &&
    count('primary') === 1 &&
    count('spouse') === (filingStatusForYear === 'marriedFilingJointly' ? 1 : 0) &&
    (filingStatusForYear !== 'qualifyingSurvivingSpouse' || count('dependent') > 0) &&
    peopleStates.every(({ personId, alive }) => !alive || ids.has(personId))
  );
}
