import { CIVIL_ISO_DATE } from '../../../../params/civilDates.ts';
import type { StateFilingStatus } from '../../../../params/stateFilingStatus.ts';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import type { StateHouseholdFacts, UtahCreditElection } from '../../../stateHouseholdFacts.ts';
import { resolvedDistributions } from '../../callOptions.ts';
import {
  isRailroadSource,
  isUnclassifiedSource,
  militaryTotal,
  RAILROAD_KINDS,
  totalIncluded,
} from '../../distributionRows.ts';
import { stateTaxableSocialSecurity } from '../../federalFacts.ts';
import { inYear } from '../../records/byYear.ts';
import { mergeLeafAdjustments, refusal, subtraction } from '../../stateAdjustment.ts';
import type { StateLaw } from '../../stateLaw.ts';
import type {
  PricedCredit,
  StateAdjustment,
  StatePricing,
  StateRetirementYear,
  StateTaxWarning,
} from '../../stateTaxTypes.ts';
import { withBasisLeft } from '../../withBasisLeft.ts';
import { UTAH_RETIREMENT_CREDITS, UTAH_TAX_RATE, type UtahRetirementCredits } from './figures.ts';

type Row = RetirementDistributionFact;

export const utah: StateLaw = {
  retirement: utahRetirementDelta,
  subtractsRailroad: RAILROAD_KINDS,
  credit: utahNonrefundableCredit,
  pensionBasis: {
    kind: 'otherState401a',
    isEligible: ({ qualifiedPlanType }) => qualifiedPlanType === '401a',
  },
};

/**
 * The state's own relief for retirement income, which replaces `bucketExclusion`. Further relief
 * comes as credits.
 */
function utahRetirementDelta({ rows }: StateRetirementYear): StateAdjustment {
  const priorTaxed = withBasisLeft(rows, (row, basisLeft) =>
    utahPriorTaxed401aSubtraction({
      qualifiedPlanType: row.qualifiedPlanType,
      federallyIncluded: row.federallyIncludedAmount,
      documentedRemainingOtherStateTaxedContribution: basisLeft,
    }),
  );
  return mergeLeafAdjustments([utahRailroadSubtraction(rows), ...priorTaxed]);
}

/**
 * The credit for retirement, or those for Social Security and military pay: see
 * `utahSelectNonrefundableCredit`.
 */
export function utahNonrefundableCredit(pricing: StatePricing): PricedCredit {
  const { record, input, options, tax } = pricing;
  const config = inYear(UTAH_RETIREMENT_CREDITS, input.year);
  const taxRate = inYear(UTAH_TAX_RATE, input.year);
  const facts = options.householdFacts ?? {};
  const election = facts.utahCreditElection;
  const known = resolvedDistributions(options);
  const rows = known ?? [];
  const railroad = totalIncluded(rows.filter(isRailroadSource));
  const utahMagi = magiOf(facts);
  const base = socialSecurityBase(facts, railroad > 0);
  const taxable = record.taxesSocialSecurity ? stateTaxableSocialSecurity(input, options) : 0;
  const baseWarnings: StateTaxWarning[] = [];
  if (railroad > 0 && overlapOf(facts) === undefined) baseWarnings.push(OVERLAP_UNKNOWN);
  if (base !== undefined && base > taxable) baseWarnings.push(BASE_EXCEEDS_TAXABLE);

  const retirement = utahRetirementCredit({
    claimantDatesOfBirth: facts.claimantDatesOfBirth,
    utahMagi,
    filingStatus: facts.stateFilingStatus,
    config,
  });
  const socialSecurity = utahSocialSecurityCredit({
    socialSecurityIncludedInUtahTaxableIncome:
      base === undefined ? undefined : Math.min(base, taxable),
    utahMagi: utahMagi === undefined ? undefined : utahMagi - railroad,
    filingStatus: facts.stateFilingStatus,
    taxRate,
    config,
  });
  const military = utahMilitaryRetirementCredit({
    federallyIncludedMilitaryRetirement: militaryTotal(rows),
    taxRate,
  });
  const benefitWarnings = [...military.warnings, ...socialSecurity.warnings, ...baseWarnings];
  const selected = utahSelectNonrefundableCredit({
    militaryCredit: military.taxCredit,
    retirementCredit: retirement.taxCredit,
    socialSecurityCredit: socialSecurity.taxCredit,
    retirementComplete: retirement.warnings.length === 0,
    socialSecurityAndMilitaryComplete:
      known !== undefined && !known.some(isUnclassifiedSource) && benefitWarnings.length === 0,
    election,
    apportionment: facts.utahCreditApportionment,
    precreditUtahTax: tax,
  });
  return {
    taxCredit: selected.taxCredit,
    // If the household has elected some of the credits, missing facts about the others cannot make
    // the year incomplete.
    warnings: [
      ...(election === 'socialSecurityAndMilitary' ? [] : retirement.warnings),
      ...(election === 'retirement' ? [] : benefitWarnings),
      ...selected.warnings,
    ],
  };
}

