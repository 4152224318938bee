import { MoneyField } from '../../form/MoneyField.tsx';
import { NumberField, PercentField } from '../../form/NumberField.tsx';
import { SelectField } from '../../form/SelectField.tsx';
import type { LeverField } from './leverFields.ts';
import type { LeverParameters } from './leverParameters.ts';

interface LeverFieldControlProps {
  readonly field: LeverField;
  readonly params: LeverParameters;
  readonly onChange: (change: Partial<LeverParameters>) => void;
}

export function LeverFieldControl({ field, params, onChange }: LeverFieldControlProps) {
  if (field.kind === 'choice') {
    const { kind: _kind, parameter, ...choice } = field;
    return (
      <SelectField
        {...choice}
        value={params[parameter]}
        onCommit={(value) => onChange({ [parameter]: value })}
      />
    );
  }
  const { kind, parameter, unit, ...number } = field;
  const value = params[parameter];
  const commit = (entered: number | null) => {
    if (entered !== null) onChange({ [parameter]: entered });
  };
  switch (kind) {
    case 'money':
      return <MoneyField {...number} value={value} onCommit={commit} />;
    case 'percent':
      return <PercentField {...number} value={value} onCommit={commit} />;
    case 'whole':
      return (
        <NumberField
          {...number}
          {...(unit !== undefined && { suffix: unit })}
          step={1}
          value={value}
          onCommit={(entered) => commit(entered === null ? null : Math.round(entered))}
        />
      );
  }
}
