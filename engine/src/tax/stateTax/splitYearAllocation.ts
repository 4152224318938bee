import type { ResidencySegment } from '../../model/household.ts';
import { parseCivilIsoDate } from '../../params/civilDates.ts';
import type { StateQcdEvent } from '../qcdEventFacts.ts';
import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';
import type { StateHouseholdFacts } from '../stateHouseholdFacts.ts';
import { includedAmount } from './distributionRows.ts';
import type { StateTaxInput } from './stateTaxTypes.ts';

/**
 * The months of a year that a household spent in one state, from `first` to `last`, both included.
 * January is 1.
 */
export interface ResidencySpan {
  readonly state: string;
  readonly months: number;
  readonly first: number;
  readonly last: number;
}

/** What belongs to one `ResidencySpan` of a year, such as its share of the distributions. */
export interface SplitYearSlice {
  readonly span: ResidencySpan;
  /** The span's share of the year's months. */
  readonly even: number;
  readonly input: StateTaxInput;
  readonly rows: readonly RetirementDistributionFact[] | undefined;
  readonly qcdEvents: readonly StateQcdEvent[] | undefined;
  readonly taxableSocialSecurity: number;
  readonly federalAgiItems: number;
  /** The span's share of the year's retirement distributions. */
  readonly retirementShare: number;
}

/** Places the segments in the calendar and drops months past December. */
export function residencySpans(segments: readonly ResidencySegment[]): ResidencySpan[] {
  const spans: ResidencySpan[] = [];
  let first = 1;
  for (const segment of segments) {
    const months = Math.min(Math.max(0, segment.months), 13 - first);
    if (months <= 0) continue;
    spans.push({ state: segment.state, months, first, last: first + months - 1 });
    first += months;
  }
  return spans;
}

export interface AllocatedYear {
  readonly rows: readonly RetirementDistributionFact[] | undefined;
  readonly qcdEvents: readonly StateQcdEvent[] | undefined;
  readonly householdFacts: StateHouseholdFacts | undefined;
  readonly taxableSocialSecurity: number;
}

/**
 * Computes a span's part of the year. Income with a date belongs to the span of its date, Social
 * Security is divided by the months paid, and everything else evenly by months.
 */
export function allocateSplitYear(
  input: StateTaxInput,
  span: ResidencySpan,
  { rows, qcdEvents, householdFacts, taxableSocialSecurity }: AllocatedYear,
): SplitYearSlice {
  const even = span.months / 12;
  const shareOf = (date: string | undefined) => spanShare(date, span, input.year);

  let movedByDate = 0;
  let retirementOfYear = 0;
  let retirementOfSpan = 0;
  for (const row of rows ?? []) {
    const share = shareOf(row.distributionDate);
    const amount = includedAmount(row);
    movedByDate += (share - even) * amount;
    retirementOfYear += amount;
    retirementOfSpan += share * amount;
  }

  const benefitsShare = socialSecurityShare(span, householdFacts);
  const sliceSocialSecurity = taxableSocialSecurity * benefitsShare;
  const sliceInput: StateTaxInput = {
    ...input,
    state: span.state,
    stateResidency: undefined,
    ordinaryIncome: Math.max(0, input.ordinaryIncome * even + movedByDate),
    capitalGains: input.capitalGains * even,
    realizedCapitalGainsBeforeCarryforward: times(
      input.realizedCapitalGainsBeforeCarryforward,
      even,
    ),
    taxableInterestIncome: times(input.taxableInterestIncome, even),
    taxExemptInterest: times(input.taxExemptInterest, even),
    foreignExclusionAddback: times(input.foreignExclusionAddback, even),
    usGovernmentInterest: times(input.usGovernmentInterest, even),
    ordinaryDividends: times(input.ordinaryDividends, even),
    qualifiedDividends: times(input.qualifiedDividends, even),
    retirementIncome: times(input.retirementIncome, even),
    privateRetirementIncome: times(input.privateRetirementIncome, even),
    publicPensionIncome: times(input.publicPensionIncome, even),
    ssBenefits: input.ssBenefits * benefitsShare,
  };
  return {
    span,
    even,
    input: sliceInput,
    rows: rows?.flatMap((row) => scaled(row, ROW_AMOUNTS, shareOf(row.distributionDate))),
    qcdEvents: qcdEvents?.flatMap((gift) => scaled(gift, GIFT_AMOUNTS, shareOf(gift.transferDate))),
    taxableSocialSecurity: sliceSocialSecurity,
    federalAgiItems: federalAgiItems(sliceInput, sliceSocialSecurity),
    retirementShare: retirementOfYear > 0 ? retirementOfSpan / retirementOfYear : even,
  };
}

