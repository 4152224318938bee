import { expect, test } from 'vitest';
import { sampleConversion } from '../../../actions/testing/sampleRequests.ts';
import { createEmptyPlan } from '../../../model/emptyPlan.ts';
import type { FilingStatus } from '../../../tax/filingStatus.ts';
import type { PersonYear } from '../yearFacts.ts';
import { annualLinkedGroupOmissionIds, annualTaxUnitIdentityPhase } from './taxUnitIdentity.ts';

const { household } = createEmptyPlan({ name: 'Filing' });
const unitOf = (filingStatusForYear: FilingStatus, living: string[], months = 12) =>
  annualTaxUnitIdentityPhase({
    year: 2030,
    household,
    filingStatusForYear,
    peopleStates: ['b', 'a'].map(
      (personId) => ({ personId, alive: living.includes(personId) }) as PersonYear,
    ),
    stateResidency: [{ state: 'TX', months }],
  });

test.each([
  ['marriedFilingJointly', ['a', 'b'], true],
  ['marriedFilingJointly', ['a'], false],
  ['single', ['a', 'b'], false],
  ['single', ['b'], true],
  ['qualifyingSurvivingSpouse', ['a'], true],
  ['single', [], false],
] as const)('%s with %j alive is a tax unit: %s', (status, living, isUnit) => {
  const unit = unitOf(status, [...living]);
  expect(unit === null ? null : unit.members).toEqual(isUnit ? living : null);
});

test('a move changes the evidence, and not the unit', () => {
  const unit = unitOf('single', ['a']);
  const moved = unitOf('single', ['a'], 6);
  expect(moved?.taxUnitId).toBe(unit?.taxUnitId);
  expect(moved?.taxUnitEvidenceId).not.toBe(unit?.taxUnitEvidenceId);
  const [, digest] = unit?.taxUnitEvidenceId.split(':') ?? [];
  expect(unit?.stateFilingStatusId).toBe(`projection-state-filing-status:${digest}`);
});

test('withdrawals that pay a conversion’s tax are named once', () => {
  const taxFunding = { kind: 'linkedWithdrawal', withdrawalActionId: 'tax' };
  const conversions = [
    sampleConversion({ actionId: '1', taxFunding }),
    sampleConversion({ actionId: '2', taxFunding }),
    sampleConversion({ actionId: '3' }),
    sampleConversion({ actionId: '4', taxFunding, year: 2027 }),
  ];
  expect(annualLinkedGroupOmissionIds(conversions, 2026)).toEqual(['1', 'tax', '2']);
});
