/*
 * Works out how much an IRA must still pay a spouse before the account can become the spouse's
 * own. The main function rules out bad input and cases the rule does not reach, then finds the
 * first year in which the hypothetical owner would have owed a distribution. A loop from that year
 * to the distribution year builds up the unpaid amount, and the main function subtracts what was
 * already taken in the current year. Amounts stay whole cents throughout, and failures come back
 * as reasons in the result instead of exceptions.
 */
import { decimalParts, exactCentProRataNearestHalfUp } from '../../model/exactCents.ts';
import { asUsdCents, isUsdCents, type UsdCents } from '../../model/fieldKinds.ts';
import type { Section402c2j4Inputs, SpousalElectionFacts } from '../../model/spousalElection.ts';
import { isCivilIsoDate, isoYear, parseCivilIsoDate } from '../../params/civilDates.ts';
import { uniformLifetimeDivisor } from '../../params/lookups.ts';
import { packForYear } from '../../params/packForYear.ts';
import { applicableAgeAttainYears } from '../required/requiredBeginningDate.ts';

/** Amounts are cents. */
export interface Section402c2j4Input {
  readonly accountType: 'traditional' | 'roth';
  readonly transaction: Section402c2j4Inputs['transaction'];
  readonly preElectionDistributionMethod: NonNullable<
    SpousalElectionFacts['preElectionDistributionMethod']
  >;
  readonly spouseBirthDate: string;
  readonly decedentBirthDate: string;
  readonly distributionYear: number;
  readonly currentYearRmdReferenceBalance: number | 'unknown';
  /** Amounts by tax year. */
  readonly actualPriorYearDistributions: ReadonlyMap<number, number>;
  readonly actualPreElectionDistributionsCurrentYear: number;
  readonly currentDistributionOrRemainingInterest: number;
  readonly factsAsOfDate: string;
  readonly provenance: string;
}

interface Evidence {
  readonly factsAsOfDate: string;
  readonly provenance: string;
}

export type Section402c2j4Determination =
  | {
      readonly status: 'incomplete';
      readonly reason:
        | 'invalidInput'
        | 'unknownDistributionMethod'
        | 'missingCurrentYearReferenceBalance'
        | 'invalidBirthDateOrApplicableAge'
        | 'missingPriorYearActualDistribution';
    }
  | (Evidence & {
      readonly status: 'notApplicable';
      readonly reason: 'notTenYearRule' | 'beneficiaryDestination' | 'beforeSpouseApplicableAge';
    })
  | (Evidence & { readonly status: 'notApplicableToOwnedRoth' })
  | (Evidence & {
      readonly status: 'applicable';
      readonly distributionTaxYear: number;
      readonly amountTreatedAsCurrentDistributionRmd: UsdCents;
      readonly amountActuallyDistributed: UsdCents;
      readonly remainingToDistributeBeforeElection: UsdCents;
    });

/**
 * What a spouse under the ten-year rule must still take before owning the account: the
 * distributions that an owner would have had to take by now, less those taken (Treas. Reg.
 * § 1.402(c)-2(j)(4)).
 */
