import type {
  IncomeStream,
  OneTimeIncome,
  RecurringIncome,
  WagesIncome,
} from '#engine/model/plan.ts';
import { CheckboxField } from '../../form/CheckboxField.tsx';
import { MoneyField } from '../../form/MoneyField.tsx';
import { NumberField, PercentField } from '../../form/NumberField.tsx';
import { usePlan, usePlanDollarsWord } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { TextField } from '../../form/TextField.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { optionsByName } from '../../kit/option.ts';
import { LEARN } from '../../learn/learnLinks.ts';
import { saleBeforeEndOf } from '../../planFields/propertySales.ts';
import { BenefitSummary } from './BenefitSummary.tsx';

interface IncomeFieldsProps {
  readonly stream: IncomeStream;
  /** The stream's place among the plan's incomes. */
  readonly index: number;
}

export function IncomeFields({ stream, index }: IncomeFieldsProps) {
  const { update } = usePlan();
  const edit = {
    path: `incomes.${index}`,
    change: (changes: Partial<IncomeStream>) =>
      update(({ incomes }) => {
        const own = incomes[index];
        if (own) Object.assign(own, changes);
      }),
  };
  switch (stream.type) {
    case 'wages':
      return <WagesFields stream={stream} {...edit} />;
    case 'socialSecurity':
      return <BenefitSummary stream={stream} />;
    case 'recurring':
      return <RecurringFields stream={stream} {...edit} />;
    case 'oneTime':
      return <OneTimeFields stream={stream} {...edit} />;
  }
}

interface StreamFieldsProps<Stream extends IncomeStream> {
  readonly stream: Stream;
  readonly path: string;
  readonly change: (changes: Partial<Stream>) => void;
}

function WagesFields({ stream, path, change }: StreamFieldsProps<WagesIncome>) {
  const { people } = usePlan().plan.household;
  const earner = people.find(({ id }) => id === stream.personId);
  const retirementAge = earner?.retirementAge ?? null;
  return (
    <Fields>
      <SelectField
        label="Person"
        {...(!earner && { placeholder: 'Choose a person' })}
        options={optionsByName(people)}
        value={earner?.id ?? ''}
        onCommit={(personId) => change({ personId })}
      />
      <MoneyField
        path={`${path}.annualGross`}
        value={stream.annualGross}
        onCommit={(amount) => change({ annualGross: amount ?? 0 })}
      />
      <PercentField
        help="Annual wage growth rate on top of inflation (e.g. raises or promotions). A 1% rate means wages grow 1% faster than inflation each year."
        learn={LEARN.accumulation}
        path={`${path}.realGrowthPct`}
        value={stream.realGrowthPct}
        onCommit={(rate) => change({ realGrowthPct: rate ?? 0 })}
      />
      <NumberField
        help="Only set this to end wages at a different age than the retirement age from the Household form, e.g. part-time work that winds down earlier."
        hint={`Blank = retirement age${retirementAge === null ? '' : ` (${retirementAge})`}.`}
        path={`${path}.endAge`}
        allowNull
        value={stream.endAge}
        onCommit={(endAge) => change({ endAge })}
      />
    </Fields>
  );
}

const RECURRING_TAX_TREATMENTS = [
  { value: 'ordinary', label: 'Ordinary income' },
  { value: 'none', label: 'Not taxed' },
] as const;

function RecurringFields({ stream, path, change }: StreamFieldsProps<RecurringIncome>) {
  const dollarsWord = usePlanDollarsWord();
  const { inflationAdjusted } = stream;
  const sale = saleBeforeEndOf(usePlan().plan, stream);
  return (
    <Fields>
      <TextField
        path={`${path}.label`}
        value={stream.label}
        onCommit={(label) => change({ label: label || 'Income' })}
      />
      <MoneyField
        labelEnd={` (${inflationAdjusted ? dollarsWord : 'fixed'} $)`}
        path={`${path}.annualAmount`}
        value={stream.annualAmount}
        onCommit={(amount) => change({ annualAmount: amount ?? 0 })}
      />
      <NumberField
        path={`${path}.startYear`}
        allowNull
        value={stream.startYear}
        onCommit={(year) => change({ startYear: year && Math.round(year) })}
      />
      <NumberField
        path={`${path}.endYear`}
        allowNull
        value={stream.endYear}
        warning={
          sale
            ? `“${sale.name}” is sold in ${sale.year}. If this is its rent, enter the last year of it.`
            : null
        }
        onCommit={(year) => change({ endYear: year && Math.round(year) })}
      />
      <SelectField
        label="Tax treatment"
        options={RECURRING_TAX_TREATMENTS}
        value={stream.taxTreatment}
        onCommit={(taxTreatment) => change({ taxTreatment })}
      />
      <CheckboxField
        label="Inflation-adjusted"
        help={`On: the annual amount is in ${dollarsWord} dollars and the plan grows it each year with inflation. Off: the same dollar amount is used every year, so it buys less as prices rise.`}
        value={inflationAdjusted}
        onCommit={(isAdjusted) => change({ inflationAdjusted: isAdjusted })}
      />
    </Fields>
  );
}

const ONE_TIME_TAX_TREATMENTS = [
  { value: 'ordinary', label: 'Ordinary income' },
  { value: 'capitalGain', label: 'Capital gain' },
  { value: 'none', label: 'Not taxed' },
] as const;

function OneTimeFields({ stream, path, change }: StreamFieldsProps<OneTimeIncome>) {
  const dollarsWord = usePlanDollarsWord();
  const { inflationAdjusted, year } = stream;
  return (
    <Fields>
      <TextField
        path={`${path}.label`}
        value={stream.label}
        onCommit={(label) => change({ label: label || 'Event' })}
      />
      <NumberField
        path={`${path}.year`}
        value={year}
        onCommit={(entry) => change({ year: Math.round(entry ?? 0) })}
      />
      <MoneyField
        labelEnd={` (${inflationAdjusted ? dollarsWord : year} $)`}
        path={`${path}.amount`}
        value={stream.amount}
        onCommit={(amount) => change({ amount: amount ?? 0 })}
      />
      <SelectField
        label="Tax treatment"
        options={ONE_TIME_TAX_TREATMENTS}
        value={stream.taxTreatment}
        onCommit={(taxTreatment) => change({ taxTreatment })}
      />
      <CheckboxField
        label="Inflation-adjusted"
        help={`On: you entered the amount in ${dollarsWord} dollars and the plan grows it to the event year. Off: you entered it in that year's dollars and the plan uses it as written. Plans saved before this setting existed have it off, so their numbers do not change.`}
        value={inflationAdjusted}
        onCommit={(isAdjusted) => change({ inflationAdjusted: isAdjusted })}
      />
    </Fields>
  );
}
