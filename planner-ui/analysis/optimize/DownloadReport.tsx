import { useState } from 'react';
import { projectPlan } from '#engine/projection/projectPlan.ts';
import { Button } from '../../kit/Button.tsx';
import { downloadStandaloneReport } from '../../reports/downloadStandaloneReport.ts';
import { reportEvidenceFromOptimizeResult } from '../../reports/optimizerEvidence.ts';
import { useReportBranding } from '../../reports/reportBranding.tsx';
import type { OptimizeView } from './optimizeView.ts';

/** Saves a report of the plan with what is recommended, and why. */
export function DownloadReport({ view }: { readonly view: OptimizeView }) {
  const branding = useReportBranding();
  const [notice, setNotice] = useState<string | null>(null);
  const { plan: asked, startYear } = view.request;
  const save = async () => {
    const plan = view.optimizedPlan ?? asked;
    const { result, summary } = projectPlan(plan, { startYear });
    const recommendationEvidence = reportEvidenceFromOptimizeResult(view, asked.household.people);
    setNotice(
      await downloadStandaloneReport({
        plan,
        result,
        summary,
        startYear,
        recommendationEvidence,
        branding,
      }),
    );
  };
  return (
    <>
      <Button small onClick={save}>
        Download report
      </Button>
      <span role="status">{notice}</span>
    </>
  );
}
