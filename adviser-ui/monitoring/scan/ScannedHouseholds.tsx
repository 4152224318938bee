import { useMemo, useState } from 'react';
import type { ScanSession } from '#archive-parser/records/monitoring/scanRecords.ts';
import { StatusPill } from '#planner-ui/kit/StatusPill.tsx';
import { Toned } from '#planner-ui/kit/Toned.tsx';
import { RowsGrid } from '../RowsGrid.tsx';
import { shortDay } from '../shortDay.ts';
import { entryStatusLabel, entryStatusPill } from './fleetScanTexts.ts';

interface ScannedHouseholdsProps {
  readonly session: ScanSession;
  readonly nameOf: (clientId: string) => string;
}

/**
 * Lists the households in the order in which they are screened. The list never scrolls by itself.
 */
export function ScannedHouseholds({
  session: { selection, entries },
  nameOf,
}: ScannedHouseholdsProps) {
  const [marked, setMarked] = useState<string | null>(null);
  const rows = useMemo(
    () => selection.map((clientId) => ({ clientId, entry: entries[clientId] })),
    [selection, entries],
  );
  return (
    <RowsGrid
      label="Households"
      rows={rows}
      rowKey={({ clientId }) => clientId}
      rowHeight={32}
      openKey={marked}
      onOpen={({ clientId }) => setMarked(clientId)}
      columns={[
        {
          key: 'household',
          head: 'Household',
          cell: ({ clientId }) => <strong>{nameOf(clientId)}</strong>,
        },
        {
          key: 'status',
          head: 'Status',
          width: 110,
          cell: ({ entry }) => {
            const { tone, label } = entryStatusPill(entry);
            if (tone === 'bad') return <StatusPill tone="bad">{label}</StatusPill>;
            return tone === 'good' ? <Toned tone="good">{label}</Toned> : label;
          },
        },
        {
          key: 'result',
          head: 'Result',
          width: 196,
          cell: ({ entry }) => (entry ? entryStatusLabel(entry) : '—'),
        },
        {
          key: 'plan',
          head: 'Plan updated',
          width: 110,
          cell: ({ entry }) => shortDay(entry?.planUpdatedAtIso ?? null),
        },
        {
          key: 'screened',
          head: 'Screened',
          width: 88,
          cell: ({ entry }) => shortDay(entry?.screenedAtIso ?? null),
        },
      ]}
    />
  );
}
