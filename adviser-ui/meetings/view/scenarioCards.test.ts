import { expect, test } from 'vitest';
import { exampleOf } from '#planner-ui/examples/testing/exampleOf.ts';
import { buildMeetingScenarioCards } from './scenarioCards.ts';

const NOW = '2026-05-04T10:00:00.000Z';

test('a card that a household cannot choose says why, and stays in its place', () => {
  const proposal = exampleOf('example-couple');
  const { people } = proposal.household;
  const retired = {
    ...proposal,
    household: {
      ...proposal.household,
      people: people.map((person) => ({ ...person, retirementAge: null })),
    },
  };
  const cards = buildMeetingScenarioCards(retired, 2026, NOW);
  expect(cards.map(({ id }) => id)).toEqual([
    'current',
    'retire-earlier',
    'spending-up',
    'claim-at-70',
    'roth-window',
    'return-three',
  ]);
  const [current, earlier, ...others] = cards;
  expect(current?.plan).toBe(retired);
  expect(earlier).toMatchObject({ plan: null, patch: null, operationPaths: [] });
  expect(earlier?.issues).toEqual([
    'Add a retirement age to the household before using this lever.',
  ]);
  expect(others.filter(({ plan }) => plan !== null)).not.toEqual([]);
});

test('conversions are for the three years after this one, and the same however often they are made', () => {
  const proposal = exampleOf('example-couple');
  const rothOf = () =>
    buildMeetingScenarioCards(proposal, 2026, NOW).find(({ id }) => id === 'roth-window');
  const card = rothOf();
  expect(card?.label).toBe('$30k Roth conversions, 2027-2029');
  const { rothConversion } = card?.plan?.strategies ?? {};
  expect(rothConversion).toMatchObject({
    mode: 'manual',
    conversions: [2027, 2028, 2029].map((year) => ({ year, amount: 30_000 })),
  });
  expect(rothOf()).toEqual(card);
});
