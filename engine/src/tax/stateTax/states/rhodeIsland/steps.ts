import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import { isMilitarySource, totalIncluded } from '../../distributionRows.ts';
import { inYear } from '../../records/byYear.ts';
import { emptyLeafAdjustment, mergeLeafAdjustments, subtraction } from '../../stateAdjustment.ts';
import type { StateLaw } from '../../stateLaw.ts';
import type { StateAdjustment, StateRetirementYear, StateReturn } from '../../stateTaxTypes.ts';
import {
  RHODE_ISLAND_SOCIAL_SECURITY_MODIFICATION,
  type RhodeIslandSocialSecurityModification,
} from './figures.ts';

export const rhodeIsland: StateLaw = {
  retirement: rhodeIslandRetirement,
  relief: (stateReturn, { socialSecurity }) => rhodeIslandRelief(stateReturn, socialSecurity),
};

/**
 * Subtracts military pensions in full and, below an income limit, other pensions by the record's
 * rules.
 */
function rhodeIslandRetirement({
  year,
  rows,
  joint,
  federal,
  byRecord,
}: StateRetirementYear): StateAdjustment {
  const military = subtraction(rhodeIslandMilitaryServicePensionModification(rows));
  const config = inYear(RHODE_ISLAND_SOCIAL_SECURITY_MODIFICATION, year);
  if (!rhodeIslandPensionModificationAllowed({ config, joint, federalAgi: federal().agi })) {
    return military;
  }
  const pensions = rows.filter((row) => row.sourceKind !== 'ira' && !isMilitarySource(row));
  return mergeLeafAdjustments([military, byRecord(pensions)]);
}

function rhodeIslandRelief(
  { input, facts, agesAlive, joint, federal }: StateReturn,
  includedSocialSecurity: number,
): StateAdjustment {
  if (includedSocialSecurity === 0) return emptyLeafAdjustment();
  const { ownerStateTaxFacts, recipientSocialSecurity } = facts;
  const ageOf = (personId: string) =>
    ownerStateTaxFacts?.find(({ ownerPersonId }) => ownerPersonId === personId)?.recipientAgeYears;
  return rhodeIslandSocialSecurityModification({
    includedSocialSecurity,
    joint,
    config: inYear(RHODE_ISLAND_SOCIAL_SECURITY_MODIFICATION, input.year),
    federalAgi: federal().agi,
    claimantAges:
      ownerStateTaxFacts?.flatMap(({ recipientAgeYears }) => recipientAgeYears ?? []) ?? agesAlive,
    recipients: recipientSocialSecurity?.map(({ ownerPersonId, grossSocialSecurity }) => ({
      grossSocialSecurity,
      ageYears: ageOf(ownerPersonId),
    })),
  });
}

/** Military pensions are not taxed, whatever the income. */
export function rhodeIslandMilitaryServicePensionModification(
  rows: readonly RetirementDistributionFact[],
): number {
  return totalIncluded(rows.filter(isMilitarySource));
}

/**
 * Whether federal AGI is low enough for relief for Social Security, and for pensions other than
 * military ones.
 */
export function rhodeIslandPensionModificationAllowed({
  config,
  joint,
  federalAgi,
}: {
  readonly config: RhodeIslandSocialSecurityModification;
  readonly joint: boolean;
  readonly federalAgi: number;
}): boolean {
  return federalAgi < (joint ? config.jointAgiLimit : config.nonjointAgiLimit);
}

interface Recipient {
  readonly grossSocialSecurity: number;
  readonly ageYears: number | undefined;
}

/**
 * Below the income limit, subtracts the Social Security of those who have reached `minAge`, or all
 * of it if the law requires no age.
 */
export function rhodeIslandSocialSecurityModification({
  includedSocialSecurity,
  joint,
  config,
  federalAgi,
  claimantAges,
  recipients = [],
}: {
  readonly includedSocialSecurity: number;
  readonly joint: boolean;
  readonly config: RhodeIslandSocialSecurityModification;
  readonly federalAgi: number;
  readonly claimantAges: readonly number[];
  readonly recipients?: readonly Recipient[] | undefined;
}): StateAdjustment {
  const { minAge } = config;
  const included = Math.max(0, includedSocialSecurity);
  if (!rhodeIslandPensionModificationAllowed({ config, joint, federalAgi })) return subtraction(0);
  if (minAge === undefined) return subtraction(included);
  if (!claimantAges.some((age) => age >= minAge)) return subtraction(0);
  return subtraction(included * (joint ? shareFromAge(recipients, minAge) : 1));
}

/**
 * The share of all benefits that goes to recipients of `minAge` or older. It is 1 if no benefits
 * are known.
 */
function shareFromAge(recipients: readonly Recipient[], minAge: number): number {
  let total = 0;
  let qualifying = 0;
  for (const { grossSocialSecurity, ageYears } of recipients) {
    const gross = Math.max(0, grossSocialSecurity);
    total += gross;
    if (ageYears !== undefined && ageYears >= minAge) qualifying += gross;
  }
  return total === 0 ? 1 : qualifying / total;
}
