import { describe, expect, it } from 'vitest';
import type { ProjectionResult } from '../projection/simulate/simulatePlan.ts';
import { RETIRED_HOUSEHOLDS } from '../projection/testing/retiredHouseholds.ts';
import { contextOf } from './testing/withheldSchedule.ts';
import { buildAcaActionabilityVeto } from './vetoes.ts';

const { baselineResult: sound } = contextOf(RETIRED_HOUSEHOLDS.single);

/** The projection with years whose premium tax credit cannot be calculated, for one reason each. */
const unpriced = (reasons: Readonly<Record<number, string>>): ProjectionResult => ({
  ...sound,
  years: sound.years.map((year) => {
    const code = reasons[year.year];
    const aca = { readiness: 'nonActionable', supportCodes: [code] } as unknown as typeof year.aca;
    return code && aca ? { ...year, aca } : year;
  }),
});

describe('a marketplace credit without a price', () => {
  it('in the plan itself vetoes everything, even where nothing improves', () => {
    const baseline = unpriced({ 2027: 'missing-year-contract' });
    const candidates = [
      { id: 'better', improves: true, result: unpriced({ 2027: 'x', 2028: 'a', 2029: 'b' }) },
      { id: 'worse', improves: false, result: unpriced({ 2030: 'c' }) },
    ];
    expect(buildAcaActionabilityVeto(baseline, [], null)).toEqual({
      baselineNonActionableYears: [2027],
      candidateNonActionableYears: [],
      supportCodes: ['missing-year-contract'],
      vetoedCandidateIds: [],
      vetoedMilp: false,
    });
    expect(
      buildAcaActionabilityVeto(baseline, candidates, { improves: true, result: sound }),
    ).toMatchObject({
      candidateNonActionableYears: [2028, 2029],
      supportCodes: ['a', 'b', 'missing-year-contract', 'x'],
      vetoedCandidateIds: ['better'],
      vetoedMilp: true,
    });
  });

  it('that only conversions cause vetoes those, unless a sound schedule improves too', () => {
    const blocked = {
      id: 'blocked',
      improves: true,
      result: unpriced({ 2029: 'tax-year-parameters-unsupported', 2030: 'missing-year-contract' }),
    };
    expect(buildAcaActionabilityVeto(sound, [blocked], null)).toEqual({
      baselineNonActionableYears: [],
      candidateNonActionableYears: [2029, 2030],
      supportCodes: ['missing-year-contract', 'tax-year-parameters-unsupported'],
      vetoedCandidateIds: ['blocked'],
      vetoedMilp: false,
    });
    const other = { id: 'sound', improves: true, result: sound };
    expect(buildAcaActionabilityVeto(sound, [blocked, other], null)).toBeNull();
    expect(buildAcaActionabilityVeto(sound, [{ ...blocked, improves: false }], null)).toBeNull();
  });
});