export function utahRailroadSubtraction(rows: readonly Row[]): StateAdjustment {
  let total = 0;
  const warnings: StateTaxWarning[] = [];
  for (const row of rows) {
    if (isUnclassifiedSource(row)) warnings.push(RAILROAD_SOURCE_UNKNOWN);
    if (!isRailroadSource(row)) continue;
    const { federallyIncludedAmount: included, grossDistribution = included } = row;
    if (Number.isFinite(included) && included >= 0 && included <= grossDistribution) {
      total += included;
    } else {
      warnings.push(RAILROAD_INCONSISTENT);
    }
  }
  return subtraction(total, warnings);
}

/** Contributions to a 401(a) plan that another state has taxed are not taxed again. */
export function utahPriorTaxed401aSubtraction({
  qualifiedPlanType,
  federallyIncluded,
  documentedRemainingOtherStateTaxedContribution: basis,
}: {
  readonly qualifiedPlanType: Row['qualifiedPlanType'];
  readonly federallyIncluded: number;
  readonly documentedRemainingOtherStateTaxedContribution: number | undefined;
}): StateAdjustment {
  if (qualifiedPlanType !== '401a') return subtraction(0);
  if (basis === undefined) return refusal(BASIS_UNKNOWN);
  return subtraction(Math.min(Math.max(0, federallyIncluded), Math.max(0, basis)));
}

/** A credit equal to the tax on military retirement pay, at any age and income. */
export function utahMilitaryRetirementCredit({
  federallyIncludedMilitaryRetirement,
  taxRate,
}: {
  readonly federallyIncludedMilitaryRetirement: number;
  readonly taxRate: number;
}): StateAdjustment {
  return credit(federallyIncludedMilitaryRetirement * taxRate);
}

interface CreditFacts {
  readonly utahMagi: number | undefined;
  readonly filingStatus: StateFilingStatus | undefined;
  readonly config: UtahRetirementCredits;
}

export function utahRetirementCredit({
  claimantDatesOfBirth: dates,
  utahMagi,
  filingStatus,
  config,
}: CreditFacts & {
  readonly claimantDatesOfBirth: readonly string[] | undefined;
}): StateAdjustment {
  const isExact = (date: string) => CIVIL_ISO_DATE.test(date);
  const isLate = (date: string) => isExact(date) && date > config.latestEligibleBirthDate;
  if (dates?.every(isLate)) return credit(0);
  if (dates === undefined || utahMagi === undefined || filingStatus === undefined) {
    return refusal(RETIREMENT_FACTS_MISSING);
  }
  if (!dates.every(isExact)) return refusal(BIRTH_DATE_INEXACT);
  const eligible = dates.filter((date) => date <= config.latestEligibleBirthDate).length;
  return credit(
    config.retirementCreditPerEligibleClaimant * eligible -
      config.phaseoutRate * Math.max(0, utahMagi - config.retirementThresholds[filingStatus]),
  );
}

export function utahSocialSecurityCredit({
  socialSecurityIncludedInUtahTaxableIncome: base,
  utahMagi,
  filingStatus,
  taxRate,
  config,
}: CreditFacts & {
  readonly socialSecurityIncludedInUtahTaxableIncome: number | undefined;
  readonly taxRate: number;
}): StateAdjustment {
  if (base === 0) return credit(0);
  if (base === undefined || utahMagi === undefined || filingStatus === undefined) {
    return refusal(SOCIAL_SECURITY_FACTS_MISSING);
  }
  return credit(
    taxRate * Math.max(0, base) -
      config.phaseoutRate * Math.max(0, utahMagi - config.socialSecurityThresholds[filingStatus]),
  );
}

/**
 * Chooses between the retirement credit and the credits for Social Security and military pay: only
 * one side may be claimed. Without an election, the larger side counts. An unknown credit is not 0,
 * so it prevents the comparison.
 */
export function utahSelectNonrefundableCredit({
  militaryCredit,
  retirementCredit,
  socialSecurityCredit = 0,
  retirementComplete,
  socialSecurityAndMilitaryComplete,
  election,
  apportionment = 1,
  precreditUtahTax,
}: {
  readonly militaryCredit: number;
  readonly retirementCredit: number;
  readonly socialSecurityCredit: number | undefined;
  readonly retirementComplete: boolean;
  readonly socialSecurityAndMilitaryComplete: boolean;
  readonly election: UtahCreditElection | 'military' | undefined;
  readonly apportionment: number | undefined;
  readonly precreditUtahTax: number;
}): StateAdjustment {
  const onlyBenefits = election === 'socialSecurityAndMilitary' || election === 'military';
  const onlyRetirement = election === 'retirement';
  const missingFacts: string[] = [];
  if (!onlyBenefits && !retirementComplete) missingFacts.push('retirementCreditAlternative');
  if (!onlyRetirement && !socialSecurityAndMilitaryComplete) {
    missingFacts.push('socialSecurityAndMilitaryAlternative');
  }
  if (missingFacts.length > 0) return refusal({ ...ELECTION_INCOMPLETE, missingFacts });
  const retirement = onlyBenefits ? 0 : Math.max(0, retirementCredit);
  const benefits = onlyRetirement
    ? 0
    : Math.max(0, socialSecurityCredit) + Math.max(0, militaryCredit);
  const share = Math.min(1, Math.max(0, apportionment));
  return credit(Math.min(Math.max(0, precreditUtahTax), Math.max(retirement, benefits) * share));
}

