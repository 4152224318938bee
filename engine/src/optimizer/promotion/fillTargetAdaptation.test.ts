/*
 * Checks how a generated "fill to target" candidate and a list of conversion intents become a
 * candidate with named conversions. One group covers the order and identity of the resulting
 * actions, and the others cover what is refused: faulty intents, candidates that differ from what
 * the generator makes, and plans with actions of an older kind. Most tests change one thing in a
 * valid fill or intent and compare the kind and field of the issues.
 */
import { describe, expect, it } from 'vitest';
import type { DecisionCandidate } from '../../decisions/candidate.ts';
import type { JsonRecord } from '../../foundation/jsonValues.ts';
import { asAccountId, asPersonId, asPositiveUsdCents } from '../../model/fieldKinds.ts';
import type { Plan } from '../../model/planSchema.ts';
import { householdPlan } from '../../projection/simulate/testing/projected.ts';
import { RETIRED_HOUSEHOLDS } from '../../projection/testing/retiredHouseholds.ts';
import { contextOf, fillOf } from '../testing/withheldSchedule.ts';
import type { ConversionIntent } from '../types/promotion.ts';
import { adaptFillTargetRothConversionGeneratorCandidate as adapt } from './fillTargetAdaptation.ts';

/**
 * The year in the id is excluded: this fill ends in 2029, as the expectations below show.
 */
const fill = fillOf(contextOf(RETIRED_HOUSEHOLDS.single), 'bracket-12-until-2030');

/**
 * A valid intent for Ann in 2027. The person and year also shape the date and the account ids, so
 * changing them keeps the intent consistent. The changes are spread last, so a test can still
 * force a mismatch, such as a date outside the year.
 */
const intent = (changes: Partial<ConversionIntent> = {}): ConversionIntent => {
  const { personId = 'ann', year = 2027 } = changes;
  // In cents, so 10,000 dollars.
  const requestedAmount = asPositiveUsdCents(1_000_000);
  return {
    kind: 'rothConversion',
    year,
    executionDate: `${year}-12-31`,
    executionSequence: 1,
    requestedAmount,
    personId: asPersonId(personId),
    provenance: { source: 'generator', sourceId: fill.id },
    sourceAllocations: [{ sourceAccountId: asAccountId(`${personId}-ira`), requestedAmount }],
    destinationRothAccountId: asAccountId(`${personId}-roth`),
    taxFunding: { kind: 'noneExpected' },
    ...changes,
  };
};

/**
 * An adapted candidate gives an empty list, so a test that expects an issue fails if nothing is
 * refused.
 */
const issuesOf = (
  plan: Plan,
  candidate: DecisionCandidate,
  intents: readonly ConversionIntent[],
): string[] => {
  const adaptation = adapt(plan, candidate, intents);
  return adaptation.status === 'blocked'
    ? adaptation.issues.map(({ kind, field }) => `${kind} ${field}`)
    : [];
};

describe('a fill becomes named conversions', () => {
  // Deliberately out of order: Cleo is second in 2027, Ben is first in 2027, and Ben's conversion
  // of 2026 comes last.
  const couple = [
    intent({ personId: asPersonId('cleo'), executionSequence: 2 }),
    intent({ personId: asPersonId('ben') }),
    intent({ personId: asPersonId('ben'), year: 2026 }),
  ];

  it('in the order of their days, whatever the order in which they are given', () => {
    const adaptation = adapt(RETIRED_HOUSEHOLDS.couple, fill, couple);
    // The whole adaptation is compared, so neither the order nor the generated ids may depend on
    // an intent's position in the list.
    expect(adapt(RETIRED_HOUSEHOLDS.couple, fill, couple.toReversed())).toEqual(adaptation);
    if (adaptation.status !== 'adapted') throw new Error(JSON.stringify(adaptation.issues));
    const { candidate, exploratorySourceProvenance } = adaptation;
    // The fill's own mode becomes `none`, so the named conversions replace the fill instead of
    // adding to it.
    expect(candidate).toMatchObject({
      source: 'heuristic',
      label: `Explicit schedule after exploring: ${fill.label}`,
      planPatch: {
        strategies: {
          rothConversion: { mode: 'none' },
          retirementActions: [
            { year: 2026, personId: 'ben' },
            { year: 2027, personId: 'ben' },
            { year: 2027, personId: 'cleo' },
          ],
        },
      },
    });
    expect(exploratorySourceProvenance).toMatchObject({
      generatorId: 'roth-fill-to-target',
      exploratoryCandidateId: fill.id,
      strategyContext: { targetValue: 12, endYear: 2029 },
      metadataContext: null,
    });
  });

  it('unless two of them have one place in the year, or are the same', () => {
    // Cleo's and Ben's intents of 2027 now share both the day and the sequence number.
    const [late, early] = couple.map((one) => ({ ...one, executionSequence: 1 }));
    if (!late || !early) throw new Error('there are no intents');
    // Here the ids differ, so the clash shows up in the plan's list of actions, and the path
    // points there and not at `intents`.
    expect(issuesOf(RETIRED_HOUSEHOLDS.couple, fill, [late, early])).toEqual([
      'invalidConversionIntent plan.strategies.retirementActions.1.executionSequence',
    ]);
    // The same intent twice yields the same ids. The second is blamed, and the shared place in the
    // year is not reported as well.
    expect(issuesOf(RETIRED_HOUSEHOLDS.couple, fill, [early, early])).toEqual([
      'generatedIdentityCollision intents.1.actionId',
      'generatedIdentityCollision intents.1.allocationId',
    ]);
  });
});

