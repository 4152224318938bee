import { formatUpdated } from '#planner-ui/explain/times.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Card, CardActions, CardPart } from '#planner-ui/kit/Card.tsx';
import { DataTable } from '#planner-ui/kit/DataTable.tsx';
import { Facts } from '#planner-ui/kit/Facts.tsx';
import type { OffboardingReceipt as Receipt } from '#window-bridge/library/offboardingApi.ts';
import styles from './OffboardingScreen.module.css';
import {
  ARCHIVE_LOST,
  countsThatGo,
  countText,
  isArchiveLost,
  isCleanupPending,
  leftoverName,
  outcomeText,
  residueTexts,
  storeName,
} from './offboardingTexts.ts';
import type { StepProps } from './stepProps.ts';

interface OffboardingReceiptProps extends StepProps {
  readonly receipt: Receipt;
}

/** Shows the outcome of the last deletion. */
export function OffboardingReceipt({ receipt, offboarding, said }: OffboardingReceiptProps) {
  const { isBusy, retryCleanup, startAgain, way } = offboarding;
  const { status, cleaned, externalResponsibilities } = receipt;
  const isPending = isCleanupPending(receipt);
  const leftovers = cleaned.filter(({ ok }) => !ok);
  const responsibilities = [
    ...(way.preview ? residueTexts(way.preview, way.backupFolder) : []),
    ...externalResponsibilities,
  ];
  return (
    <Card title="Receipt" answer={outcomeText(receipt)}>
      <List texts={leftovers.map(leftoverName)} />
      {isPending && isArchiveLost(receipt) && <p>{ARCHIVE_LOST}</p>}
      {status !== 'incomplete' && status !== 'deferred' && (
        <>
          <DeletedCounts receipt={receipt} />
          <CardPart title="Outside the library">
            <List texts={responsibilities} />
          </CardPart>
        </>
      )}
      {status !== 'deferred' && (
        <CardPart title="For your files">
          <Facts
            items={[
              { term: 'Date', value: formatUpdated(receipt.completedAtUtc) },
              { term: 'Export id', value: receipt.exportId },
              { term: 'Checksum ends in', value: receipt.manifestSha256.slice(-8) },
              // A receipt that is not stored yet may have no name.
              ...(receipt.receiptName ? [{ term: 'Receipt', value: receipt.receiptName }] : []),
            ]}
          />
        </CardPart>
      )}
      {said}
      {/* While a deletion is not finished, another one cannot begin. */}
      {status !== 'deferred' && (
        <CardActions>
          {isPending ? (
            <Button kind="main" working="Trying…" isWorking={isBusy} onClick={retryCleanup}>
              Try again
            </Button>
          ) : (
            <Button onClick={startAgain}>Remove something else</Button>
          )}
        </CardActions>
      )}
    </Card>
  );
}

function List({ texts }: { readonly texts: readonly string[] }) {
  if (texts.length === 0) return null;
  return (
    <ul className={styles['list']}>
      {texts.map((text) => (
        <li key={text}>{text}</li>
      ))}
    </ul>
  );
}

function DeletedCounts({ receipt: { countsBefore, countsAfter } }: { readonly receipt: Receipt }) {
  const counts = countsThatGo(countsBefore);
  return (
    <CardPart title="What was deleted">
      <DataTable
        dense
        label="What was deleted"
        columns={[
          { title: 'Kind', isText: true, cell: ([storeId]) => storeName(storeId) },
          { title: 'Before', cell: ([, before]) => countText(before) },
          // `countsAfter` is empty after the deletion of a whole firm, or has only the audit
          // ledger.
          { title: 'Now', cell: ([storeId]) => countText(countsAfter[storeId] ?? 0) },
        ]}
        rows={counts}
        rowKey={([storeId]) => storeId}
      />
    </CardPart>
  );
}
