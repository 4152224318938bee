import {
  claimAgeFromTotalMonths,
  claimFactorAtMonths,
  creditedAgeMonths,
  type MonthIndex,
  spouseReductionFactorAtAgeMonths,
} from './claimingArithmetic.ts';
import type { CreditCounts } from './creditCounts.ts';
import { currentSpouseMonthlyUnderFamilyMaximum } from './familyMaximum.ts';
import { maritalBenefitFor } from './maritalBenefits.ts';
import { survivorBenefitMonthly } from './survivorBenefit.ts';
import type { PersonFacts } from './yearClaims.ts';
import type {
  CoupleSite,
  FormerSpouseSite,
  OwnSite,
  SurvivorSite,
  YearSites,
} from './yearSites.ts';

/**
 * Counts of the months for which the earnings test gives credit at full retirement age. `own` is
 * keyed by person, the others by the source of the benefit.
 */
export interface WithheldMonths {
  readonly own: CreditCounts;
  readonly survivor: CreditCounts;
  readonly spouse: CreditCounts;
}

/** The benefits that the household is due in a month, in dollars of the plan's first year. */
export interface MonthComposition {
  /** What each person is due, by place in the household. Null for the dead. */
  readonly arrangements: readonly (Arrangement | null)[];
  /**
   * What each benefit in `YearSites.own` pays, in the same order. It is 0 if the person draws an
   * auxiliary benefit, because that includes the own one.
   */
  readonly siteDue: readonly number[];
}

export interface Arrangement {
  readonly total: number;
  /** The part of the total that is the own benefit. */
  readonly ownPart: number;
  /** Null if no benefit on another's record would raise the total. */
  readonly auxiliary: AuxiliaryBenefit | null;
}

/** A benefit on another's record. It is paid with the own one, in one sum, through one stream. */
interface AuxiliaryBenefit {
  readonly kind: 'spouse' | 'survivor';
  readonly sourceKey: string;
  /** The present spouse on whose record it is drawn. Null for a former or late spouse's record. */
  readonly workerId: string | null;
  /**
   * Months that the earnings test withholds from `periodStart` until `periodEnd` are credited at
   * `periodEnd`, which is full retirement age.
   */
  readonly periodStart: MonthIndex;
  readonly periodEnd: MonthIndex;
  readonly payingStreamId: string;
}

/**
 * Composes the months of a year, each once. Ask for them in order from January (0), because a
 * withheld month may change later ones. A composition is reused until a month in which something
 * begins.
 */
export function monthComposer(
  sites: YearSites,
  withheld: WithheldMonths,
): (month: number) => MonthComposition {
  const beginnings = beginningsOf(sites);
  const composed: MonthComposition[] = [];
  return (month) => {
    const known = composed[month];
    if (known !== undefined) return known;
    const before = beginnings.has(month) ? undefined : composed[month - 1];
    const composition = before ?? composeMonth(sites, withheld, month);
    composed[month] = composition;
    return composition;
  };
}

/** The months in which a benefit starts, or withheld months are credited. */
function beginningsOf({ year, people, own, formerSpouse, couple, survivor }: YearSites) {
  const months = new Set<number>();
  for (const { payableFrom } of own) months.add(payableFrom);
  for (const { records } of formerSpouse) {
    for (const { payableFrom } of records) months.add(payableFrom);
  }
  if (couple !== null) months.add(couple.payableFrom);
  if (survivor !== null) months.add(survivor.payableFrom);
  for (const { fraMonthIndex, survivorFraMonthIndex } of people) {
    months.add(fraMonthIndex - year * 12).add(survivorFraMonthIndex - year * 12);
  }
  return months;
}

/**
 * Offers people each kind of benefit in turn. A later kind replaces an earlier one only if it is
 * larger.
 */
function composeMonth(sites: YearSites, withheld: WithheldMonths, month: number): MonthComposition {
  const { people, own, formerSpouse, couple, survivor } = sites;
  const at = sites.year * 12 + month;
  const { siteDue, ownDue, ownActual } = ownBenefits(people, own, withheld, month, at);
  const arrangements = people.map(({ alive }, position): Arrangement | null => {
    const due = ownDue[position] ?? 0;
    return alive ? { total: due, ownPart: due, auxiliary: null } : null;
  });
  const offer = ({ position }: PersonFacts, { total, auxiliary }: Offer) => {
    if (total <= (arrangements[position]?.total ?? 0)) return;
    arrangements[position] = { total, ownPart: Math.min(ownDue[position] ?? 0, total), auxiliary };
  };

  for (const site of formerSpouse) {
    for (const benefit of formerSpouseOffers(site, sites, ownActual, withheld, at)) {
      offer(site.claim.person, benefit);
    }
  }
  if (couple !== null && month >= couple.payableFrom) {
    offer(couple.lower.person, currentSpouseOffer(couple, ownActual, withheld, at));
  }
  if (survivor !== null && month >= survivor.payableFrom) {
    offer(survivor.survivor.person, survivorOffer(survivor, ownActual, withheld, at));
  }

  own.forEach(({ claim }, index) => {
    if (arrangements[claim.person.position]?.auxiliary != null) siteDue[index] = 0;
  });
  return { arrangements, siteDue };
}

function ownBenefits(
  people: readonly PersonFacts[],
  own: readonly OwnSite[],
  withheld: WithheldMonths,
  month: number,
  at: MonthIndex,
) {
  const ownDue = people.map(() => 0);
  /**
   * Each person's own benefit, even after their death, because a survivor's benefit is measured by
   * it.
   */
  const ownActual = people.map(() => 0);
  const siteDue = own.map((site) => {
    const { position, alive } = site.claim.person;
    if (alive && month < site.payableFrom) return 0;
    const amount = ownMonthlyAt(site, withheld, at);
    ownActual[position] = (ownActual[position] ?? 0) + amount;
    if (!alive) return 0;
    ownDue[position] = (ownDue[position] ?? 0) + amount;
    return amount;
  });
  return { siteDue, ownDue, ownActual };
}

