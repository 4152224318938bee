import type { JsonRecord } from '../../foundation/jsonValues.ts';
import { wholeDollars } from '../../foundation/wholeDollars.ts';
import type { TraditionalAccount } from '../../model/balanceAccounts.ts';
import type { Pension } from '../../model/guaranteedIncome.ts';
import type { Plan } from '../../model/planSchema.ts';
import type { DetectorContext } from '../card.ts';
import { formatEvidencePercent } from '../cardText.ts';
import { type Finding, previewableDetector } from '../detector.ts';
import { analyzePensionElections, type PensionElectionAnalysis } from '../pensionElections.ts';

/** From `CLOSE_FROM` to `CLOSE_TO` times the offer, a pension's worth counts as close to it. */
const CLOSE_FROM = 0.95;
const CLOSE_TO = 1.05;

/** Brings up a lump sum that is offered in place of a pension, while it can still be taken. */
export const pensionElection = previewableDetector({
  id: 'pension-election-pending',
  category: 'longevity-insurance-geography',
  version: 1,
  name: 'Pension election',
  find: findOpenOffer,
});

function findOpenOffer({ plan, projection }: DetectorContext): Finding | null {
  const { startYear } = projection;
  const pension = plan.accounts.find(
    (account): account is Pension =>
      account.type === 'pension' &&
      account.lumpSumElection === undefined &&
      (account.lumpSumOffer?.electionYear ?? Number.NEGATIVE_INFINITY) >= startYear,
  );
  const analysis = analyzePensionElections(plan, startYear).find(
    ({ pensionId }) => pensionId === pension?.id,
  );
  if (pension === undefined || analysis === undefined || analysis.lumpSum <= 0) return null;

  const { pensionName, electionYear, presentValueAtCurveRate } = analysis;
  const lumpSum = wholeDollars(analysis.lumpSum);
  const curveRate = formatEvidencePercent(analysis.curveRatePct);
  return {
    title: `Pension election pending: ${lumpSum} lump sum vs lifetime annuity`,
    rationale: `${pensionName} offers a ${lumpSum} lump sum in ${electionYear}. At the ${curveRate} curve-anchored discount rate to your planning age, ${comparison(analysis)}. The Accounts section shows the full sensitivity table (discount rate × longevity, survivor option value); the decision hinges on longevity, survivor needs, and what you would earn on the rollover. Those are tradeoffs, not a verdict.`,
    impact: {
      qualitative:
        'Preview taking the lump sum (tax-free rollover to a traditional IRA) against keeping the annuity, priced on the full projection.',
    },
    confidence: 'high',
    severity: 'attention',
    evidence: [
      { label: 'Lump-sum offer', value: lumpSum, year: electionYear },
      { label: 'Election year', value: String(electionYear), year: electionYear },
      {
        label: "Annuity present value (today's $)",
        value: wholeDollars(presentValueAtCurveRate),
        year: startYear,
      },
      { label: 'Curve-anchored discount rate', value: curveRate },
    ],
    learnSlug: 'pensions-and-annuities',
    plannerRoute: 'accounts',
    action: {
      kind: 'preview-scenario',
      scenarioName: `Take the ${pensionName} lump sum`,
      patch: pensionTakeLumpSumPatch(plan, pension, startYear),
    },
  };
}

function comparison({ presentValueAtCurveRate, lumpSum }: PensionElectionAnalysis): string {
  const ratio = presentValueAtCurveRate / lumpSum;
  const worth = `the annuity's discounted value (~${wholeDollars(presentValueAtCurveRate)})`;
  if (ratio > CLOSE_TO) return `${worth} is above the offer`;
  return ratio < CLOSE_FROM ? `the offer is above ${worth}` : `the offer and ${worth} are close`;
}

/** Rolls the lump sum into the owner's largest traditional account, or into a new one. */
function pensionTakeLumpSumPatch(
  { accounts }: Pick<Plan, 'accounts'>,
  pension: Pension,
  startYear: number,
): JsonRecord {
  const { id, name, ownerPersonId } = pension;
  const [largest] = accounts
    .filter((account) => account.type === 'traditional')
    .filter((account) => account.inherited === undefined)
    .filter((account) => [ownerPersonId, null].includes(account.ownerPersonId))
    .toSorted((a, b) => b.balance - a.balance);
  const target: TraditionalAccount = largest ?? {
    id: `pension-rollover-${startYear}-${id}`,
    type: 'traditional',
    kind: 'ira',
    name: `${name} rollover IRA`,
    ownerPersonId,
    annualReturnPct: null,
    balance: 0,
    annualContribution: 0,
  };
  const elected = { ...pension, lumpSumElection: { rolloverAccountId: target.id } };
  return {
    accounts: [
      ...accounts.map((account) => (account === pension ? elected : account)),
      ...(largest ? [] : [target]),
    ],
  };
}
