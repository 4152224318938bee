import { DEFAULT_ASSET_CLASS_PARAMS } from '#engine/markets/assetClassDefaults.ts';
import { ASSET_CLASS_IDS, type Plan } from '#engine/model/plan.ts';
import { boundsKey } from './fieldBounds.ts';
import {
  amount,
  deduction,
  growth,
  pastConversion,
  pastLineOpening,
  pastPayoff,
  pastPurchase,
  pastSale,
  pastWindowEnd,
  pastWindowStart,
  pastYear,
  phase,
  rate,
  share,
  type Warning,
} from './warningBands.ts';

/**
 * What the planner knows of a field of the plan, beyond what the plan's schema says of its value.
 */
export interface FieldRecord {
  /**
   * The name on the screen and in messages. `dollarsLabelFor` adapts "today's $" and "(today)" to
   * the plan.
   */
  readonly label: string;
  /** The label in messages, if `label` says too little away from its place on the screen. */
  readonly messageLabel?: string;
  /** Other labels, by the type of the account that has the field. */
  readonly ofType?: Readonly<Record<string, string>>;
  /** Warns of unusual values, which the plan still accepts. */
  readonly warning?: Warning;
  /** What an empty field stands for. Shown as its placeholder. */
  readonly blank?: string | ((plan: Plan, path: string) => string);
}

export function fieldRecordOf(path: string): FieldRecord | undefined {
  return FIELD_RECORDS.get(boundsKey(path));
}

/** What the empty field at `path` stands for. Undefined if no record says so. */
export function blankTextOf(path: string, plan: Plan): string | undefined {
  const blank = fieldRecordOf(path)?.blank;
  return typeof blank === 'function' ? blank(plan, path) : blank;
}

function retirementOfEarner({ household, incomes }: Plan, path: string): string {
  const income = incomes[Number(path.split('.')[1])];
  const earner = household.people.find(
    ({ id }) => income && 'personId' in income && id === income.personId,
  );
  return earner?.retirementAge == null ? 'at retirement' : `${earner.retirementAge} (retirement)`;
}

const ASSET_CLASS_FIELDS: Readonly<Record<string, FieldRecord>> = {
  returnPct: { label: 'Expected return', warning: rate },
  volatilityPct: { label: 'Volatility', warning: share },
  interestYieldPct: { label: 'Interest yield', warning: share },
  dividendYieldPct: { label: 'Dividend yield', warning: share },
  qualifiedRatioPct: { label: 'Qualified share' },
};

