import { ButtonLink } from '#planner-ui/kit/Button.tsx';
import { Card } from '#planner-ui/kit/Card.tsx';
import { DeleteBatch } from './DeleteBatch.tsx';
import styles from './migrations.module.css';
import type { OpenBatch } from './useMigrationBatch.ts';

/** Shown instead of a batch that does not exist or cannot be read. */
export function UnreadBatch({ open }: { readonly open: OpenBatch }) {
  if (open.notice === null) return null;
  return (
    <main className={styles['alone']}>
      <Card title="Migration batch">
        <p role="alert">{open.notice}</p>
        <div className={styles['buttons']}>
          <ButtonLink small to="/intake/migrations">
            All batches
          </ButtonLink>
          {open.isUnreadable && <DeleteBatch open={open} />}
        </div>
      </Card>
    </main>
  );
}
