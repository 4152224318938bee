/*
 * Tests the plan from which new plans start, and the two functions that remove filing sources from
 * a plan in place. Each case builds its own plan, because those functions change their argument.
 */
import { describe, expect, it } from 'vitest';
import {
  clearRetirementActionAnnualTaxFactsForOwners,
  createEmptyPlan,
  discardRetirementActionAnnualTaxFacts,
} from './emptyPlan.ts';
import { parsePlan } from './parsePlan.ts';
import type { Plan } from './planSchema.ts';

describe('an empty plan', () => {
  it('is sound as it is', () => {
    const plan = createEmptyPlan();
    // Comparing the texts also compares the order of the keys, which `toEqual` would ignore.
    expect(JSON.stringify(parsePlan(plan))).toBe(JSON.stringify({ ok: true, plan }));
    expect(plan.id).not.toBe(createEmptyPlan().id);
  });

  it('takes its ids, person first, its instant and its name from the caller', () => {
    // Handed out in the order of the calls, so this pins that the person's id is drawn before the
    // plan's.
    const ids = ['id 1', 'id 2'];
    const plan = createEmptyPlan({
      name: 'Imported',
      newId: () => ids.shift() ?? '',
      // Months count from 0, so 6 is July.
      now: () => new Date(Date.UTC(2026, 6, 1)),
    });
    expect(plan).toMatchObject({
      id: 'id 2',
      name: 'Imported',
      createdAtIso: '2026-07-01T00:00:00.000Z',
      updatedAtIso: '2026-07-01T00:00:00.000Z',
      household: { people: [{ id: 'id 1' }] },
    });
  });
});

describe('filing sources that went stale', () => {
  type Facts = NonNullable<Plan['retirementActionAnnualTaxFacts']>;
  // The records hold only the owner, the one member that clearing reads; the cast stands in for
  // the rest.
  const plan = (...owners: string[]): Plan => {
    const ownedNonRothIraAnnualFilingSourceRecords = owners.map((ownerPersonId) => ({
      ownerPersonId,
    })) as Facts['ownedNonRothIraAnnualFilingSourceRecords'];
    return {
      ...createEmptyPlan(),
      retirementActionAnnualTaxFacts: { ownedNonRothIraAnnualFilingSourceRecords },
    };
  };

  // Covers some records left, an owner without records, no owners at all, and none left.
  it.each([
    [['ann'], ['ben', 'ben']],
    [['eve'], ['ann', 'ben', 'ann', 'ben']],
    [[], ['ann', 'ben', 'ann', 'ben']],
    [['ben', 'ann', 'ben'], undefined],
  ])('of %j leave those of %j', (cleared, left) => {
    const edited = plan('ann', 'ben', 'ann', 'ben');
    clearRetirementActionAnnualTaxFactsForOwners(edited, cleared);
    const facts = edited.retirementActionAnnualTaxFacts;
    expect(
      facts?.ownedNonRothIraAnnualFilingSourceRecords.map(({ ownerPersonId }) => ownerPersonId),
    ).toEqual(left);
    // `in` tells a deleted key from one that holds undefined.
    expect('retirementActionAnnualTaxFacts' in edited).toBe(left !== undefined);
  });

  it('can all be taken out', () => {
    const edited = plan('ann');
    discardRetirementActionAnnualTaxFacts(edited);
    expect('retirementActionAnnualTaxFacts' in edited).toBe(false);
  });
});
