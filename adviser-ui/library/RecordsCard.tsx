import { useEffect, useState } from 'react';
import { Link } from 'react-router';
import type { ListedPlanRecord } from '#archive-parser/records/planRecords/planRecordTypes.ts';
import type { PlanSummary } from '#archive-parser/records/plans/planRules.ts';
import { dateLabel } from '#planner-ui/explain/times.ts';
import { Card } from '#planner-ui/kit/Card.tsx';
import { DataTable } from '#planner-ui/kit/DataTable.tsx';
import { RecordStateBadge } from '../plan-records/RecordPieces.tsx';
import { capturedAtIso } from '../plan-records/recordPresentation.ts';
import { clientLibrary } from './clientLibrary.ts';
import styles from './PlansCard.module.css';

interface RecordsCardProps {
  readonly clientId: string;
  /** Of all households. Whenever they were read again, there may be other records too. */
  readonly plans: readonly PlanSummary[];
}

/** What was recorded of a household's plans. Nothing, where that is nothing. */
export function RecordsCard({ clientId, plans }: RecordsCardProps) {
  const [records, setRecords] = useState<readonly ListedPlanRecord[]>([]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the plans were read again
  useEffect(() => {
    let isLatest = true;
    clientLibrary()
      .listPlanRecords({ clientId })
      .then((listed) => {
        if (isLatest) setRecords(listed.ok ? listed.value : []);
      });
    return () => {
      isLatest = false;
    };
  }, [clientId, plans]);

  if (records.length === 0) return null;
  return (
    <div className={styles['plans']}>
      <Card title="Records">
        <DataTable
          label="Records"
          grow
          columns={[
            {
              title: 'Plan',
              isText: true,
              cell: ({ id, sourcePlanId }) => (
                <Link to={`/records/${id}`}>
                  {plans.find((plan) => plan.id === sourcePlanId)?.name ?? 'Deleted plan'}
                </Link>
              ),
            },
            {
              title: 'Captured',
              isText: true,
              cell: (record) => (
                <time dateTime={capturedAtIso(record)}>{dateLabel(capturedAtIso(record))}</time>
              ),
            },
            {
              title: 'Status',
              isText: true,
              cell: (record) => <RecordStateBadge record={record} />,
            },
          ]}
          rows={records}
          rowKey={({ id }) => id}
        />
      </Card>
    </div>
  );
}
