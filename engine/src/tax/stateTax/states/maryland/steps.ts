/*
 * Works out Maryland's relief for retirement income and its surtax on capital gains. The relief
 * runs in two stages: the public-safety subtraction comes first and records what it took for each
 * owner, and the pension exclusion then counts only what is left of that owner's pensions. The
 * exclusion also shrinks by the person's own benefits. Where an age or a benefit is unknown, the
 * relief is withheld for that owner and a warning is given instead of assuming zero. The surtax is
 * computed separately and shares no state with the relief.
 */
import type { StateSourceKind } from '../../../pensionSourceKinds.ts';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import type { StateHouseholdFacts } from '../../../stateHouseholdFacts.ts';
import { rowsByOwner, totalIncluded } from '../../distributionRows.ts';
import { federalFactsFor } from '../../federalFacts.ts';
import { capPerPerson, relievedRows } from '../../neutralizedRules.ts';
import { ownGrossSocialSecurity } from '../../recipientBenefits.ts';
import { inYear } from '../../records/byYear.ts';
import { mergeLeafAdjustments, subtraction } from '../../stateAdjustment.ts';
import type { StateLaw } from '../../stateLaw.ts';
import type { StateAdjustment, StateRetirementYear, StateTaxWarning } from '../../stateTaxTypes.ts';
import { taxablePctOfGains } from '../../taxablePctOfGains.ts';
import {
  MARYLAND_CAPITAL_GAIN_SURTAX,
  MARYLAND_PUBLIC_SAFETY_SUBTRACTION,
  type MarylandCapitalGainSurtax,
  type MarylandPublicSafetySubtraction,
} from './figures.ts';

type Row = RetirementDistributionFact;

export const maryland: StateLaw = {
  retirement: marylandRetirementDelta,
  surtax: ({ record, input, options }) => {
    // Without a gain there is nothing to surtax, so the federal AGI is not worked out at all.
    if (input.capitalGains <= 0) return 0;
    // The taxable share is a percentage, hence the division by 100: a gain of 50,000 of which 60 %
    // is taxable enters as 30,000.
    return marylandCapitalGainSurtax({
      config: inYear(MARYLAND_CAPITAL_GAIN_SURTAX, input.year),
      federalAgi: federalFactsFor(input, options)().agi,
      netCapitalGain: (input.capitalGains * taxablePctOfGains(record)) / 100,
    });
  },
};

/** The state's own relief for retirement income, which replaces `bucketExclusion`. */
function marylandRetirementDelta(retirement: StateRetirementYear): StateAdjustment {
  // Must run before the exclusion, which needs `subtractedByOwner`.
  const publicSafety = marylandPublicSafetySubtraction(
    inYear(MARYLAND_PUBLIC_SAFETY_SUBTRACTION, retirement.year),
    retirement.rows,
  );
  return mergeLeafAdjustments([
    publicSafety,
    pensionExclusion(retirement, publicSafety.subtractedByOwner),
  ]);
}

/**
 * Subtracts up to `config.amount` for each owner, not for each pension, so two pensions of one
 * person share one amount. An owner missing from `subtractedByOwner` got nothing, either for being
 * too young or for an unknown age.
 */
export function marylandPublicSafetySubtraction(
  config: MarylandPublicSafetySubtraction,
  rows: readonly Row[],
): StateAdjustment & { readonly subtractedByOwner: ReadonlyMap<string, number> } {
  const warnings: StateTaxWarning[] = [];
  const subtractedByOwner = new Map<string, number>();
  let total = 0;
  const ofSystem = rows.filter(({ planSystemCode }) => planSystemCode === config.planSystemCode);
  for (const [owner, pensions] of rowsByOwner(ofSystem)) {
    const [first] = pensions;
    // The age is read from the owner's first row and stands for all of that owner's rows. An
    // unknown age gives one warning per owner and no subtraction.
    if (!first?.recipientAgeKnown) warnings.push(PUBLIC_SAFETY_AGE_UNKNOWN);
    else if (first.recipientAgeYears >= config.minAge) {
      const subtracted = Math.min(config.amount, totalIncluded(pensions));
      subtractedByOwner.set(owner, subtracted);
      total += subtracted;
    }
  }
  return { ...subtraction(total, warnings), subtractedByOwner };
}

/** The surtax on the whole net gain of a household whose federal AGI is above the threshold. */
export function marylandCapitalGainSurtax({
  config,
  federalAgi,
  netCapitalGain,
}: {
  readonly config: MarylandCapitalGainSurtax;
  readonly federalAgi: number;
  readonly netCapitalGain: number;
}): number {
  // The threshold is a cliff: at exactly `agiThreshold` nothing is due, and one dollar more brings
  // in the whole gain. The rate is a fraction, so 0.02 on a gain of 50,000 would give 1,000. A net
  // loss counts as zero and cannot produce a negative tax.
  return federalAgi > config.agiThreshold ? Math.max(0, netCapitalGain) * config.rate : 0;
}

/** Without IRAs, because Md. Code, Tax-Gen. § 10-209 does not exempt them. */
const EXCLUDED_PENSIONS: ReadonlySet<StateSourceKind> = new Set([
  'employerPlan',
  'ordinaryPrivatePension',
  'federalCivilService',
  'stateLocalPublic',
  'militaryRetirement',
  'militarySurvivor',
]);

