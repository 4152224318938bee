import { expect, test } from 'vitest';
import { sampleQcd } from '#engine/actions/testing/sampleRequests.ts';
import { asUsdCents } from '#engine/model/fieldKinds.ts';
import { type Plan, parsePlan } from '#engine/model/plan.ts';
import { contributionDonors } from './contributionDonors.ts';
import {
  conflictingContributionYears,
  ELIGIBILITY_EVIDENCE_ID_CONFLICT,
  eligibilityEvidenceIdConflict,
  mintEligibilityEvidenceId,
} from './eligibilityEvidenceIds.ts';
import {
  recordDeductibleContribution,
  recordDeductibleContributionZeros,
  recordIraClassification,
  recordSepSimpleActivity,
} from './eligibilityFacts.ts';
import { givingPlan } from './testing/givingPlan.ts';

const factsOf = ({ retirementActionEligibilityFacts: facts }: Plan) => facts;

test('keeps one fact on each matter, in order, in a plan that can be stored', () => {
  const plan = givingPlan();
  recordIraClassification(plan, 'sep', 'simple', '2025-02-28');
  recordIraClassification(plan, 'ira', 'traditional', null);
  recordSepSimpleActivity(plan, 'sep', 2027, '2027-12-31', false);
  recordSepSimpleActivity(plan, 'sep', 2026, '2026-12-31', true);
  recordDeductibleContributionZeros(plan, 'ann', [2025, 2024]);
  recordDeductibleContribution(plan, 'ann', 2025, asUsdCents(50_000));
  recordIraClassification(plan, 'sep', 'sep', null);
  expect(factsOf(plan)).toMatchObject({
    iraClassifications: [
      { sourceAccountId: 'ira', subtype: 'traditional' },
      { sourceAccountId: 'sep', subtype: 'sep' },
    ],
    sepSimpleActivities: [{ actionTaxYear: 2026 }, { actionTaxYear: 2027 }],
    deductibleIraContributions: [
      { taxYear: 2024, amountCents: 0 },
      { taxYear: 2025, amountCents: 50_000 },
    ],
  });
  expect(parsePlan(plan)).toMatchObject({ ok: true });

  recordIraClassification(plan, 'sep', 'traditional', null);
  expect(factsOf(plan)?.sepSimpleActivities).toEqual([]);
  expect(parsePlan(plan)).toMatchObject({ ok: true });
});

test('files no fact under an id that something else has', () => {
  const claim = { role: 'deductibleContribution', donorPersonId: 'ann', taxYear: 2025 } as const;
  const id = mintEligibilityEvidenceId(claim);
  const plan = givingPlan();
  recordDeductibleContributionZeros(plan, 'ann', [2024, 2025]);
  expect(eligibilityEvidenceIdConflict(plan, claim)).toBeNull();

  const [fact] = factsOf(plan)?.deductibleIraContributions ?? [];
  if (fact) fact.evidenceId = id;
  expect(eligibilityEvidenceIdConflict(plan, claim)).toBe(ELIGIBILITY_EVIDENCE_ID_CONFLICT);

  const withGift = givingPlan({
    strategies: { retirementActions: [sampleQcd({ actionId: id })] },
  });
  expect(conflictingContributionYears(withGift, 'ann', [2024, 2025, 2026])).toEqual([2025]);
});

test('asks a donor for each year from that of 70½ to the last gift', () => {
  const yearsAsked = (plan: Plan) => contributionDonors(plan, 2026).map(({ years }) => years);
  expect(yearsAsked(givingPlan())).toEqual([[2024, 2025, 2026]]);
  const gift = sampleQcd({ year: 2028, executionDate: '2028-06-30' });
  const withGift = givingPlan({ strategies: { retirementActions: [gift] } });
  expect(yearsAsked(withGift)).toEqual([[2024, 2025, 2026, 2027, 2028]]);

  const withoutIra = givingPlan({ accounts: [] });
  expect(yearsAsked(withoutIra)).toEqual([]);
  recordDeductibleContributionZeros(withoutIra, 'ann', [2024]);
  expect(yearsAsked(withoutIra)).toHaveLength(1);
  expect(contributionDonors(givingPlan(), 2023)).toEqual([]);
});
