import { isQcdDonor } from '../../actions/charitableGifts/recurringGift.ts';
import { wholeDollars } from '../../foundation/wholeDollars.ts';
import { isAggregatedIra } from '../../model/aggregatedIra.ts';
import { dobMonth } from '../../model/household.ts';
import type { Plan } from '../../model/planSchema.ts';
import type { YearResult } from '../../projection/yearResult.ts';
import {
  type DetectorContext,
  type DetectorEvaluation,
  InsightPreviewUnavailable,
} from '../card.ts';
import { type Finding, previewableDetector } from '../detector.ts';
import {
  charitableGiving,
  qcdEfficiencyAnnualTargets,
  qcdEfficiencyProjectionBindingId,
} from './qcdProjectionBinding.ts';
import { yearsWithPatch } from './yearsWithPatch.ts';

/** Shows people who give to charity what they save by giving out of an IRA (QCD). */
export const qcdEfficiency = previewableDetector({
  id: 'qcd-efficiency',
  category: 'withdrawals-charitable',
  version: 1,
  name: 'QCD efficiency',
  find: findCashGifts,
  preview: checkedGifts,
});

function findCashGifts({ plan, projection }: DetectorContext): Finding | null {
  const { qcdAnnual, itemizedDeductions } = plan.strategies;
  const charitable = charitableGiving(plan);
  if (itemizedDeductions === undefined || charitable <= 0 || qcdAnnual >= charitable) return null;
  const [first] = projection.result.years;
  if (first === undefined || !hasIraDonor(plan, first)) return null;
  const qcdAnnualTargets = qcdEfficiencyAnnualTargets(plan, projection.result);
  const qcdProjectionBindingId = qcdEfficiencyProjectionBindingId(plan, projection.result);
  if (qcdAnnualTargets === null || qcdProjectionBindingId === null) return null;
  return {
    title: 'Compare QCDs for your charitable giving',
    rationale: `You are donating ${wholeDollars(charitable)} per year outside a QCD. The model can price an exploratory QCD comparison, but it cannot call the transfer implementation-ready until a donor, eligible owned IRA, exact execution date, charity designation, and complete eligibility evidence are supplied.`,
    impact: {
      qualitative:
        'Previews donating pre-tax IRA assets directly to charity, which counts toward RMDs and lowers modeled taxable income.',
    },
    confidence: 'medium',
    severity: 'info',
    evidence: [
      { label: 'Annual charitable giving', value: wholeDollars(charitable) },
      { label: 'Current annual QCD', value: wholeDollars(qcdAnnual) },
    ],
    learnSlug: 'qcds-qualified-charitable-distributions',
    plannerRoute: 'strategy',
    action: {
      kind: 'preview-scenario',
      scenarioName: 'Donations routed as QCDs',
      patch: {
        // Takes the household's gifts out of its spending, because they would otherwise be given
        // twice.
        expenses: { baseAnnual: spendingWithout(charitable - qcdAnnual, plan) },
        strategies: {
          qcdAnnual: charitable,
          itemizedDeductions: { ...itemizedDeductions, charitable: 0 },
        },
      },
      retirementActionReadiness: {
        state: 'exploratoryNonActionable',
        reason: QCD_EFFICIENCY_EXPLORATORY_REASON,
      },
      candidateMetadata: { qcdAnnualTargets, qcdProjectionBindingId },
    },
  };
}

/** Throws if the IRAs cannot pay all gifts, because giving less would look like a gain. */
function checkedGifts(ctx: DetectorContext, { action, impact }: Finding): DetectorEvaluation {
  const charitable = charitableGiving(ctx.plan);
  const years = 'patch' in action ? yearsWithPatch(ctx, action.patch) : [];
  const short = years.find(
    ({ qcd, inflationScale }) => qcd < charitable * inflationScale - MISSED_GIFT_DOLLARS,
  );
  if (short !== undefined) {
    throw new InsightPreviewUnavailable(
      `From ${short.year} on, your IRAs could not pay all of these gifts, so a preview would compare a plan that gives less.`,
    );
  }
  return { action, impact };
}

const MISSED_GIFT_DOLLARS = 1;

const QCD_EFFICIENCY_EXPLORATORY_REASON =
  'The yearly gift names no donor, IRA, date or charity yet. Schedule it under Strategy to make it one that can be carried out.';

function spendingWithout(gifts: number, { expenses }: Plan): number {
  return Math.max(expenses.baseAnnual - gifts, expenses.requiredAnnual ?? 0);
}

/**
 * Whether somebody has a traditional IRA and is old enough to give out of it. Before that age, the
 * gifts would only lose their deduction.
 */
function hasIraDonor({ accounts, household }: Plan, first: YearResult): boolean {
  return household.people.some(({ id: personId, dob }) => {
    const state = first.people.find((person) => person.personId === personId);
    return (
      state?.alive === true &&
      isQcdDonor({ ageAttained: state.ageAttained, birthMonth: dobMonth(dob) }) &&
      accounts.some((account) => account.ownerPersonId === personId && isAggregatedIra(account))
    );
  });
}
