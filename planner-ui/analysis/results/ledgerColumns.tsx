/*
 * Defines the columns of a table with one row per year. `ledgerColumns` goes through all rows up
 * front to see which columns have figures, since a column without any gets an upright title; the
 * cells then work on one row at a time. That check uses the year's own dollars, and `adj` converts
 * amounts only for display, so switching the dollar mode does not turn titles. Some columns are
 * present only if a flag in the options asks for them.
 */
import { isParameterYearProjected } from '#engine/params/componentLookups.ts';
import type { YearFigures } from '#engine/projection/yearFigures.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { HelpTip } from '../../form/HelpTip.tsx';
import { Button } from '../../kit/Button.tsx';
import type { Column } from '../../kit/DataTable.tsx';
import hidden from '../../kit/hidden.module.css';
import type { DollarAdjuster } from './dollarAdjuster.ts';
import {
  ACA_CREDIT_MARKER,
  acaCreditMarkerText,
  flowButtonId,
  TAX_FREE_GAINS_ROOM_TOOLTIP,
} from './ledgerTexts.ts';
import { type ledgerFlags, SHORTFALL_FROM } from './resultsFacts.ts';
import styles from './YearByYearLedger.module.css';

export interface LedgerRow {
  readonly year: YearResult;
  readonly figures: YearFigures;
}

/**
 * The flags are taken from the return type of `ledgerFlags`, so a flag added there becomes
 * required here too.
 */
interface LedgerColumnsOptions extends ReturnType<typeof ledgerFlags> {
  readonly adj: DollarAdjuster;
  readonly dollarLabel: string;
  /** The id of the note on projected figures of the law, where there is one. */
  readonly noteId: string | null;
  readonly openCashFlow: (year: number) => void;
}

/** In dollars. Smaller figures are rounding errors. */
const SHOWN_FROM = 0.5;