/** An item without a date in `year` is spread evenly over the months. */
function spanShare(date: string | undefined, span: ResidencySpan, year: number): number {
  const day = date === undefined ? null : parseCivilIsoDate(date);
  if (day?.year !== year) return span.months / 12;
  return day.month >= span.first && day.month <= span.last ? 1 : 0;
}

/**
 * The span's share of the year's Social Security. Benefits that began within the year were paid in
 * its last months.
 */
export function socialSecurityShare(
  { months, first, last }: ResidencySpan,
  householdFacts: StateHouseholdFacts | undefined,
): number {
  let ofYear = 0;
  let ofSpan = 0;
  for (const recipient of householdFacts?.recipientSocialSecurity ?? []) {
    const amount = Math.max(0, recipient.grossSocialSecurity);
    const paidMonths = Math.min(12, Math.max(1, recipient.paidMonths ?? 12));
    const paidInSpan = Math.max(0, last - Math.max(first, 13 - paidMonths) + 1);
    ofYear += amount;
    ofSpan += (amount * paidInSpan) / paidMonths;
  }
  return ofYear > 0 ? ofSpan / ofYear : months / 12;
}

/**
 * The amounts of a distribution that are divided between the states of a year. Basis is not among
 * them: it is a balance, all of which is available to each part of a payment.
 */
const ROW_AMOUNTS = [
  'federallyIncludedAmount',
  'grossDistribution',
  'rothConversionAmount',
  'rothConversionAmountAtAge59HalfOrOlder',
  'taxableSocialSecurityAllocated',
] as const satisfies readonly (keyof RetirementDistributionFact)[];

const GIFT_AMOUNTS = [
  'grossIraDistribution',
  'directCharityTransfer',
  'federalExcludedAmount',
  'federalTaxableAmount',
  'federalBasisAllocated',
  'otherwiseTaxableAmount',
] as const satisfies readonly (keyof StateQcdEvent)[];

function scaled<Item extends object>(
  item: Item,
  amounts: readonly (keyof Item)[],
  share: number,
): readonly Item[] {
  if (share === 0) return [];
  if (share === 1) return [item];
  const copy = { ...item };
  for (const name of amounts) {
    const amount = item[name];
    if (typeof amount === 'number') Object.assign(copy, { [name]: amount * share });
  }
  return [copy];
}

export function times(amount: number | undefined, share: number): number | undefined {
  return amount === undefined ? undefined : amount * share;
}

/** The sum of the items that make up the federal AGI. */
export function federalAgiItems(
  { ordinaryIncome, capitalGains, qualifiedDividends = 0 }: StateTaxInput,
  taxableSocialSecurity: number,
): number {
  return (
    Math.max(0, ordinaryIncome) +
    capitalGains +
    Math.max(0, qualifiedDividends) +
    taxableSocialSecurity
  );
}

/** The income that was spread by months, without Social Security. */
export function undatedIncome(
  input: StateTaxInput,
  rows: readonly RetirementDistributionFact[] | undefined,
): number {
  let dated = 0;
  for (const row of rows ?? []) {
    const day = row.distributionDate === undefined ? null : parseCivilIsoDate(row.distributionDate);
    if (day?.year === input.year) dated += includedAmount(row);
  }
  return Math.max(0, federalAgiItems(input, 0) - dated);
}
