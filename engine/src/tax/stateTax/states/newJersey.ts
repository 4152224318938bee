import type { NewJerseyPensionExclusion } from '../../../params/state/stateOwnRules.ts';
import { isNonNegativeNumber } from '../../amounts.ts';
import type { NjIraOwnerPool } from '../../hsaAndNjIraYearFacts.ts';
import type { RetirementDistributionFact } from '../../retirementDistributionFacts.ts';
import {
  includedAmount,
  isMilitarySource,
  isRailroadSource,
  totalIncluded,
} from '../distributionRows.ts';
import { refusal, subtraction } from '../stateAdjustment.ts';
import type {
  StateAdjustment,
  StateRetirementYear,
  StateTaxInput,
  StateTaxWarning,
} from '../stateTaxTypes.ts';

type Row = RetirementDistributionFact;

/** The state's whole relief for retirement income: the pension exclusion is an item of its return. */
export function newJerseyRetirementDelta({ rows }: StateRetirementYear): StateAdjustment {
  return newJerseyMilitaryExemption(rows);
}

export function newJerseyMilitaryExemption(rows: readonly Row[]): StateAdjustment {
  return subtraction(
    totalIncluded(rows.filter(isMilitarySource)),
    rows.filter(({ sourceKind }) => sourceKind === 'unknownPublic').map(() => UNKNOWN_PUBLIC),
  );
}

/** The year's pensions, and those that qualify because their recipient is old enough or disabled. */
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

/** N.J.S.A. 54A:6-10: the percentage is one of all payments, the cap one of the qualifying ones. */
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

/** A refused worksheet has its warning and neither amount. */
export interface NewJerseyWorksheetC extends StateAdjustment {
  readonly stateTaxableIraAmount?: number;
  readonly basisRecovered?: number;
}

/** Sums of the same amounts in another order may differ in the last bits. */
const NOISE = 1e-9;

/** How much of an owner's IRA distributions New Jersey taxes: not what it taxed going in. */
export function newJerseyWorksheetCTaxableAmount({
  pool,
  correspondingGrossDistributions,
}: {
  readonly pool: NjIraOwnerPool;
  readonly correspondingGrossDistributions: number;
}): NewJerseyWorksheetC {
  const corresponding = Math.max(0, correspondingGrossDistributions);
  const { december31IraValue, allAnnualDistributions, exemptObligationIncome: exempt = 0 } = pool;
  const { unrecoveredNjTaxedContributions: contributions, fullLiquidation } = pool;
  if (pool.annualInputsComplete === false) return refusal(INPUTS_INCOMPLETE);
  if (!isNonNegativeNumber(exempt)) return refusal(EXEMPT_INCOME_INVALID);
  if (!isNonNegativeNumber(december31IraValue) || !isNonNegativeNumber(allAnnualDistributions)) {
    return refusal(VALUE_INVALID);
  }
  if (!contributions.known) return refusal(BASIS_UNKNOWN);
  const unrecovered = Math.max(0, contributions.amount);
  const totalValue = december31IraValue + allAnnualDistributions;
  if (unrecovered > totalValue + NOISE) return refusal(BASIS_INCONSISTENT);
  if (corresponding > allAnnualDistributions + NOISE) return refusal(DISTRIBUTIONS_INCONSISTENT);
  if (fullLiquidation === true && december31IraValue !== 0) return refusal(NOT_LIQUIDATED);

  if (fullLiquidation === true) {
    const share = allAnnualDistributions === 0 ? 0 : corresponding / allAnnualDistributions;
    const recovered = Math.min(unrecovered, allAnnualDistributions) * share;
    return worksheet(corresponding - recovered - exempt * share, recovered);
  }
  if (totalValue === 0) return worksheet(0, 0);
  const taxablePool = Math.max(0, totalValue - unrecovered - exempt);
  return worksheet(
    (corresponding * taxablePool) / totalValue,
    (corresponding * unrecovered) / totalValue,
  );
}

function worksheet(taxable: number, recovered: number): NewJerseyWorksheetC {
  return {
    ...subtraction(0),
    stateTaxableIraAmount: Math.max(0, taxable),
    basisRecovered: Math.max(0, recovered),
  };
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

const worksheetWarning = (
  code: string,
  message: string,
  ...missingFacts: string[]
): StateTaxWarning => ({ code, ruleId: 'state-direct-qcd-conformity', message, missingFacts });

const INPUTS_INCOMPLETE = worksheetWarning(
  'nj-ira-annual-inputs-incomplete',
  'New Jersey annual IRA pool does not reconcile with actual annual distributions.',
  'allAnnualDistributions',
  'annualInputsComplete',
);
const EXEMPT_INCOME_INVALID = worksheetWarning(
  'nj-qcd-pool-invalid',
  'New Jersey IRA Worksheet C pool rejected: exempt-obligation income must be finite and nonnegative.',
  'exemptObligationIncome',
);
const VALUE_INVALID = worksheetWarning(
  'nj-qcd-pool-invalid',
  'New Jersey IRA Worksheet C pool rejected: December 31 value and annual distributions must be finite and nonnegative.',
  'december31IraValue',
  'allAnnualDistributions',
);
const BASIS_UNKNOWN = worksheetWarning(
  'nj-qcd-basis-unknown',
  'New Jersey QCD/IRA taxable component incomplete: unrecovered NJ contribution basis is unknown; no fabricated addition.',
  'unrecoveredNjTaxedContributions',
  'njIraBasisPool',
);
const BASIS_INCONSISTENT = worksheetWarning(
  'nj-qcd-pool-inconsistent',
  'New Jersey IRA Worksheet C pool rejected: unrecovered basis exceeds total value or totals are inconsistent.',
  'unrecoveredNjTaxedContributions',
  'december31IraValue',
  'allAnnualDistributions',
);
const DISTRIBUTIONS_INCONSISTENT = worksheetWarning(
  'nj-qcd-pool-inconsistent',
  'New Jersey IRA Worksheet C pool rejected: corresponding distributions exceed the annual distribution total.',
  'allAnnualDistributions',
  'correspondingGrossDistributions',
);
const NOT_LIQUIDATED = worksheetWarning(
  'nj-ira-liquidation-inconsistent',
  'A fully liquidated IRA owner pool cannot retain a December 31 value.',
  'december31IraValue',
  'fullLiquidation',
);
