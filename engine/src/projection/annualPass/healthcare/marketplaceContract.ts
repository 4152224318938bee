/*
 * Brings a plan's marketplace contract for a year into one shape with members and monthly premiums
 * filled in. A contract based on the plan's premium field takes its region, tax family and
 * premiums from the household, while a stated one keeps its own facts except for the premiums of
 * people who have died. The marketplace months per person must be worked out beforehand.
 */
import type { AcaStatedYearContract, AcaYearContract } from '../../../model/acaYearContracts.ts';
import { stateForYear } from '../../../model/household.ts';
import { fplRegionForState } from '../../../params/lookups.ts';
import type { PersonYear, RunFacts, YearFacts } from '../yearFacts.ts';

/** A year's marketplace facts with everything filled in that follows from the plan. */
export type EffectiveAcaYearContract = Omit<AcaStatedYearContract, 'premiumBasis'> & {
  readonly premiumBasis: 'stated' | 'premiumField';
};

export interface MarketplaceYear
  extends Pick<RunFacts, 'plan' | 'canonicalPeople'>,
    Pick<YearFacts, 'year' | 'peopleStates' | 'stateOf'> {
  /**
   * Counted from January, so 6 means January to June. A person without an entry has none.
   */
  readonly marketplaceMonthsByPerson: ReadonlyMap<string, number>;
  /** The factor by which healthcare costs have grown since the projection's first year. */
  readonly healthInflFactor: number;
}

export function effectiveAcaYearContract(
  contract: AcaYearContract,
  market: MarketplaceYear,
): EffectiveAcaYearContract {
  return contract.premiumBasis === 'premiumField'
    ? contractFromPremiumField(contract, market)
    : withoutTheDead(contract, market);
}

function contractFromPremiumField(
  { year, taxExemptInterest, foreignExclusionAddback, assertions }: AcaYearContract,
  market: MarketplaceYear,
): EffectiveAcaYearContract {
  const { plan, marketplaceMonthsByPerson } = market;
  const premium = plan.expenses.healthcare.pre65MonthlyPremiumPerPerson * market.healthInflFactor;
  // The first living person becomes 'primary' and anybody after that 'spouse', so a survivor moves
  // up to 'primary' when the first person has died.
  return {
    year,
    premiumBasis: 'premiumField',
    fplRegion: fplRegionForState(stateForYear(plan.household, market.year)),
    taxFamilyMembers: livingInCanonicalOrder(market).map(({ personId }, index) => ({
      personId,
      relationship: index === 0 ? 'primary' : 'spouse',
      requiredToFile: 'required',
      magi: 0,
    })),
    coveredMembers: market.peopleStates.flatMap(({ personId }) => {
      const months = marketplaceMonthsByPerson.get(personId) ?? 0;
      if (months === 0) return [];
      // With 6 months, positions 0 to 5 hold the premium and 6 to 11 hold zero. The same list
      // serves as enrollment premium and benchmark, so the two are equal in every month.
      const byMonth = Array.from({ length: 12 }, (_, month) => (month < months ? premium : 0));
      return { personId, enrollmentPremiumByMonth: byMonth, slcspBenchmarkPremiumByMonth: byMonth };
    }),
    taxExemptInterest,
    foreignExclusionAddback,
    assertions,
  };
}

export function livingInCanonicalOrder({
  canonicalPeople,
  stateOf,
}: Pick<MarketplaceYear, 'canonicalPeople' | 'stateOf'>): PersonYear[] {
  return canonicalPeople.map(({ id }) => stateOf(id)).filter(({ alive }) => alive);
}

const NO_PREMIUMS = Array.from({ length: 12 }, () => 0);

/** Removes the premiums of people who are no longer alive. */
function withoutTheDead(
  contract: AcaStatedYearContract,
  { peopleStates }: MarketplaceYear,
): EffectiveAcaYearContract {
  // Somebody who is not in the household does not count as dead, so their premiums stay in the
  // contract.
  const hasDied = (id: string) =>
    peopleStates.some(({ personId, alive }) => personId === id && !alive);
  // Members who died stay listed with twelve zeros, and the tax family is left as stated. The
  // plan's own contract is copied, not changed.
  return {
    ...contract,
    premiumBasis: 'stated',
    coveredMembers: contract.coveredMembers.map((member) =>
      hasDied(member.personId)
        ? {
            ...member,
            enrollmentPremiumByMonth: NO_PREMIUMS,
            slcspBenchmarkPremiumByMonth: NO_PREMIUMS,
          }
        : member,
    ),
  };
}
