import { CheckboxField } from '../../form/CheckboxField.tsx';
import { MoneyField } from '../../form/MoneyField.tsx';
import { NumberField } from '../../form/NumberField.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { Fold } from '../../kit/Fold.tsx';
import type { BenefitEditing } from './benefitEditing.ts';
import { EarningsRows } from './EarningsRows.tsx';
import { EligibilityNote } from './EligibilityNote.tsx';
import { StatementImport } from './StatementImport.tsx';
import { yearSpan } from './yearSpan.ts';

export function EarningsFold(editing: BenefitEditing) {
  const { stream, streamIndex, setStream } = editing;
  const { piaMonthly, coveredQuarters, earningsProjection } = stream;
  const years = (stream.earnings ?? []).map(({ year }) => year);
  const hasYears = years.length > 0;
  const path = `incomes.${streamIndex}.earningsProjection`;
  return (
    <Fold
      title={
        hasYears
          ? `Earnings record, ${yearSpan(Math.min(...years), Math.max(...years))}`
          : 'Earnings record'
      }
      isSet={hasYears || coveredQuarters != null || earningsProjection != null}
    >
      {hasYears && piaMonthly !== null && (
        <p>Not used while a PIA is entered. Empty that field to work the benefit out from here.</p>
      )}
      <StatementImport
        onImport={(rows) =>
          setStream((own) => {
            own.piaMonthly = null;
            own.earnings = [...rows];
          })
        }
      />
      <EarningsRows {...editing} />
      <CheckboxField
        label="Earnings go on after the last year"
        help="Otherwise later years count as $0."
        value={earningsProjection != null}
        onCommit={(goOn) =>
          setStream((own) => {
            if (goOn) own.earningsProjection = { assumedAnnualEarnings: null, throughAge: null };
            else delete own.earningsProjection;
          })
        }
      />
      {earningsProjection && (
        <Fields>
          <MoneyField
            help="Blank: the last year's amount, until retirement."
            path={`${path}.assumedAnnualEarnings`}
            allowNull
            value={earningsProjection.assumedAnnualEarnings}
            onCommit={(assumedAnnualEarnings) =>
              setStream((own) => {
                own.earningsProjection = { ...earningsProjection, assumedAnnualEarnings };
              })
            }
          />
          <NumberField
            help="Blank: the retirement age."
            path={`${path}.throughAge`}
            allowNull
            value={earningsProjection.throughAge}
            onCommit={(entry) =>
              setStream((own) => {
                own.earningsProjection = {
                  ...earningsProjection,
                  throughAge: entry && Math.round(entry),
                };
              })
            }
          />
        </Fields>
      )}
      <EligibilityNote
        stream={stream}
        streamIndex={streamIndex}
        onCommitCredits={(credits) =>
          setStream((own) => {
            own.coveredQuarters = credits;
          })
        }
      />
    </Fold>
  );
}
