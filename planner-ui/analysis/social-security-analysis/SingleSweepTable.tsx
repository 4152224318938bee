import type { ClaimAgeSweep } from '#engine/decisions/claimAgeSweep.ts';
import { fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import { Button } from '../../kit/Button.tsx';
import { DataTable } from '../../kit/DataTable.tsx';
import { type Claims, wholeAges } from './sweepTexts.ts';

interface SingleSweepTableProps {
  readonly sweep: ClaimAgeSweep;
  readonly onApply: ((claims: Claims) => void) | null;
}

/** Shows what each claim age of one person would bring, with the lowest age first. */
export function SingleSweepTable({ sweep, onApply }: SingleSweepTableProps) {
  const [personId = ''] = sweep.personIds;
  const rows = sweep.ranked
    .map((row) => ({
      ...row,
      age: row.claimByPersonId[personId] ?? 0,
      isBest: row === sweep.winner,
    }))
    .sort((a, b) => a.age - b.age);
  return (
    <DataTable
      label="Claim-age sweep"
      grow
      columns={[
        {
          title: 'Claim at',
          isText: true,
          cell: ({ age, isCurrent }) => `${age}${isCurrent ? ' (current)' : ''}`,
        },
        {
          title: 'After-tax estate',
          unit: `(${sweep.estateYear} $)`,
          cell: ({ endingAfterTaxEstate }) => fmtMoneyCompact(endingAfterTaxEstate),
        },
        {
          title: 'Lifetime tax',
          cell: ({ lifetimeTaxesAndPenalties }) => fmtMoneyCompact(lifetimeTaxesAndPenalties),
        },
        { title: 'Depletes', cell: ({ depletionYear }) => depletionYear ?? 'never' },
        {
          title: 'apply',
          isTitleHidden: true,
          cell: ({ claimByPersonId, isCurrent, age }) => (
            <Button
              small
              disabled={isCurrent || onApply === null}
              aria-label={`Use ${age}`}
              onClick={() => onApply?.(wholeAges(claimByPersonId))}
            >
              Use
            </Button>
          ),
        },
      ]}
      rows={rows}
      rowKey={({ age }) => age}
      isMarked={({ isBest }) => isBest}
    />
  );
}
