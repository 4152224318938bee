/*
 * Renders the inputs for one permanent life policy and reports each edit through onChange, as an
 * object with just the changed property. The component keeps no state of its own, so what a field
 * shows follows the policy prop. The growth rate is asked for only while the cash value mode is
 * 'flatRate'; in the other mode that field is not rendered.
 */
import type { PermanentLifePolicy } from '#engine/model/plan.ts';
import { MoneyField } from '../../form/MoneyField.tsx';
import { PercentField } from '../../form/NumberField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { optionsByName } from '../../kit/option.ts';
import { LEARN } from '../../learn/learnLinks.ts';

/**
 * Each value is what the policy stores as its cashValueMode. The condition around the growth field
 * compares with 'flatRate' literally, so the two must stay the same.
 */
const CASH_VALUE_MODES = [
  { value: 'flatRate', label: 'Flat rate' },
  { value: 'schedule', label: 'Illustration schedule' },
] as const;

interface PermanentLifeFieldsProps {
  readonly policy: PermanentLifePolicy;
  /**
   * Prefix for the field paths: with 'p', the death benefit field gets 'p.deathBenefit'.
   */
  readonly path: string;
  readonly onChange: (changes: Partial<PermanentLifePolicy>) => void;
}

/**
 * An amount or rate committed as null is passed on as 0. A growth rate missing from the policy is
 * also shown as 0, but nothing is written until the user commits a value.
 */
export function PermanentLifeFields({ policy, path, onChange }: PermanentLifeFieldsProps) {
  const { plan } = usePlan();
  return (
    <>
      <SelectField
        path={`${path}.beneficiary`}
        options={[{ value: 'estate', label: 'Estate' }, ...optionsByName(plan.household.people)]}
        value={policy.beneficiary}
        onCommit={(beneficiary) => onChange({ beneficiary })}
      />
      <MoneyField
        hint="Face amount, paid income-tax-free at death."
        help="The modeled face amount paid when the insured person dies. Corvanta treats it as income-tax-free at death, while avoiding double-counting cash value and death benefit."
        learn={LEARN.permanentLife}
        path={`${path}.deathBenefit`}
        value={policy.deathBenefit}
        onCommit={(amount) => onChange({ deathBenefit: amount ?? 0 })}
      />
      <MoneyField
        help="What the latest statement says the policy is worth while the insured person lives. This is not the death benefit."
        learn={LEARN.permanentLife}
        path={`${path}.cashValue`}
        value={policy.cashValue}
        onCommit={(amount) => onChange({ cashValue: amount ?? 0 })}
      />
      <SelectField
        path={`${path}.cashValueMode`}
        help="A flat rate is a rough estimate: cash value grows slowly in the early years and faster in the late ones. The table from the insurer's illustration is accurate."
        learn={LEARN.permanentLife}
        options={CASH_VALUE_MODES}
        value={policy.cashValueMode}
        onCommit={(cashValueMode) => onChange({ cashValueMode })}
      />
      {policy.cashValueMode === 'flatRate' && (
        <PercentField
          help="By how much the cash value grows each year, as a rough average."
          learn={LEARN.permanentLife}
          path={`${path}.cashValueGrowthPct`}
          value={policy.cashValueGrowthPct ?? 0}
          onCommit={(rate) => onChange({ cashValueGrowthPct: rate ?? 0 })}
        />
      )}
    </>
  );
}
