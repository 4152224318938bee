import { useState } from 'react';
import type { Plan } from '#engine/model/plan.ts';
import type { RothConversionStrategy } from '#engine/model/strategies.ts';
import { packForYear } from '#engine/params/packForYear.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { MoneyField } from '../../form/MoneyField.tsx';
import { NumberField } from '../../form/NumberField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import type { Option } from '../../kit/option.ts';
import { LEARN } from '../../learn/learnLinks.ts';
import { bracketOptions } from './bracketOptions.ts';

type FillToTarget = Extract<RothConversionStrategy, { mode: 'fillToTarget' }>;

const TARGETS = [
  { value: 'topOfBracket', label: 'Top of a bracket' },
  { value: 'irmaaTier', label: 'Medicare surcharge tier' },
  { value: 'acaCliff', label: 'Marketplace credit limit' },
  { value: 'fixedMagi', label: 'Fixed MAGI' },
] as const;

/**
 * The value that each target starts with, null if it takes none. `fixedMagi` is not among them,
 * because the user has to enter its amount.
 */
const FIRST_VALUES = { topOfBracket: 12, irmaaTier: 1, acaCliff: null } as const;

const VALUE_PATH = 'strategies.rothConversion.targetValue';

interface FillTargetFieldsProps {
  readonly strategy: FillToTarget;
  readonly onChange: (strategy: FillToTarget) => void;
}

export function FillTargetFields({ strategy, onChange }: FillTargetFieldsProps) {
  const { plan } = usePlan();
  // Whether `fixedMagi` is chosen, but has no amount yet. Until it has one, the plan keeps its old
  // target.
  const [awaitsMagi, setAwaitsMagi] = useState(false);
  const { targetValue, startYear, endYear } = strategy;
  const target = awaitsMagi ? 'fixedMagi' : strategy.target;

  const choose = (chosen: FillToTarget['target']) => {
    setAwaitsMagi(chosen === 'fixedMagi' && strategy.target !== 'fixedMagi');
    // Choosing the stored target again keeps its value, for people who tried `fixedMagi` without
    // entering an amount.
    if (chosen !== 'fixedMagi' && chosen !== strategy.target) {
      onChange({ ...strategy, target: chosen, targetValue: FIRST_VALUES[chosen] });
    }
  };
  const setValue = (value: string) => onChange({ ...strategy, targetValue: Number(value) });

  return (
    <>
      <SelectField
        help="Each year converts as much as keeps your income at or below this."
        learn={LEARN.fillingTaxBracket}
        path="strategies.rothConversion.target"
        options={TARGETS}
        value={target}
        onCommit={choose}
      />
      {target === 'topOfBracket' && (
        <SelectField
          help="The federal bracket that is filled. Later years use its limits of that year."
          path={VALUE_PATH}
          options={bracketOptions(startYear, targetValue)}
          value={String(targetValue)}
          onCommit={setValue}
        />
      )}
      {target === 'irmaaTier' && (
        <SelectField
          help="Income stays at what starts this surcharge, which rises with inflation in later years."
          path={VALUE_PATH}
          placeholder="Choose a tier"
          options={tierOptions(startYear, plan)}
          value={String(targetValue)}
          onCommit={setValue}
        />
      )}
      {target === 'fixedMagi' && (
        <MoneyField
          help="The income to reach each year, after adjustments (MAGI)."
          path={VALUE_PATH}
          allowNull
          value={awaitsMagi ? null : targetValue}
          onCommit={(magi) => {
            if (awaitsMagi && !magi) return;
            setAwaitsMagi(false);
            onChange({ ...strategy, target: 'fixedMagi', targetValue: magi });
          }}
        />
      )}
      <NumberField
        path="strategies.rothConversion.startYear"
        step={1}
        value={startYear}
        onCommit={(year) => {
          const start = year ?? startYear;
          onChange({ ...strategy, startYear: start, endYear: Math.max(start, endYear) });
        }}
      />
      <NumberField
        path="strategies.rothConversion.endYear"
        step={1}
        value={endYear}
        onCommit={(year) => onChange({ ...strategy, endYear: year ?? endYear })}
      />
    </>
  );
}

function tierOptions(
  startYear: number,
  { household: { filingStatus } }: Plan,
): readonly Option<string>[] {
  return packForYear(startYear).pack.medicare.irmaaTiers.map(({ magiOver }, index) => ({
    value: String(index + 1),
    label: `Tier ${index + 1} (MAGI over ${fmtMoney(magiOver[filingStatus])})`,
  }));
}