/** The records of the plan's fields by path, with "N" for every position in a list. */
export const FIELD_RECORDS: ReadonlyMap<string, FieldRecord> = new Map(
  Object.entries<FieldRecord>({
    'household.filingStatus': { label: 'Filing status' },
    'household.state': { label: 'State (starting residence)' },
    'household.capitalLossCarryforward': { label: 'Capital loss carryforward', warning: amount },
    'household.people.N.name': { label: 'Name' },
    'household.people.N.dob': { label: 'Date of birth' },
    'household.people.N.sex': { label: 'Sex' },
    'household.people.N.retirementAge': { label: 'Retirement age', blank: 'no wages' },
    'household.people.N.longevity.planningAge': { label: 'Planning age' },
    'household.stateMoves.N.fromYear': { label: 'Move year', warning: pastYear },
    'household.stateMoves.N.fromMonth': { label: 'Move month' },
    'household.stateMoves.N.state': { label: 'New state' },

    'accounts.N.name': { label: 'Name' },
    'accounts.N.ownerPersonId': { label: 'Owner', ofType: { annuity: 'Annuitant' } },
    'accounts.N.kind': { label: 'Kind' },
    'accounts.N.balance': {
      label: 'Balance',
      ofType: { debt: 'Balance owed' },
      warning: amount,
    },
    'accounts.N.annualReturnPct': {
      label: 'Expected return',
      warning: rate,
      blank: ({ assumptions }) => `${assumptions.defaultReturnPct} (default)`,
    },
    'accounts.N.costBasis': { label: 'Cost basis', warning: amount, blank: 'not known' },
    'accounts.N.interestYieldPct': {
      label: 'Interest yield',
      warning: share,
      blank: 'from the mix',
    },
    'accounts.N.dividendYieldPct': {
      label: 'Dividend yield',
      warning: share,
      blank: 'from the mix',
    },
    'accounts.N.qualifiedRatio': { label: 'Qualified dividends', blank: 'from the mix' },
    'accounts.N.taxExemptInterestYieldPct': { label: 'Tax-exempt interest yield' },
    'accounts.N.contributionBasis': { label: 'Contribution basis', blank: 'whole balance' },
    'accounts.N.nondeductibleBasis': { label: 'Nondeductible basis (Form 8606)', blank: 'none' },
    'accounts.N.estateBeneficiary': { label: 'Estate beneficiary' },
    'accounts.N.estateBeneficiary.charityPct': { label: 'Charity share' },
    'accounts.N.beneficiary': { label: 'Beneficiary' },
    'accounts.N.withdrawalTreatment': { label: 'Withdrawal treatment' },
    'accounts.N.annualContribution': { label: 'Annual contribution', warning: amount },
    'accounts.N.contributionScheduleAgeOf': { label: 'Ages follow' },
    'accounts.N.contributionSchedule.N.annualAmount': { label: 'Amount / year' },
    'accounts.N.contributionSchedule.N.escalationPct': { label: 'Phase escalation' },
    'accounts.N.contributionSchedule.N.fromAge': { label: 'From age', blank: 'start' },
    'accounts.N.contributionSchedule.N.toAge': { label: 'To age', blank: 'no end' },
    'accounts.N.employerPlanType': { label: 'Employer plan type' },
    'accounts.N.employerMatch.matchPct': { label: 'Match percent' },
    'accounts.N.employerMatch.capPctOfPay': { label: 'Up to % of wages' },
    'accounts.N.priorCalendarYearFicaWages': { label: 'Prior-year FICA wages (Box 3)' },
    'accounts.N.sepp.startAge': { label: 'SEPP start age' },
    'accounts.N.sepp.method': { label: 'SEPP method' },
    'accounts.N.vestingMode': { label: 'Availability' },
    'accounts.N.vestDate': { label: 'Vest date' },

    'accounts.N.allocation.mode': { label: 'Allocation over time' },
    'accounts.N.allocation.rebalancing': { label: 'Rebalancing' },
    'accounts.N.allocation.startYear': {
      label: 'From year',
      messageLabel: 'Glidepath from year',
    },
    'accounts.N.allocation.endYear': { label: 'To year', messageLabel: 'Glidepath to year' },
    'accounts.N.allocation.stages.N.fromYear': { label: 'From year' },
    'accounts.N.allocation.targets.N.year': { label: 'Target year' },

    'accounts.N.inherited.ownerDeathYear': { label: "Original owner's death year" },
    'accounts.N.inherited.decedentHadStartedRmds': { label: 'Original owner had started RMDs' },
    'accounts.N.inherited.beneficiary': { label: 'Beneficiary class' },
    'accounts.N.inherited.beneficiary.beneficiaryClass': { label: 'Beneficiary class' },
    'accounts.N.inherited.beneficiary.edbCategory': {
      label: 'Eligible designated beneficiary category',
    },
    'accounts.N.inherited.beneficiary.beneficiaryBirthYear': {
      label: 'Beneficiary birth year',
      blank: 'not known',
    },
    'accounts.N.inherited.beneficiary.soleBeneficiary': { label: 'Sole beneficiary' },
    'accounts.N.inherited.beneficiary.election': { label: 'Distribution election' },
    'accounts.N.inherited.beneficiary.treatAsOwnElectionYear': {
      label: 'Treat-as-own election year',
    },
    'accounts.N.inherited.beneficiary.spouseUnlimitedWithdrawalRight': {
      label: 'Spouse has unlimited withdrawal right',
    },
    'accounts.N.inherited.beneficiary.ownerBirthYear': {
      label: 'Original owner birth year',
      blank: 'not known',
    },
    'accounts.N.inherited.beneficiary.ownerBirthMonth': {
      label: 'Original owner birth month',
      blank: 'not known',
    },
    'accounts.N.inherited.beneficiary.ownerBirthDay': {
      label: 'Original owner birth day',
      blank: 'not known',
    },
    'accounts.N.inherited.beneficiary.ownerYearOfDeathRmdSatisfied': {
      label: "Owner's year-of-death RMD was satisfied",
    },
    'accounts.N.inherited.beneficiary.roth5YearStartYear': { label: 'Roth 5-year start year' },
    'accounts.N.inherited.beneficiary.provenance.source': { label: 'Fact source' },
    'accounts.N.inherited.beneficiary.provenance.asOf': { label: 'Facts as of' },

    'accounts.N.monthlyAmount': { label: 'Monthly amount', warning: amount },
    'accounts.N.startAge': { label: 'Start age' },
    'accounts.N.colaPct': { label: 'COLA', warning: rate },
    'accounts.N.survivorPct': { label: 'Survivor benefit' },
    'accounts.N.source': { label: 'Pension source' },
    'accounts.N.lumpSumOffer.amount': { label: 'Lump sum offered' },
    'accounts.N.lumpSumOffer.electionYear': { label: 'Election year', warning: pastYear },
    'accounts.N.lumpSumElection.rolloverAccountId': { label: 'Rollover account' },
    'accounts.N.taxablePct': { label: 'Taxable share' },
    'accounts.N.payoutForm': { label: 'Payout form' },
    'accounts.N.payoutForm.certainYears': { label: 'Guaranteed years' },
    'accounts.N.payoutForm.survivorPct': { label: 'Survivor share' },
    'accounts.N.purchase.year': { label: 'Purchase year', warning: pastPurchase },
    'accounts.N.purchase.premium': { label: 'Premium' },
    'accounts.N.purchase.fundingAccountId': { label: 'Funding account' },
    'accounts.N.purchase.taxQualification': { label: 'Tax qualification' },

    'accounts.N.value': { label: 'Value', warning: amount },
    'accounts.N.plannedSaleYear': {
      label: 'Planned sale year',
      warning: pastSale,
      blank: 'no sale',
    },
    'accounts.N.expectedNetProceeds': { label: 'Expected net proceeds', blank: 'projected value' },
    'accounts.N.propertyTaxAnnual': { label: 'Property tax / year', blank: 'none' },
    'accounts.N.insuranceAnnual': { label: 'Insurance / year', blank: 'none' },
    'accounts.N.sellingCostPct': { label: 'Selling costs', blank: 'none' },
    'accounts.N.depreciationRecapture': { label: 'Depreciation to recapture', blank: 'none' },
    'accounts.N.hecm.openYear': { label: 'Line opens in', warning: pastLineOpening },
    'accounts.N.hecm.principalLimitPct': {
      label: 'Line size (% of value)',
      blank: 'from the table',
    },
    'accounts.N.hecm.growthRatePct': { label: 'Line & loan growth / yr' },
    'accounts.N.hecm.upfrontCostPct': { label: 'Upfront costs (% of value)', blank: 'none' },
    'accounts.N.hecm.drawPolicy': { label: 'Draw policy' },
    'accounts.N.interestPct': { label: 'Interest rate', warning: growth },
    'accounts.N.monthlyPayment': { label: 'Monthly payment', warning: amount },
    'accounts.N.payoffYear': { label: 'Lump-sum payoff year', warning: pastPayoff, blank: 'none' },

    'insurance.N.name': { label: 'Name' },
    'insurance.N.owner': { label: 'Owner' },
    'insurance.N.insured': { label: 'Insured' },
    'insurance.N.annualPremium': { label: 'Annual premium', warning: amount },
    'insurance.N.premiumMode': { label: 'Premium' },
    'insurance.N.premiumEndAge': { label: 'Premiums end at age' },
    'insurance.N.benefitMonthly': { label: 'Monthly benefit' },
    'insurance.N.benefitPeriodYears': { label: 'Benefit period (years)' },
    'insurance.N.eliminationPeriodDays': { label: 'Elimination period (days)' },
    'insurance.N.inflationRiderPct': { label: 'Inflation rider' },
    'insurance.N.beneficiary': { label: 'Beneficiary' },
    'insurance.N.deathBenefit': { label: 'Death benefit', warning: amount },
    'insurance.N.cashValue': { label: 'Cash value (today)', warning: amount },
    'insurance.N.cashValueMode': { label: 'Cash value grows by' },
    'insurance.N.cashValueGrowthPct': { label: 'Cash value growth', warning: growth },
    'insurance.N.cashValueSchedule': { label: 'Cash-value schedule' },
    'insurance.N.cashValueSchedule.N.age': { label: 'Age' },
    'insurance.N.cashValueSchedule.N.value': { label: 'Value', warning: amount },
    'careEvents.N.startAge': { label: 'Starts at age' },
    'careEvents.N.durationYears': { label: 'Duration (years)' },
    'careEvents.N.annualCost': { label: "Annual cost (today's $)", warning: amount },

    'incomes.N.label': { label: 'Label' },
    'incomes.N.annualGross': { label: 'Annual gross', warning: amount },
    'incomes.N.realGrowthPct': { label: 'Real raise rate', warning: rate },
    'incomes.N.endAge': { label: 'Stop age', blank: retirementOfEarner },
    'incomes.N.annualAmount': { label: 'Annual amount', warning: amount },
    'incomes.N.startYear': { label: 'Start year', warning: pastYear, blank: 'from the start' },
    'incomes.N.endYear': { label: 'End year', warning: pastYear, blank: 'no end' },
    'incomes.N.amount': { label: 'Amount', warning: amount },
    'incomes.N.year': { label: 'Year', warning: pastYear },
    'incomes.N.piaMonthly': {
      label: 'PIA (monthly benefit at FRA)',
      warning: amount,
      blank: 'from your earnings',
    },
    'incomes.N.claimAge.years': { label: 'Claim age (years)' },
    'incomes.N.claimAge.months': { label: 'Claim age (+ months)' },
    'incomes.N.coveredQuarters': { label: 'Covered-work credits', blank: 'estimated' },
    'incomes.N.earnings.N.year': { label: 'Year' },
    'incomes.N.earnings.N.amount': { label: 'Amount' },
    'incomes.N.earningsProjection.assumedAnnualEarnings': {
      label: 'Assumed annual earnings',
      blank: 'like the last year',
    },
    'incomes.N.earningsProjection.throughAge': {
      label: 'Work through age',
      blank: 'retirement age',
    },
    'incomes.N.disability.onsetAge': { label: 'Year disability began', blank: 'none' },
    'incomes.N.disability.onsetMonth': { label: 'Month disability began' },
    'incomes.N.formerSpouses.N.relationship': { label: 'Type' },
    'incomes.N.formerSpouses.N.dob': { label: 'Their date of birth' },
    'incomes.N.formerSpouses.N.piaMonthly': { label: 'Their PIA (monthly benefit at FRA)' },
    'incomes.N.formerSpouses.N.marriageYears': { label: 'Years married' },
    'incomes.N.formerSpouses.N.remarriedAtAge': {
      label: 'Age you remarried',
      blank: 'not remarried',
    },
    'incomes.N.formerSpouses.N.deceasedClaimAge.years': {
      label: 'Age they claimed, or died unclaimed (years)',
      blank: 'full retirement age',
    },
    'incomes.N.formerSpouses.N.deceasedClaimAge.months': {
      label: 'Plus months',
      messageLabel: 'Age they claimed, or died unclaimed (plus months)',
    },

    'incomeFloor.ladders.N.name': { label: 'Name' },
    'incomeFloor.ladders.N.purpose': { label: 'Purpose' },
    'incomeFloor.ladders.N.annualRealAmount': {
      label: "Annual real income (today's $)",
      warning: amount,
    },
    'incomeFloor.ladders.N.startYear': { label: 'First payout year' },
    'incomeFloor.ladders.N.endYear': { label: 'Last payout year' },
    'incomeFloor.ladders.N.purchase.year': { label: 'Purchase year', warning: pastPurchase },
    'incomeFloor.ladders.N.purchase.fundingAccountId': { label: 'Funded from' },

    'expenses.baseAnnual': { label: 'Baseline annual spending', warning: amount },
    'expenses.requiredAnnual': {
      label: "Required floor (today's $)",
      warning: amount,
      blank: 'all of it',
    },
    'expenses.idealAnnual': { label: 'Ideal lifestyle', blank: 'none' },
    'expenses.excessAnnual': { label: 'Excess lifestyle', blank: 'none' },
    'expenses.bequestTargetDollars': { label: 'Bequest target', blank: 'none' },
    'expenses.survivorSpendingPct': { label: 'Survivor spending', blank: '100 (default)' },
    'expenses.phasesAgeOf': { label: 'Ages follow' },
    'expenses.phases.N.fromAge': { label: 'From age' },
    'expenses.phases.N.multiplier': { label: 'Multiplier', warning: phase },
    'expenses.oneTimeGoals.N.label': { label: 'Label' },
    'expenses.oneTimeGoals.N.year': { label: 'Year', warning: pastYear },
    'expenses.oneTimeGoals.N.amount': { label: "Amount (today's $)", warning: amount },
    'expenses.oneTimeGoals.N.classification': { label: 'Layer' },
    'expenses.oneTimeGoals.N.flexibility': { label: 'Flexibility' },
    'expenses.oneTimeGoals.N.earliestYear': {
      label: 'Earliest year',
      warning: pastYear,
      blank: 'not earlier',
    },
    'expenses.oneTimeGoals.N.latestYear': {
      label: 'Latest year',
      warning: pastYear,
      blank: 'not later',
    },
    'expenses.oneTimeGoals.N.priority': { label: 'Priority', blank: 'list order' },
    'expenses.oneTimeGoals.N.minFundingPct': { label: 'Minimum funding' },
    'expenses.healthcare.pre65MonthlyPremiumPerPerson': {
      label: 'Pre-65 premium / person / month',
      warning: amount,
    },
    'expenses.healthcare.medicareExtrasMonthlyPerPerson': {
      label: 'Medicare extras / person / month',
      warning: amount,
    },
    'expenses.spendingPolicy.mode': { label: 'Spending policy' },
    'expenses.spendingPolicy.upperGuardrailPct': { label: 'Upper guardrail' },
    'expenses.spendingPolicy.lowerGuardrailPct': { label: 'Lower guardrail' },
    'expenses.spendingPolicy.adjustmentPct': { label: 'Adjustment size' },
    'expenses.spendingPolicy.targetSuccessLowerPct': { label: 'Cut when success falls below' },
    'expenses.spendingPolicy.targetSuccessUpperPct': { label: 'Raise when success rises above' },
    'expenses.spendingPolicy.abw.returnSource': { label: 'Expected return source' },
    'expenses.spendingPolicy.abw.fixedRealReturnPct': { label: 'Expected real return' },
    'expenses.spendingPolicy.abw.startingCape': { label: 'Starting CAPE' },
    'expenses.spendingPolicy.abw.equitySharePct': { label: 'Stock share' },
    'expenses.spendingPolicy.abw.bondRealYieldPct': { label: 'Real bond/TIPS yield' },
    'expenses.spendingPolicy.abw.horizon': { label: 'Amortize to' },
    'expenses.spendingPolicy.abw.tiltPct': { label: 'Spending tilt' },

    'strategies.withdrawalOrder.mode': { label: 'Withdrawal order' },
    'strategies.withdrawalOrder.bracketPct': { label: 'Target bracket' },
    'strategies.taxableSafetyNetFloor': {
      label: 'Taxable safety-net floor',
      warning: amount,
      blank: 'none',
    },
    'strategies.survivorReserveTarget': {
      label: "Survivor reserve target (today's $)",
      warning: amount,
      blank: 'none',
    },
    'strategies.rothConversion.mode': { label: 'Convert' },
    'strategies.rothConversion.target': { label: 'Fill up to' },
    'strategies.rothConversion.targetValue': { label: 'Target' },
    'strategies.rothConversion.optimizedAtIso': { label: 'Worked out by the optimizer on' },
    'strategies.rothConversion.startYear': { label: 'Start year', warning: pastWindowStart },
    'strategies.rothConversion.endYear': { label: 'End year', warning: pastWindowEnd },
    'strategies.rothConversion.conversions.N.year': { label: 'Year', warning: pastConversion },
    'strategies.rothConversion.conversions.N.amount': { label: 'Amount', warning: amount },
    'strategies.qcdAnnual': { label: "QCD per year (today's $)", warning: amount },
    'strategies.itemizedDeductions.stateAndLocalTaxes': {
      label: 'State & local taxes (SALT)',
      warning: deduction,
    },
    'strategies.itemizedDeductions.mortgageInterest': {
      label: 'Mortgage interest',
      warning: deduction,
    },
    'strategies.itemizedDeductions.charitable': { label: 'Charitable gifts', warning: deduction },

    'assumptions.inflationPct': { label: 'Inflation', warning: rate },
    'assumptions.healthcareExtraInflationPct': {
      label: 'Healthcare extra inflation',
      warning: rate,
    },
    'assumptions.defaultReturnPct': { label: 'Default return', warning: rate },
    'assumptions.stateEffectiveTaxPct': { label: 'State effective tax (override)' },
    'assumptions.localIncomeTaxPct': { label: 'Local income tax' },
    'assumptions.recentAnnualMagi': { label: 'Recent annual MAGI', warning: amount },
    'assumptions.safeWithdrawalRatePct': { label: 'Safe withdrawal rate (SWR)' },
    'assumptions.ssCola.annualPct': { label: 'COLA rate', warning: rate },
    'assumptions.ssHaircut': { label: 'Social Security haircut' },
    'assumptions.ssHaircut.fromYear': { label: 'From year' },
    'assumptions.ssHaircut.cutPct': { label: 'Cut' },
    'assumptions.heirTaxRatePct': { label: 'Heir tax rate' },
    'assumptions.heirTaxByClass.traditional': { label: 'Traditional heir tax' },
    'assumptions.heirTaxByClass.hsa': { label: 'HSA heir tax' },
    ...Object.fromEntries(
      ASSET_CLASS_IDS.flatMap((id) =>
        Object.entries(ASSET_CLASS_FIELDS).map(([member, record]) => [
          `assumptions.assetClassParams.${id}.${member}`,
          {
            ...record,
            messageLabel: `${DEFAULT_ASSET_CLASS_PARAMS[id].label} › ${record.label}`,
          },
        ]),
      ),
    ),
  }),
);
