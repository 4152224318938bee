/*
 * Shows the fields of one insurance policy: first those that both kinds share, then those of its
 * own kind. The `kind` decides which property holds the insured person, which help is linked and
 * which component follows. Edits travel through `change`, which finds the policy by index in the
 * plan being updated; the child components for the two kinds receive `set`, a shorthand for
 * merging properties. The cash-value schedule gets the index instead, since it makes its own
 * updates.
 */
import type { InsurancePolicy } from '#engine/model/plan.ts';
import { MoneyField } from '../../form/MoneyField.tsx';
import { NumberField } from '../../form/NumberField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { TextField } from '../../form/TextField.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { optionsByName } from '../../kit/option.ts';
import { LEARN } from '../../learn/learnLinks.ts';
import { CashValueSchedule } from './CashValueSchedule.tsx';
import { LtcFields } from './LtcFields.tsx';
import { PermanentLifeFields } from './PermanentLifeFields.tsx';
import { INSURANCE_LABEL } from './policyDefaults.ts';
import { DEFAULT_PREMIUM_END_AGE, PREMIUM_MODE_OPTIONS, setPremiumMode } from './premiumMode.ts';

interface InsuranceFieldsProps {
  readonly policy: InsurancePolicy;
  /** The policy's place in the plan. */
  readonly index: number;
}

/**
 * A cleared name falls back to the label of the kind, so a policy does not end up nameless. A
 * cleared premium becomes 0. The end age is shown only in the `untilAge` mode; without a stored
 * age the field displays the default, and clearing it stores that default.
 */
export function InsuranceFields({ policy, index }: InsuranceFieldsProps) {
  const { plan, update } = usePlan();
  const { kind, premiumMode } = policy;
  // Prefix of the field paths, which tie each field to its property in the plan. It must use the
  // index in the plan, not the position in the displayed list.
  const path = `insurance.${index}`;
  const learn = kind === 'ltc' ? LEARN.ltcInsurance : LEARN.permanentLife;
  // Hands over the policy itself for changes that a merge can't express. Does nothing if the index
  // holds no policy.
  const change = (mutator: (own: InsurancePolicy) => void) =>
    update(({ insurance }) => {
      const own = insurance[index];
      if (own) mutator(own);
    });
  // Merging can set a property but not delete one. That is why the premium mode goes through
  // `change` and `setPremiumMode`, which can remove `premiumEndAge` altogether.
  const set = (changes: Partial<InsurancePolicy>) => change((own) => Object.assign(own, changes));
  return (
    <>
      <Fields>
        <TextField
          path={`${path}.name`}
          value={policy.name}
          onCommit={(name) => set({ name: name || INSURANCE_LABEL[kind] })}
        />
        <SelectField
          path={`${path}.${kind === 'ltc' ? 'owner' : 'insured'}`}
          options={optionsByName(plan.household.people)}
          value={kind === 'ltc' ? policy.owner : policy.insured}
          onCommit={(id) => set(kind === 'ltc' ? { owner: id } : { insured: id })}
        />
        <MoneyField
          help="What it costs each year to keep the policy. It leaves less to spend, also in years without a claim or a death benefit."
          learn={learn}
          path={`${path}.annualPremium`}
          value={policy.annualPremium}
          onCommit={(amount) => set({ annualPremium: amount ?? 0 })}
        />
        <SelectField
          path={`${path}.premiumMode`}
          help="For how long the premium is paid. Premiums of permanent life insurance and most long-term-care premiums stay the same dollar amount: they do not rise with inflation."
          learn={learn}
          options={PREMIUM_MODE_OPTIONS}
          value={premiumMode}
          onCommit={(mode) => change((own) => setPremiumMode(own, mode))}
        />
        {premiumMode === 'untilAge' && (
          <NumberField
            help="The age at which scheduled premiums stop. Leave the mode as pay for life if premiums continue indefinitely."
            learn={learn}
            path={`${path}.premiumEndAge`}
            value={policy.premiumEndAge ?? DEFAULT_PREMIUM_END_AGE}
            onCommit={(age) => set({ premiumEndAge: Math.round(age ?? DEFAULT_PREMIUM_END_AGE) })}
          />
        )}
        {kind === 'ltc' ? (
          <LtcFields policy={policy} path={path} onChange={set} />
        ) : (
          <PermanentLifeFields policy={policy} path={path} onChange={set} />
        )}
      </Fields>
      {kind === 'permanentLife' && policy.cashValueMode === 'schedule' && (
        <CashValueSchedule rows={policy.cashValueSchedule ?? []} index={index} />
      )}
    </>
  );
}
