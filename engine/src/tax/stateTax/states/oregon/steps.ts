import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import type { StateHouseholdFacts } from '../../../stateHouseholdFacts.ts';
import { resolvedDistributions } from '../../callOptions.ts';
import { isUnclassifiedSource, totalIncluded } from '../../distributionRows.ts';
import { inYear } from '../../records/byYear.ts';
import type { StateLaw } from '../../stateLaw.ts';
import type {
  PricedCredit,
  StateAdjustment,
  StateTaxOptions,
  StateTaxWarning,
} from '../../stateTaxTypes.ts';
import { OREGON_RETIREMENT_INCOME_CREDIT, type OregonRetirementIncomeCredit } from './figures.ts';

type Row = RetirementDistributionFact;

export const oregon: StateLaw = {
  credit: ({ input, options, tax }) => oregonRetirementCredit(input.year, options, tax),
  creditsPartYearTax: true,
  // The household income of ORS 316.157 does not include Social Security, and neither does
  // `otherIncome`.
  factsFromReturn: ({ otherIncome }) => ({ oregonHouseholdIncome: otherIncome }),
};

/** ORS 316.157 grants the credit to recipients of this age or older. */
const MIN_AGE = 62;

const PENSION_KINDS: ReadonlySet<Row['sourceKind']> = new Set([
  'ordinaryPrivatePension',
  'employerPlan',
  'ira',
  'federalCivilService',
  'stateLocalPublic',
  'militaryRetirement',
  'militarySurvivor',
  'governmentSurvivor',
]);

/** The credit for retirement income, which cannot exceed the tax before credits. */
export function oregonRetirementCredit(
  year: number,
  options: StateTaxOptions,
  taxBeforeCredits: number,
): PricedCredit {
  const config = inYear(OREGON_RETIREMENT_INCOME_CREDIT, year);
  const rows = resolvedDistributions(options);
  if (config === null) return NO_CREDIT;
  if (rows !== undefined && oregonRetirementCreditProvedZero(rows)) return NO_CREDIT;
  const { stateFilingStatus, oregonHouseholdIncome, householdGrossSocialSecurity } =
    options.householdFacts ?? {};
  const tier1 = railroadTier1(options.householdFacts);
  if (
    rows === undefined ||
    tier1 === undefined ||
    stateFilingStatus === undefined ||
    oregonHouseholdIncome === undefined ||
    householdGrossSocialSecurity === undefined
  ) {
    return { taxCredit: 0, warnings: [FACTS_MISSING] };
  }
  const eligible = rows.filter((row) => isPension(row) && isOldEnough(row));
  const { taxCredit, warnings } = oregonRetirementIncomeCredit({
    recipientAgeYears: eligible.length > 0 ? MIN_AGE : 0,
    qualifyingPension: totalIncluded(eligible),
    householdSocialSecurityAndTier1: householdGrossSocialSecurity + tier1,
    householdIncome: oregonHouseholdIncome,
    joint:
      stateFilingStatus === 'marriedFilingJointly' ||
      stateFilingStatus === 'qualifyingSurvivingSpouse',
    precreditOregonTax: taxBeforeCredits,
    config,
  });
  return {
    taxCredit,
    warnings: [...rows.flatMap(whyLeftOut), ...warnings],
  };
}

function whyLeftOut(row: Row): readonly StateTaxWarning[] {
  if (isUnclassifiedSource(row)) return [SOURCE_UNKNOWN];
  return isPension(row) && !row.recipientAgeKnown ? [AGE_UNKNOWN] : [];
}

/**
 * Whether it is certain that nobody is entitled to the credit. Then no further facts are needed.
 */
export function oregonRetirementCreditProvedZero(rows: readonly Row[]): boolean {
  const pensions = rows.filter(isPension);
  if (rows.some(isUnclassifiedSource)) return false;
  if (pensions.some(({ recipientAgeKnown }) => !recipientAgeKnown)) return false;
  return totalIncluded(pensions.filter(isOldEnough)) === 0;
}

export function oregonRetirementIncomeCredit({
  recipientAgeYears,
  qualifyingPension,
  householdSocialSecurityAndTier1,
  householdIncome,
  joint,
  precreditOregonTax,
  config,
}: {
  readonly recipientAgeYears: number;
  readonly qualifyingPension: number;
  readonly householdSocialSecurityAndTier1: number;
  readonly householdIncome: number;
  readonly joint: boolean;
  readonly precreditOregonTax: number;
  readonly config: OregonRetirementIncomeCredit;
}): StateAdjustment {
  if (recipientAgeYears < MIN_AGE) return { taxableIncomeDelta: 0, ...NO_CREDIT };
  const ceiling = joint ? config.pensionCeilingJoint : config.pensionCeilingSingle;
  const threshold = joint ? config.incomeThresholdJoint : config.incomeThresholdSingle;
  const room =
    ceiling -
    Math.max(0, householdSocialSecurityAndTier1) -
    Math.max(0, householdIncome - threshold);
  const netPension = Math.max(0, Math.min(Math.max(0, qualifyingPension), room));
  return {
    taxableIncomeDelta: 0,
    taxCredit: Math.min(Math.max(0, precreditOregonTax), config.rate * netPension),
    warnings: [],
  };
}

const NO_CREDIT: PricedCredit = { taxCredit: 0, warnings: [] };

function isPension({ sourceKind }: Row): boolean {
  return PENSION_KINDS.has(sourceKind);
}

function isOldEnough({ recipientAgeKnown, recipientAgeYears }: Row): boolean {
  return recipientAgeKnown && recipientAgeYears >= MIN_AGE;
}

/** The household's railroad tier 1 benefits. Undefined if they are unknown. */
function railroadTier1(facts: StateHouseholdFacts | undefined): number | undefined {
  const recipients = facts?.recipientSocialSecurity;
  if (recipients === undefined) return facts?.householdGrossRailroadBenefits === 0 ? 0 : undefined;
  let total = 0;
  for (const { grossRailroadTier1 } of recipients) total += Math.max(0, grossRailroadTier1);
  return total;
}

const FACTS_MISSING: StateTaxWarning = {
  code: 'or-retirement-credit-incomplete',
  ruleId: 'or-316-157-retirement-income-credit',
  message:
    'Oregon retirement credit requires characterized pension recipients, household income, and TitleII/TierI benefit offsets.',
  missingFacts: [
    'retirementDistributions',
    'oregonHouseholdIncome',
    'householdGrossSocialSecurity',
    'recipientSocialSecurity.grossRailroadTier1',
    'stateFilingStatus',
  ],
};
const SOURCE_UNKNOWN: StateTaxWarning = {
  code: 'or-pension-source-unknown',
  message: 'Oregon credit requires a characterized qualifying pension source.',
  missingFacts: ['sourceKind'],
};
const AGE_UNKNOWN: StateTaxWarning = {
  code: 'or-pension-recipient-age-unknown',
  message:
    'Oregon credit requires the pension recipient to be62orolder; another household member age does not qualify the pension.',
  missingFacts: ['recipientAgeYears'],
};
