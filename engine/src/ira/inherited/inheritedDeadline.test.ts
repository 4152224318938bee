/*
 * Checks what an account had to pay out before, in and after the last year of the five-year rule,
 * and the excise tax on the shortfall. The cases lay a few changes over one base year, in which
 * 4,000 of an opening 10,000 was paid out.
 */
import { expect, test } from 'vitest';
import type { FiveYearFacts } from './fiveYearRule.ts';
import {
  coordinateInheritedDeadlineAnnualRuntime,
  type InheritedDeadlineYear,
} from './inheritedDeadline.ts';

const facts: FiveYearFacts = {
  ownerDeathDate: '2021-06-30',
  ownerDeathYear: 2021,
  beneficiaryClassification: 'nonDesignatedConfirmed',
  deathBeforeRequiredBeginningDate: true,
  classificationProvenance: 'Attorney letter',
};

const assess = (changes: Partial<InheritedDeadlineYear>) =>
  coordinateInheritedDeadlineAnnualRuntime({
    facts,
    taxYear: 2026,
    openingBenefit: 10_000,
    distributedByDeadline: 4_000,
    obligationId: 'obligation',
    applicablePlan: { kind: 'inheritedIraAccount', payeePersonId: 'ann', accountId: 'ira' },
    ...changes,
  });

// The death in 2021 sets the deadline at 2026. Nothing is due in 2025. In 2026 the full 10,000 is,
// so 6,000 is missing and 25 percent of it, 1,500, is the tax. In 2027 only the kind of
// requirement differs.
test.each([
  [2025, 0, 0, 'inheritedFinalSweep', 0],
  [2026, 10_000, 6_000, 'inheritedFinalSweep', 1_500],
  [2027, 10_000, 6_000, 'inheritedPostDeadlineRemainingBenefit', 1_500],
])('in %d %d is due', (taxYear, requiredAmount, remaining, requirementKind, tax) => {
  expect(assess({ taxYear })).toMatchObject({
    status: 'coordinated',
    deadlineYear: 2026,
    requiredAmount,
    remainingDistribution: remaining,
    obligation: { requirementKind },
    excise: { tax },
  });
});

test.each<[Partial<InheritedDeadlineYear>, string]>([
  [{ openingBenefit: 'unknown' }, 'missingAnnualHistory'],
  [{ distributedByDeadline: -1 }, 'invalidAnnualDistributions'],
  [{ facts: { ...facts, ownerDeathYear: 2019 } }, 'historicalFiveYearSuspensionNotModeled'],
  [{ taxYear: 2020 }, 'taxYearBeforeOwnerDeathYear'],
])('%j cannot be told: %s', (changes, reason) => {
  expect(assess(changes)).toEqual({ status: 'refusal', reason });
});
