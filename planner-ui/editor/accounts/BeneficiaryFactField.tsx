import type { InheritedBeneficiary } from '#engine/model/inheritedAccount.ts';
import type { PlanFieldProps } from '../../form/fieldHelp.tsx';
import { NumberField } from '../../form/NumberField.tsx';
import { beneficiaryWithFact } from './beneficiaryRecord.ts';

/** What the fields of a beneficiary's record work on. */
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

/** Takes the number as typed: a blank one is unknown, and the plan's check judges the rest. */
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

/** As a choice between yes and no has it. */
export function answerOf(fact: boolean | undefined): 'true' | 'false' | '' {
  return fact === undefined ? '' : `${fact}`;
}
