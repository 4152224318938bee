import type { InheritedBeneficiary } from '#engine/model/inheritedAccount.ts';
import type { PlanFieldProps } from '../../form/fieldHelp.tsx';
import { NumberField } from '../../form/NumberField.tsx';
import { beneficiaryWithFact } from './beneficiaryRecord.ts';

/** The beneficiary's record that a field edits. */
export interface RecordEditing {
  readonly record: InheritedBeneficiary;
  readonly path: string;
  readonly onChange: (record: InheritedBeneficiary) => void;
}

interface BeneficiaryFactFieldProps extends RecordEditing, Omit<PlanFieldProps, 'path'> {
  readonly fact:
    | 'beneficiaryBirthYear'
    | 'treatAsOwnElectionYear'
    | 'ownerBirthYear'
    | 'ownerBirthMonth'
    | 'ownerBirthDay'
    | 'roth5YearStartYear';
  readonly warning?: string | null;
}

/**
 * A number field for one fact of a beneficiary's record. Blank means unknown. Does not round
 * fractions, because the plan's checks report them.
 */
export function BeneficiaryFactField({
  fact,
  record,
  path,
  onChange,
  ...field
}: BeneficiaryFactFieldProps) {
  return (
    <NumberField
      {...field}
      path={`${path}.${fact}`}
      allowNull
      value={record[fact] ?? null}
      onCommit={(value) => onChange(beneficiaryWithFact(record, fact, value ?? undefined))}
    />
  );
}

/** The value of a yes/no select field for a fact. Empty if the fact is unknown. */
export function answerOf(fact: boolean | undefined): 'true' | 'false' | '' {
  return fact === undefined ? '' : `${fact}`;
}
