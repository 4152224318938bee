import { formatYearRuns, joinNatural } from '#engine/foundation/yearLists.ts';
import { type AcaContractEdit, acaContractRemovalFor } from '#engine/model/acaContractRemovals.ts';
import type { HealthcareConfig } from '#engine/model/plan.ts';
import type { AcaSupportCode } from '#engine/projection/annualPass/healthcare/marketplaceSupportCodes.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';

// The texts in this file explain why a year's premium tax credit cannot be priced.

export type Removals = Pick<HealthcareConfig, 'acaYearsRemoved'>;

export function unpricedCreditSentence(
  years: readonly number[],
  codes: readonly string[],
  removals: Removals = {},
  missingYears = years,
): string {
  const lead = `The premium tax credit isn't counted in ${formatYearRuns(years)}`;
  const reasons = unpricedCreditReasons(codes, missingYears, removals);
  return new Set(years).size === 1 || reasons.length === 1
    ? `${lead}: ${joinNatural(reasons)}.`
    : `${lead}. In each of those years, at least one of these applies: ${reasons.join('; ')}.`;
}

/** One clause for each reason, without repetitions. There is always at least one. */
export function unpricedCreditReasons(
  codes: readonly string[],
  missingYears: readonly number[],
  removals: Removals,
): string[] {
  const reasons = codes.flatMap((code) =>
    code === MISSING_DETAILS
      ? missingContractReasons(missingYears, removals)
      : (UNPRICED_CREDIT_REASONS.get(code) ?? []),
  );
  return reasons.length === 0 ? [OTHER_UNPRICED_CREDIT_REASON] : [...new Set(reasons)];
}

function missingContractReasons(years: readonly number[], removals: Removals): string[] {
  const reasons = years.map((year) => {
    const edit = acaContractRemovalFor(removals, year);
    return edit === null
      ? 'the credit details are not entered'
      : `the credit details were removed by ${REMOVED_BY_PHRASE[edit]}`;
  });
  return [...new Set(reasons)];
}

/** Reads after "the credit details were removed by". */
export const REMOVED_BY_PHRASE: Readonly<Record<AcaContractEdit, string>> = {
  partnerAdded: 'adding a partner',
  partnerRemoved: 'removing a partner',
  peopleChanged: 'changing the people of the plan',
  filingStatusChanged: 'changing the filing status',
  householdChanged: 'changing the household',
  premiumChanged: 'changing the pre-65 premium',
  exampleNoLongerMatched: 'an update of this example',
};

const MISSING_DETAILS = 'missing-year-contract';

/**
 * The codes that say why a credit cannot be priced, except `MISSING_DETAILS`, whose text depends on
 * the year.
 */
type ReasonCode = Exclude<
  AcaSupportCode,
  | typeof MISSING_DETAILS
  | 'actionable'
  | 'tax-exempt-interest-plan-derived'
  | 'income-tax-parameters-projected'
>;

const UNSTABLE =
  'the credit and the withdrawals that pay for the coverage did not settle on one amount';

const UNPRICED_CREDIT_REASONS: ReadonlyMap<string, string> = new Map(
  Object.entries({
    'tax-year-parameters-unsupported': "the credit's figures are not published yet",
    'guardrail-interaction-unsupported':
      'spending follows markets, and the credit would change with it',
    'duplicate-year-contract': 'there are two sets of credit details',
    'tax-family-structure-unsupported': 'the credit details do not match who is on the tax return',
    'covered-member-duplicate': "somebody's coverage is entered twice",
    'medicare-overlap-unsupported': 'somebody has Marketplace premiums in months under Medicare',
    'tax-family-member-unknown': 'the credit details leave open who is on the tax return',
    'dependent-filing-status-unknown': 'it is unknown whether a dependent must file a return',
    'dependent-modeled-person-overlap': 'somebody of the plan is entered as a dependent too',
    'tax-exempt-interest-unknown': 'tax-exempt interest is unknown',
    'tax-exempt-interest-contract-contradicted':
      "the tax-exempt interest entered differs from that of the plan's accounts",
    'foreign-exclusion-addback-unknown': 'excluded foreign income is unknown',
    'slcsp-benchmark-missing': 'a benchmark premium is missing',
    'benchmark-only-coverage-unsupported': 'a month has a benchmark premium but no premium',
    'coverage-eligibility-unsupported': 'not everyone covered is known to be eligible',
    'form-8814-unsupported': "a parent may report a child's interest or dividends",
    'special-allocation-unsupported': 'a policy may be shared with another tax return',
    'mfs-exception-unsupported': 'somebody may file separately under an exception',
    'self-employed-deduction-unsupported': 'somebody may deduct the premiums as self-employed',
    'other-material-facts-unsupported': 'something else unusual may affect the credit',
    'below-100-fpl-exception-unsupported': 'income is below the poverty line',
    'hsa-cap-fixed-point-nonconvergent': UNSTABLE,
    'fixed-point-nonconvergent': UNSTABLE,
    'conflicting-cliff-fixed-points': UNSTABLE,
  } satisfies Readonly<Record<ReasonCode, string>>),
);
const OTHER_UNPRICED_CREDIT_REASON = 'something it depends on is not known';