export function ledgerColumns(
  rows: readonly LedgerRow[],
  {
    adj,
    dollarLabel,
    hasLayeredSpending,
    hasAmt,
    hasCarryforward,
    noteId,
    openCashFlow,
  }: LedgerColumnsOptions,
): readonly Column<LedgerRow>[] {
  // The conversion depends on the year, so an amount must be passed together with the year it
  // belongs to.
  const money = (year: YearResult, amount: number) => fmtMoney(adj(year.year, amount));
  /** Writes the title vertically if the column has no figures, so that the column is narrower. */
  const uprightUnless = (isTold: (row: LedgerRow) => boolean) => ({
    isUpright: !rows.some(isTold),
  });
  const column = (
    title: string,
    amountOf: (year: YearResult, figures: YearFigures) => number,
    tip?: string,
  ): Column<LedgerRow> => ({
    title,
    // An ordinary column writes its amount in every year, even when it is zero. The check for
    // figures uses the absolute amount, so a column that holds only negative amounts, such as
    // -200, still counts as having some.
    cell: ({ year, figures }) => <Amount>{money(year, amountOf(year, figures))}</Amount>,
    ...uprightUnless(({ year, figures }) => Math.abs(amountOf(year, figures)) >= SHOWN_FROM),
    ...(tip && { tip: <HelpTip text={tip} /> }),
  });
  /** A column that shows `nothing` in years without an amount. */
  const sparse = (
    title: string,
    amountOf: (year: YearResult, figures: YearFigures) => number,
    tip: string,
    nothing = '',
  ): Column<LedgerRow> => ({
    title,
    tip: <HelpTip text={tip} />,
    ...uprightUnless(({ year, figures }) => amountOf(year, figures) > SHOWN_FROM),
    // The threshold applies before conversion. An amount of 0.4, or a negative one, shows
    // `nothing`, while 12 is converted and written out.
    cell: ({ year, figures }) => {
      const amount = amountOf(year, figures);
      return amount > SHOWN_FROM ? money(year, amount) : nothing;
    },
  });
  // Spreading the empty array adds no entry, so the columns on either side simply move together.
  const when = (isShown: boolean, ...columns: readonly Column<LedgerRow>[]) =>
    isShown ? columns : [];

  return [
    { title: 'Year', cell: ({ year }) => <YearCell year={year.year} noteId={noteId} /> },
    { title: 'Age', cell: ({ year }) => agesOf(year) },
    column('Income', ({ incomes }) => incomes.total),
    column('Expenses', ({ expenses }) => expenses.total),
    ...when(
      hasLayeredSpending,
      column(
        'Required',
        ({ expenses }) => expenses.requiredSpending,
        'Must-fund floor spending, including required lifestyle and system costs.',
      ),
      column(
        'Target',
        ({ expenses }) => expenses.targetSpending,
        'Required plus target lifestyle spending before ideal/excess upside.',
      ),
      sparse(
        'Upside',
        (_, { upsideSpending }) => upsideSpending,
        'Ideal and excess spending intended above target.',
      ),
    ),
    column('Contrib.', ({ contributions }) => contributions),
    column('Match', ({ employerMatch }) => employerMatch),
    column('RMD', ({ rmd }) => rmd),
    column('Conversion', ({ rothConversion }) => rothConversion),
    column('Withdrawals', ({ withdrawals }) => withdrawals.total),
    column('Tax', (_, { taxAndPenalties }) => taxAndPenalties),
    ...when(
      hasAmt,
      sparse('AMT', ({ amt }) => amt, 'Federal alternative minimum tax included in Tax.'),
    ),
    column(
      `MAGI (${dollarLabel})`,
      ({ magi }) => magi,
      'Displayed in the active dollar mode. IRMAA and ACA threshold checks use the nominal dollars for each rule.',
    ),
    {
      title: 'Tax-free gains room',
      tip: <HelpTip text={TAX_FREE_GAINS_ROOM_TOOLTIP} />,
      cell: (row) => <GainsRoomCell {...row} adj={adj} />,
    },
    ...when(
      hasCarryforward,
      sparse(
        "Loss carryf'd",
        (year) => year.capitalLossCarryforwardRemaining,
        'Capital-loss carryforward remaining at year end.',
        '—',
      ),
    ),
    {
      ...column('Shortfall', ({ shortfall }) => shortfall),
      // Replaces the cell of the spread column, whose title and check for figures are kept. This
      // property must stay after the spread to take effect. Amounts up to `SHORTFALL_FROM` look
      // like those of an ordinary column.
      cell: ({ year }) =>
        year.shortfall > SHORTFALL_FROM ? (
          <span className={styles['shortfall']}>{money(year, year.shortfall)}</span>
        ) : (
          <Amount>{money(year, year.shortfall)}</Amount>
        ),
    },
    ...when(
      hasLayeredSpending,
      {
        title: 'Layer miss',
        tip: (
          <HelpTip text="Required-floor shortfall / target-lifestyle shortfall / upside miss." />
        ),
        ...uprightUnless((row) => missedLayers(row).length > 0),
        // Lists only the layers that were missed, so a year with nothing but a required shortfall
        // shows `Req` and its amount, and a year without misses stays empty.
        cell: (row) =>
          missedLayers(row)
            .map(([layer, amount]) => `${layer} ${money(row.year, amount)}`)
            .join(' '),
      },
      {
        title: 'Guardrails',
        tip: <HelpTip text="Guardrail action and flexible goal outcomes." />,
        ...uprightUnless(
          ({ year }) => year.guardrailAction !== 'hold' || countOfGoals(year.flexibleGoals) > 0,
        ),
        cell: ({ year }) => <GuardrailsCell {...year} />,
      },
    ),
    column('Investable', ({ investableTotal }) => investableTotal),
    column('Net worth', ({ netWorth }) => netWorth),
    {
      title: 'Flow',
      // The inner `year` is the calendar year, taken out of the row's result. It identifies the
      // button and is what `openCashFlow` receives.
      cell: ({ year: { year } }) => (
        <Button
          small
          kind="quiet"
          id={flowButtonId(year)}
          aria-label={`View cash flow for ${year}`}
          onClick={() => openCashFlow(year)}
        >
          View flow
        </Button>
      ),
    },
  ];
}

