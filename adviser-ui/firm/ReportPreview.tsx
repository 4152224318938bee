import type { FirmProfile } from '#archive-parser/records/firm/firmProfileRules.ts';
import { Card } from '#planner-ui/kit/Card.tsx';
import { ReportSheet } from '#planner-ui/reports/ReportSheet.tsx';
import styles from './ReportPreview.module.css';

/** Shows on a sample report how the letterhead looks with the unsaved changes. */
export function ReportPreview({ profile }: { readonly profile: FirmProfile }) {
  const { name, logoDataUri, accentColor, footerNote } = profile;
  const letterhead = { productName: name.trim() || 'Your firm name', logoDataUri, accentColor };
  return (
    <Card title="Report preview">
      <div className={styles['paper']}>
        <ReportSheet letterhead={letterhead} footerNote={footerNote}>
          <div className={styles['lines']} aria-hidden="true">
            <i />
            <i />
            <i />
            <i />
          </div>
        </ReportSheet>
      </div>
      <p className={styles['hint']}>
        How the letterhead will sit on downloaded reports and packets.
      </p>
    </Card>
  );
}
