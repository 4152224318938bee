/** The limits of a number field. Each side has one kind of limit at most. */
export interface FieldBounds {
  readonly min?: number;
  readonly max?: number;
  /** Values must be greater than this. */
  readonly exclusiveMin?: number;
  /** Values must be less than this. */
  readonly exclusiveMax?: number;
}

export interface RangeCheck {
  readonly side: 'low' | 'high' | null;
  readonly message: string | null;
}

/** What may be entered in the field of a plan path, in the unit that the field shows. */
export function boundsForPath(path: string | undefined): FieldBounds | null {
  if (!path) return null;
  const bounds = SCHEMA_FIELD_BOUNDS.get(boundsKey(path)) ?? null;
  const scale = displayScaleFor(path);
  return scale === 1 ? bounds : mapBounds(bounds, (limit) => limit * scale);
}

/** The path with "N" for every position and year in it. */
export function boundsKey(path: string): string {
  return path
    .split('.')
    .map((segment) => (/^[0-9]+$/.test(segment) ? 'N' : segment))
    .join('.');
}

/** The advice on a plan's issues says the same of a limit in the same words. */
export function checkRange(value: number, bounds: FieldBounds | null): RangeCheck {
  const { min, exclusiveMin, max, exclusiveMax } = bounds ?? {};
  if (min !== undefined && value < min) {
    return { side: 'low', message: `Must be at least ${min}` };
  }
  if (exclusiveMin !== undefined && value <= exclusiveMin) {
    return { side: 'low', message: `Must be more than ${exclusiveMin}` };
  }
  if (max !== undefined && value > max) {
    return { side: 'high', message: `Must be at most ${max}` };
  }
  if (exclusiveMax !== undefined && value >= exclusiveMax) {
    return { side: 'high', message: `Must be less than ${exclusiveMax}` };
  }
  return { side: null, message: null };
}

/** Says why a field shows its old value again after an entry that was out of its bounds. */
export function notKeptNote(
  entry: string,
  side: RangeCheck['side'],
  bounds: FieldBounds | null,
): string {
  const { min, exclusiveMin, max, exclusiveMax } = bounds ?? {};
  if (side === 'low') {
    if (min !== undefined) return `Not kept: ${entry} is below the lowest allowed, ${min}`;
    if (exclusiveMin !== undefined) return `Not kept: ${entry} must be more than ${exclusiveMin}`;
    return `Not kept: ${entry} is below the lowest allowed`;
  }
  if (max !== undefined) return `Not kept: ${entry} is above the highest allowed, ${max}`;
  if (exclusiveMax !== undefined) return `Not kept: ${entry} must be less than ${exclusiveMax}`;
  return `Not kept: ${entry} is above the highest allowed`;
}

/** For a field that shows its value with an offset, such as an age as a calendar year. */
export function shiftBounds(bounds: FieldBounds | null, offset: number): FieldBounds | null {
  return offset === 0 ? bounds : mapBounds(bounds, (limit) => limit + offset);
}

// An input's own limits include their ends, so exclusive ones are no business of its.
export const nativeMin = (bounds: FieldBounds | null): number | undefined => bounds?.min;
export const nativeMax = (bounds: FieldBounds | null): number | undefined => bounds?.max;

function mapBounds(
  bounds: FieldBounds | null,
  change: (limit: number) => number,
): FieldBounds | null {
  return (
    bounds &&
    Object.fromEntries(Object.entries(bounds).map(([side, limit]) => [side, change(limit)]))
  );
}

/** By how much a field multiplies the stored number that it shows. */
export function displayScaleFor(path: string | undefined): number {
  // The plan keeps a part of 1, and people are asked for a percentage.
  return path?.split('.').at(-1) === 'qualifiedRatio' ? 100 : 1;
}

/** A limit as a message writes it, in the unit of the field. */
export function boundInDisplayUnit(limit: string, path: string): string {
  const scale = displayScaleFor(path);
  const shown = Number(limit) * scale;
  return scale === 1 || !Number.isFinite(shown) ? limit : String(shown);
}

const amount: FieldBounds = { min: 0 };
const calendarYear: FieldBounds = { min: 1900, max: 2200 };
const share: FieldBounds = { min: 0, max: 100 };
const rate: FieldBounds = { exclusiveMin: -100, exclusiveMax: 1000 };
export const RETIREMENT_AGE_BOUNDS: FieldBounds = { min: 30, max: 80 };
export const SS_CLAIM_AGE_YEARS_BOUNDS: FieldBounds = { min: 62, max: 70 };

/**
 * The limits that the plan's schema sets, so that a field can refuse an entry while it is typed. A
 * field that is not listed takes any number, and the check of the whole plan judges it.
 */