/**
 * Excludes pensions from `minAge` on, up to a cap that Social Security and railroad benefits use up
 * first.
 */
function pensionExclusion(
  { record, remainingRows, householdFacts }: StateRetirementYear,
  publicSafetyByOwner: ReadonlyMap<string, number>,
): StateAdjustment {
  const warnings: StateTaxWarning[] = [];
  const { retirementPrivate: rule } = record;
  // Grouped before the filter on source kinds, so a spouse who has nothing but an IRA still counts
  // in `owners.size`, and the household's benefits are then not credited to one person.
  const owners = rowsByOwner(relievedRows(rule, remainingRows));
  let excluded = 0;
  for (const [owner, ofOwner] of owners) {
    const pensions = ofOwner.filter(({ sourceKind }) => EXCLUDED_PENSIONS.has(sourceKind));
    const [first] = pensions;
    if (first === undefined) continue;
    // One row of unknown age withholds the exclusion for all of this owner's pensions. After this
    // check the first row's age can be relied on as known.
    if (pensions.some(({ recipientAgeKnown }) => !recipientAgeKnown)) {
      warnings.push(AGE_UNKNOWN);
      continue;
    }
    if (first.recipientAgeYears < (rule.minAge ?? 0)) continue;
    // Undefined means unknown and differs from 0. Taking it for 0 would leave the cap unreduced
    // and exclude too much.
    const benefits = ownBenefits(householdFacts, owner, owners.size === 1);
    if (benefits === undefined) {
      warnings.push(BENEFITS_UNKNOWN);
      continue;
    }
    // Can fall below zero, because the public-safety rows are picked by plan system and not by
    // source kind. The clamp below handles that.
    const notYetSubtracted = totalIncluded(pensions) - (publicSafetyByOwner.get(owner) ?? 0);
    // With a cap of 40,000, benefits of 25,000 and a pension of 30,000 of which 5,000 is already
    // subtracted, the smaller of 15,000 and 25,000 is excluded: 15,000. Benefits above the cap
    // leave nothing.
    excluded += Math.min(Math.max(0, capPerPerson(rule) - benefits), Math.max(0, notYetSubtracted));
  }
  return subtraction(excluded, warnings);
}

/**
 * A person's Social Security and railroad benefits. Undefined if they are unknown. If nobody else
 * has retirement income left after the military exclusion (`only`), the household's railroad
 * benefits count as the person's, and so does its Social Security if the recipients are unknown.
 */
function ownBenefits(
  facts: StateHouseholdFacts | undefined,
  personId: string,
  only: boolean,
): number | undefined {
  // `??` keeps a known benefit of 0 and falls back only when the person's own figure is missing.
  const socialSecurity =
    ownGrossSocialSecurity(facts, personId) ??
    (only ? facts?.householdGrossSocialSecurity : undefined);
  const railroad = only
    ? facts?.householdGrossRailroadBenefits
    : ownRailroadBenefits(facts, personId);
  if (socialSecurity === undefined || railroad === undefined) return undefined;
  return Math.max(0, socialSecurity) + Math.max(0, railroad);
}

/**
 * A person's railroad benefits. Known only if the household has none, or if all of them are tier 1
 * benefits listed in `recipientSocialSecurity`. Otherwise undefined.
 */
function ownRailroadBenefits(
  facts: StateHouseholdFacts | undefined,
  personId: string,
): number | undefined {
  const ofHousehold = facts?.householdGrossRailroadBenefits;
  // Settled before the list is read, so a household without railroad benefits needs no recipients.
  if (ofHousehold === 0) return 0;
  const recipients = facts?.recipientSocialSecurity ?? [];
  let tier1 = 0;
  for (const { grossRailroadTier1 } of recipients) tier1 += grossRailroadTier1;
  // Household benefits of 12,000 against listed tier 1 benefits of 9,000 leave 3,000 that nobody
  // can be credited with, so the answer is undefined. An unknown household total ends here too.
  if (ofHousehold !== tier1) return undefined;
  const own = recipients.find(({ ownerPersonId }) => ownerPersonId === personId);
  // The listed amounts add up to the household's total here, so a person who is not listed has
  // none.
  return own?.grossRailroadTier1 ?? 0;
}

const PUBLIC_SAFETY_AGE_UNKNOWN: StateTaxWarning = {
  code: 'md-public-safety-age-unknown',
  ruleId: 'md-tg-10-207-mm-public-safety-retirement-subtraction',
  message: 'Maryland public-safety retirement subtraction requires the retiree age.',
  missingFacts: ['recipientAgeYears'],
};

const AGE_UNKNOWN: StateTaxWarning = {
  code: 'md-pension-age-unknown',
  message: 'Maryland pension exclusion requires recipient age.',
  missingFacts: ['recipientAgeYears'],
};

const BENEFITS_UNKNOWN: StateTaxWarning = {
  code: 'md-pension-benefit-offset-unknown',
  message:
    'Maryland pension exclusion needs the owner gross Social Security and Railroad Retirement benefits.',
  missingFacts: ['householdGrossSocialSecurity', 'householdGrossRailroadBenefits'],
};
