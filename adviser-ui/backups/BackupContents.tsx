import { Notice } from '#planner-ui/kit/Notice.tsx';
import styles from './BackupContents.module.css';
import type { LibraryBackup } from './libraryBackup.ts';

/** From here on, somebody should know that the next backups may not fit any more. */
const NEARLY_FULL = 0.8;

/** What somebody has to know before a backup of the library is written. */
export function BackupContents({ backup }: { readonly backup: LibraryBackup }) {
  const { clients, plans, unreadablePlans, fullness, lacksVersions } = backup;
  const share = `${Math.max(1, Math.round(100 * fullness))}%`;
  return (
    <div className={styles['contents']}>
      <p>
        The file will hold {clients} client(s) and {plans} plan(s), with notes, locked baselines and
        earlier versions. <strong>It is not encrypted:</strong> whoever has it can read everything
        in it.
      </p>
      <p>It leaves out scans, the review queue, annual reviews and household maps.</p>
      <p>The library takes {share} of the 10 MB that a backup file can hold.</p>
      {lacksVersions && (
        <Notice kind="warn">
          <strong>Earlier versions of plans are left out.</strong> With them, the file would be too
          large.
        </Notice>
      )}
      {!lacksVersions && fullness > NEARLY_FULL && (
        <Notice kind="warn">
          <strong>The file is nearly full.</strong> As the library grows, backups will first leave
          out earlier versions of plans, and then fail.
        </Notice>
      )}
      {unreadablePlans > 0 && (
        <Notice kind="bad">
          <strong>{unreadablePlans} plan(s) could not be read and are missing.</strong> An earlier
          version may still be restored under “Versions”.
        </Notice>
      )}
    </div>
  );
}
