/*
 * Draws the control that fits one worksheet question and records its answer in a year's row. The
 * question's `kind` selects the control, its wording is passed on as props, and the commit patches
 * only the fact that the question names.
 */
import type { FactQuestion } from '#engine/tax/stateTax/worksheet/question.ts';
import { OptionalBooleanSelect } from '../../form/OptionalBooleanSelect.tsx';
import { SelectField } from '../../form/SelectField.tsx';
import { OptionalCountField, OptionalMoneyField } from './OptionalNumberFields.tsx';
import type { YearRow } from './yearFacts.ts';

interface FactFieldProps extends YearRow {
  readonly question: FactQuestion;
}

export function FactField({ question, facts, patch }: FactFieldProps) {
  switch (question.kind) {
    case 'amount':
    case 'count': {
      // `kind` and `fact` are taken out so that only the wording reaches the field.
      const { kind, fact, ...words } = question;
      const NumberField = kind === 'count' ? OptionalCountField : OptionalMoneyField;
      return (
        <NumberField
          {...words}
          value={facts[fact]}
          onCommit={(number) => patch({ [fact]: number })}
        />
      );
    }
    case 'yesNo': {
      const { kind: _, fact, ...words } = question;
      return (
        <OptionalBooleanSelect
          {...words}
          value={facts[fact]}
          onCommit={(answer) => patch({ [fact]: answer })}
        />
      );
    }
    case 'choice': {
      // A select needs a string, so '' stands for an unknown fact. `choice || undefined` turns it
      // back on commit, while 'headOfHousehold' is stored as it is.
      const { kind: _, fact, unknownLabel, options, ...words } = question;
      return (
        <SelectField<string>
          {...words}
          options={[{ value: '', label: unknownLabel }, ...options]}
          value={facts[fact] ?? ''}
          onCommit={(choice) => patch({ [fact]: choice || undefined })}
        />
      );
    }
  }
}
