import type { TenFortyAmount, TenFortyInputs } from '#engine/imports/form1040Inputs.ts';
import { DateField } from '../form/DateField.tsx';
import { MoneyField } from '../form/MoneyField.tsx';
import { SelectField } from '../form/SelectField.tsx';
import { Fields } from '../kit/Fields.tsx';
import { US_STATES } from '../kit/usStates.ts';
import { FILING_STATUSES } from '../planFields/filingStatuses.ts';

interface TaxReturnFieldsProps {
  readonly inputs: TenFortyInputs;
  readonly onChange: (inputs: TenFortyInputs) => void;
}

/**
 * The facts of a tax return from which a plan can begin. The amounts are in the order of Form 1040.
 */
export function TaxReturnFields({ inputs, onChange }: TaxReturnFieldsProps) {
  const { filingStatus, state, primaryDob, spouseDob = '' } = inputs;
  const isJoint = filingStatus === 'marriedFilingJointly';
  return (
    <Fields>
      <SelectField
        label="Filing status"
        options={FILING_STATUSES}
        value={filingStatus}
        onCommit={(status) => onChange({ ...inputs, filingStatus: status })}
      />
      <SelectField
        label="State of residence"
        placeholder="Choose a state"
        options={US_STATES}
        value={state}
        onCommit={(code) => onChange({ ...inputs, state: code })}
      />
      <DateField
        label={isJoint ? 'Date of birth, first person' : 'Date of birth'}
        value={primaryDob}
        onCommit={(dob) => onChange({ ...inputs, primaryDob: dob })}
      />
      {isJoint && (
        <DateField
          label="Date of birth, spouse"
          value={spouseDob}
          onCommit={(dob) => onChange({ ...inputs, spouseDob: dob })}
        />
      )}
      {LINES.map(({ field, label, help }) => (
        <MoneyField
          key={field}
          label={label}
          help={help}
          value={inputs[field]}
          onCommit={(amount) => onChange({ ...inputs, [field]: amount ?? 0 })}
        />
      ))}
    </Fields>
  );
}

interface ReturnLine {
  readonly field: TenFortyAmount;
  readonly label: string;
  readonly help?: string;
}

const LINES: readonly ReturnLine[] = [
  { field: 'wages', label: 'Wages (line 1a)' },
  { field: 'taxExemptInterest', label: 'Tax-exempt interest (line 2a)' },
  { field: 'taxableInterest', label: 'Taxable interest (line 2b)' },
  { field: 'qualifiedDividends', label: 'Qualified dividends (line 3a)' },
  { field: 'ordinaryDividends', label: 'Ordinary dividends (line 3b)' },
  { field: 'iraDistributions', label: 'Taxable IRA distributions (line 4b)' },
  { field: 'pensionsAndAnnuities', label: 'Taxable pensions and annuities (line 5b)' },
  { field: 'socialSecurityBenefits', label: 'Social Security benefits (line 6a)' },
  {
    field: 'capitalGain',
    label: 'Capital gain or loss (line 7)',
    help: 'Line 7a on the form for 2025, line 7 on earlier ones. A loss has a minus.',
  },
  {
    field: 'agi',
    label: 'Adjusted gross income (line 11)',
    help: 'Line 11a on the form for 2025, line 11 on earlier ones.',
  },
];
