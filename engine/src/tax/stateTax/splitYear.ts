import { hsaBasisPools, njIraBasisPools, pensionBasisPools } from './basisPools.ts';
import { resolvedDistributions } from './callOptions.ts';
import { totalIncluded } from './distributionRows.ts';
import { federalFactsFor, stateTaxableSocialSecurity } from './federalFacts.ts';
import { monthsShareResult } from './monthsShare.ts';
import {
  capShareMatters,
  partYearResult,
  partYearReturnOf,
  type SplitYear,
} from './partYearPricing.ts';
import {
  BASIS_TRANSITION_INCOMPLETE,
  type BasisPools,
  isTransitionIncomplete,
  NO_TAX,
} from './priceState.ts';
import type { StateRecord } from './records/stateRecord.ts';
import { resolvedStateParams } from './resolvedStateParams.ts';
import {
  allocateSplitYear,
  federalAgiItems,
  residencySpans,
  type SplitYearSlice,
  undatedIncome,
} from './splitYearAllocation.ts';
import { stateLawOf } from './stateLaws.ts';
import type {
  PricedSlice,
  StateTaxInput,
  StateTaxOptions,
  StateTaxWarning,
  StateTaxYearResult,
} from './stateTaxTypes.ts';

/**
 * Calculates the state tax of a year with a move: each state taxes its months, and the taxes add
 * up. Each state's part-year form decides how its months are taxed. If the form is not modeled,
 * `monthsShareResult` does.
 */
export function computeSplitYearResult(
  input: StateTaxInput,
  options: StateTaxOptions,
  localPct: number,
): StateTaxYearResult {
  const year = splitYearOf(input, options, localPct);
  const warnings = coverageWarnings(input);
  const priced: PricedSpan[] = [];
  for (const span of residencySpans(input.stateResidency ?? [])) {
    const record = resolvedStateParams(span.state, input, options.mapParams);
    if (record === undefined) {
      warnings.push(spanNotPriced(span.state, input.year, span.months));
      continue;
    }
    const repeated = priced.some((earlier) => earlier.record.code === record.code);
    if (repeated) warnings.push(stateRepeated(record.code));
    const slice = allocateSplitYear(input, span, {
      rows: year.rows,
      qcdEvents: year.options.qcdEvents,
      householdFacts: options.householdFacts,
      taxableSocialSecurity: year.taxableSocialSecurity,
    });
    const pricing = priceSpan(year, record, slice, warnings);
    priced.push({ record, slice, repeated, ...pricing });
  }

  const residencyNamed = warnings.some(({ code }) => code === QCD_IN_SPLIT_YEAR.code);
  if (hasQcd(options) && priced.some(({ record }) => record.hasIncomeTax) && !residencyNamed) {
    warnings.push(QCD_IN_SPLIT_YEAR);
  }
  const pools = basisPoolsOf(priced, input, options);
  if (isTransitionIncomplete(pools)) warnings.push(BASIS_TRANSITION_INCOMPLETE);
  const sumOf = (amount: (result: StateTaxYearResult) => number) =>
    priced.reduce((total, { result }) => total + amount(result), 0);
  const totalTax = sumOf((result) => result.totalTax);
  return {
    amount: totalTax,
    taxableIncome: sumOf(({ taxableIncome }) => taxableIncome),
    stateTax: sumOf(({ stateTax }) => stateTax),
    localTax: sumOf(({ localTax }) => localTax),
    totalTax,
    taxCredit: sumOf(({ taxCredit }) => taxCredit),
    status: warnings.length === 0 ? 'complete' : 'incomplete',
    warnings,
    ...pools,
    partYear: {
      slices: priced.map(({ entry }) => entry),
      undatedIncomeSpreadByMonths: undatedIncome(input, year.rows),
    },
  };
}

interface PricedSpan {
  readonly record: StateRecord;
  readonly slice: SplitYearSlice;
  readonly repeated: boolean;
  readonly result: StateTaxYearResult;
  readonly entry: PricedSlice;
}

function splitYearOf(input: StateTaxInput, options: StateTaxOptions, localPct: number): SplitYear {
  const { qcdEvents, qcdFacts } = options;
  const rows = resolvedDistributions(options);
  const taxableSocialSecurity = stateTaxableSocialSecurity(input, options);
  const federal = federalFactsFor(input, options);
  return {
    input,
    options: {
      ...options,
      localRatePct: localPct,
      qcdEvents: qcdEvents?.map((gift) => ({ ...gift, residency: 'partYear' })),
      qcdFacts: qcdFacts && { ...qcdFacts, residency: 'partYear' },
    },
    rows,
    retirementIncome:
      rows === undefined
        ? Math.max(0, input.privateRetirementIncome ?? input.retirementIncome ?? 0) +
          Math.max(0, input.publicPensionIncome ?? 0)
        : totalIncluded(rows),
    taxableSocialSecurity,
    federalAgiItems: federalAgiItems(input, taxableSocialSecurity),
    federal: () => ({ ...federal(), taxableSocialSecurity }),
  };
}

/**
 * Prices one span and adds its warnings to those of the year, except for the one about incomplete
 * basis, which is decided once for the whole year.
 */
