import type { RefreshSnapshot } from '#engine/imports/balanceHistory.ts';
import { countOf } from '../../explain/countOf.ts';
import { Button } from '../../kit/Button.tsx';
import { Fold } from '../../kit/Fold.tsx';
import styles from './balances.module.css';

interface PreviousBalancesProps {
  /** The newest first. */
  readonly snapshots: readonly RefreshSnapshot[];
  /** The reason why balances cannot be restored now. Undefined if they can. */
  readonly whyNot: string | undefined;
  readonly onRestore: (snapshot: RefreshSnapshot) => void;
}

/** Lists earlier refreshes and restores, and offers the balances from before each of them. */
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
