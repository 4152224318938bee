import { type KeyboardEvent, type MouseEvent, useLayoutEffect, useRef, useState } from 'react';
import { Button } from '#planner-ui/kit/Button.tsx';
import { UndrawnRows } from '#planner-ui/kit/UndrawnRows.tsx';
import { placeAfterKey, useRowsInSight } from '#planner-ui/kit/useRowsInSight.ts';
import type { StagedChange } from '#window-bridge/integrationsApi.ts';
import styles from './CrmRecordTable.module.css';
import type { CrmRecord } from './crmRecords.ts';
import { connectorReviewCopy } from './reviewTexts.ts';
import type { StagedDecision } from './useConnectorOperations.ts';

/** In pixels: two lines of text with some room around them, and a hairline. */
const ROW_HEIGHT = 42;

interface CrmRecordTableProps {
  readonly records: readonly CrmRecord[];
  readonly onDecide: (pending: readonly StagedChange[], decision: StagedDecision) => Promise<void>;
  /** Called when the last row is gone, to give the focus to another element. */
  readonly onEmptied: () => void;
}

/**
 * Lists households and people of the CRM, which the user accepts or rejects. Tab leads to one row,
 * and the arrow keys from there to the others.
 */
export function CrmRecordTable({ records, onDecide, onEmptied }: CrmRecordTableProps) {
  const [current, setCurrent] = useState(0);
  const { scroller, from, to, bringIntoSight } = useRowsInSight<HTMLDivElement>(
    records.length,
    ROW_HEIGHT,
  );
  const place = Math.max(0, Math.min(current, records.length - 1));
  /** The `name` of the button that gets the focus once its row is drawn. */
  const awaited = useRef<string | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when another row is current, or the records change
  useLayoutEffect(() => {
    const verb = awaited.current;
    awaited.current = null;
    const { activeElement, body } = document;
    // If the user has moved the focus elsewhere meanwhile, it stays there.
    const isHere = activeElement === body || scroller.current?.contains(activeElement);
    if (verb === null || !isHere) return;
    const row = scroller.current?.querySelector(`[aria-rowindex="${place + 1}"]`);
    if (!row) return onEmptied();
    const same = row.querySelector<HTMLElement>(`[name="${verb}"]`);
    (same ?? row.querySelector<HTMLElement>('[name="accept"]'))?.focus();
  }, [place, records]);

  const takeKey = (event: KeyboardEvent<HTMLElement>) => {
    const next = placeAfterKey(event.key, place, records.length);
    if (next === null || !(event.target instanceof HTMLButtonElement)) return;
    event.preventDefault();
    if (next === place) return;
    awaited.current = event.target.name;
    bringIntoSight(next);
    setCurrent(next);
  };
  const decide =
    ({ pending }: CrmRecord, decision: StagedDecision) =>
    async ({ detail, currentTarget }: MouseEvent<HTMLButtonElement>) => {
      // Ignores the second click of a double click, because it would hit the next row.
      if (detail > 1) return;
      awaited.current = currentTarget.name;
      await onDecide(pending, decision);
    };
  return (
    <div ref={scroller} className={styles['scroller']}>
      <table
        className={styles['table']}
        aria-label="CRM records"
        aria-rowcount={records.length}
        onKeyDown={takeKey}
      >
        <tbody>
          <UndrawnRows height={from * ROW_HEIGHT} />
          {records.slice(from, to).map((record, index) => {
            const { key, kind, name, providerId } = record;
            const tabIndex = from + index === place ? 0 : -1;
            const verb = (
              word: 'accept' | 'acceptAsAnchor' | 'reject',
              decision: StagedDecision,
            ) => (
              <Button
                small
                kind={word === 'accept' ? 'plain' : 'quiet'}
                name={word}
                tabIndex={tabIndex}
                aria-label={`${connectorReviewCopy(word)}: ${name}`}
                onClick={decide(record, decision)}
              >
                {connectorReviewCopy(word)}
              </Button>
            );
            return (
              <tr
                key={key}
                aria-rowindex={from + index + 1}
                style={{ height: ROW_HEIGHT }}
                onFocus={() => setCurrent(from + index)}
              >
                <th scope="row">
                  {name}
                  <small>
                    {kind} {providerId}
                  </small>
                </th>
                <td>
                  {verb('reject', { decision: 'rejected' })}
                  {kind === 'Person' &&
                    verb('acceptAsAnchor', { decision: 'accepted', isAnchor: true })}
                  {verb('accept', { decision: 'accepted' })}
                </td>
              </tr>
            );
          })}
          <UndrawnRows height={(records.length - to) * ROW_HEIGHT} />
        </tbody>
      </table>
    </div>
  );
}