function priceSpan(
  year: SplitYear,
  record: StateRecord,
  slice: SplitYearSlice,
  warnings: StateTaxWarning[],
): Pick<PricedSpan, 'result' | 'entry'> {
  const { state, months } = slice.span;
  if (!record.hasIncomeTax) {
    return { result: NO_TAX, entry: { state, months, method: 'noIncomeTax', totalTax: 0 } };
  }
  const { result, ...entry } = pricedByMethod(year, record, slice, warnings);
  if (taxesHsasOfAnotherState(year, record, state)) {
    warnings.push(hsaFactsOfAnotherState(state, year.input.state));
  }
  warnings.push(...result.warnings.filter(({ code }) => code !== BASIS_TRANSITION_INCOMPLETE.code));
  return { result, entry: { state, months, ...entry, totalTax: result.totalTax } };
}

function pricedByMethod(
  year: SplitYear,
  record: StateRecord,
  slice: SplitYearSlice,
  warnings: StateTaxWarning[],
): Pick<PricedSlice, 'method' | 'incomeRatio'> & { readonly result: StateTaxYearResult } {
  const { partYear: method } = record;
  if (method === undefined) {
    warnings.push(methodMissing(slice.span.state));
    return { method: 'monthsShare', result: monthsShareResult(year, record, slice) };
  }
  const partYear = partYearReturnOf(year, record, method, slice);
  if (capShareMatters(partYear)) warnings.push(capShareUnsettled(slice.span.state));
  return { method: method.method, ...partYearResult(partYear) };
}

function taxesHsasOfAnotherState(
  { input, options }: SplitYear,
  { code }: StateRecord,
  state: string,
): boolean {
  if (stateLawOf(code).healthSavings === undefined || state === input.state) return false;
  const { hsaAccounts, hsaFacts } = options;
  return hsaAccounts === undefined ? hsaFacts !== undefined : hsaAccounts.length > 0;
}

function hasQcd({ qcdEvents, qcdFacts }: StateTaxOptions): boolean {
  return qcdEvents === undefined ? qcdFacts !== undefined : qcdEvents.length > 0;
}

/** If the household lived in a state twice, only the first stay keeps pools. */
function basisPoolsOf(
  priced: readonly PricedSpan[],
  input: StateTaxInput,
  { hsaAccounts, njIraOwnerPools }: StateTaxOptions,
): BasisPools {
  const stays = priced.filter(({ repeated }) => !repeated);
  const ofPensions = stays.flatMap(
    ({ record, slice }) => pensionBasisPools(record.code, slice.rows) ?? [],
  );
  const ofNjIras = stays.flatMap(
    ({ record }) => njIraBasisPools(record.code, njIraOwnerPools) ?? [],
  );
  const atYearEnd = stays.find(({ slice }) => slice.span.state === input.state);
  const ofHsas = atYearEnd && hsaBasisPools(atYearEnd.record.code, hsaAccounts);
  return {
    ...(ofPensions.length > 0 && { pensionBasisPools: ofPensions }),
    ...(ofNjIras.length > 0 && { njIraBasisPools: ofNjIras }),
    ...(ofHsas && { hsaBasisPools: ofHsas }),
  };
}

function coverageWarnings({ stateResidency = [] }: StateTaxInput): StateTaxWarning[] {
  const covered = stateResidency.reduce((total, { months }) => total + Math.max(0, months), 0);
  if (covered === 12) return [];
  const message =
    covered < 12
      ? `The year's residency covers ${covered} of its 12 months; income dated in, or spread by months to, the months it leaves out is taxed by no state.`
      : `The year's residency segments give ${covered} months; the segments past December are cut to fit the year.`;
  return [notExact(message, 'stateResidency')];
}

function notExact(message: string, missingFact: string): StateTaxWarning {
  return {
    code: 'state-rich-split-year-adapter-required',
    message,
    missingFacts: [missingFact],
  };
}

function spanNotPriced(state: string, year: number, months: number): StateTaxWarning {
  return {
    code: 'state-pack-unavailable',
    message: `No published state parameter set is available for ${state} tax year ${year}: its ${months} months are not priced.`,
    missingFacts: ['stateTaxPack'],
  };
}

function stateRepeated(code: string): StateTaxWarning {
  return notExact(
    `${code} appears in two of the year's residency segments: each is priced as its own part year, and its basis pools are committed from the first only.`,
    'stateResidency',
  );
}

function methodMissing(state: string): StateTaxWarning {
  return notExact(
    `${state} has no part-year method in its parameters: its slice is the months share of a full-year resident's tax, priced without the year's characterized rows and household facts.`,
    'partYearMethod',
  );
}

function capShareUnsettled(state: string): StateTaxWarning {
  return notExact(
    `How ${state}'s part-year return applies its capped retirement exclusion is not established: the slice takes the year's exclusion times the months resident, and the whole cap on its own receipts would exclude a different amount.`,
    'partYearExclusionCap',
  );
}

function hsaFactsOfAnotherState(
  state: string,
  yearEndState = 'the year-end state',
): StateTaxWarning {
  return notExact(
    `${state}'s slice prices HSA income on the year's HSA facts, which are those of ${yearEndState}; ${state}'s own are not supplied.`,
    'stateHsaAccountYearFacts',
  );
}

const QCD_IN_SPLIT_YEAR: StateTaxWarning = {
  code: 'state-qcd-residency-incomplete',
  ruleId: 'state-direct-qcd-conformity',
  message: 'A QCD in a year split between states: no state QCD adjustment is applied for the year.',
  missingFacts: ['residency', 'transferDate'],
};