export const SCHEMA_FIELD_BOUNDS: ReadonlyMap<string, FieldBounds> = new Map(
  Object.entries<FieldBounds>({
    'household.capitalLossCarryforward': amount,
    'household.people.N.longevity.planningAge': { min: 60, max: 120 },
    'household.people.N.retirementAge': RETIREMENT_AGE_BOUNDS,
    'household.stateMoves.N.fromYear': calendarYear,
    'accounts.N.allocation.endYear': calendarYear,
    'accounts.N.allocation.stages.N.fromYear': calendarYear,
    'accounts.N.allocation.startYear': calendarYear,
    'accounts.N.allocation.targets.N.year': calendarYear,
    'accounts.N.annualContribution': amount,
    'accounts.N.annualReturnPct': rate,
    'accounts.N.balance': amount,
    'accounts.N.colaPct': rate,
    'accounts.N.contributionSchedule.N.fromAge': { min: 0, max: 100 },
    'accounts.N.contributionSchedule.N.toAge': { min: 0, max: 100 },
    'accounts.N.costBasis': amount,
    'accounts.N.dividendYieldPct': amount,
    'accounts.N.estateBeneficiary.charityPct': share,
    'accounts.N.hecm.openYear': calendarYear,
    'accounts.N.inherited.beneficiary.beneficiaryBirthYear': calendarYear,
    'accounts.N.inherited.beneficiary.ownerBirthDay': { min: 1, max: 31 },
    'accounts.N.inherited.beneficiary.ownerBirthMonth': { min: 1, max: 12 },
    'accounts.N.inherited.beneficiary.ownerBirthYear': calendarYear,
    'accounts.N.inherited.beneficiary.roth5YearStartYear': calendarYear,
    'accounts.N.inherited.beneficiary.treatAsOwnElectionYear': calendarYear,
    'accounts.N.inherited.ownerDeathYear': calendarYear,
    'accounts.N.interestPct': rate,
    'accounts.N.interestYieldPct': amount,
    'accounts.N.lumpSumOffer.electionYear': calendarYear,
    'accounts.N.monthlyAmount': amount,
    'accounts.N.monthlyPayment': amount,
    'accounts.N.payoffYear': calendarYear,
    'accounts.N.payoutForm.certainYears': { min: 1, max: 40 },
    'accounts.N.payoutForm.survivorPct': { min: 1, max: 100 },
    'accounts.N.plannedSaleYear': calendarYear,
    'accounts.N.purchase.year': calendarYear,
    'accounts.N.qualifiedRatio': { min: 0, max: 1 },
    'accounts.N.sepp.startAge': { min: 40, max: 59 },
    // A pension's. An annuity may start later: its field passes no path and has limits of its own.
    'accounts.N.startAge': { min: 40, max: 80 },
    'accounts.N.survivorPct': share,
    'accounts.N.taxablePct': share,
    'accounts.N.value': amount,
    'insurance.N.annualPremium': amount,
    'insurance.N.benefitPeriodYears': { exclusiveMin: 0 },
    'insurance.N.cashValue': amount,
    'insurance.N.cashValueGrowthPct': rate,
    'insurance.N.cashValueSchedule.N.age': { min: 0, max: 120 },
    'insurance.N.cashValueSchedule.N.value': amount,
    'insurance.N.deathBenefit': amount,
    'insurance.N.eliminationPeriodDays': { min: 0, max: 365 },
    'insurance.N.premiumEndAge': { min: 40, max: 110 },
    'careEvents.N.annualCost': amount,
    'careEvents.N.durationYears': { min: 1, max: 25 },
    'careEvents.N.startAge': { min: 40, max: 110 },
    'incomes.N.amount': amount,
    'incomes.N.annualAmount': amount,
    'incomes.N.annualGross': amount,
    'incomes.N.claimAge.months': { min: 0, max: 11 },
    'incomes.N.claimAge.years': SS_CLAIM_AGE_YEARS_BOUNDS,
    'incomes.N.coveredQuarters': { min: 0, max: 40 },
    'incomes.N.disability.onsetAge': { min: 40, max: 75 },
    'incomes.N.disability.onsetMonth': { min: 1, max: 12 },
    'incomes.N.earningsProjection.throughAge': { min: 50, max: 75 },
    'incomes.N.endAge': { min: 30, max: 80 },
    'incomes.N.endYear': calendarYear,
    'incomes.N.formerSpouses.N.deceasedClaimAge.months': { min: 0, max: 11 },
    'incomes.N.formerSpouses.N.deceasedClaimAge.years': { min: 62, max: 70 },
    'incomes.N.formerSpouses.N.marriageYears': amount,
    'incomes.N.formerSpouses.N.remarriedAtAge': { min: 0, max: 120 },
    'incomes.N.piaMonthly': amount,
    'incomes.N.realGrowthPct': rate,
    'incomes.N.startYear': calendarYear,
    'incomes.N.year': calendarYear,
    'incomeFloor.ladders.N.annualRealAmount': amount,
    'incomeFloor.ladders.N.endYear': calendarYear,
    'incomeFloor.ladders.N.purchase.year': calendarYear,
    'incomeFloor.ladders.N.startYear': calendarYear,
    'expenses.baseAnnual': amount,
    'expenses.healthcare.medicareExtrasMonthlyPerPerson': amount,
    'expenses.healthcare.pre65MonthlyPremiumPerPerson': amount,
    'expenses.oneTimeGoals.N.amount': amount,
    'expenses.oneTimeGoals.N.earliestYear': calendarYear,
    'expenses.oneTimeGoals.N.latestYear': calendarYear,
    'expenses.oneTimeGoals.N.minFundingPct': share,
    'expenses.oneTimeGoals.N.year': calendarYear,
    'expenses.phases.N.fromAge': { min: 40, max: 110 },
    'expenses.phases.N.multiplier': { min: 0, max: 3 },
    'expenses.requiredAnnual': amount,
    'expenses.spendingPolicy.abw.bondRealYieldPct': { min: -2, max: 8 },
    'expenses.spendingPolicy.abw.equitySharePct': share,
    'expenses.spendingPolicy.abw.fixedRealReturnPct': { min: -5, max: 12 },
    'expenses.spendingPolicy.abw.startingCape': { min: 5, max: 60 },
    'expenses.spendingPolicy.abw.tiltPct': { min: -5, max: 5 },
    'expenses.spendingPolicy.adjustmentPct': share,
    'expenses.spendingPolicy.lowerGuardrailPct': amount,
    'expenses.spendingPolicy.targetSuccessLowerPct': { min: 1, max: 99 },
    'expenses.spendingPolicy.targetSuccessUpperPct': { min: 1, max: 100 },
    'expenses.spendingPolicy.upperGuardrailPct': { exclusiveMin: 0 },
    'expenses.survivorSpendingPct': share,
    'strategies.itemizedDeductions.charitable': amount,
    'strategies.itemizedDeductions.mortgageInterest': amount,
    'strategies.itemizedDeductions.stateAndLocalTaxes': amount,
    'strategies.qcdAnnual': amount,
    'strategies.rothConversion.conversions.N.amount': amount,
    'strategies.rothConversion.conversions.N.year': calendarYear,
    'strategies.rothConversion.endYear': calendarYear,
    'strategies.rothConversion.startYear': calendarYear,
    'strategies.survivorReserveTarget': amount,
    'strategies.taxableSafetyNetFloor': amount,
    'strategies.withdrawalOrder.bracketPct': { exclusiveMin: 0 },
    'assumptions.assetClassParams.bonds.dividendYieldPct': amount,
    'assumptions.assetClassParams.bonds.interestYieldPct': amount,
    'assumptions.assetClassParams.bonds.qualifiedRatioPct': share,
    'assumptions.assetClassParams.bonds.returnPct': rate,
    'assumptions.assetClassParams.bonds.volatilityPct': amount,
    'assumptions.assetClassParams.cash.dividendYieldPct': amount,
    'assumptions.assetClassParams.cash.interestYieldPct': amount,
    'assumptions.assetClassParams.cash.qualifiedRatioPct': share,
    'assumptions.assetClassParams.cash.returnPct': rate,
    'assumptions.assetClassParams.cash.volatilityPct': amount,
    'assumptions.assetClassParams.intlStocks.dividendYieldPct': amount,
    'assumptions.assetClassParams.intlStocks.interestYieldPct': amount,
    'assumptions.assetClassParams.intlStocks.qualifiedRatioPct': share,
    'assumptions.assetClassParams.intlStocks.returnPct': rate,
    'assumptions.assetClassParams.intlStocks.volatilityPct': amount,
    'assumptions.assetClassParams.usStocks.dividendYieldPct': amount,
    'assumptions.assetClassParams.usStocks.interestYieldPct': amount,
    'assumptions.assetClassParams.usStocks.qualifiedRatioPct': share,
    'assumptions.assetClassParams.usStocks.returnPct': rate,
    'assumptions.assetClassParams.usStocks.volatilityPct': amount,
    'assumptions.defaultReturnPct': rate,
    'assumptions.healthcareExtraInflationPct': rate,
    'assumptions.heirTaxByClass.hsa': { min: 0, max: 50 },
    'assumptions.heirTaxByClass.traditional': { min: 0, max: 50 },
    'assumptions.heirTaxRatePct': { min: 0, max: 50 },
    'assumptions.inflationPct': rate,
    'assumptions.localIncomeTaxPct': { min: 0, max: 10 },
    'assumptions.recentAnnualMagi': amount,
    'assumptions.safeWithdrawalRatePct': { exclusiveMin: 0, exclusiveMax: 1000 },
    'assumptions.ssCola.annualPct': rate,
    'assumptions.ssHaircut.cutPct': share,
    'assumptions.ssHaircut.fromYear': calendarYear,
    'assumptions.stateEffectiveTaxPct': { min: 0, max: 20 },
  }),
);
