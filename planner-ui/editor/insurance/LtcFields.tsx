/*
 * Shows the fields that only a long-term-care policy has, as part of the larger set of policy
 * fields. It keeps no state: values come from `policy`, and each commit sends just the changed
 * property to `onChange`. One property, `benefitPeriodYears`, holds either a number or the word
 * "lifetime", so a checkbox and a number field share it.
 */
import type { LtcPolicy } from '#engine/model/plan.ts';
import { CheckboxField } from '../../form/CheckboxField.tsx';
import { MoneyField } from '../../form/MoneyField.tsx';
import { NumberField, PercentField } from '../../form/NumberField.tsx';
import { LEARN } from '../../learn/learnLinks.ts';

/**
 * Used when lifetime is deselected and when the number of years is cleared. An earlier number is
 * not remembered: 2.5, then lifetime, then deselected gives 3.
 */
const DEFAULT_BENEFIT_YEARS = 3;
/**
 * Stands in only for a cleared entry; an entered 0 is kept, because `??` replaces just null and
 * undefined.
 */
const DEFAULT_ELIMINATION_DAYS = 90;

interface LtcFieldsProps {
  readonly policy: LtcPolicy;
  /**
   * Path of the policy in the plan, such as `insurance.0`, to which each field adds its property.
   */
  readonly path: string;
  readonly onChange: (changes: Partial<LtcPolicy>) => void;
}

/**
 * Days are rounded to whole numbers, but years are not, so a benefit period of 2.5 is possible. A
 * policy without an inflation rider shows 0%.
 */
export function LtcFields({ policy, path, onChange }: LtcFieldsProps) {
  // In a variable of its own so that the comparison with "lifetime" narrows it to a number for the
  // number field.
  const { benefitPeriodYears } = policy;
  return (
    <>
      <MoneyField
        path={`${path}.benefitMonthly`}
        hint="Maximum the policy pays toward care per month."
        help="Enter it before the inflation rider raises it. It is paid until the benefit period is over."
        learn={LEARN.ltcInsurance}
        value={policy.benefitMonthly}
        onCommit={(amount) => onChange({ benefitMonthly: amount ?? 0 })}
      />
      <CheckboxField
        label="Lifetime benefit period"
        help="Benefits never run out in the plan. Select it only if the contract says lifetime."
        learn={LEARN.ltcInsurance}
        value={benefitPeriodYears === 'lifetime'}
        onCommit={(isLifetime) =>
          onChange({ benefitPeriodYears: isLifetime ? 'lifetime' : DEFAULT_BENEFIT_YEARS })
        }
      />
      {benefitPeriodYears !== 'lifetime' && (
        <NumberField
          help="For how long benefits can be paid. If care lasts longer, you pay for the rest yourself."
          learn={LEARN.ltcInsurance}
          path={`${path}.benefitPeriodYears`}
          value={benefitPeriodYears}
          onCommit={(years) => onChange({ benefitPeriodYears: years ?? DEFAULT_BENEFIT_YEARS })}
        />
      )}
      <NumberField
        hint="Waiting period before benefits begin."
        help="You pay for care yourself during this time."
        learn={LEARN.ltcInsurance}
        path={`${path}.eliminationPeriodDays`}
        value={policy.eliminationPeriodDays}
        onCommit={(days) =>
          onChange({ eliminationPeriodDays: Math.round(days ?? DEFAULT_ELIMINATION_DAYS) })
        }
      />
      <PercentField
        path={`${path}.inflationRiderPct`}
        hint="Compound growth of the benefit cap."
        help="Raises the monthly benefit every year, so that an old policy keeps pace with the cost of care."
        learn={LEARN.ltcInsurance}
        value={policy.inflationRiderPct ?? 0}
        onCommit={(rate) => onChange({ inflationRiderPct: rate ?? 0 })}
      />
    </>
  );
}
