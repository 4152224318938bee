/*
 * Renders the settings of the two guardrail modes, one by withdrawal rate and one by chance of
 * success. Each exported component renders nothing unless its own mode is active, and both end
 * with the same adjustment step and upside switch. Values are read from the policy with fallbacks
 * and written through changePolicy. Contradictory limits are stored as entered and only produce a
 * warning, and an edit to the success band also drops the solved thresholds.
 */
import type { SpendingPolicy } from '#engine/model/plan.ts';
import { CheckboxField } from '../../form/CheckboxField.tsx';
import type { FieldHelp } from '../../form/HelpTip.tsx';
import { PercentField } from '../../form/NumberField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { Fields } from '../../kit/Fields.tsx';
import { LEARN } from '../../learn/learnLinks.ts';
import { dropThresholds, successBandOf } from './thresholdSolve.ts';
import { useSpendingPolicy } from './useSpendingPolicy.ts';

interface GuardrailFieldsProps {
  /** Whether a good market could bring a one-time goal forward. */
  readonly hasEarlyPullFlexibleGoals: boolean;
}

/**
 * With a starting rate of 4% and the default limits, spending is cut above 4 × 1.2 = 4.8% and may
 * be raised below 4 × 0.8 = 3.2%. Between the two it holds.
 */
export function WithdrawalRateGuardrailFields({ hasEarlyPullFlexibleGoals }: GuardrailFieldsProps) {
  const { policy } = useSpendingPolicy();
  if (policy?.mode !== 'withdrawalRateGuardrails') return null;
  const { upperGuardrailPct = 120, lowerGuardrailPct = 80 } = policy;
  const learn = LEARN.spendingBudget;
  // Equal limits count as crossed too, because they leave no range in which spending holds. Both
  // fields show the same text, since changing either one can resolve it.
  const warning =
    lowerGuardrailPct >= upperGuardrailPct
      ? 'The lower guardrail is not below the upper guardrail, so every withdrawal rate would cut or raise spending, never hold. Kept as entered.'
      : null;
  return (
    <Fields>
      <GuardrailField
        help="Cut discretionary spending when the current withdrawal rate exceeds this percent of the starting rate. A common setting is 120%."
        hint="% of the starting withdrawal rate that triggers a cut."
        learn={learn}
        member="upperGuardrailPct"
        value={upperGuardrailPct}
        warning={warning}
      />
      <GuardrailField
        help="Restore discretionary spending when the current withdrawal rate falls below this percent of the starting rate. A common setting is 80%."
        hint="% of the starting withdrawal rate that allows a raise."
        learn={learn}
        member="lowerGuardrailPct"
        value={lowerGuardrailPct}
        warning={warning}
      />
      <AdjustmentFields
        policy={policy}
        learn={learn}
        hasEarlyPullFlexibleGoals={hasEarlyPullFlexibleGoals}
      />
    </Fields>
  );
}

interface RiskBasedGuardrailFieldsProps extends GuardrailFieldsProps {
  /** Called before an edge of the success band changes. */
  readonly onBandEdited: () => void;
}

export function RiskBasedGuardrailFields({
  hasEarlyPullFlexibleGoals,
  onBandEdited,
}: RiskBasedGuardrailFieldsProps) {
  const { policy, changePolicy } = useSpendingPolicy();
  if (policy?.mode !== 'riskBasedGuardrails') return null;
  const { lower, upper } = successBandOf(policy);
  const learn = LEARN.riskBasedGuardrails;
  const edge = (member: 'targetSuccessLowerPct' | 'targetSuccessUpperPct') => ({
    learn,
    path: `expenses.spendingPolicy.${member}`,
    step: 5,
    warning:
      lower >= upper
        ? 'The cut edge is not below the raise edge, so the balance thresholds cannot be solved. Kept as entered.'
        : null,
    onCommit: (pct: number | null) => {
      // Must stay ahead of changePolicy, because the caller is promised this call before the band
      // changes.
      onBandEdited();
      changePolicy((own) => {
        own[member] = pct ?? 0;
        // Belongs in the same change as the edge: thresholds are solved for one band, and would
        // otherwise stay in the plan beside an edge that they do not match.
        dropThresholds(own);
      });
    },
  });
  return (
    <Fields>
      <PercentField
        {...edge('targetSuccessLowerPct')}
        help="The solver looks for the portfolio balance at which the plan's chance of success in Monte Carlo would drop to this level. Below that balance, discretionary spending is cut."
        hint="Lower edge of the target success band."
        value={lower}
      />
      <PercentField
        {...edge('targetSuccessUpperPct')}
        help="The solver looks for the portfolio balance at which the plan's chance of success clears this level. Above that balance, discretionary spending can be restored or raised."
        hint="Upper edge of the target success band."
        value={upper}
      />
      <AdjustmentFields
        policy={policy}
        learn={learn}
        hasEarlyPullFlexibleGoals={hasEarlyPullFlexibleGoals}
      />
    </Fields>
  );
}

interface AdjustmentFieldsProps extends GuardrailFieldsProps, Pick<FieldHelp, 'learn'> {
  readonly policy: SpendingPolicy;
}

/**
 * The part common to both modes. The step is a share of the discretionary layer: at 10% of a
 * 40,000 layer, each cut or raise moves 4,000.
 */
function AdjustmentFields({ policy, learn, hasEarlyPullFlexibleGoals }: AdjustmentFieldsProps) {
  const { plan } = usePlan();
  const { changePolicy } = useSpendingPolicy();
  const { idealAnnual = 0, excessAnnual = 0 } = plan.expenses;
  // Serves only as the switch's default while the policy holds no choice. With no ideal or excess
  // spending and no early goals the switch shows off, and an ideal amount of 5,000 turns it on.
  // Once the user has chosen, the stored true or false wins, even if the plan's amounts change.
  const hasUpside = idealAnnual + excessAnnual > 0 || hasEarlyPullFlexibleGoals;
  return (
    <>
      <GuardrailField
        help="How much of the full discretionary layer each cut or raise moves. A common setting is 10%."
        hint="Cut/raise step, as a % of the discretionary layer."
        learn={learn}
        member="adjustmentPct"
        value={policy.adjustmentPct ?? 10}
      />
      <CheckboxField
        label="Allow upside raises"
        help="When enabled, strong paths can restore target spending and then fund ideal/excess annual layers or pull flexible goals earlier within their window. The required floor still stays protected in down markets."
        learn={learn}
        value={policy.allowRaisesAboveTarget ?? hasUpside}
        onCommit={(isAllowed) =>
          changePolicy((own) => {
            own.allowRaisesAboveTarget = isAllowed;
          })
        }
      />
    </>
  );
}

interface GuardrailFieldProps extends FieldHelp {
  readonly member: 'upperGuardrailPct' | 'lowerGuardrailPct' | 'adjustmentPct';
  readonly value: number;
  readonly warning?: string | null;
}

/**
 * Writes one percentage straight onto the policy. The value comes from the caller, which has
 * applied its fallback, so an unset member shows its default without being stored. An empty entry
 * is stored as 0.
 */
function GuardrailField({ member, ...field }: GuardrailFieldProps) {
  const { changePolicy } = useSpendingPolicy();
  return (
    <PercentField
      {...field}
      step={5}
      path={`expenses.spendingPolicy.${member}`}
      onCommit={(pct) =>
        changePolicy((policy) => {
          policy[member] = pct ?? 0;
        })
      }
    />
  );
}
