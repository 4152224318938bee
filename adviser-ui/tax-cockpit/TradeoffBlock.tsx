/*
 * Draws a group of compared figures in one of two layouts that share their formatting and their
 * rules for verdicts. `figuresOf` turns the numbers into text, `isNeutral` picks out the rows that
 * need an explanation in place of a verdict, and `MetricAdverseMarker` marks those that were
 * judged adverse. Keeping these three outside the layouts makes the cockpit and the memo say the
 * same about a row.
 */
import { DataTable } from '#planner-ui/kit/DataTable.tsx';
import hidden from '#planner-ui/kit/hidden.module.css';
import { StatusPill } from '#planner-ui/kit/StatusPill.tsx';
import { COCKPIT_COPY } from './cockpitCopy.ts';
import styles from './TradeoffBlock.module.css';
import { formatTradeoffMetricValue } from './tradeoffFormats.ts';
import type { MetricRow } from './tradeoffRows.ts';

interface TradeoffsProps {
  /** Null if the rows need no title. */
  readonly title: string | null;
  /**
   * Labels have to be unique within a group, because both layouts use them as keys.
   */
  readonly rows: readonly MetricRow[];
}

/**
 * A group of figures of two plans, as cards for the cockpit or as a table for the printed memo.
 * Which changes are adverse was decided when the plans were compared.
 */
export function TradeoffBlock({
  layout = 'cards',
  ...block
}: TradeoffsProps & { readonly layout?: 'cards' | 'table' }) {
  // The title and rows go on unchanged, and the layout itself is not passed down.
  return layout === 'table' ? (
    <MemoTradeoffTable {...block} />
  ) : (
    <CockpitTradeoffCards {...block} />
  );
}

function CockpitTradeoffCards({ title, rows }: TradeoffsProps) {
  return (
    <>
      {title && <h3>{title}</h3>}
      <ul className={styles['cards']}>
        {rows.map((row) => {
          // Formatted once for the card, so that the three figures share the unit of the row.
          const { baseline, proposal, delta } = figuresOf(row);
          return (
            <li key={row.label} data-neutral={isNeutral(row)}>
              <strong>{row.label}</strong>
              <span>baseline {baseline}</span>
              <span>proposal {proposal}</span>
              <span>
                delta <span className={styles['delta']}>{delta}</span>
              </span>
              {isNeutral(row) ? (
                <span>{COCKPIT_COPY.depletionNeutral}</span>
              ) : (
                <MetricAdverseMarker row={row} prefix="tax-cockpit" />
              )}
            </li>
          );
        })}
      </ul>
    </>
  );
}

function MemoTradeoffTable({ title, rows }: TradeoffsProps) {
  // Makes the cell function for one column. It formats all three figures and takes the one asked
  // for, which keeps the columns in step with the cards.
  const figure = (name: 'baseline' | 'proposal' | 'delta') => (row: MetricRow) => (
    <span data-neutral={isNeutral(row)}>{figuresOf(row)[name]}</span>
  );
  return (
    <div className={styles['table']}>
      {title && <h3>{title}</h3>}
      <DataTable
        grow
        label={title ?? 'Trade-offs'}
        columns={[
          {
            title: 'Metric',
            isText: true,
            // The explanation or the marker stands next to the label, because the table has no
            // column of its own for verdicts. The attribute on neutral cells lets styles tell them
            // apart.
            cell: (row) =>
              isNeutral(row) ? (
                <span data-neutral>
                  {row.label} — {COCKPIT_COPY.depletionNeutral}
                </span>
              ) : (
                <>
                  {row.label} <MetricAdverseMarker row={row} prefix="memo" />
                </>
              ),
          },
          { title: 'Baseline', cell: figure('baseline') },
          { title: 'Proposal', cell: figure('proposal') },
          { title: 'Delta', cell: figure('delta') },
        ]}
        rows={rows}
        rowKey={({ label }) => label}
      />
    </div>
  );
}

/**
 * The delta is formatted in a mode of its own, which shows the sign: 2054 against 2051 gives "+3",
 * and 2048 gives "−3". A missing value becomes a dash.
 */
const figuresOf = ({ metric: { baseline, proposal, delta }, unit }: MetricRow) => ({
  baseline: formatTradeoffMetricValue(baseline, unit),
  proposal: formatTradeoffMetricValue(proposal, unit),
  delta: formatTradeoffMetricValue(delta, unit, 'delta'),
});

/**
 * Whether the row compares the years in which the money runs out, but cannot say which is better,
 * because the money of at least one plan lasts.
 */
const isNeutral = ({ name, metric }: MetricRow): boolean =>
  name === 'depletionYear' && metric.adverse === null;

/**
 * The prefix keeps the test ids of the two layouts apart, as the same row can be drawn in either.
 */
interface MetricAdverseMarkerProps {
  readonly row: MetricRow;
  readonly prefix: 'tax-cockpit' | 'memo';
}

/** Marks a figure that changes for the worse. */
function MetricAdverseMarker({ row: { label, metric }, prefix }: MetricAdverseMarkerProps) {
  // Compared with `true` on purpose: false means no change for the worse and null means no
  // verdict, and neither gets a marker. The word "tradeoff" is in the text but hidden from view,
  // so the pill stays short.
  return (
    metric.adverse === true && (
      <span
        className={styles['marker']}
        data-testid={`${prefix}-adverse-${metricRowTestSlug(label)}`}
      >
        <StatusPill tone="warn">adverse</StatusPill>
        <span className={hidden['hidden']}> tradeoff</span>
      </span>
    )
  );
}

/**
 * Turns a label into a part of a test id. "After-tax estate (real)" first becomes
 * "after-tax-estate-real-", and then loses the hyphen at its end. Runs of other characters shrink
 * to one hyphen, so removing one at each end is enough.
 */
const metricRowTestSlug = (label: string): string =>
  label
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');
