import type { CSSProperties } from 'react';
import type { FirmProfile } from '#archive-parser/records/firm/firmProfileRules.ts';
import { Card } from '#planner-ui/kit/Card.tsx';
import styles from './ReportPreview.module.css';
import { usableAccent } from './usableAccent.ts';

/** The letterhead as it is being edited. */
export function ReportPreview({ profile }: { readonly profile: FirmProfile }) {
  const { name, logoDataUri, footerNote } = profile;
  return (
    <Card title="Report preview">
      <div
        className={styles['sheet']}
        style={{ '--firm-accent': usableAccent(profile) } as CSSProperties}
      >
        <div className={styles['letterhead']}>
          {logoDataUri && <img src={logoDataUri} alt="" />}
          <p>{name.trim() || 'Your firm name'}</p>
        </div>
        <div className={styles['lines']} aria-hidden="true">
          <i />
          <i />
          <i />
          <i />
        </div>
        {footerNote && <p className={styles['footer']}>{footerNote}</p>}
      </div>
      <p className={styles['hint']}>
        How the letterhead will sit on downloaded reports and packets.
      </p>
    </Card>
  );
}
