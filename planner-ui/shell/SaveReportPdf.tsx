import { useState } from 'react';
import { Button } from '../kit/Button.tsx';
import { NoticeBar } from '../kit/NoticeBar.tsx';
import { useLatestRequest } from '../kit/useLatestRequest.ts';
import { reportIsComplete } from '../reports/completeReport.ts';
import { withLightThemeForPrint } from '../reports/lightThemeForPrint.ts';
import { useReportBranding } from '../reports/reportBranding.tsx';
import { savedFileNotice } from '../reports/savedFile.ts';
import styles from './SaveReportPdf.module.css';

/**
 * Saves the report in the window as a PDF file. Shows nothing in a plain browser, which can print
 * by itself.
 */
export function SaveReportPdf() {
  const productName = useReportBranding()?.productName;
  const [isSaving, setSaving] = useState(false);
  const [notice, setNotice] = useState<string | null>(null);
  const { begin } = useLatestRequest();
  const { desktop } = window;
  if (!desktop) return null;
  const save = async () => {
    setSaving(true);
    const isStillShown = begin();
    const stem = (productName || 'corvanta').replace(/[^A-Za-z0-9_]+/g, '-').toLowerCase();
    const options = { suggestedName: `${stem}-report.pdf`, title: productName || 'Corvanta' };
    try {
      await reportIsComplete();
      // Printing uses whatever the window shows at that moment.
      if (isStillShown()) {
        const print = () => desktop.printReportPdf(options);
        setNotice(savedFileNotice(await withLightThemeForPrint(print)));
      }
    } finally {
      setSaving(false);
    }
  };
  return (
    <>
      <Button small onClick={save} working="Saving…" isWorking={isSaving}>
        Save as PDF…
      </Button>
      <NoticeBar
        notice={notice}
        onDismiss={() => setNotice(null)}
        className={styles['outcome'] ?? ''}
      />
    </>
  );
}
