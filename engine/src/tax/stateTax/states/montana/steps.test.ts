import { expect, test } from 'vitest';
import type { StateHouseholdFacts } from '../../../stateHouseholdFacts.ts';
import { recordOf } from '../../testing/retirementRelief.ts';
import { singleIn2026 } from '../../testing/stateTaxYear.ts';
import { montanaTaxWithLtcg } from './steps.ts';

// MCA 15-30-2103 for 2027: 4.7 % up to 65,000 and 5.4 % above; for long-term gain 3 % and 4.1 %.
test.each<[string, number, StateHouseholdFacts, number, readonly string[]]>([
  [
    'a gain that passes the threshold',
    80_000,
    { stateFilingStatus: 'single', montanaNetTaxableLtcg: 30_000 },
    // 50,000 of ordinary income, 15,000 of gain below the threshold and 15,000 above.
    2_350 + 450 + 615,
    [],
  ],
  [
    'the same for a head of household',
    80_000,
    { stateFilingStatus: 'headOfHousehold', montanaNetTaxableLtcg: 30_000 },
    2_350 + 900,
    [],
  ],
  [
    'a gain that deductions have reduced',
    10_000,
    { stateFilingStatus: 'single', montanaNetTaxableLtcg: 30_000 },
    300,
    [],
  ],
  [
    'a gain that nobody knows',
    80_000,
    { stateFilingStatus: 'single' },
    999,
    ['mt-ltcg-stack-incomplete'],
  ],
])('Montana’s tax on %s', (_, taxableIncome, householdFacts, tax, warnings) => {
  const priced = montanaTaxWithLtcg({
    record: recordOf('MT', 2027),
    input: { ...singleIn2026, year: 2027 },
    options: { householdFacts },
    taxableIncome,
    tax: 999,
  });
  expect(priced.tax).toBeCloseTo(tax, 9);
  expect(priced.warnings.map(({ code }) => code)).toStrictEqual(warnings);
});
