import { downloadFile } from './csvDownload.ts';
import { savedFileNotice } from './savedFile.ts';
import { buildStandaloneReportHtml, type StandaloneReportInput } from './standaloneReport.ts';

/** Saves a plan's report where the person says, and tells in a sentence what came of it, if anything did. */
export async function downloadStandaloneReport(
  input: StandaloneReportInput,
): Promise<string | null> {
  const html = buildStandaloneReportHtml(input);
  const brand = slug(input.branding?.productName ?? '') || 'corvanta';
  const fileName = `${fileStem(input.plan.name)}-${brand}-report.html`;
  const { desktop } = window;
  // The program's own window lets nothing be downloaded; a plain browser has no other way.
  if (!desktop) {
    downloadFile(new Blob([html], { type: 'text/html' }), fileName);
    return null;
  }
  const options = { suggestedName: fileName, filterName: 'Web pages', extensions: ['html'] };
  return savedFileNotice(await desktop.exportDataFile(html, options));
}

const fileStem = (planName: string): string => slug(planName) || 'corvanta-plan';

function slug(text: string): string {
  return text
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');
}
