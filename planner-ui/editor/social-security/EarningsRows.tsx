import { useState } from 'react';
import type { Person, YearEarning } from '#engine/model/plan.ts';
import { dobOfRecord, effectiveBirthYear } from '#engine/socialSecurity/claimingArithmetic.ts';
import { computationBaseYears } from '#engine/socialSecurity/piaFromEarnings.ts';
import { MoneyField } from '../../form/MoneyField.tsx';
import { NumberField } from '../../form/NumberField.tsx';
import { addAndFocus } from '../../kit/addAndFocus.ts';
import { Button } from '../../kit/Button.tsx';
import { type EditorRow, RowsEditor } from '../../kit/RowsEditor.tsx';
import { ScrollRegion } from '../../kit/ScrollRegion.tsx';
import type { BenefitEditing } from './benefitEditing.ts';
import styles from './EarningsRows.module.css';

const LABEL = 'Earnings by year';

/** The years of an earnings record. A new year is stored once it has an amount. */
export function EarningsRows({ person, stream, streamIndex, setStream }: BenefitEditing) {
  const [newYear, setNewYear] = useState<number | null>(null);
  const earnings = stream.earnings ?? [];
  const setRow = (at: number, row: YearEarning) =>
    setStream((own) => {
      own.earnings ??= [];
      own.earnings[at] = row;
    });

  // `amount` is null for the new year only, which the plan does not contain yet.
  const rowOf = (year: number, amount: number | null, at: number): EditorRow => {
    const path = `incomes.${streamIndex}.earnings.${at}`;
    return {
      key: at,
      name: String(year),
      fields: [
        <NumberField
          key="year"
          labelEnd={`, row ${at + 1}`}
          path={`${path}.year`}
          min={1900}
          max={2200}
          value={year}
          onCommit={(entry) => {
            const changed = Math.round(entry ?? 0);
            if (amount === null) setNewYear(changed);
            else setRow(at, { year: changed, amount });
          }}
        />,
        <MoneyField
          key="amount"
          labelEnd={`, row ${at + 1}`}
          path={`${path}.amount`}
          allowNull={amount === null}
          value={amount}
          onCommit={(entry) => {
            if (entry === null) return;
            setRow(at, { year, amount: entry });
            if (amount === null) setNewYear(null);
          }}
        />,
      ],
      onRemove: () => {
        if (amount === null) setNewYear(null);
        else setStream((own) => own.earnings?.splice(at, 1));
      },
    };
  };

  const rows = earnings.map(({ year, amount }, at) => rowOf(year, amount, at));
  if (newYear !== null) rows.push(rowOf(newYear, null, earnings.length));
  return (
    <>
      {rows.length > 0 && (
        // Scrolls separately, because the forty rows or more of a working life would push the rest
        // of the card out of sight.
        <ScrollRegion label={LABEL} className={styles['years'] ?? ''}>
          <RowsEditor
            label={LABEL}
            path={`incomes.${streamIndex}.earnings`}
            columns={['Year', 'Amount']}
            rows={rows}
          />
        </ScrollRegion>
      )}
      <div>
        <Button small onClick={() => addAndFocus(() => setNewYear(nextYear(earnings, person)))}>
          + Earnings year
        </Button>
      </div>
    </>
  );
}

/** The year after the last one recorded, or the first that counts toward a benefit. */
function nextYear(earnings: readonly YearEarning[], person: Person): number {
  if (earnings.length > 0) return Math.max(...earnings.map(({ year }) => year)) + 1;
  const { year, month, day } = dobOfRecord(person);
  return computationBaseYears(effectiveBirthYear(year, month, day)).firstBaseYear;
}
