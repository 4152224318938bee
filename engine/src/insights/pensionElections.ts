import { realYieldAt } from '../markets/realYieldCurve.ts';
import { guaranteedIncomeOwnerId } from '../model/accountIdentity.ts';
import type { Pension } from '../model/guaranteedIncome.ts';
import { dobYear, type Person } from '../model/household.ts';
import type { Plan } from '../model/planSchema.ts';
import { REAL_YIELD_CURVE_2026 } from '../params/planningFigures.ts';

/** Compares the worth of a pension's payments with the lump sum that is offered instead of them. */
export interface PensionElectionAnalysis {
  readonly pensionId: string;
  readonly pensionName: string;
  readonly lumpSum: number;
  readonly electionYear: number;
  /** The worth of all payments until the owner's planning age, and then to a survivor. */
  readonly presentValueAtCurveRate: number;
  readonly curveRatePct: number;
  /** `presentValueAtCurveRate` without the payments to a survivor. */
  readonly presentValueSingleLife: number;
  readonly sensitivity: LumpSumSensitivity;
}

/**
 * How the present value of the payments changes with the owner's age at death, in rows, and the
 * discount rate, in columns.
 */
interface LumpSumSensitivity {
  readonly rows: readonly {
    readonly ownerDeathAge: number;
    readonly cells: readonly LumpSumComparison[];
  }[];
  readonly discountRatesPct: readonly number[];
  readonly lumpSum: number;
}

interface LumpSumComparison {
  readonly discountRatePct: number;
  readonly presentValue: number;
  /** 0 where nothing is offered. */
  readonly ratioToLumpSum: number;
}

type PlanWithPensions = Pick<Plan, 'accounts' | 'assumptions'> & {
  readonly household: Pick<Plan['household'], 'people'>;
};

/**
 * One analysis for each pension with an offer whose owner is in the household, in the order of the
 * plan.
 */
export function analyzePensionElections(
  { accounts, household: { people }, assumptions }: PlanWithPensions,
  startYear: number,
): PensionElectionAnalysis[] {
  return accounts.flatMap((account) => {
    if (account.type !== 'pension' || account.lumpSumOffer === undefined) return [];
    const ownerId = guaranteedIncomeOwnerId(account);
    const owner = people.find(({ id }) => id === ownerId);
    if (owner === undefined) return [];
    const survivor = people.find((person) => person !== owner);
    return analysisOf(account, account.lumpSumOffer, {
      owner: lifeOf(owner, startYear),
      survivor: survivor && lifeOf(survivor, startYear),
      inflationPct: assumptions.inflationPct,
    });
  });
}

interface Life {
  readonly currentAge: number;
  readonly deathAge: number;
}

function lifeOf({ dob, longevity }: Person, startYear: number): Life {
  return { currentAge: startYear - dobYear(dob), deathAge: longevity.planningAge };
}

interface PensionLives {
  readonly owner: Life;
  readonly survivor: Life | undefined;
  readonly inflationPct: number;
}

function analysisOf(
  pension: Pension,
  { amount: lumpSum, electionYear }: NonNullable<Pension['lumpSumOffer']>,
  { owner, survivor, inflationPct }: PensionLives,
): PensionElectionAnalysis {
  const { monthlyAmount, colaPct, survivorPct, startAge } = pension;
  const { currentAge, deathAge } = owner;
  const terms = {
    monthlyAmount,
    colaPct,
    survivorPct,
    startAge,
    ownerCurrentAge: currentAge,
    survivor,
  };
  const curveRatePct = curveNominalDiscountRatePct(
    Math.max(SHORTEST_HORIZON_YEARS, deathAge - currentAge),
    inflationPct,
  );
  const expected = { ...terms, ownerDeathAge: deathAge, discountRatePct: curveRatePct };
  return {
    pensionId: pension.id,
    pensionName: pension.name,
    lumpSum,
    electionYear,
    presentValueAtCurveRate: pensionAnnuityPresentValue(expected),
    curveRatePct,
    presentValueSingleLife: pensionAnnuityPresentValue({ ...expected, survivorPct: 0 }),
    sensitivity: pensionLumpSumSensitivity(
      terms,
      lumpSum,
      ratesAround(curveRatePct),
      [deathAge - 3, deathAge, deathAge + 3].filter((age) => age > currentAge),
    ),
  };
}

