import { expect, test } from 'vitest';
import { sampleQcd } from '#engine/actions/testing/sampleRequests.ts';
import type { Plan } from '#engine/model/plan.ts';
import { recordIraClassification, recordSepSimpleActivity } from './eligibilityFacts.ts';
import {
  mintQcdCharityDesignationId,
  QCD_CHARITY_DESIGNATION_ID_CONFLICT,
} from './qcdCharityId.ts';
import { emptyQcdAuthoringDraft, type QcdAuthoringDraft } from './qcdDraft.ts';
import { buildQcdAuthoringIntent } from './qcdIntent.ts';
import { qcdSourceBoundaryIssues, qcdSourceOptions } from './qcdSources.ts';
import { givingPlan } from './testing/givingPlan.ts';

const DRAFT: QcdAuthoringDraft = {
  year: '2027',
  donorPersonId: 'ann',
  sourceAccountId: 'ira',
  giftAmountDollars: 250.5,
  executionDate: '2027-06-30',
  executionSequence: '1',
  charityName: ' Shelter ',
  designationKind: 'eligiblePublicCharity',
  directFromCustodianAttested: true,
  eligibleOrganizationAttested: true,
  notDonorAdvisedFundOrSupportingOrganizationAttested: true,
  notSplitInterestEntityAttested: true,
  entireDistributionOtherwiseDeductibleAttested: true,
};

function planWithFacts(...retirementActions: readonly object[]): Plan {
  const plan = givingPlan({ strategies: { retirementActions } });
  recordIraClassification(plan, 'ira', 'traditional', null);
  recordIraClassification(plan, 'sep', 'sep', null);
  return plan;
}

test('makes an intent of a complete draft', () => {
  expect(buildQcdAuthoringIntent(DRAFT, planWithFacts())).toMatchObject({
    ok: true,
    intent: {
      kind: 'qcd',
      year: 2027,
      executionSequence: 1,
      requestedAmount: 25_050,
      sourceAllocation: { sourceAccountId: 'ira', requestedAmount: 25_050 },
      charity: {
        designationId: 'planner-qcd-charity:["ann",2027,"2027-06-30",1]',
        name: 'Shelter',
      },
    },
  });
});

test('tells all that an empty draft lacks, in the order of the form', () => {
  const result = buildQcdAuthoringIntent(
    { ...emptyQcdAuthoringDraft(2027), year: '27' },
    planWithFacts(),
  );
  expect(result).toEqual({
    ok: false,
    issues: [
      "Enter the gift's tax year as a four-digit year.",
      'Choose the donor for this gift.',
      'Choose the source IRA for this gift.',
      'Enter the gift amount as an exact dollars-and-cents figure above $0.00.',
      "Choose the gift date once the gift's tax year is entered.",
      'Enter a positive whole-number execution sequence.',
      "Enter the charity's name.",
      'Choose the charity type.',
      ...Array.from({ length: 5 }, () => expect.stringMatching(/^Confirm this statement before/)),
    ],
  });
});

test.each<[string, Partial<QcdAuthoringDraft>, RegExp]>([
  ['a donor who will not live', { year: '2090', executionDate: '2090-06-30' }, /Ann/],
  ['an account of another kind', { sourceAccountId: 'roth' }, /from a Roth IRA/],
  ['half a cent', { giftAmountDollars: 10.005 }, /exact dollars-and-cents/],
  ['a date of another year', { executionDate: '2026-06-30' }, /valid gift date in 2027/],
  ['a place that is taken', { executionSequence: '2' }, /already uses this execution date/],
  ['one statement left open', { eligibleOrganizationAttested: false }, /accept tax-deductible/],
])('refuses a gift with %s', (_, changes, issue) => {
  const taken = sampleQcd({ year: 2027, executionDate: '2027-06-30', executionSequence: 2 });
  const result = buildQcdAuthoringIntent({ ...DRAFT, ...changes }, planWithFacts(taken));
  expect(result).toEqual({ ok: false, issues: [expect.stringMatching(issue)] });
});

test('refuses a gift whose charity has the id of something else', () => {
  const plan = planWithFacts();
  const [account] = plan.accounts.slice(-1);
  const claim = {
    donorPersonId: 'ann',
    year: 2027,
    executionDate: '2027-06-30',
    executionSequence: 1,
  };
  if (account) account.id = mintQcdCharityDesignationId(claim);
  expect(buildQcdAuthoringIntent(DRAFT, plan)).toEqual({
    ok: false,
    issues: [QCD_CHARITY_DESIGNATION_ID_CONFLICT],
  });
});

test('offers the IRAs that can fund a gift, and says once why others cannot', () => {
  const plan = planWithFacts();
  const offered = (year: number | null) =>
    qcdSourceOptions(plan, 'ann', year).map(({ value }) => value);
  expect(qcdSourceBoundaryIssues(plan, 'ann', 2027)).toEqual({
    issues: [
      'Corvanta does not model a charitable gift from a Roth IRA.',
      'This SEP IRA needs an employer-contribution answer for 2027 on record before it can fund a charitable gift.',
    ],
    resolvableInFacts: true,
  });
  recordSepSimpleActivity(plan, 'sep', 2027, '2027-12-31', false);
  expect([null, 2027, 2028].map(offered)).toEqual([[], ['ira', 'sep'], ['ira']]);
  recordSepSimpleActivity(plan, 'sep', 2027, '2027-12-31', true);
  expect(qcdSourceBoundaryIssues(plan, 'ann', 2027)).toMatchObject({ resolvableInFacts: false });
});
