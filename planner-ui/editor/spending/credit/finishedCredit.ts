/*
 * Turns a draft of credit details into contracts that a plan can store, or into the first reason
 * why it cannot be recorded. The two answers about income are checked first, because both kinds of
 * contract contain them. Then the premium basis decides: stated premiums lead to a single contract
 * with the tax family and its monthly premiums, and another basis gives one short contract for
 * each year of the range.
 */
import type {
  AcaCharacterizedAmount,
  AcaStatedYearContract,
  AcaYearContract,
} from '#engine/model/acaYearContracts.ts';
import type { Plan } from '#engine/model/plan.ts';
import { insurablePeople, peopleOnReturn, premiumsOf, regionOf } from './coveredPeople.ts';
import type { CreditDraft, DraftAmount, DraftDependent, MonthlyPremium } from './creditDraft.ts';

type FinishedCredit =
  | { readonly ok: true; readonly contracts: readonly AcaYearContract[] }
  | { readonly ok: false; readonly reason: string };

type ReturnFacts = Pick<
  AcaYearContract,
  'taxExemptInterest' | 'foreignExclusionAddback' | 'assertions'
>;

/**
 * The contracts that the plan stores for a draft, or the reason why the draft cannot be recorded.
 */
export function finishedCredit(draft: CreditDraft, plan: Plan): FinishedCredit {
  const { firstYear, lastYear, premiumBasis, assertions } = draft;
  const taxExemptInterest = answeredAmount(draft.taxExemptInterest);
  if (!taxExemptInterest) return refused('Say whether there is tax-exempt interest, and how much.');
  const foreignExclusionAddback = answeredAmount(draft.foreignExclusionAddback);
  if (!foreignExclusionAddback) {
    return refused('Say whether there is excluded foreign income, and how much.');
  }
  const facts = { taxExemptInterest, foreignExclusionAddback, assertions };
  // This comes before the check of the range because a contract with stated premiums covers
  // `firstYear` alone, so `lastYear` plays no part in it.
  if (premiumBasis === 'stated') return withActualPremiums(draft, plan, facts);
  if (lastYear < firstYear) return refused('The last year cannot be before the first.');
  // Both ends count, hence the `+ 1`: 2026 to 2028 gives a length of 3 and the years 2026, 2027
  // and 2028.
  const contracts = Array.from({ length: lastYear - firstYear + 1 }, (_, index) => ({
    year: firstYear + index,
    premiumBasis,
    ...facts,
  }));
  return { ok: true, contracts };
}

const refused = (reason: string): FinishedCredit => ({ ok: false, reason });

/**
 * Null means that the question is still open: no state is chosen, or the state is `known` but the
 * amount is missing or negative. A known 0 is an answer. Other states drop the amount, so a number
 * left in the draft is not stored.
 */
function answeredAmount({ state, amount }: DraftAmount): AcaCharacterizedAmount | null {
  if (state === '') return null;
  if (state !== 'known') return { state, amount: null };
  return amount === null || amount < 0 ? null : { state, amount };
}

function withActualPremiums(draft: CreditDraft, plan: Plan, facts: ReturnFacts): FinishedCredit {
  const { firstYear: year, dependents } = draft;
  const people = peopleOnReturn(plan, year);
  // After this check there is at least one person, so the family below has a primary member.
  if (people.length === 0) return refused(`This plan ends before ${year}.`);
  if (!dependents.every(hasIncomeThatCounts)) {
    return refused('Enter the income of each dependent who must file a return.');
  }
  const coveredMembers = coveredMembersOf(draft, plan);
  if (coveredMembers.length === 0) {
    return refused('Enter the monthly premiums of everyone who is covered.');
  }
  // The order of `people` matters: the first becomes the primary member, and anyone after that a
  // spouse.
  const contract: AcaStatedYearContract = {
    year,
    premiumBasis: 'stated',
    fplRegion: regionOf(draft, plan),
    taxFamilyMembers: [
      ...people.map(({ id }, index) => ({
        personId: id,
        relationship: index === 0 ? ('primary' as const) : ('spouse' as const),
        requiredToFile: 'required' as const,
        magi: 0,
      })),
      ...dependents.map(({ personId, requiredToFile, magi }) => ({
        personId,
        relationship: 'dependent' as const,
        requiredToFile,
        magi: magi ?? 0,
      })),
    ],
    coveredMembers,
    ...facts,
  };
  return { ok: true, contracts: [contract] };
}

/**
 * Whether the dependent's income is entered or not needed. It is needed only for dependents who
 * must file a tax return.
 */
const hasIncomeThatCounts = ({ requiredToFile, magi }: DraftDependent): boolean =>
  requiredToFile !== 'required' || (magi !== null && magi >= 0);

/** The people who have a premium in at least one month. */
function coveredMembersOf(draft: CreditDraft, plan: Plan): AcaStatedYearContract['coveredMembers'] {
  return insurablePeople(draft, plan).flatMap((person) => {
    const premiums = premiumsOf(draft, person);
    // This also holds for an empty list, so a person without any entries is left out too.
    if (premiums.every(({ premium }) => premium === 0)) return [];
    // A benchmark in a month without a premium would cost the whole year its credit.
    const yearOf = (member: keyof MonthlyPremium) =>
      Array.from({ length: 12 }, (_, month) =>
        premiums[month]?.premium ? premiums[month][member] : 0,
      );
    // With a premium of 400 and a benchmark of 500 in January alone, the lists are 400 and 500,
    // each followed by eleven zeros.
    return {
      personId: person.personId,
      enrollmentPremiumByMonth: yearOf('premium'),
      slcspBenchmarkPremiumByMonth: yearOf('benchmark'),
    };
  });
}