const SHORTEST_HORIZON_YEARS = 5;

/** The real yield of bonds with this term, plus inflation. */
function curveNominalDiscountRatePct(horizonYears: number, inflationPct: number): number {
  return realYieldAt(REAL_YIELD_CURVE_2026, horizonYears) + inflationPct;
}

const LOWEST_RATE_PCT = 0.5;
/** Investment returns that savers may expect, chosen for comparison. */
const USUAL_RATES_PCT = [6, 7];

function ratesAround(curveRatePct: number): number[] {
  return [
    ...new Set([
      Math.max(LOWEST_RATE_PCT, toOneDecimal(curveRatePct - 1)),
      toOneDecimal(curveRatePct),
      toOneDecimal(curveRatePct + 1),
      ...USUAL_RATES_PCT,
    ]),
  ];
}

function toOneDecimal(pct: number): number {
  return Math.round(pct * 10) / 10;
}

function pensionLumpSumSensitivity(
  terms: PensionAnnuityTerms,
  lumpSum: number,
  discountRatesPct: readonly number[],
  ownerDeathAges: readonly number[],
): LumpSumSensitivity {
  return {
    rows: ownerDeathAges.map((ownerDeathAge) => ({
      ownerDeathAge,
      cells: discountRatesPct.map((discountRatePct) => {
        const presentValue = pensionAnnuityPresentValue({
          ...terms,
          ownerDeathAge,
          discountRatePct,
        });
        const ratioToLumpSum = lumpSum > 0 ? presentValue / lumpSum : 0;
        return { discountRatePct, presentValue, ratioToLumpSum };
      }),
    })),
    discountRatesPct,
    lumpSum,
  };
}

interface PensionAnnuityTerms
  extends Readonly<Pick<Pension, 'monthlyAmount' | 'colaPct' | 'survivorPct' | 'startAge'>> {
  readonly ownerCurrentAge: number;
  readonly survivor?: Life | undefined;
}

interface PensionAnnuityInputs extends PensionAnnuityTerms {
  readonly ownerDeathAge: number;
  readonly discountRatePct: number;
}

/**
 * The present value of a pension's payments from this year on. Each year's payments count at its
 * beginning.
 */
export function pensionAnnuityPresentValue(inputs: PensionAnnuityInputs): number {
  const { monthlyAmount, colaPct, startAge, ownerCurrentAge, ownerDeathAge, survivor } = inputs;
  if (monthlyAmount <= 0) return 0;
  const lastYear = Math.max(
    ownerDeathAge - ownerCurrentAge,
    survivor ? survivor.deathAge - survivor.currentAge : 0,
  );
  let value = 0;
  for (let year = Math.max(0, startAge - ownerCurrentAge); year <= lastYear; year += 1) {
    const raises = ownerCurrentAge + year - startAge;
    const payment = monthlyAmount * 12 * (1 + colaPct / 100) ** raises;
    const discount = (1 + inputs.discountRatePct / 100) ** year;
    value += (payment * sharePaid(inputs, year)) / discount;
  }
  return value;
}

/**
 * The part of the pension that is paid in a year. A survivor gets nothing if the owner died before
 * the pension began.
 */
function sharePaid(
  { startAge, ownerCurrentAge, ownerDeathAge, survivor, survivorPct }: PensionAnnuityInputs,
  year: number,
): number {
  if (ownerCurrentAge + year <= ownerDeathAge) return 1;
  const isSurvived = survivor !== undefined && survivor.currentAge + year <= survivor.deathAge;
  return isSurvived && ownerDeathAge >= startAge ? survivorPct / 100 : 0;
}
