/*
 * Chooses how spending reacts to the market and shows the settings of that policy. The choice is
 * the `mode` of `expenses.spendingPolicy`, and a plan without a policy counts as fixed target. The
 * state of the threshold solve is held in this card, because two of its children share it: editing
 * the success band clears it, and the callout at the end starts a solve and shows the outcome. The
 * card renders the field groups and callouts whatever the mode is.
 */
import type { ExpensePlan, OneTimeGoal, SpendingPolicy } from '#engine/model/plan.ts';
import { usePlan } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { Card } from '../../kit/Card.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { LearnLink } from '../../learn/LearnLink.tsx';
import { LEARN } from '../../learn/learnLinks.ts';
import { AbwPolicyCallout, AbwPolicyFields } from './AbwFields.tsx';
import { RiskBasedGuardrailFields, WithdrawalRateGuardrailFields } from './GuardrailFields.tsx';
import { RiskBasedThresholdsCallout } from './ThresholdsCallout.tsx';
import { useThresholdSolve } from './thresholdSolve.ts';

const POLICIES = [
  { value: 'fixedTarget', label: 'Fixed target (no guardrails)' },
  { value: 'withdrawalRateGuardrails', label: 'Withdrawal-rate guardrails' },
  { value: 'riskBasedGuardrails', label: 'Risk-based guardrails (success band)' },
  { value: 'abw', label: 'Amortized spending (ABW / VPW)' },
] as const;

export function SpendingPolicyCard() {
  const { plan, update } = usePlan();
  const thresholds = useThresholdSolve();
  const { spendingPolicy, oneTimeGoals } = plan.expenses;
  // False for a plan without goals. Both kinds of guardrail fields get the same answer.
  const hasEarlyPullFlexibleGoals = oneTimeGoals.some(canComeEarly);
  // Switching between the other policies keeps the settings already stored, since the old policy
  // is spread first. `mode` has to come after the spread, or the old mode would win.
  const choose = (mode: SpendingPolicy['mode']) =>
    update(({ expenses }) => {
      // Fixed target is stored as no policy at all, which the select reads back through its
      // fallback. This also drops the settings of the previous policy, so a guardrail chosen
      // afterwards starts with nothing but its mode.
      if (mode === 'fixedTarget') delete expenses.spendingPolicy;
      else expenses.spendingPolicy = { ...expenses.spendingPolicy, mode };
    });
  return (
    <Card
      title="Dynamic spending policy"
      hint={
        <>
          Spending can flex with the market instead of holding a fixed budget. Guardrails trim and
          restore the discretionary layer (baseline minus the required floor) and never cut the
          floor. Amortized spending (ABW, the rule behind VPW and TPAW) replaces the baseline and
          works out each year's spending from the actual portfolio and the years that remain. The
          policy applies in Results and Monte Carlo. <LearnLink {...LEARN.spendingBudget} />
        </>
      }
    >
      <SelectField
        help="Fixed target funds the whole budget every year. Withdrawal-rate guardrails ration the discretionary layer, path by path, by comparing the current withdrawal rate with the starting rate. Risk-based guardrails act on dollar portfolio thresholds, solved from a target success band, and cut only when the plan's odds leave the band. Amortized spending ignores the baseline and phases: each year it spends the portfolio spread over the years that remain at an expected real return, so that it is spent down by the end."
        learn={LEARN.dynamicSpendingGuardrails}
        path="expenses.spendingPolicy.mode"
        wide
        options={POLICIES}
        value={spendingPolicy?.mode ?? 'fixedTarget'}
        onCommit={choose}
      />
      {hasNothingToCut(plan.expenses) && (
        <Notice kind="warn">
          These guardrails cut none of your yearly spending yet. Enter a “Required floor” below your
          baseline under Spending: they cut only what lies between the two.
        </Notice>
      )}
      <WithdrawalRateGuardrailFields hasEarlyPullFlexibleGoals={hasEarlyPullFlexibleGoals} />
      <RiskBasedGuardrailFields
        hasEarlyPullFlexibleGoals={hasEarlyPullFlexibleGoals}
        onBandEdited={thresholds.clear}
      />
      <AbwPolicyFields />
      <AbwPolicyCallout />
      <RiskBasedThresholdsCallout thresholds={thresholds} />
    </Card>
  );
}

/**
 * Tells whether guardrails are on but have no layer to trim. A missing floor counts as the whole
 * baseline: with a baseline of 60,000 and no floor the answer is true, and with a floor of 45,000
 * it is false, as 15,000 can be cut. A baseline of 0 gives false, so this warning stays away while
 * nothing is spent.
 */
function hasNothingToCut({ baseAnnual, requiredAnnual, spendingPolicy }: ExpensePlan): boolean {
  const hasGuardrails =
    spendingPolicy?.mode === 'withdrawalRateGuardrails' ||
    spendingPolicy?.mode === 'riskBasedGuardrails';
  return hasGuardrails && baseAnnual > 0 && (requiredAnnual ?? baseAnnual) >= baseAnnual;
}

/** Whether a good market could bring the goal forward. */
function canComeEarly({ flexibility = 'fixed', year, earliestYear = year }: OneTimeGoal): boolean {
  // A goal without `flexibility` counts as fixed, and one without `earliestYear` takes its own
  // year, which is not before itself. A movable goal for 2045 that may come in 2043 passes.
  return flexibility !== 'fixed' && earliestYear < year;
}
