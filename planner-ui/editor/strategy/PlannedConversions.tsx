import type { RothConversionStrategy } from '#engine/model/strategies.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { formatUpdated } from '../../explain/times.ts';
import { MoneyField } from '../../form/MoneyField.tsx';
import { NumberField } from '../../form/NumberField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { Button } from '../../kit/Button.tsx';
import { DataTable } from '../../kit/DataTable.tsx';
import { RowsEditor } from '../../kit/RowsEditor.tsx';

type ManualStrategy = Extract<RothConversionStrategy, { mode: 'manual' }>;
type OptimizedStrategy = Extract<RothConversionStrategy, { mode: 'optimized' }>;
type Conversion = ManualStrategy['conversions'][number];

const PATH = 'strategies.rothConversion.conversions';

export function ManualConversions({ conversions }: ManualStrategy) {
  const { plan, update } = usePlan();
  const change = (mutator: (conversions: Conversion[]) => void) =>
    update(({ strategies: { rothConversion } }) => {
      if (rothConversion.mode === 'manual') mutator(rothConversion.conversions);
    });
  const nextYear = (conversions.at(-1)?.year ?? projectionStartYear(plan, new Date()) - 1) + 1;
  return (
    <RowsEditor
      label="Conversions"
      columns={['Year', 'Amount']}
      rows={conversions.map(({ year, amount }, index) => {
        const set = (changes: Partial<Conversion>) =>
          change((all) => Object.assign(all[index] ?? {}, changes));
        return {
          key: index,
          name: `the conversion of ${year}`,
          fields: [
            <NumberField
              key="year"
              labelEnd={`, conversion ${index + 1}`}
              path={`${PATH}.${index}.year`}
              step={1}
              value={year}
              onCommit={(entered) => set({ year: entered ?? year })}
            />,
            <MoneyField
              key="amount"
              labelEnd={`, conversion ${index + 1}`}
              path={`${PATH}.${index}.amount`}
              value={amount}
              onCommit={(entered) => set({ amount: entered ?? 0 })}
            />,
          ],
          onRemove: () => change((all) => all.splice(index, 1)),
        };
      })}
      addLabel="+ Conversion"
      onAdd={() => change((all) => all.push({ year: nextYear, amount: 0 }))}
    />
  );
}

interface OptimizedConversionsProps extends OptimizedStrategy {
  readonly onAccept: () => void;
}

export function OptimizedConversions({
  conversions,
  optimizedAtIso,
  onAccept,
}: OptimizedConversionsProps) {
  return (
    <>
      <p>
        Worked out by the optimizer{optimizedAtIso && ` on ${formatUpdated(optimizedAtIso)}`}.
        Accept it as manual to change its amounts.
      </p>
      <DataTable
        label="The optimizer's conversions"
        columns={[
          { title: 'Year', cell: ({ year }) => year },
          { title: 'Amount', cell: ({ amount }) => fmtMoney(amount) },
        ]}
        rows={conversions}
        rowKey={(_, index) => index}
      />
      <Button small onClick={onAccept}>
        Accept as manual
      </Button>
    </>
  );
}