/** Shows an amount of $0 in a weaker color. */
function Amount({ children }: { readonly children: string }) {
  // Compares the formatted text, not the number, so small amounts that are written as `$0` are
  // covered too. This depends on `fmtMoney` writing zero in exactly this form.
  return children === '$0' ? <span className={styles['nothing']}>{children}</span> : children;
}

function YearCell({ year, noteId }: { readonly year: number; readonly noteId: string | null }) {
  // The asterisk needs a note to refer to, so without one even a projected year is shown plain.
  // Screen readers skip the asterisk and are pointed to the note by its id.
  if (noteId === null || !isParameterYearProjected(year)) return year;
  return (
    <span
      title="Some tax, limit and benefit figures in this year are projected"
      aria-describedby={noteId}
    >
      {year}
      <span aria-hidden="true">*</span>
    </span>
  );
}

/**
 * Keeps the order of the people and holds the place of someone who has died: a living person of 70
 * and a dead one give `70 / —`.
 */
function agesOf({ people }: YearResult): string {
  return people.map(({ alive, ageAttained }) => (alive ? ageAttained : '—')).join(' / ');
}

function GainsRoomCell({ year, figures, adj }: LedgerRow & { readonly adj: DollarAdjuster }) {
  const { taxFreeGainsRoom, premiumTaxCreditYear, premiumTaxCreditOnProjectedIncomeTax } = figures;
  // Rounds down after conversion so that the room is not overstated: 1999.7 becomes 1999. A
  // missing room counts as 0, and anything below one dollar shows no amount. The credit marker
  // does not depend on the room and can stand alone in the cell.
  const room = Math.floor(adj(year.year, taxFreeGainsRoom ?? 0));
  const markerText = acaCreditMarkerText(year.year, premiumTaxCreditOnProjectedIncomeTax);
  return (
    <>
      {room >= 1 && fmtMoney(room)}
      {premiumTaxCreditYear && (
        <span className={styles['aside']} title={markerText}>
          <span aria-hidden="true">{ACA_CREDIT_MARKER}</span>
          <span className={hidden['hidden']}>{markerText}</span>
        </span>
      )}
    </>
  );
}

/**
 * Compares unconverted amounts, always in the order required, target, upside. `as const` keeps
 * each pair a tuple; otherwise its parts would both have the type string or number, and the amount
 * could not be passed on as a number.
 */
const missedLayers = ({ year, figures }: LedgerRow) =>
  [
    ['Req', year.requiredShortfall] as const,
    ['Target', year.targetShortfall] as const,
    ['Upside', figures.upsideShortfall] as const,
  ].filter(([, amount]) => amount > SHOWN_FROM);

const countOfGoals = (goals: YearResult['flexibleGoals']): number =>
  goals.funded + goals.partiallyFunded + goals.deferred + goals.skipped;

/**
 * Stays empty for `hold` without any goals. Another action without goals is shown alone, and with
 * goals it precedes their counts. For `hold` with two goals funded and one skipped, the cell reads
 * `2F/0P/0D/1S`.
 */
function GuardrailsCell({
  guardrailAction,
  flexibleGoals,
}: Pick<YearResult, 'guardrailAction' | 'flexibleGoals'>) {
  const { funded, partiallyFunded, deferred, skipped } = flexibleGoals;
  const action = guardrailAction === 'hold' ? '' : guardrailAction;
  if (countOfGoals(flexibleGoals) === 0) return action;
  const outcomes = `Goals: ${funded} funded, ${partiallyFunded} partially funded, ${deferred} deferred, ${skipped} skipped`;
  // The role `img` lets the label stand for the abbreviated counts, so a screen reader can
  // announce the outcomes in words.
  return (
    <>
      {action && `${action} · `}
      <span role="img" title={outcomes} aria-label={outcomes}>
        {funded}F/{partiallyFunded}P/{deferred}D/{skipped}S
      </span>
    </>
  );
}