/**
 * Says in which years a result on spending leaves out the premium tax credit, and how that may
 * change the result. Null if there are no such years.
 */
export function unpricedCreditSpendingNote(
  {
    acaGrossPremiumYears: years,
    acaGrossPremiumReasons: codes,
    acaGrossPremiumDirection: direction,
  }: UnpricedSpendingCredit,
  answered: boolean,
  removals: Removals = {},
): string | null {
  if (years.length === 0) return null;
  const span = new Set(years).size === 1 ? 'that year' : 'those years';
  const effect = EFFECTS[direction === 'uncertain' ? 'uncertain' : 'conservative'];
  return `${unpricedCreditSentence(years, codes, removals)} The projection pays the full Marketplace premium in ${span}; ${answered ? effect.onAnswer : effect.withoutAnswer}`;
}

interface UnpricedSpendingCredit {
  readonly acaGrossPremiumYears: readonly number[];
  readonly acaGrossPremiumReasons: readonly string[];
  readonly acaGrossPremiumDirection: 'conservative' | 'uncertain' | null;
}

const EFFECTS = {
  conservative: {
    onAnswer:
      'if you receive a credit then, you would likely be able to spend somewhat more than this.',
    withoutAnswer: 'a credit then would lower that cost.',
  },
  uncertain: {
    onAnswer:
      'a credit then could move this answer up or down, because your spending guardrails respond to what healthcare costs.',
    withoutAnswer:
      'a credit then could change this result, because your spending guardrails respond to what healthcare costs.',
  },
};

type AcaYear = Pick<YearResult, 'year' | 'aca'>;

/** Like `previewUnpricedCreditRefusal`, for a change of the spending guardrails. */
export function guardrailPreviewUnpricedCreditRefusal(
  baselineYears: readonly AcaYear[],
  previewYears: readonly AcaYear[],
  removals: Removals = {},
): string | null {
  const refusal = previewUnpricedCreditRefusal(baselineYears, previewYears, removals);
  return (
    refusal &&
    `${refusal} Guardrail spending changes how much you withdraw each year, and your withdrawals change the credit, so a preview that leaves the credit out could come out too high or too low.`
  );
}

/**
 * Says that a change cannot be previewed, because the premium tax credit of some years cannot be
 * priced. Null if there are no such years.
 */
export function previewUnpricedCreditRefusal(
  baselineYears: readonly AcaYear[],
  previewYears: readonly AcaYear[],
  removals: Removals = {},
): string | null {
  const unpriced = [...baselineYears, ...previewYears].flatMap(({ year, aca }) =>
    aca?.readiness === 'nonActionable' ? { year, codes: aca.supportCodes } : [],
  );
  if (unpriced.length === 0) return null;
  const missing = unpriced.filter(({ codes }) => codes.includes(MISSING_DETAILS));
  const sentence = unpricedCreditSentence(
    unpriced.map(({ year }) => year),
    unpriced.flatMap(({ codes }) => codes),
    removals,
    missing.map(({ year }) => year),
  );
  return `No preview is shown for this plan. ${sentence}`;
}

export interface UnpricedYear {
  readonly year: number;
  readonly reasons: readonly string[];
}

/** "2027 (income is below the poverty line); 2028 and 2029 (…)" */
export function unpricedCreditYearsText(
  years: readonly UnpricedYear[],
  removals: Removals = {},
): string {
  const groups = Map.groupBy(
    years.toSorted((a, b) => a.year - b.year),
    ({ year, reasons }) => unpricedCreditReasons(reasons, [year], removals).join('; '),
  );
  return [...groups]
    .map(([reasons, group]) => `${formatYearRuns(group.map(({ year }) => year))} (${reasons})`)
    .join('; ');
}
