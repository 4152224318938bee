/*
 * Prices a state for the resident months of a split year by shrinking the year and the law
 * together and then running the ordinary yearly computation once. The share scales the amounts of
 * income as well as the deductions, bracket bounds and retirement caps, so rates meet the same
 * brackets as they would over the whole year. The federal AGI, and the income for a deduction
 * phaseout, stay those of the whole year. Records and inputs are copied, not changed.
 */
import type { PerStatus } from '../../params/lawPack.ts';
import type { SplitYear } from './partYearPricing.ts';
import { computeStateTaxDetailResult } from './priceState.ts';
import type { RetirementRule, StateBracketRow, StateRecord } from './records/stateRecord.ts';
import { type SplitYearSlice, times } from './splitYearAllocation.ts';
import { computeStateTaxableIncome } from './stateTaxableIncome.ts';
import type { StateTaxInput, StateTaxYearResult } from './stateTaxTypes.ts';

/**
 * The result of a state without a part-year method: the resident months' share of what a resident
 * of the whole year would owe. Does not use the facts in `retirementDistributions` and
 * `householdFacts`.
 */
export function monthsShareResult(
  { input, options, taxableSocialSecurity, federal }: SplitYear,
  record: StateRecord,
  { span, even }: SplitYearSlice,
): StateTaxYearResult {
  // The AGI is passed on whole, while the senior deduction, being an amount taken off income, is
  // scaled further down.
  const { agi, seniorDeduction } = federal();
  // Income before any standard deduction, from the unscaled record and input. It runs only for a
  // record with a phaseout, whose limits `prorateParams` leaves at their yearly size; income of a
  // few months would fall too low against them.
  const incomeOfYear = () =>
    computeStateTaxableIncome(record, input, {
      taxableSocialSecurityOverride: taxableSocialSecurity,
      standardDeductionAllowedOverride: 0,
      federalOverride: { agi, seniorDeduction },
    });
  // The local rate needs no scaling, because it is applied to taxable income that is already
  // prorated.
  return computeStateTaxDetailResult(
    prorateParams(record, even),
    prorateInput(input, even, span.state),
    {
      localRatePct: options.localRatePct,
      taxableSocialSecurityOverride: taxableSocialSecurity * even,
      federalOverride: { agi, seniorDeduction: seniorDeduction * even },
      ...(record.standardDeductionPhaseout !== undefined && {
        standardDeductionPhaseoutIncomeOverride: incomeOfYear(),
      }),
    },
  );
}

/**
 * Fields not named here, such as the phaseout, keep their yearly values. A new yearly amount in
 * the record must be added here to be prorated.
 */
export function prorateParams(record: StateRecord, share: number): StateRecord {
  const { standardDeductionAge65Addition, brackets } = record;
  return {
    ...record,
    standardDeduction: prorated(record.standardDeduction, share),
    ...(standardDeductionAge65Addition !== undefined && {
      standardDeductionAge65Addition: prorated(standardDeductionAge65Addition, share),
    }),
    brackets: {
      single: proratedSchedule(brackets.single, share),
      marriedFilingJointly: proratedSchedule(brackets.marriedFilingJointly, share),
    },
    retirementPrivate: scaleExclusion(record.retirementPrivate, share),
    retirementPublic: scaleExclusion(record.retirementPublic, share),
  };
}

function prorated(
  { single, marriedFilingJointly }: PerStatus<number>,
  share: number,
): PerStatus<number> {
  return { single: single * share, marriedFilingJointly: marriedFilingJointly * share };
}

/**
 * Rates stay, amounts shrink. With a share of 0.5, a row from 10,000 with a `baseTax` of 400
 * becomes one from 5,000 with a `baseTax` of 200.
 */
function proratedSchedule(
  rows: readonly StateBracketRow[],
  share: number,
): readonly StateBracketRow[] {
  return rows.map(({ lowerBound, ratePct, baseTax }) => ({
    lowerBound: lowerBound * share,
    ratePct,
    ...(baseTax !== undefined && { baseTax: baseTax * share }),
  }));
}

/**
 * A rule without a cap is returned as the same object. Kind and age conditions are never scaled.
 */
function scaleExclusion(rule: RetirementRule, share: number): RetirementRule {
  const { capPerPerson } = rule;
  return capPerPerson === undefined ? rule : { ...rule, capPerPerson: capPerPerson * share };
}

/**
 * The copy names one state and drops `stateResidency`.
 */
export function prorateInput(input: StateTaxInput, share: number, state: string): StateTaxInput {
  return {
    ...input,
    state,
    stateResidency: undefined,
    ordinaryIncome: input.ordinaryIncome * share,
    capitalGains: input.capitalGains * share,
    ssBenefits: input.ssBenefits * share,
    taxableInterestIncome: (input.taxableInterestIncome ?? 0) * share,
    taxExemptInterest: (input.taxExemptInterest ?? 0) * share,
    foreignExclusionAddback: (input.foreignExclusionAddback ?? 0) * share,
    ordinaryDividends: (input.ordinaryDividends ?? 0) * share,
    qualifiedDividends: (input.qualifiedDividends ?? 0) * share,
    realizedCapitalGainsBeforeCarryforward: times(
      input.realizedCapitalGainsBeforeCarryforward,
      share,
    ),
    usGovernmentInterest: times(input.usGovernmentInterest, share),
    retirementIncome: times(input.retirementIncome, share),
    privateRetirementIncome: times(input.privateRetirementIncome, share),
    publicPensionIncome: times(input.publicPensionIncome, share),
  };
}
