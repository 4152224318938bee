import type { BucketMovement, OptimizerInput, OptimizerYear } from '../types/input.ts';
import { lpText, type Row, type Term } from './lpText.ts';
import { type ModelIncome, modelIncome } from './modelIncome.ts';
import { irmaaIncrements } from './yearLaw.ts';

/**
 * What a converted dollar adds to the objective. It only decides between schedules that leave
 * practically the same estate: the one that converts more wins.
 */
const CONVERSION_TIE_BREAK = 1e-6;

export interface OptimizerModel {
  readonly lp: string;
  readonly binaryCount: number;
  readonly bigM: number;
}

/**
 * Asks how much to convert and to withdraw in each year, so that most is left after tax, as a
 * mixed-integer linear program. It has only four kinds of balances and a linear version of the tax
 * law, so its schedules are priced on the whole projection afterwards.
 *
 * Its variables end with the index of their year, some also with that of a bracket or tier:
 * - `conv` is converted; `wt`, `wi`, `wo` and `wtax` are withdrawn from own traditional, inherited
 *   traditional, other and taxable accounts; `save` is left over and saved.
 * - `trad`, `inh`, `other` and `taxable` are the balances as the year begins.
 * - `ti` is taxable income without gains, `fseg` and `sseg` its parts in federal and state
 *   brackets, `taxss` the taxed part of Social Security, `srd` what income takes off the senior
 *   deduction.
 * - `irmaa` tells whether a Medicare tier is paid.
 */
export function buildOptimizerModel(input: OptimizerInput): OptimizerModel {
  const hasTaxable = hasTaxableBucket(input);
  const gainFraction = hasTaxable ? 1 - input.taxableBasisRatio : 0;
  const bigM = tierBigM(input);
  const incomes = input.years.map((year, t) =>
    modelIncome(year, t, gainFraction, input.seniorDeduction),
  );
  const years = incomes.map((income) => ({
    income,
    tiers: medicareTiers(income, incomes, input.irmaaLookback, bigM),
  }));
  const netSale = hasTaxable ? 1 - input.ltcgRate * gainFraction : 0;
  const binaries = years.flatMap(({ tiers }) => tiers.map(({ variable }) => variable));
  const lp = lpText({
    maximize: estateTerms(input, hasTaxable),
    rows: years.flatMap(({ income, tiers }) => [
      ...income.rows,
      ...tiers.map(({ row }) => row),
      cashRow(income, tiers, netSale),
      ...distributionRows(income),
      ...creditRows(income),
      ...balanceRows(income, hasTaxable),
    ]),
    fixed: [
      ['trad0', input.openingTrad],
      ['inh0', input.openingInheritedTrad],
      ['other0', input.openingOther],
      ...(hasTaxable ? [['taxable0', input.openingTaxable] as const] : []),
    ],
    upperBounds: incomes.flatMap(({ t, segments }): Term[] => {
      const widths = segments.flatMap(({ variable, width }): Term[] =>
        width === null ? [] : [[variable, width]],
      );
      const { maxConversionPerYear } = input.options;
      return maxConversionPerYear === undefined
        ? widths
        : [...widths, [`conv${t}`, maxConversionPerYear]];
    }),
    binaries,
  });
  return { lp, binaryCount: binaries.length, bigM };
}

/**
 * Whether the model needs taxable accounts. It does even if money only passes through them, because
 * that money would be lost otherwise.
 */
function hasTaxableBucket({ openingTaxable, years }: OptimizerInput): boolean {
  return (
    openingTaxable > 0 ||
    years.some(
      ({ taxableInflow, committedActionMovement, exogenousStrategyMovement }) =>
        taxableInflow > 0 ||
        [committedActionMovement, exogenousStrategyMovement].some(
          (movement) => movement !== undefined && movement.taxable !== 0,
        ),
    )
  );
}

/**
 * Paying a Medicare tier lifts the tier's income limit by this amount. It must exceed any income
 * that a year can have, or the model would have no solution.
 */
function tierBigM(input: OptimizerInput): number {
  let growth = 1;
  let peakGrowth = 1;
  let balances =
    input.openingTrad + input.openingInheritedTrad + input.openingOther + input.openingTaxable;
  let incomes = 0;
  for (const year of input.years) {
    growth *= 1 + year.growth;
    peakGrowth = Math.max(peakGrowth, growth);
    balances += year.tradInflow + year.otherInflow;
    incomes +=
      year.ordinaryIncomeBase +
      year.committedOrdinaryIncome +
      year.capitalGainsBase +
      year.magiTaxExemptInterest;
  }
  return balances * peakGrowth + incomes + 1_000_000;
}

interface MedicareTier {
  readonly variable: string;
  readonly surcharge: number;
  readonly row: Row;
}

/**
 * The Medicare tiers of a year. There are none if the year's surcharge follows from income before
 * the plan.
 */
