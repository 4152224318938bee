/*
 * Prices a TIPS ladder for the years between retirement and a delayed Social Security claim and
 * offers to add it to the plan. `openBridges` sizes a bridge per benefit and drops those that the
 * plan does not need. `findGapYears` adds up the rest, checks their cost against a single liquid
 * account and builds the card, and `withBridges` puts them into the patch beside the plan's own
 * ladders. The purchase is dated to the first projection year and charged to that same account.
 */
import { sumOf } from '../../foundation/sumOf.ts';
import { wholeDollars } from '../../foundation/wholeDollars.ts';
import type { Person } from '../../model/household.ts';
import type { TipsLadder } from '../../model/insuranceAndIncomeFloor.ts';
import type { Plan } from '../../model/planSchema.ts';
import { REAL_YIELD_CURVE_2026 } from '../../params/planningFigures.ts';
import { personRetirement } from '../../projection/householdRetirement.ts';
import { dobOfRecord } from '../../socialSecurity/claimingArithmetic.ts';
import { disabilityReplacesClaimAge } from '../../socialSecurity/disability.ts';
import { type BridgeSizing, sizeBridge } from '../bridgeSizing.ts';
import type { DetectorContext } from '../card.ts';
import { type Finding, previewableDetector } from '../detector.ts';
import { largestLiquidAccount } from './largestLiquidAccount.ts';
import { BRIDGE_FUNDING_MIN_FRACTION, MAX_YEARS_AHEAD } from './thresholds.ts';

/**
 * Offers a bond ladder for the years from retirement, at the earliest from 62, until a later Social
 * Security claim.
 */
export const ssBridgeGap = previewableDetector({
  id: 'ss-bridge-gap',
  category: 'social-security',
  version: 1,
  name: 'SS bridge gap',
  find: findGapYears,
});

function findGapYears({ plan, projection }: DetectorContext): Finding | null {
  const { startYear } = projection;
  const bridges = openBridges(plan, startYear);
  const funding = largestLiquidAccount(plan.accounts);
  const cost = sumOf(bridges.map(({ ladderCost }) => ladderCost));
  // Has to come before the first and last year are taken: `Math.min` of an empty list would be
  // `Infinity`.
  if (bridges.length === 0 || funding === undefined) return null;
  // One account has to hold this fraction of what the bridges cost together. Savings spread over
  // several accounts are not added up.
  if (funding.balance < cost * BRIDGE_FUNDING_MIN_FRACTION) return null;

  const firstYear = Math.min(...bridges.map((bridge) => bridge.startYear));
  const lastYear = Math.max(...bridges.map((bridge) => bridge.endYear));
  const price = wholeDollars(cost);
  // Adds the bridges as if they paid at the same time: two of 16,800 read as $33,600, even if one
  // of them ends a year earlier.
  const annual = `~${wholeDollars(sumOf(bridges.map(({ annualRealAmount }) => annualRealAmount)))}/yr`;
  return {
    title: 'Compare a TIPS bridge ladder for your Social Security gap years',
    rationale: `You delay Social Security but retire earlier, leaving ${firstYear}–${lastYear} without your benefit. A TIPS bridge ladder (≈${price} today) pays you the forgone age-62 benefit (${annual}, inflation-protected) until your claim starts, giving you the delayed claim's longevity insurance without the lifestyle gap.`,
    impact: {
      qualitative:
        'Preview the bridge against your full plan: guaranteed gap-year income and steadier withdrawals, at the cost of locking up liquid savings.',
    },
    confidence: 'medium',
    severity: 'attention',
    evidence: [
      { label: 'First Social Security gap year', value: String(firstYear), year: firstYear },
      { label: 'Last Social Security gap year', value: String(lastYear), year: lastYear },
      { label: 'TIPS bridge cost', value: price, year: startYear },
      { label: 'Approximate annual bridge income (all ladders combined)', value: annual },
    ],
    learnSlug: 'social-security-bridge',
    plannerRoute: 'income-floor',
    action: {
      kind: 'preview-scenario',
      scenarioName: 'Model a Social Security bridge ladder',
      patch: {
        incomeFloor: { ladders: withBridges(laddersOf(plan), bridges, startYear, funding.id) },
      },
    },
  };
}

/**
 * Keeps the person with the sizes, because the ladder's id and name are made from both the id and
 * the name of that person.
 */
interface PersonalBridge extends BridgeSizing {
  readonly person: Person;
}

/**
 * Bridges that start within `MAX_YEARS_AHEAD` years, for people who retire before their claim.
 * Leaves out a bridge if one ladder of the plan pays in all its years already.
 */
function openBridges(plan: Plan, startYear: number): PersonalBridge[] {
  const claims = plan.incomes.filter((income) => income.type === 'socialSecurity');
  // Goes by benefit, not by person, so someone who waits for two benefits can get two bridges.
  return claims.flatMap((income) => {
    const person = plan.household.people.find(({ id }) => id === income.personId);
    // Without `piaMonthly` there is no amount that a bridge could stand in for.
    if (person === undefined || income.piaMonthly === null) return [];
    // A disability benefit takes the place of the chosen claim age, so there is no wait to bridge.
    if (disabilityReplacesClaimAge(income, person)) return [];
    const retirement = personRetirement(plan, person, startYear);
    const bridge = sizeBridge({
      piaMonthly: income.piaMonthly,
      dob: dobOfRecord(person),
      claimAge: income.claimAge,
      currentYear: startYear,
      retirementYear: retirement.year,
      curve: REAL_YIELD_CURVE_2026,
    });
    // Null means that no gap year is left, for example with a claim at 62.
    if (bridge === null || bridge.startYear > startYear + MAX_YEARS_AHEAD) return [];
    // This person does not outlive the bridge.
    if (bridge.endYear >= retirement.lastYearAlive) return [];
    // Compares years, not amounts, and wants one ladder that spans the whole gap: 2026 to 2029
    // covers a bridge from 2027 to 2029, while two ladders that share those years do not.
    const isPaid = laddersOf(plan).some(
      (ladder) => ladder.startYear <= bridge.startYear && ladder.endYear >= bridge.endYear,
    );
    return isPaid ? [] : [{ ...bridge, person }];
  });
}

function withBridges(
  existing: readonly TipsLadder[],
  bridges: readonly PersonalBridge[],
  year: number,
  fundingAccountId: string,
): TipsLadder[] {
  // A copy, so that the plan's own list stays as it is. The patch carries the old ladders along
  // with the new ones.
  const ladders = [...existing];
  for (const { person, startYear, endYear, annualRealAmount } of bridges) {
    // If `ss-bridge-preview-ann` is taken, `ss-bridge-preview-ann-more` is tried next, and so on.
    // The search runs over the growing list, so it also sees bridges added in earlier rounds.
    let id = `ss-bridge-preview-${person.id}`;
    // The id may be taken: a person may wait for two benefits, or have a bridge that no longer
    // reaches the claim.
    while (ladders.some((ladder) => ladder.id === id)) id += '-more';
    ladders.push({
      id,
      name: `SS bridge (${person.name})`,
      purpose: 'bridge',
      startYear,
      endYear,
      annualRealAmount,
      purchase: { year, fundingAccountId },
    });
  }
  return ladders;
}

function laddersOf({ incomeFloor }: Plan): readonly TipsLadder[] {
  return incomeFloor?.ladders ?? [];
}
