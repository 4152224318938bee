/*
 * Exports through the whole channel, from the raw values of a page to the file on disk, with the
 * chosen path set by the test.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { DESKTOP_CHANNELS } from '#window-bridge/desktopApi.ts';
import { BridgedPage } from './testing/bridgedPage.ts';

let folder: string;
let page: BridgedPage;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'data-export-'));
  page = new BridgedPage(folder);
  page.choice = join(folder, 'table.csv');
});
afterEach(() => rmSync(folder, { recursive: true }));

const exportFile = (content: unknown, options?: unknown) =>
  page.ask(DESKTOP_CHANNELS.exportDataFile, [content, options]);

test('exports under the name that is chosen, and grants nothing with it', async () => {
  // Of the four extensions only csv is left: '.csv' has a dot, 'ninechars' is one character over
  // the limit of eight, and 7 is no text. The folder is cut off the suggested name.
  const options = { suggestedName: '/a/b.csv', extensions: ['csv', '.csv', 'ninechars', 7] };
  expect(await exportFile('Zoë;1\r\n', options)).toMatchObject({ ok: true, name: 'table.csv' });
  expect(readFileSync(join(folder, 'table.csv'), 'utf8')).toBe('Zoë;1\r\n');
  expect(page.dialogs).toEqual([
    { defaultName: 'b.csv', filters: [{ name: 'Export', extensions: ['csv'] }] },
  ]);
  // The path was chosen for an export, which must not let the page save a plan there.
  expect(
    await page.ask(DESKTOP_CHANNELS.savePlanFile, ['{}', { path: page.choice }]),
  ).toMatchObject({ reason: 'not_allowed' });
});

// The first text is one unit over the limit of 10,000,000, and content that is no text gets the
// same reason. An extension list that is not a list, or has no usable entry, is refused like a
// missing name.
test.each([
  ['x'.repeat(10_000_001), { suggestedName: 'a.csv', extensions: ['csv'] }, 'too_large'],
  [{}, { suggestedName: 'a.csv', extensions: ['csv'] }, 'too_large'],
  ['x', { suggestedName: 'a.csv', extensions: ['.csv'] }, 'not_allowed'],
  ['x', { suggestedName: 'a.csv', extensions: 'csv' }, 'not_allowed'],
  ['x', { extensions: ['csv'] }, 'not_allowed'],
  ['x', null, 'not_allowed'],
])('refuses without a dialog: %#', async (content, options, reason) => {
  expect(await exportFile(content, options)).toEqual({ ok: false, reason });
  expect(page.dialogs).toEqual([]);
});
