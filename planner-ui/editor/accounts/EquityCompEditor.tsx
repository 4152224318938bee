import type { EquityCompAccount } from '#engine/model/plan.ts';
import { MoneyField } from '../../form/MoneyField.tsx';
import { SelectField } from '../../form/SelectField.tsx';
import { TextField } from '../../form/TextField.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { useAccountCommit } from './useAccountCommit.ts';

const AVAILABILITIES = [
  { value: 'cliff', label: 'Locked until vest date' },
  { value: 'final', label: 'Available now' },
] as const;

interface EquityCompAccountEditorProps {
  readonly account: EquityCompAccount;
  readonly index: number;
}

export function EquityCompAccountEditor({ account, index }: EquityCompAccountEditorProps) {
  const commit = useAccountCommit(index);
  const { costBasis, vestingMode, vestDate } = account;
  const path = `accounts.${index}`;
  return (
    <Fields>
      <MoneyField
        label="Cost basis"
        hint="Aggregate basis; gains realize pro-rata."
        path={`${path}.costBasis`}
        value={costBasis}
        onCommit={(basis) => commit('costBasis', basis ?? 0)}
      />
      <SelectField
        label="Availability"
        path={`${path}.vestingMode`}
        options={AVAILABILITIES}
        value={vestingMode}
        onCommit={(mode) => commit('vestingMode', mode)}
      />
      {vestingMode === 'cliff' && (
        <TextField
          label="Vest date"
          hint="YYYY-MM-DD; balance counts in net worth but is unavailable for withdrawals before this year."
          path={`${path}.vestDate`}
          value={vestDate ?? ''}
          onCommit={(date) => commit('vestDate', date || null)}
        />
      )}
    </Fields>
  );
}