function credit(amount: number): StateAdjustment {
  return { taxableIncomeDelta: 0, taxCredit: Math.max(0, amount), warnings: [] };
}

function magiOf(facts: StateHouseholdFacts): number | undefined {
  const { federalAgi, interestExcludedFromFederalAgi, utahSection59_10_114Additions } = facts;
  if (
    federalAgi === undefined ||
    interestExcludedFromFederalAgi === undefined ||
    utahSection59_10_114Additions === undefined
  ) {
    return undefined;
  }
  return federalAgi + interestExcludedFromFederalAgi + utahSection59_10_114Additions;
}

function overlapOf(facts: StateHouseholdFacts): number | undefined {
  return facts.railroadRetirementSocialSecurityOverlapIncludedInUtahTaxableIncome;
}

/**
 * The Social Security for which the credit is calculated. Leaves out railroad benefits, because
 * these were subtracted from income already.
 */
function socialSecurityBase(facts: StateHouseholdFacts, hasRailroad: boolean): number | undefined {
  const included = facts.socialSecurityIncludedInUtahTaxableIncome;
  const overlap = overlapOf(facts);
  if (included === undefined || (hasRailroad && overlap === undefined)) return undefined;
  return Math.max(0, included - (overlap ?? 0));
}

const warning = (
  code: string,
  ruleId: string,
  message: string,
  ...missingFacts: string[]
): StateTaxWarning => ({ code, ruleId, message, missingFacts });

const RAILROAD_RULE = 'ut-code-59-10-114-2-d-railroad-benefits';
const SOCIAL_SECURITY_RULE = 'ut-59-10-1042-social-security-credit';
const RETIREMENT_RULE = 'ut-59-10-1019-general-retirement-credit';

const RAILROAD_SOURCE_UNKNOWN = warning(
  'ut-rrb-source-unknown',
  RAILROAD_RULE,
  'Unclassified retirement income cannot establish Railroad Retirement Act eligibility.',
  'sourceKind',
);
const RAILROAD_INCONSISTENT = warning(
  'ut-rrb-inclusion-inconsistent',
  RAILROAD_RULE,
  'Included Railroad Retirement Act benefits must be known and no larger than benefits paid.',
  'federallyIncludedAmount',
  'grossDistribution',
);
const BASIS_UNKNOWN = warning(
  'ut-401a-basis-unknown',
  'utah-prior-taxed-401a',
  'Utah prior-taxed §401(a) subtraction fails closed without contribution tax-history.',
  'documentedOtherStateTaxed401aBasis',
);
const OVERLAP_UNKNOWN = warning(
  'ut-ss-rrb-overlap-unknown',
  SOCIAL_SECURITY_RULE,
  'Utah Social Security credit cannot assume zero RRB overlap after an RRA subtraction.',
  'railroadRetirementSocialSecurityOverlapIncludedInUtahTaxableIncome',
);
const BASE_EXCEEDS_TAXABLE = warning(
  'ut-ss-credit-base-exceeds-taxable-ss',
  SOCIAL_SECURITY_RULE,
  'Utah Social Security credit base cannot exceed Social Security entering Utah taxable income.',
  'socialSecurityIncludedInUtahTaxableIncome',
);
const RETIREMENT_FACTS_MISSING = warning(
  'ut-retirement-credit-incomplete',
  RETIREMENT_RULE,
  'Utah general retirement credit requires exact claimant dates of birth, statutory MAGI, and filing status.',
  'claimantDatesOfBirth',
  'utahMagi',
  'stateFilingStatus',
);
const BIRTH_DATE_INEXACT = warning(
  'ut-retirement-credit-dob-inexact',
  RETIREMENT_RULE,
  'Utah retirement-credit cohort eligibility requires exact ISO birth dates.',
  'claimantDatesOfBirth',
);
const SOCIAL_SECURITY_FACTS_MISSING = warning(
  'ut-ss-credit-incomplete',
  SOCIAL_SECURITY_RULE,
  'Utah Social Security credit requires Utah taxable SS, statutory MAGI, and filing status.',
  'socialSecurityIncludedInUtahTaxableIncome',
  'utahMagi',
  'stateFilingStatus',
);
const ELECTION_INCOMPLETE: StateTaxWarning = {
  code: 'ut-credit-election-incomplete',
  message:
    'Utah credit election requires complete facts for every compared alternative; an unavailable credit is not zero.',
  missingFacts: [],
};
