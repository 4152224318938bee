import type { Account, EstateBeneficiary } from '#engine/model/plan.ts';
import { PercentField } from '../../form/NumberField.tsx';
import { SelectField } from '../../form/SelectField.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { Fold } from '../../kit/Fold.tsx';
import styles from './accountEditor.module.css';
import { useAccountCommit } from './useAccountCommit.ts';

type Destination = EstateBeneficiary['destination'];

const DESTINATIONS: readonly { value: Destination; label: string }[] = [
  { value: 'spouse', label: 'Spouse (no estimated heir tax)' },
  { value: 'nonSpouse', label: 'Non-spouse heir' },
  { value: 'charity', label: 'Charity' },
];

interface EstateBeneficiaryFieldsProps {
  readonly account: Account;
  readonly index: number;
}

/** Fields for who gets the balance that is left at the end of the plan. */
export function EstateBeneficiaryFields({ account, index }: EstateBeneficiaryFieldsProps) {
  const commit = useAccountCommit(index);
  const { type, estateBeneficiary } = account;
  if (type === 'property' || type === 'debt') return null;
  if (type === 'pension' || type === 'annuity') {
    return (
      <p className={styles['wholeRowHint']}>
        Guaranteed income does not pass to the estate. What continues after a death comes from the
        contract itself (a survivor benefit, guaranteed years, or a lump sum), not from an estate
        beneficiary.
      </p>
    );
  }
  const byDefault =
    type === 'hsa'
      ? {
          option: 'Default (follows Beneficiary above)',
          hint: 'Blank = follows the Beneficiary above.',
        }
      : { option: 'Default (by account type)', hint: 'Blank = default by account type.' };
  return (
    <div className={styles['wholeRow']}>
      <Fold title="Beneficiaries" isSet={estateBeneficiary !== undefined}>
        <Fields>
          <SelectField
            help="Who gets the balance when the plan compares what is left after tax. A spouse pays no income tax on it yet; what they draw later is not counted. Other heirs pay the heir tax rate on pre-tax money. A charity pays nothing, and the rest goes to other heirs."
            hint={byDefault.hint}
            path={`accounts.${index}.estateBeneficiary`}
            options={[{ value: '', label: byDefault.option }, ...DESTINATIONS]}
            value={estateBeneficiary?.destination ?? ''}
            onCommit={(destination) =>
              commit('estateBeneficiary', destination === '' ? undefined : beneficiary(destination))
            }
          />
          {estateBeneficiary?.destination === 'charity' && (
            <PercentField
              help="What the charity gets. The rest goes to heirs other than a spouse, who pay the heir tax rate."
              path={`accounts.${index}.estateBeneficiary.charityPct`}
              value={estateBeneficiary.charityPct ?? 100}
              onCommit={(pct) =>
                commit('estateBeneficiary', { destination: 'charity', charityPct: pct ?? 0 })
              }
            />
          )}
        </Fields>
      </Fold>
    </div>
  );
}

function beneficiary(destination: Destination): EstateBeneficiary {
  return destination === 'charity' ? { destination, charityPct: 100 } : { destination };
}
