/*
 * Checks how accounts that became a spouse's own pay for each other's required distributions, and
 * what each must still give. Rows are built backwards from the requirement they should have, share
 * one pool key, and go through the planner in one call, so that a surplus can move between them.
 * Answers are compared in the order of the rows. The year of death has its own test.
 */
import { expect, test } from 'vitest';
import { packForYear } from '../../params/packForYear.ts';
import { type ElectionYearRow, planElectionYearOwnerRmdDraws } from './electionYearDraws.ts';

const { pack } = packForYear(2026);

/** A row whose owner must take `required`: at 75, a balance is divided by 24.6. */
const ofRequirement = (required: number, changes: Partial<ElectionYearRow> = {}) => ({
  accountType: 'traditional' as const,
  priorYearEndBalance: required * 24.6,
  birthYear: 1951,
  ageAttained: 75,
  isDeathYear: false,
  alreadyDistributedQualifying: 0,
  poolKey: 'pool',
  poolSharedQualifying: 0,
  liveBalance: 100_000,
  ...changes,
});

type Answer = [required: number, credited: number, unpaid: number, take: number];

test.each<[string, ReturnType<typeof ofRequirement>[], Answer[]]>([
  [
    'what one took too much pays for the next',
    [ofRequirement(4_000, { alreadyDistributedQualifying: 9_000 }), ofRequirement(6_000)],
    [
      [4_000, 4_000, 0, 0],
      [6_000, 5_000, 1_000, 1_000],
    ],
  ],
  [
    'and for the one before',
    [ofRequirement(6_000), ofRequirement(4_000, { alreadyDistributedQualifying: 4_500 })],
    [
      [6_000, 500, 5_500, 5_500],
      [4_000, 4_000, 0, 0],
    ],
  ],
  [
    'what all took together counts once, and raises the balance that it left',
    [
      ofRequirement(1_000, { poolSharedQualifying: 2_460 }),
      ofRequirement(1_000, { poolSharedQualifying: 2_460 }),
    ],
    [
      [1_100, 1_460, 0, 0],
      [1_000, 1_000, 0, 0],
    ],
  ],
  [
    'an account gives no more than it holds, and nothing below a cent',
    [ofRequirement(4_000, { liveBalance: 300 }), ofRequirement(0.004)],
    [
      [4_000, 0, 4_000, 300],
      [0.004, 0, 0.004, 0],
    ],
  ],
  [
    'no owner has to take anything from a Roth account',
    [ofRequirement(4_000, { accountType: 'roth' } as Partial<ElectionYearRow>)],
    [[0, 0, 0, 0]],
  ],
])('%s', (_, rows, answers) => {
  const draws = planElectionYearOwnerRmdDraws(
    pack,
    rows.map((row, index) => ({ ...row, accountId: `${index}` })),
  );
  expect(draws.every((draw) => draw.suppressInheritedForcedTake)).toBe(true);
  // Multiplying by 24.6 and dividing again can leave a tiny floating-point remainder, hence the
  // rounding before the exact comparison.
  expect(
    draws.map((draw) =>
      [
        draw.ownerRequiredAmount,
        draw.alreadyDistributedQualifying,
        draw.unpaidAmount,
        draw.takeAmount,
      ].map((amount) => Number(amount.toFixed(6))),
    ),
  ).toEqual(answers);
});

// The requirement is 0 as for a Roth account, but here the distribution as an inherited account
// must not be skipped, because no owner's distribution replaces it.
test('the year of the death still asks for what the decedent had to take', () => {
  const row = { ...ofRequirement(4_000), accountId: 'ira', isDeathYear: true };
  expect(planElectionYearOwnerRmdDraws(pack, [row])).toMatchObject([
    { ownerRequiredAmount: 0, takeAmount: 0, suppressInheritedForcedTake: false },
  ]);
});
