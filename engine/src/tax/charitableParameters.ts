/*
 * Holds the limits on charitable gifts and itemized deductions for 2026 as one constant record,
 * and derives an id from the content of such a record. A lookup by year returns that record, or
 * null for every other year, so callers have to handle a year without figures. For the id, a
 * record is flattened into a list of values in a fixed order, which goes to
 * `deriveActionStructuralId`. The list of return statuses serves both parts: it types the tables
 * of amounts and sets their order in the id.
 */
import { deriveActionStructuralId } from '../foundation/structuralIds.ts';
import { asUsdCents, type UsdCents } from '../model/fieldKinds.ts';

/**
 * How a tax year limits charitable gifts and itemized deductions, with the sources of each figure.
 */
export interface AnnualCharitableDeductionParameters {
  readonly predicate: 'annualCharitableDeductionParameters';
  readonly taxYear: number;
  /** The share of the contribution base up to which gifts are not deducted. */
  readonly itemizerContributionFloorRate: ExactRate;
  /**
   * A label that is recorded and enters the id; no code here rounds by it. The same holds for the
   * two labels of section 68 below.
   */
  readonly itemizerContributionFloorQuantization: string;
  readonly cashContributionPercentageLimitRate: ExactRate;
  readonly nonitemizerDeductionCapByFilingStatusCents: CentsByReturnStatus;
  readonly section68ThresholdByFilingStatusCents: CentsByReturnStatus;
  readonly section68LimitationRate: ExactRate;
  readonly section68IntermediateArithmetic: string;
  readonly section68Quantization: string;
  /**
   * The sources are part of the id's input too, so editing a link changes what the id is derived
   * from, even if all figures stay the same.
   */
  readonly provenance: {
    readonly statuteSourceId: string;
    readonly section68Url: string;
    readonly section170Url: string;
    readonly amendingLawSourceId: string;
    readonly amendingLawUrl: string;
    readonly section68ThresholdSourceId: string;
    readonly section68ThresholdUrl: string;
  };
}

/**
 * A fraction kept as two integers, because a rate such as 2/37 has no exact floating-point value.
 * Dividing is left to the code that applies the rate.
 */
export interface ExactRate {
  readonly numerator: number;
  readonly denominator: number;
}

/**
 * The order matters: the id takes the amounts in this order, so moving or adding a status changes
 * its input. A status added here also makes the compiler demand an amount for it in both tables of
 * the record.
 */
const RETURN_STATUSES = [
  'single',
  'headOfHousehold',
  'marriedFilingJointly',
  'marriedFilingSeparately',
  'qualifyingSurvivingSpouse',
] as const;

type CentsByReturnStatus = Readonly<Record<(typeof RETURN_STATUSES)[number], UsdCents>>;

/** IRC § 170(b)(1)(I), for tax years after 2025. */
export const CHARITABLE_FLOOR_RATE: ExactRate = { numerator: 1, denominator: 200 };

/** IRC § 68(a), for tax years after 2025. */
export const SECTION_68_RATE: ExactRate = { numerator: 2, denominator: 37 };

export function charitableDeductionParametersForYear(
  year: number,
): AnnualCharitableDeductionParameters | null {
  // The constant is declared further down, which works because this body runs only when called. A
  // call while the module is still loading would throw.
  return year === parameters2026.taxYear ? parameters2026 : null;
}

const parameters2026: AnnualCharitableDeductionParameters = {
  predicate: 'annualCharitableDeductionParameters',
  taxYear: 2026,
  itemizerContributionFloorRate: CHARITABLE_FLOOR_RATE,
  itemizerContributionFloorQuantization: 'unrounded',
  // IRC § 170(b)(1)(G).
  cashContributionPercentageLimitRate: { numerator: 3, denominator: 5 },
  // IRC § 170(p).
  nonitemizerDeductionCapByFilingStatusCents: {
    single: asUsdCents(100_000),
    headOfHousehold: asUsdCents(100_000),
    marriedFilingJointly: asUsdCents(200_000),
    marriedFilingSeparately: asUsdCents(100_000),
    qualifyingSurvivingSpouse: asUsdCents(100_000),
  },
  // Rev. Proc. 2025-32: where the 37 % bracket begins.
  section68ThresholdByFilingStatusCents: {
    single: asUsdCents(64_060_000),
    headOfHousehold: asUsdCents(64_060_000),
    marriedFilingJointly: asUsdCents(76_870_000),
    marriedFilingSeparately: asUsdCents(38_435_000),
    qualifyingSurvivingSpouse: asUsdCents(76_870_000),
  },
  section68LimitationRate: SECTION_68_RATE,
  section68IntermediateArithmetic: 'unrounded',
  section68Quantization: 'unrounded',
  provenance: {
    statuteSourceId: 'Internal Revenue Code §§ 68 and 170',
    section68Url: 'https://www.law.cornell.edu/uscode/text/26/68',
    section170Url: 'https://www.law.cornell.edu/uscode/text/26/170',
    amendingLawSourceId: 'Public Law 119-21',
    amendingLawUrl: 'https://www.congress.gov/119/plaws/publ21/PLAW-119publ21.pdf',
    section68ThresholdSourceId: 'Rev. Proc. 2025-32',
    section68ThresholdUrl: 'https://www.irs.gov/pub/irs-drop/rp-25-32.pdf',
  },
};

/** Derives the id of a year's parameters from their content. */
export function deriveAnnualCharitableDeductionParametersEvidenceId(
  record: AnnualCharitableDeductionParameters,
): string {
  const { provenance } = record;
  // The values are passed without their names, so their position alone tells them apart, and
  // moving an entry changes the input of the id. Listing them by hand keeps the member order of
  // `record` out of it. A field added to the interface has to be added here as well; otherwise two
  // records that differ only in that field get the same id.
  return deriveActionStructuralId('annualCharitableDeductionParameters', [
    record.predicate,
    record.taxYear,
    rateParts(record.itemizerContributionFloorRate),
    record.itemizerContributionFloorQuantization,
    rateParts(record.cashContributionPercentageLimitRate),
    RETURN_STATUSES.map((status) => record.nonitemizerDeductionCapByFilingStatusCents[status]),
    RETURN_STATUSES.map((status) => record.section68ThresholdByFilingStatusCents[status]),
    rateParts(record.section68LimitationRate),
    record.section68IntermediateArithmetic,
    record.section68Quantization,
    provenance.statuteSourceId,
    provenance.section68Url,
    provenance.section170Url,
    provenance.amendingLawSourceId,
    provenance.amendingLawUrl,
    provenance.section68ThresholdSourceId,
    provenance.section68ThresholdUrl,
  ]);
}

/**
 * Fixes the order of the two numbers, whatever the order in the object. The fraction is not
 * reduced: 1/200 and 2/400 are the same rate but give different pairs.
 */
function rateParts({ numerator, denominator }: ExactRate): [number, number] {
  return [numerator, denominator];
}
