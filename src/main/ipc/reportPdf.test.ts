/*
 * Prints a report through a simulated page, and checks the name offered, the paper, the saved
 * bytes and the answer. The fake printer writes the paper size into its output, so the saved file
 * shows which options arrived. The footer is tested by itself, as the fake printer ignores it.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PdfOptions } from '#platform/windows.ts';
import { DESKTOP_CHANNELS } from '#window-bridge/desktopApi.ts';
import { pdfFooterTemplate } from './reportPdf.ts';
import { BridgedPage } from './testing/bridgedPage.ts';

let folder: string;
let page: BridgedPage;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'report-pdf-'));
  page = new BridgedPage(folder);
});
afterEach(() => {
  // A save folder left in the environment would keep the dialog from opening in later tests.
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true });
});

const printToPdf = async ({ pageSize }: PdfOptions) => Buffer.from(`a report on ${pageSize}`);
const print = (options?: object, window = { printToPdf }) =>
  page.ask(DESKTOP_CHANNELS.printReportPdf, [options], window);

// A blank name falls back to the default, and 'a4' in lower case is no known size, so Letter is
// used. A folder in the name is dropped. An ending '.PDF' is kept, while '.0' is no PDF ending and
// gets '.pdf' added.
test.each([
  [undefined, 'corvanta-report.pdf', 'Letter'],
  [{ suggestedName: ' ', pageSize: 'a4' }, 'corvanta-report.pdf', 'Letter'],
  [{ suggestedName: 'firm/Alex.PDF', pageSize: 'A4' }, 'Alex.PDF', 'A4'],
  [{ suggestedName: 'Alex 2.0' }, 'Alex 2.0.pdf', 'Letter'],
])('%o is offered as %s and printed on %s', async (options, defaultName, paper) => {
  page.choice = join(folder, 'chosen.pdf');
  expect(await print(options)).toEqual({ ok: true, path: page.choice, name: 'chosen.pdf' });
  expect(page.dialogs).toMatchObject([{ defaultName }]);
  expect(readFileSync(page.choice, 'utf8')).toBe(`a report on ${paper}`);
  // A saved report must not turn up among the recent plan files.
  expect(await page.ask(DESKTOP_CHANNELS.listRecentPlanFiles)).toEqual([]);
});

test('a folder in the environment takes the place of the dialog', async () => {
  vi.stubEnv('ZQ_PDF_SAVE_DIR', folder);
  const path = join(folder, 'Alex.pdf');
  expect(await print({ suggestedName: 'Alex' })).toMatchObject({ ok: true, path });
  expect(page.dialogs).toEqual([]);
  // The folder is still set here, so a path is found without a dialog and the failure comes from
  // printing alone.
  const failing = { printToPdf: () => Promise.reject(new Error('the page is gone')) };
  expect(await print({}, failing)).toEqual({ ok: false, reason: 'write_error' });
});

test('the foot of the page shows the title as text, and cuts a long one', () => {
  expect(pdfFooterTemplate(' Smith & "Sons" <i> ')).toContain(
    '<span>Smith &amp; &quot;Sons&quot; &lt;i&gt;</span>',
  );
  expect(pdfFooterTemplate('x'.repeat(90))).toContain(`<span>${'x'.repeat(90)}</span>`);
  // Of 91 characters, 89 stay and the ellipsis is the 90th.
  expect(pdfFooterTemplate('x'.repeat(91))).toContain(`<span>${'x'.repeat(89)}…</span>`);
});
