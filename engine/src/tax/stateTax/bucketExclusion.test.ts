/*
 * Checks how much retirement income `bucketExclusion` takes out of a state's taxable income and
 * which facts it reports as missing. Cases start from a real state record whose retirement rules
 * are replaced, and each result is flattened to one list: the excluded amount, then the missing
 * facts.
 */
import { describe, expect, test } from 'vitest';
import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';
import { bucketExclusion } from './bucketExclusion.ts';
import { stateParamsFor } from './records/stateParams.ts';
import type { RetirementRule, StateRecord } from './records/stateRecord.ts';
import { distribution } from './testing/stateTaxYear.ts';

const capFrom65: RetirementRule = { kind: 'capped', capPerPerson: 20_000, minAge: 65 };

/**
 * Replaces only the retirement rules of the state's 2026 record. What else sets states apart, such
 * as the treatment of Roth conversions, stays. `rules` comes last so that a case can override
 * anything.
 */
function recordOf(code: string, rules: Partial<StateRecord> = {}): StateRecord {
  const record = stateParamsFor(code, 2026);
  if (record === undefined) throw new Error(`no record for ${code}`);
  return {
    ...record,
    retirementPrivate: capFrom65,
    retirementPublic: capFrom65,
    retirementRuleShared: true,
    ...rules,
  };
}

function excluded(
  record: StateRecord,
  rows: readonly RetirementDistributionFact[],
  { agesAlive = [67, 60], militaryTotal = 0 } = {},
) {
  const { taxableIncomeDelta, warnings } = bucketExclusion(record, rows, agesAlive, militaryTotal);
  // Subtracting from 0 avoids the -0 that a unary minus would make of a delta of 0;
  // `toStrictEqual` tells -0 from 0.
  return [0 - taxableIncomeDelta, ...warnings.flatMap(({ missingFacts }) => missingFacts)];
}

const pension = (facts: Partial<RetirementDistributionFact>) =>
  distribution({
    sourceKind: 'ordinaryPrivatePension',
    federallyIncludedAmount: 15_000,
    recipientAgeYears: 66,
    ...facts,
  });
const publicPension = pension({ sourceKind: 'stateLocalPublic', federallyIncludedAmount: 10_000 });
const younger = pension({ ownerPersonId: 'bob', recipientAgeYears: 64 });

describe('retirement income is excluded', () => {
  // The first two cases differ in sharing: 15,000 + 10,000 is cut to the cap of 20,000, but stays
  // 25,000 when each bucket has its own rule. In Michigan the 67-year-old in `agesAlive` opens the
  // cap for a payee aged 64.
  test.each([
    ['under one cap for both buckets', recordOf('KY'), [pension({}), publicPension], [20_000]],
    [
      'under a rule for each bucket',
      recordOf('KY', { retirementPublic: { kind: 'full' }, retirementRuleShared: false }),
      [pension({}), publicPension],
      [25_000],
    ],
    ['for the recipients who are old enough', recordOf('KY'), [pension({}), younger], [15_000]],
    ['in Michigan by who is alive, not by who is paid', recordOf('MI'), [younger], [15_000]],
    [
      'not where one person’s rows stand on both sides of the gate',
      recordOf('KY'),
      [pension({}), pension({ recipientAgeYears: 64.5 })],
      [0, 'recipientAgeYears'],
    ],
    [
      'not without a recipient',
      recordOf('KY'),
      [pension({ ownerPersonId: ' ' })],
      [0, 'ownerPersonId'],
    ],
  ])('%s', (_, record, rows, expected) => {
    expect(excluded(record, rows)).toStrictEqual(expected);
  });

  test('under a cap that military pay has used in part', () => {
    // The cap applies to 15,000 plus the 10,000 of military pay, and the military part is then
    // taken off again: 20,000 - 10,000 = 10,000.
    const record = recordOf('KY', {
      militaryRetirementExclusion: { byAge: [{ minAge: 0 }], reducesGeneralCap: true },
    });
    expect(excluded(record, [pension({})], { militaryTotal: 10_000 })).toStrictEqual([10_000]);
  });

  // Of 30,000, Maine leaves out the whole conversion of 20,000 and New York only the 15,000
  // converted before 59½. Pennsylvania reaches 30,000 as 20,000 exempt plus 10,000 under the rule.
  test.each([
    ['ME', 10_000],
    ['NY', 15_000],
    ['PA', 30_000],
    ['KY', 30_000],
  ])('with a Roth conversion as %s sees it', (code, expected) => {
    const conversion = distribution({
      federallyIncludedAmount: 30_000,
      rothConversionAmount: 20_000,
      rothConversionAmountAtAge59HalfOrOlder: 5_000,
    });
    const record = recordOf(code, { retirementPrivate: { kind: 'full' } });
    expect(excluded(record, [conversion])).toStrictEqual([expected]);
  });

  test('in Pennsylvania, as far as it is a Roth conversion, at an unknown age too', () => {
    const conversion = distribution({
      federallyIncludedAmount: 30_000,
      rothConversionAmount: 20_000,
      recipientAgeKnown: false,
    });
    // The exempt 20,000 is added before the age check. The other 10,000 falls under a rule from
    // age 65 and is left out with a warning.
    expect(excluded(recordOf('PA'), [conversion])).toStrictEqual([20_000, 'recipientAgeYears']);
  });
});
