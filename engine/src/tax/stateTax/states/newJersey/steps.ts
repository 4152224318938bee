import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import {
  includedAmount,
  isMilitarySource,
  isRailroadSource,
  totalIncluded,
} from '../../distributionRows.ts';
import { likelyPension } from '../../likelyPension.ts';
import { inYear } from '../../records/byYear.ts';
import { emptyLeafAdjustment, mergeLeafAdjustments, subtraction } from '../../stateAdjustment.ts';
import type { IncomeSoFar, StateLaw } from '../../stateLaw.ts';
import type {
  StateAdjustment,
  StateRetirementYear,
  StateReturn,
  StateTaxInput,
  StateTaxWarning,
} from '../../stateTaxTypes.ts';
import { newJerseyCharitableGifts, newJerseySingleGift } from './charitableGifts.ts';
import { NEW_JERSEY_PENSION_EXCLUSION, type NewJerseyPensionExclusion } from './figures.ts';
import { newJerseyHsaCollectionAdjustment, newJerseyLots } from './healthSavings.ts';
import { newJerseyIraBasisPools } from './iraBasis.ts';

type Row = RetirementDistributionFact;

export const newJersey: StateLaw = {
  retirement: newJerseyRetirementDelta,
  relief: newJerseyRelief,
  healthSavings: {
    adjustment: newJerseyHsaCollectionAdjustment,
    lotsOf: newJerseyLots,
    takesLotsOrTotal: true,
  },
  charitableGifts: { ofYear: newJerseyCharitableGifts, ofSingleGift: newJerseySingleGift },
  iraBasis: newJerseyIraBasisPools,
};

function newJerseyRelief(
  { record, input, rows, couple, slice }: StateReturn,
  { charitableChange, grossIncome }: IncomeSoFar,
): StateAdjustment {
  if (record.retirementPrivate.kind === 'none') return emptyLeafAdjustment();
  const config = inYear(NEW_JERSEY_PENSION_EXCLUSION, input.year);
  const { payments, qualifyingPayments, warnings } = newJerseyPensionPayments(
    config.minAge,
    input,
    // Public pensions of an unknown kind count as those of the state. `retirement` warns of them.
    rows?.map((row) => likelyPension(row, record.code, undefined)),
  );
  const exclusion = newJerseyPensionExclusion({
    config: slice.capShare === 1 ? config : withShareOfMaximum(config, slice.capShare),
    married: couple,
    // On the form, a gift that New Jersey taxes is part of the IRA income.
    qualifyingPayments: qualifyingPayments + charitableChange,
    payments: payments + charitableChange,
    grossIncome: slice.wholeYearGrossIncome?.() ?? grossIncome,
  });
  return mergeLeafAdjustments([subtraction(0, warnings), exclusion]);
}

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

/** Subtracts military pay only. The pension exclusion follows later, as `relief`. */
function newJerseyRetirementDelta({ rows }: StateRetirementYear): StateAdjustment {
  return newJerseyMilitaryExemption(rows);
}

export function newJerseyMilitaryExemption(rows: readonly Row[]): StateAdjustment {
  return subtraction(
    totalIncluded(rows.filter(isMilitarySource)),
    rows.filter(({ sourceKind }) => sourceKind === 'unknownPublic').map(() => UNKNOWN_PUBLIC),
  );
}

/**
 * The year's retirement income without military pay, railroad benefits and `unknownPublic`
 * pensions, and the part of it that qualifies because its recipient is old enough or disabled. If
 * only totals are known, nothing is left out, and all of it qualifies as soon as one person is old
 * enough.
 */
export function newJerseyPensionPayments(
  minAge: number,
  input: StateTaxInput,
  rows: readonly Row[] | undefined,
): {
  readonly payments: number;
  readonly qualifyingPayments: number;
  readonly warnings: readonly StateTaxWarning[];
} {
  if (rows === undefined) {
    const { privateRetirementIncome, retirementIncome, publicPensionIncome, agesAlive } = input;
    const payments =
      Math.max(0, privateRetirementIncome ?? retirementIncome ?? 0) +
      Math.max(0, publicPensionIncome ?? 0);
    const isOldEnough = (agesAlive ?? []).some((age) => age >= minAge);
    return { payments, qualifyingPayments: isOldEnough ? payments : 0, warnings: [] };
  }
  let payments = 0;
  let qualifyingPayments = 0;
  const warnings: StateTaxWarning[] = [];
  for (const row of rows) {
    if (isMilitarySource(row) || isRailroadSource(row) || row.sourceKind === 'unknownPublic') {
      continue;
    }
    const amount = includedAmount(row);
    payments += amount;
    if (row.recipientDisabled === true) qualifyingPayments += amount;
    else if (!row.recipientAgeKnown) warnings.push(AGE_UNKNOWN);
    else if (row.recipientAgeYears >= minAge) qualifyingPayments += amount;
  }
  return { payments, qualifyingPayments, warnings };
}

/**
 * N.J.S.A. 54A:6-10: excludes qualifying payments up to a fixed maximum or, if gross income is
 * above `fullThrough`, up to a percentage of all payments. Above `grossIncomeLimit`, nothing is
 * excluded.
 */
export function newJerseyPensionExclusion({
  config,
  married,
  qualifyingPayments,
  payments,
  grossIncome,
}: {
  readonly config: NewJerseyPensionExclusion;
  readonly married: boolean;
  readonly qualifyingPayments: number;
  readonly payments: number;
  readonly grossIncome: number;
}): StateAdjustment {
  if (qualifyingPayments <= 0 || grossIncome > config.grossIncomeLimit) return subtraction(0);
  const status = married ? 'marriedFilingJointly' : 'unmarried';
  const tier = config.tiers.findLast(({ grossIncomeAbove }) => grossIncome > grossIncomeAbove);
  const lineAmount =
    grossIncome > config.fullThrough
      ? (Math.max(0, payments) * (tier?.percent[status] ?? 0)) / 100
      : config.maximum[status];
  return subtraction(Math.min(qualifyingPayments, lineAmount));
}

const UNKNOWN_PUBLIC: StateTaxWarning = {
  code: 'nj-military-unknown-public',
  ruleId: 'njsa-54a-6-26-military-pension',
  message:
    'New Jersey military pension exemption withheld: unknown public source is not treated as DFAS military.',
  missingFacts: ['sourceKind'],
};
const AGE_UNKNOWN: StateTaxWarning = {
  code: 'nj-pension-recipient-age-unknown',
  ruleId: 'nj-stat-54a-6-10-retirement-income-exclusion',
  message: 'New Jersey pension exclusion requires the recipient age on the last day of the year.',
  missingFacts: ['recipientAgeYears'],
};