export function determineSection402c2j4CatchUp(
  input: Section402c2j4Input,
): Section402c2j4Determination {
  const { distributionYear, factsAsOfDate, provenance } = input;
  const evidence = { factsAsOfDate, provenance };
  const alreadyTaken = input.actualPreElectionDistributionsCurrentYear;
  const remainingInterest = input.currentDistributionOrRemainingInterest;
  // Without a valid date and source there is no evidence to attach, so this check comes before the
  // outcomes that carry `evidence`.
  if (
    !Number.isSafeInteger(distributionYear) ||
    !isCivilIsoDate(factsAsOfDate) ||
    provenance.trim() === '' ||
    !isUsdCents(alreadyTaken) ||
    !isUsdCents(remainingInterest)
  ) {
    return { status: 'incomplete', reason: 'invalidInput' };
  }
  if (input.preElectionDistributionMethod === 'unknown') {
    return { status: 'incomplete', reason: 'unknownDistributionMethod' };
  }
  // The tests that can end in "not applicable" for method, destination and account type come
  // before the balance check, so an unknown reference balance does not turn those cases into
  // `incomplete`.
  if (input.preElectionDistributionMethod !== 'tenYearRule') {
    return { status: 'notApplicable', reason: 'notTenYearRule', ...evidence };
  }
  if (input.transaction === 'beneficiaryDestinationRollover') {
    return { status: 'notApplicable', reason: 'beneficiaryDestination', ...evidence };
  }
  if (input.accountType === 'roth') return { status: 'notApplicableToOwnedRoth', ...evidence };
  if (input.transaction === 'actualOwnPlanRollover' && remainingInterest === 0) {
    return { status: 'incomplete', reason: 'invalidInput' };
  }
  const referenceBalance = input.currentYearRmdReferenceBalance;
  // The value 'unknown' is rejected here too, and the check narrows the type to a number for the
  // calculation below.
  if (!isUsdCents(referenceBalance)) {
    return { status: 'incomplete', reason: 'missingCurrentYearReferenceBalance' };
  }
  const spouseYear = applicableAgeAttainmentYear(input.spouseBirthDate);
  const decedentYear = applicableAgeAttainmentYear(input.decedentBirthDate);
  if (spouseYear === null || decedentYear === null) {
    return { status: 'incomplete', reason: 'invalidBirthDateOrApplicableAge' };
  }
  if (distributionYear < spouseYear) {
    return { status: 'notApplicable', reason: 'beforeSpouseApplicableAge', ...evidence };
  }
  // The later of the two years starts the count. If the spouse's year is 2024 and the decedent's
  // 2028, a 2026 distribution gives an empty loop: the result is still `applicable`, with an
  // amount of 0.
  const firstYear = Math.max(spouseYear, decedentYear);
  const missed = missedOwnerDistributions(input, referenceBalance, firstYear);
  if (typeof missed === 'string') return { status: 'incomplete', reason: missed };
  // With 70,000 missed and 15,000 already taken this year, 55,000 remains. Taking more than was
  // missed leaves 0, not a negative amount.
  return {
    status: 'applicable',
    distributionTaxYear: distributionYear,
    amountTreatedAsCurrentDistributionRmd: asUsdCents(missed),
    amountActuallyDistributed: alreadyTaken,
    remainingToDistributeBeforeElection: asUsdCents(Math.max(0, missed - alreadyTaken)),
    ...evidence,
  };
}

/**
 * The year in which a person reaches the age at which distributions begin. Null for people born in
 * 1959, because the law gives them two ages, and for an invalid date.
 */
export function applicableAgeAttainmentYear(birthDate: string): number | null {
  const born = parseCivilIsoDate(birthDate);
  if (born === null) return null;
  // A second element means that two years are possible, so neither is chosen.
  const [year, secondYear] = applicableAgeAttainYears(born.year, born.month, born.day);
  return year === undefined || secondYear !== undefined ? null : year;
}

/**
 * What an owner would have had to take since `firstYear`, less what was taken before
 * `distributionYear`. Each year's amount is calculated from the balance that would be left if the
 * earlier amounts had been paid.
 */
function missedOwnerDistributions(
  { spouseBirthDate, distributionYear, actualPriorYearDistributions }: Section402c2j4Input,
  referenceBalance: number,
  firstYear: number,
): number | 'invalidBirthDateOrApplicableAge' | 'missingPriorYearActualDistribution' {
  const spouseBirthYear = isoYear(spouseBirthDate);
  // Goes negative when more was taken than was due, and that surplus carries into later years.
  // Only the returned value is held at 0 or above.
  let missed = 0;
  for (let year = firstYear; year <= distributionYear; year += 1) {
    // The divisor is looked up by the age the spouse reaches in that year, using that year's own
    // tables. An absent divisor becomes 0 and ends the calculation.
    const divisor = uniformLifetimeDivisor(packForYear(year).pack, year - spouseBirthYear) ?? 0;
    if (divisor <= 0) return 'invalidBirthDateOrApplicableAge';
    // Suppose a balance of 1,000,000 and divisors of 25 and 24.25. Year one owes 40,000; after
    // 10,000 taken, 30,000 is missed. Year two divides 970,000, adds 40,000 and ends at 70,000. A
    // surplus does not raise the balance above the reference.
    const adjustedBalance = Math.max(0, referenceBalance - Math.max(0, missed));
    missed += divideCentsRoundToCent(adjustedBalance, divisor);
    // Leaves before the lookup because the current year's distributions are subtracted by the
    // caller; reading them here would count them twice.
    if (year === distributionYear) break;
    const taken = actualPriorYearDistributions.get(year);
    // A year in which nothing was taken needs an explicit 0; a year absent from the map is treated
    // as unknown.
    if (!isUsdCents(taken)) return 'missingPriorYearActualDistribution';
    missed -= taken;
  }
  return Math.max(0, missed);
}

/** To the nearest cent, halves up. */
function divideCentsRoundToCent(cents: number, divisor: number): number {
  // Dividing by a decimal becomes an integer ratio, which avoids floating-point error: for 24.6,
  // cents × 10 / 246, so 100,000 cents gives 4,065.
  const { coefficient, decimalPlaces } = decimalParts(divisor);
  return Number(
    exactCentProRataNearestHalfUp(BigInt(cents), 10n ** BigInt(decimalPlaces), coefficient),
  );
}
