import '#engine/params/testing/lawKnownIn2026.ts';
import { expect, test } from 'vitest';
import type { Person, SocialSecurityIncome } from '#engine/model/plan.ts';
import { resolvePia } from './resolvedPia.ts';

const bornIn = (year: number) => ({ dob: `${year}-06-15`, retirementAge: null }) as Person;
const earnings = [{ year: 2000, amount: 50_000 }];
const COLA_SENTENCE =
  "PIA uses the plan's COLA assumption for cost-of-living increases SSA has not yet announced";

test.each<[what: string, birthYear: number, stream: object, warning: string | null]>([
  ['an entered amount', 1960, { piaMonthly: 0, earnings }, null],
  ['nothing to go by', 1960, { earnings: [] }, 'No PIA entered and no earnings history.'],
  [
    'earnings under an older law',
    1910,
    { earnings },
    'Earnings history could not be used (eligibility_before_1979).',
  ],
  ['earnings whose tables and increases are published', 1955, { earnings }, null],
  [
    'a later start than the published increases',
    1963,
    { earnings },
    `${COLA_SENTENCE} (2026, 2027, 2028, 2029).`,
  ],
  [
    'tables and increases of the future',
    1966,
    { earnings },
    `PIA uses stand-in SSA tables for years beyond published data. ${COLA_SENTENCE} (2028, 2029).`,
  ],
])('says what a benefit rests on: %s', (_, birthYear, members, warning) => {
  const startYear = birthYear === 1955 ? 2026 : 2030;
  const stream = { piaMonthly: null, ...members } as SocialSecurityIncome;
  const resolved = resolvePia(bornIn(birthYear), stream, { startYear, colaAssumptionPct: 2.5 });
  expect(resolved.warning).toBe(warning);
  expect(resolved.detail !== null).toBe(resolved.piaMonthly !== null && stream.piaMonthly === null);
});
