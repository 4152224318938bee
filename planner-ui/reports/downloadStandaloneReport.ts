import { fileSlug } from './fileSlug.ts';
import { saveTextFile } from './savedFile.ts';
import { buildStandaloneReportHtml, type StandaloneReportInput } from './standaloneReport.ts';

/**
 * Saves a plan's report where the user chooses. Returns a sentence on the outcome, or null if there
 * is nothing to say.
 */
export async function downloadStandaloneReport(
  input: StandaloneReportInput,
): Promise<string | null> {
  const html = buildStandaloneReportHtml(input);
  const brand = fileSlug(input.branding?.productName ?? '') || 'corvanta';
  const fileName = `${fileStem(input.plan.name)}-${brand}-report.html`;
  return saveTextFile(html, fileName, {
    name: 'Web pages',
    extension: 'html',
    mediaType: 'text/html',
  });
}

const fileStem = (planName: string): string => fileSlug(planName) || 'corvanta-plan';
