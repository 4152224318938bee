import { type KeyboardEvent, useRef, useState } from 'react';
import type { ClaimAgeSweep, ClaimAgeSweepRow } from '#engine/decisions/claimAgeSweep.ts';
import { fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import { Notice } from '../../kit/Notice.tsx';
import { ScrollRegion } from '../../kit/ScrollRegion.tsx';
import styles from './ClaimHeatmap.module.css';
import { type Claims, type NameOf, wholeAges } from './sweepTexts.ts';

interface ClaimHeatmapProps {
  readonly sweep: ClaimAgeSweep;
  readonly personName: NameOf;
  /** Null if the plan cannot be changed, or if the sweep is outdated. */
  readonly onApply: ((claims: Claims) => void) | null;
}

/**
 * Shows what a couple leaves to heirs for each pair of claim ages. Only one cell at a time is a Tab
 * stop; arrow keys move between the cells.
 */
export function ClaimHeatmap({ sweep, personName, onApply }: ClaimHeatmapProps) {
  const [first = '', second = ''] = sweep.personIds;
  const firstAges = sweep.agesByPersonId[first] ?? [];
  const secondAges = sweep.agesByPersonId[second] ?? [];
  const rowOf = (firstAge: number, secondAge: number) =>
    sweep.ranked.find(
      ({ claimByPersonId: claim }) => claim[first] === firstAge && claim[second] === secondAge,
    );
  const table = useRef<HTMLTableElement>(null);
  const [reached, setReached] = useState<readonly [number, number] | null>(null);

  const missing = firstAges.flatMap((firstAge) =>
    secondAges
      .filter((secondAge) => !rowOf(firstAge, secondAge))
      .map((secondAge) => `${firstAge} / ${secondAge}`),
  );
  if (missing.length > 0) return <MissingPairs pairs={missing} />;

  const estates = sweep.ranked.map(({ endingAfterTaxEstate }) => endingAfterTaxEstate);
  const [least, most] = [Math.min(...estates), Math.max(...estates)];
  const colorOf = ({ endingAfterTaxEstate }: ClaimAgeSweepRow) =>
    heatColor(most === least ? 1 : (endingAfterTaxEstate - least) / (most - least));
  const [tabRow, tabColumn] = reached ?? [
    Math.max(0, firstAges.indexOf(sweep.winner?.claimByPersonId[first] ?? 0)),
    Math.max(0, secondAges.indexOf(sweep.winner?.claimByPersonId[second] ?? 0)),
  ];
  const move = (event: KeyboardEvent) => {
    const step = STEPS[event.key];
    if (!step) return;
    event.preventDefault();
    const row = clamp(tabRow + step[0], firstAges.length);
    const column = clamp(tabColumn + step[1], secondAges.length);
    setReached([row, column]);
    table.current?.querySelectorAll('tbody tr')[row]?.querySelectorAll('button')[column]?.focus();
  };
  const describe = (row: ClaimAgeSweepRow, marks: readonly [current: string, best: string]) =>
    `${fmtMoneyCompact(row.endingAfterTaxEstate)}${row.isCurrent ? marks[0] : ''}${row === sweep.winner ? marks[1] : ''}`;

  return (
    <>
      <p className={styles['hint']}>
        After-tax estate by claim age, rows: {personName(first)}, columns: {personName(second)}.
        Greener is better;{' '}
        {onApply
          ? 'use Enter or Space on a cell to apply it.'
          : 'claim-age choices are read-only in this workspace.'}
      </p>
      <ScrollRegion label="Claim-age heatmap" grow>
        <table ref={table} className={styles['map']} onKeyDown={move}>
          <thead>
            <tr>
              <th scope="col">
                {personName(first)}&nbsp;↓&nbsp;/ {personName(second)}&nbsp;→
              </th>
              {secondAges.map((age) => (
                <th key={age} scope="col">
                  {age}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {firstAges.map((firstAge, rowPlace) => (
              <tr key={firstAge}>
                <th scope="row">{firstAge}</th>
                {secondAges.map((secondAge, columnPlace) => {
                  const row = rowOf(firstAge, secondAge);
                  if (!row) return null;
                  const pair = `${personName(first)} at ${firstAge}, ${personName(second)} at ${secondAge}`;
                  return (
                    <td key={secondAge}>
                      <button
                        type="button"
                        className={styles['cell']}
                        tabIndex={rowPlace === tabRow && columnPlace === tabColumn ? 0 : -1}
                        aria-current={row.isCurrent || undefined}
                        data-current={row.isCurrent}
                        data-best={row === sweep.winner}
                        // A button that is `disabled` could not receive the focus and be read out.
                        aria-disabled={onApply === null || undefined}
                        aria-label={`Apply claim ages: ${pair}; after-tax estate ${describe(row, [', current plan selection', ', best strategy'])}`}
                        title={`${personName(first)} ${firstAge} / ${personName(second)} ${secondAge}: ${describe(row, [' (current)', ' (best)'])}`}
                        style={{ background: colorOf(row) }}
                        onFocus={() => setReached([rowPlace, columnPlace])}
                        onClick={() => onApply?.(wholeAges(row.claimByPersonId))}
                      >
                        {fmtMoneyCompact(row.endingAfterTaxEstate)}
                      </button>
                    </td>
                  );
                })}
              </tr>
            ))}
          </tbody>
        </table>
      </ScrollRegion>
      <Key sweep={sweep} colorOf={colorOf} />
    </>
  );
}

const STEPS: Readonly<Record<string, readonly [rows: number, columns: number]>> = {
  ArrowUp: [-1, 0],
  ArrowDown: [1, 0],
  ArrowLeft: [0, -1],
  ArrowRight: [0, 1],
};

const clamp = (place: number, count: number): number => Math.min(count - 1, Math.max(0, place));

/** `share` is 0 for the lowest estate and 1 for the highest. */
const heatColor = (share: number): string =>
  `color-mix(in srgb, var(--heat) ${Math.round(70 * share)}%, var(--card))`;

interface KeyProps extends Pick<ClaimHeatmapProps, 'sweep'> {
  readonly colorOf: (row: ClaimAgeSweepRow) => string;
}

function Key({ sweep: { winner, ranked }, colorOf }: KeyProps) {
  const current = ranked.find(({ isCurrent }) => isCurrent);
  const sample = (row: ClaimAgeSweepRow, words: string) => (
    <span>
      <span
        className={styles['sample']}
        data-current={row === current}
        data-best={row === winner}
        style={{ background: colorOf(row) }}
      >
        {fmtMoneyCompact(row.endingAfterTaxEstate)}
      </span>{' '}
      {words}
    </span>
  );
  return (
    <p className={styles['key']} aria-hidden="true">
      {winner && sample(winner, 'best')}
      {current && sample(current, 'your plan')}
    </p>
  );
}

function MissingPairs({ pairs }: { readonly pairs: readonly string[] }) {
  const count = pairs.length === 1 ? 'a combination' : `${pairs.length} combinations`;
  return (
    <div role="alert">
      <Notice kind="warn">
        The claim-age comparison is missing {count} ({pairs.join(', ')}), so the heatmap is not
        shown. That points to a bug rather than something you entered.
      </Notice>
    </div>
  );
}