function medicareTiers(
  { t, year }: ModelIncome,
  incomes: readonly ModelIncome[],
  hasLookback: boolean,
  bigM: number,
): MedicareTier[] {
  const yearsBack = year.ssa44Redetermination ? 1 : 2;
  const source = incomes[hasLookback ? t - yearsBack : t];
  if (source === undefined) return [];
  const given = source.magiBase + source.year.magiTaxExemptInterest;
  return irmaaIncrements(year.pack).map(({ threshold, surcharge }, tier) => {
    const variable = `irmaa${t}_${tier}`;
    const limit = threshold[year.filingStatus] * year.inflationScale;
    return {
      variable,
      surcharge,
      row: [variable, [...source.magiTerms, [variable, -bigM]], '<=', limit - given],
    };
  });
}

/** What is withdrawn pays for the year, its taxes and its surcharges; the rest is saved. */
function cashRow(
  { t, year, segments }: ModelIncome,
  tiers: readonly MedicareTier[],
  netSale: number,
): Row {
  return [
    `cash${t}`,
    [
      [`wt${t}`, 1],
      [`wi${t}`, 1],
      [`wo${t}`, 1],
      [`save${t}`, -1],
      [`wtax${t}`, netSale],
      ...segments.map(({ variable, rate }): Term => [variable, -rate]),
      [`ti${t}`, -year.stateRate],
      ...tiers.map(({ variable, surcharge }): Term => [variable, -surcharge]),
    ],
    '=',
    year.spendingNeed -
      year.exogenousCash -
      year.unbucketedAssetCash -
      moved(year, 'proceeds') +
      year.forcedDistributionCashDiversion,
  ];
}

function distributionRows({ t, year }: ModelIncome): Row[] {
  const { rmdDivisor, inheritedDistributionDivisor, inheritedDistribution } = year;
  const atLeastShare = (
    name: string,
    withdrawal: string,
    balance: string,
    divisor: number,
  ): Row => [
    name,
    [
      [withdrawal, 1],
      [balance, -1 / divisor],
    ],
    '>=',
    0,
  ];
  const rows: Row[] = [];
  if (rmdDivisor !== null) rows.push(atLeastShare(`rmd${t}`, `wt${t}`, `trad${t}`, rmdDivisor));
  if (inheritedDistributionDivisor !== null) {
    rows.push(atLeastShare(`inhrmd${t}`, `wi${t}`, `inh${t}`, inheritedDistributionDivisor));
  } else if (inheritedDistribution > 0) {
    rows.push([`inhrmd${t}`, [[`wi${t}`, 1]], '>=', inheritedDistribution]);
  }
  return rows;
}

/** Limits income so that the year keeps its premium tax credit. */
const creditRows = ({ t, year, magiTerms, magiBase }: ModelIncome): Row[] =>
  year.acaMagiMax === undefined
    ? []
    : [[`acamagi${t}`, magiTerms, '<=', year.acaMagiMax - magiBase]];

/** The balances of the next year. Money moves at the start of the year, before growth. */
function balanceRows({ t, year }: ModelIncome, hasTaxable: boolean): Row[] {
  const growth = 1 + year.growth;
  const row = (balance: string, outflows: readonly Term[], inflow: number): Row => [
    `${balance}${t}`,
    [
      [`${balance}${t + 1}`, 1],
      [`${balance}${t}`, -growth],
      ...outflows.map(([variable, sign]): Term => [variable, sign * growth]),
    ],
    '=',
    growth * inflow,
  ];
  const converted = `conv${t}`;
  const rows = [
    row(
      'trad',
      [
        [converted, 1],
        [`wt${t}`, 1],
      ],
      year.tradInflow + moved(year, 'trad'),
    ),
    row('inh', [[`wi${t}`, 1]], moved(year, 'inheritedTrad')),
    row(
      'other',
      [
        [converted, -1],
        [`wo${t}`, 1],
        [`save${t}`, -1],
      ],
      year.otherInflow - year.taxableInflow + moved(year, 'other'),
    ),
  ];
  if (hasTaxable) {
    rows.push(row('taxable', [[`wtax${t}`, 1]], year.taxableInflow + moved(year, 'taxable')));
  }
  return rows;
}

const moved = (
  { committedActionMovement, exogenousStrategyMovement }: OptimizerYear,
  member: keyof BucketMovement,
): number => (committedActionMovement?.[member] ?? 0) + (exogenousStrategyMovement?.[member] ?? 0);

/**
 * The estate in the first year's dollars. Heirs pay tax only on traditional balances, whether own
 * or inherited.
 */
function estateTerms(
  { years, liquidationRate, realDollarFactor }: OptimizerInput,
  hasTaxable: boolean,
): Term[] {
  const end = years.length;
  const afterHeirTax = realDollarFactor * (1 - liquidationRate);
  return [
    [`other${end}`, realDollarFactor],
    [`trad${end}`, afterHeirTax],
    [`inh${end}`, afterHeirTax],
    [`taxable${end}`, hasTaxable ? realDollarFactor : 0],
    ...years.map((_, t): Term => [`conv${t}`, CONVERSION_TIE_BREAK]),
  ];
}
