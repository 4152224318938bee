import type { EquityCompAccount } from '#engine/model/plan.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { TextField } from '../../form/TextField.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { CostBasisField } from './CostBasisField.tsx';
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
  const { vestingMode, vestDate } = account;
  const path = `accounts.${index}`;
  return (
    <Fields>
      <CostBasisField account={account} index={index} />
      <SelectField
        path={`${path}.vestingMode`}
        options={AVAILABILITIES}
        value={vestingMode}
        onCommit={(mode) => commit('vestingMode', mode)}
      />
      {vestingMode === 'cliff' && (
        <TextField
          hint="YYYY-MM-DD; balance counts in net worth but is unavailable for withdrawals before this year."
          path={`${path}.vestDate`}
          value={vestDate ?? ''}
          onCommit={(date) => commit('vestDate', date || null)}
        />
      )}
    </Fields>
  );
}