describe('an intent is refused', () => {
  // Each row expects exactly one issue. The intent of 2031 also lies after the fill's last year,
  // but only its date is reported. In the row with two intents the first is valid, so the index
  // must be 1.
  it.each<[string, readonly ConversionIntent[], string]>([
    ['where there is none', [], 'intents'],
    [
      'with a day of another year',
      [intent({ year: 2031, executionDate: '2030-12-31' })],
      'intents.0.executionDate',
    ],
    ['after the candidate’s years', [intent(), intent({ year: 2030 })], 'intents.1.year'],
    [
      'that another candidate brought',
      [intent({ provenance: { source: 'generator', sourceId: 'bracket-12' } })],
      'intents.0.provenance',
    ],
  ])('%s', (_what, intents, field) => {
    expect(issuesOf(RETIRED_HOUSEHOLDS.single, fill, intents)).toEqual([
      `invalidConversionIntent ${field}`,
    ]);
  });

  it('by whoever gives it its ids', () => {
    // Ben does not belong to the single household. Only the first issue is compared, as his
    // accounts may raise more.
    const [issue] = issuesOf(RETIRED_HOUSEHOLDS.single, fill, [
      intent({ personId: asPersonId('ben') }),
    ]);
    expect(issue).toBe('missingIdentity intents.0.personId');
  });
});

/**
 * Replaces the whole patch, because the tests merge candidates one level deep. That is why the
 * fill's other members are repeated here.
 */
const withStrategy = (changes: JsonRecord): Partial<DecisionCandidate> => ({
  planPatch: {
    strategies: {
      rothConversion: {
        mode: 'fillToTarget',
        target: 'topOfBracket',
        targetValue: 12,
        startYear: 2026,
        endYear: 2029,
        ...changes,
      },
    },
  },
});

describe('only what the generator makes can be adapted', () => {
  // The field shows which check refuses the candidate, and `$` stands for the candidate as a
  // whole. In the row with rate 10 the id is changed to match, so the rate itself is at fault.
  // Changed words are reported under `label` even if it is the explanation that differs.
  it.each<[string, Partial<DecisionCandidate>, string]>([
    ['a schedule of its own', { conversions: [] }, '$'],
    [
      'another reason',
      { retirementActionReadiness: { state: 'exploratoryNonActionable', reason: 'Not yet.' } },
      'retirementActionReadiness',
    ],
    ['another mode', withStrategy({ mode: 'none' }), 'planPatch.strategies.rothConversion'],
    ['a member more', withStrategy({ note: 1 }), 'planPatch.strategies.rothConversion'],
    [
      'a rate that no window has',
      { id: 'bracket-10-until-2030', ...withStrategy({ targetValue: 10 }) },
      'planPatch.strategies.rothConversion.target',
    ],
    [
      'another last year',
      withStrategy({ endYear: 2030 }),
      'planPatch.strategies.rothConversion.target',
    ],
    ['words of its own', { explanation: 'Because.' }, 'label'],
  ])('not %s', (_what, changes, field) => {
    // The intent is valid, so the issue can come only from the candidate.
    const issues = issuesOf(RETIRED_HOUSEHOLDS.single, { ...fill, ...changes }, [intent()]);
    expect(issues).toEqual([`invalidExploratoryCandidate ${field}`]);
  });

  // Unlike the changes above, extra metadata is no reason to refuse. It is carried along in the
  // provenance, which holds null where there is none.
  it('with what else a candidate carries', () => {
    const adaptation = adapt(RETIRED_HOUSEHOLDS.single, { ...fill, metadata: { rank: 1 } }, [
      intent(),
    ]);
    expect(adaptation).toMatchObject({
      exploratorySourceProvenance: { metadataContext: { rank: 1 } },
    });
  });
});

it('a plan whose actions name no accounts takes no others', () => {
  // This action gives a total for a year but names no person or account.
  const total = {
    actionId: 'old',
    kind: 'legacyAggregateRothConversion',
    year: 2028,
    requestedAmount: 100,
    provenance: { source: 'migration' },
  };
  const plan = householdPlan({ strategies: { retirementActions: [total] } });
  // The old action is of 2028 and the intent of 2027, so they are refused without sharing a year.
  // The path points at the action already in the plan.
  expect(issuesOf(plan, fill, [intent()])).toEqual([
    'nonCurrentRetirementActionSchedule plan.strategies.retirementActions.0',
  ]);
});