function ownMonthlyAt(
  { claim, fixedMonthly }: OwnSite,
  withheld: WithheldMonths,
  at: MonthIndex,
): number {
  if (fixedMonthly !== null) return fixedMonthly;
  const { id, fraMonthIndex, fraMonths, delayedCreditPct } = claim.person;
  const ageMonths = creditedAgeMonths(
    claim.claimMonths,
    withheld.own.get(id),
    at,
    fraMonthIndex,
    fraMonths,
  );
  return claim.pia * claimFactorAtMonths(ageMonths, fraMonths, delayedCreditPct);
}

interface Offer {
  readonly total: number;
  readonly auxiliary: AuxiliaryBenefit;
}

function formerSpouseOffers(
  { claim, claimAge, unmarriedFrom, records }: FormerSpouseSite,
  { year, gates }: YearSites,
  ownActual: readonly number[],
  withheld: WithheldMonths,
  at: MonthIndex,
): Offer[] {
  const { person, stream } = claim;
  const offers: Offer[] = [];
  for (const { record, sourceKey, entitlementMonths, payableFrom } of records) {
    if (at < year * 12 + payableFrom) continue;
    const survivorClaimMonths = creditedAgeMonths(
      entitlementMonths,
      withheld.survivor.get(sourceKey),
      at,
      person.survivorFraMonthIndex,
      person.survivorFraMonths,
    );
    const benefit = maritalBenefitFor(record, {
      claimantDob: person.dob,
      claimantClaimAge: claimAge,
      claimantOwnPiaMonthly: gates[person.position]?.pia ?? 0,
      claimantOwnActualMonthly: ownActual[person.position] ?? 0,
      claimantSpouseWithheldMonths: withheld.spouse.get(sourceKey),
      claimantSurvivorClaimAge: claimAgeFromTotalMonths(survivorClaimMonths),
      // Somebody born on January 1 reaches an age in December (20 CFR 404.2(c)(4)).
      claimantAge: Math.floor((at - person.zero) / 12),
      year,
      monthIndex: at,
      claimantIsSingle: unmarriedFrom !== null,
      ...(unmarriedFrom !== null &&
        Number.isFinite(unmarriedFrom) && { claimantUnmarriedFromMonthIndex: unmarriedFrom }),
    });
    if (benefit === null) continue;
    const isSurvivor = benefit.kind === 'survivor';
    offers.push({
      total: benefit.monthly,
      auxiliary: {
        kind: isSurvivor ? 'survivor' : 'spouse',
        sourceKey,
        workerId: null,
        periodStart: person.zero + entitlementMonths,
        periodEnd: isSurvivor ? person.survivorFraMonthIndex : person.fraMonthIndex,
        payingStreamId: stream.id,
      },
    });
  }
  return offers;
}

function currentSpouseOffer(
  site: CoupleSite,
  ownActual: readonly number[],
  withheld: WithheldMonths,
  at: MonthIndex,
): Offer {
  const { higher, lower, sourceKey, entitlementMonths } = site;
  const { dob, position, zero, fraMonths, fraMonthIndex } = lower.person;
  const ageMonths = creditedAgeMonths(
    entitlementMonths,
    withheld.spouse.get(sourceKey),
    at,
    fraMonthIndex,
    fraMonths,
  );
  return {
    total: currentSpouseMonthlyUnderFamilyMaximum({
      workerPiaMonthly: higher.pia,
      workerDob: higher.person.dob,
      ownPiaMonthly: lower.pia,
      ownActualMonthly: ownActual[position] ?? 0,
      spouseFactor: spouseReductionFactorAtAgeMonths(dob, ageMonths),
      familyMaximumMonthly:
        at < higher.person.fraMonthIndex
          ? (site.disabledFamilyMaximumMonthly ?? site.familyMaximumMonthly)
          : site.familyMaximumMonthly,
    }),
    auxiliary: {
      kind: 'spouse',
      sourceKey,
      workerId: higher.person.id,
      periodStart: zero + entitlementMonths,
      periodEnd: fraMonthIndex,
      payingStreamId: lower.stream.id,
    },
  };
}

function survivorOffer(
  site: SurvivorSite,
  ownActual: readonly number[],
  withheld: WithheldMonths,
  at: MonthIndex,
): Offer {
  const { survivor, deceased, sourceKey, entitlementMonths } = site;
  const { zero, survivorFraMonths, survivorFraMonthIndex } = survivor.person;
  const ageMonths = creditedAgeMonths(
    entitlementMonths,
    withheld.survivor.get(sourceKey),
    at,
    survivorFraMonthIndex,
    survivorFraMonths,
  );
  return {
    total: survivorBenefitMonthly({
      deceasedPiaMonthly: site.deceasedPia,
      deceasedActualMonthly: ownActual[deceased.position] ?? 0,
      deceasedEverReduced: site.deceasedEverReduced,
      survivorClaimAge: claimAgeFromTotalMonths(ageMonths),
      survivorFraMonths,
    }),
    auxiliary: {
      kind: 'survivor',
      sourceKey,
      workerId: null,
      periodStart: zero + entitlementMonths,
      periodEnd: survivorFraMonthIndex,
      payingStreamId: survivor.stream.id,
    },
  };
}
