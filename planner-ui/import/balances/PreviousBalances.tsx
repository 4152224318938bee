import type { RefreshSnapshot } from '#engine/imports/balanceHistory.ts';
import { countOf } from '../../explain/countOf.ts';
import { Button } from '../../kit/Button.tsx';
import { Fold } from '../../kit/Fold.tsx';
import styles from './balances.module.css';

interface PreviousBalancesProps {
  /** The newest first. */
  readonly snapshots: readonly RefreshSnapshot[];
  /** What keeps them from being restored just now. */
  readonly whyNot: string | undefined;
  readonly onRestore: (snapshot: RefreshSnapshot) => void;
}

/** Earlier refreshes, to be taken back. */
export function PreviousBalances({ snapshots, whyNot, onRestore }: PreviousBalancesProps) {
  if (snapshots.length === 0) return null;
  return (
    <Fold title="Restore previous balances">
      <p className={styles['note']}>
        Saved refresh snapshots stay on this device and do not travel with the plan file.
      </p>
      <ul className={styles['snapshots']}>
        {snapshots.map((snapshot) => {
          const { id, appliedAtIso, sourceLabel, changes } = snapshot;
          const label = `${appliedAtIso.slice(0, 10)} · ${sourceLabel} · ${countOf(changes.length, 'account')}`;
          return (
            <li key={id}>
              <span>{label}</span>
              <Button
                small
                aria-label={`Restore ${label}`}
                disabled={whyNot !== undefined}
                title={whyNot}
                onClick={() => onRestore(snapshot)}
              >
                Restore
              </Button>
            </li>
          );
        })}
      </ul>
    </Fold>
  );
}
