/*
 * Sends the requests of a page through `BridgedPage` to the handlers of plan files, and checks
 * both the answers and what is on the disk. `page.choice` is the path that the next file dialog
 * yields, and `page.dialogs` records the dialogs that were shown. Opening or saving a file grants
 * its path, and later requests in a test rely on that grant, so their order matters.
 */
import { spawnSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { DESKTOP_CHANNELS } from '#window-bridge/desktopApi.ts';
import { setInactivityLocked } from '../guards/dialogGuard.ts';
import { BridgedPage } from '../ipc/testing/bridgedPage.ts';
import { readPlanFileArg } from './planFileArgument.ts';

const { openPlanFile, openIntakeSource, openRecentPlanFile, savePlanFile, listRecentPlanFiles } =
  DESKTOP_CHANNELS;

let folder: string;
let page: BridgedPage;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'plan-files-'));
  page = new BridgedPage(folder);
});
// The lock belongs to the module and not to a page, so it would outlast its test and cancel the
// dialogs of the next ones.
afterEach(() => {
  setInactivityLocked(false);
  rmSync(folder, { recursive: true });
});

const inFolder = (name: string) => join(folder, name);

// The limit is inclusive: 10,000,000 bytes open and one more is refused. `renamed.json` is over
// the limit too, but has to be reported as a backup, which holds only if its first bytes are
// checked before its size.
test.each([
  ['plan.json', '{"a":"Zoë"}', { ok: true }],
  ['with mark.json', '\uFEFF{"a":"Zoë"}', { ok: true }],
  ['empty.json', '', { ok: true }],
  ['largest.json', 'x'.repeat(10_000_000), { ok: true }],
  ['too large.json', 'x'.repeat(10_000_001), { ok: false, reason: 'too_large' }],
  ['Firm.ZQCOMPLETE', '{}', { ok: false, reason: 'complete_backup_use_settings' }],
  [
    'renamed.json',
    `PK\x03\x04${'x'.repeat(10_000_001)}`,
    { ok: false, reason: 'complete_backup_use_settings' },
  ],
  ['empty archive.json', 'PK\x05\x06', { ok: false, reason: 'complete_backup_use_settings' }],
  ['gone.json', null, { ok: false, reason: 'not_found' }],
])('opening %s', async (name, content, expected) => {
  page.choice = inFolder(name);
  if (content !== null) writeFileSync(page.choice, content);
  const answer = await page.ask(openPlanFile);
  expect(answer).toMatchObject(expected);
  // The table compares only the outcome, so the text is checked here. It has to come back without
  // its byte order mark.
  if (expected.ok) {
    expect(answer).toHaveProperty('file.content', content?.replace('\uFEFF', ''));
  }
});

test.skipIf(process.platform === 'win32')(
  'neither reads nor replaces what is no file',
  async () => {
    // Opening a pipe for reading can wait forever for a writer, and `/dev/zero` never ends. Both
    // have to be refused by their kind, since their names look like plan files.
    spawnSync('mkfifo', [inFolder('pipe.json')]);
    symlinkSync('/dev/zero', inFolder('endless.json'));
    for (const name of ['pipe.json', 'endless.json']) {
      page.choice = inFolder(name);
      const refused = { ok: false, reason: 'read_error' };
      expect(await page.ask(openPlanFile)).toEqual(refused);
      expect(await page.ask(openIntakeSource, ['text'])).toEqual(refused);
      expect(readPlanFileArg([page.choice], 10)).toBeNull();
      expect(await page.ask(savePlanFile, ['{}'])).toEqual({ ok: false, reason: 'write_error' });
      // A save that replaces its target would have left a regular file here.
      expect(statSync(page.choice).isFile()).toBe(false);
    }
  },
);

test('what is saved can be opened again, whatever its letters take on the disk', async () => {
  page.choice = inFolder('plan.json');
  // Each `é` takes two bytes in UTF-8, so this is 2 × 4,999,999 plus two quotes: exactly
  // 10,000,000 bytes.
  const fits = JSON.stringify('é'.repeat(4_999_999));
  expect(await page.ask(savePlanFile, [fits])).toMatchObject({ ok: true, name: 'plan.json' });
  expect(await page.ask(openPlanFile)).toMatchObject({ ok: true, file: { content: fits } });

  // Comes to 10,000,002 bytes but only 5,000,002 UTF-16 units. A limit on the length of the string
  // would let it be saved, and it could then not be opened again.
  const tooLarge = JSON.stringify('é'.repeat(5_000_000));
  const refused = { ok: false, reason: 'too_large' };
  expect(await page.ask(savePlanFile, [tooLarge])).toEqual(refused);
  expect(await page.ask(savePlanFile, [{ plan: 1 }])).toEqual(refused);
  expect(await page.ask(savePlanFile, ['{"plan":'])).toEqual({ ok: false, reason: 'invalid_json' });
  // None of the refused saves has touched the file.
  expect(readFileSync(page.choice, 'utf8')).toBe(fits);
});

test('saves without asking only where the person has opened or saved before', async () => {
  const path = inFolder('plan.json');
  const notAllowed = { ok: false, reason: 'not_allowed' };
  expect(await page.ask(savePlanFile, ['{}', { path }])).toEqual(notAllowed);
  page.choice = path;
  // Without a path the dialog is shown, and only the last part of the suggested name reaches it.
  // The successful save grants the path for the request after the next check.
  await page.ask(savePlanFile, ['{}', { suggestedName: '../../etc/Alex.json' }]);
  expect(page.dialogs).toMatchObject([{ defaultName: 'Alex.json' }]);
  expect(await page.ask(savePlanFile, ['[1]', { path }])).toMatchObject({ ok: true, path });
  expect(readFileSync(path, 'utf8')).toBe('[1]');
  // Still the one dialog from before: the save to the granted path has shown none.
  expect(page.dialogs).toHaveLength(1);

  // A later start knows the path from the list, until the list is cleared.
  const later = new BridgedPage(folder);
  expect(await later.ask(savePlanFile, ['[2]', { path }])).toMatchObject({ ok: true });
  await later.ask(DESKTOP_CHANNELS.clearRecentPlanFiles);
  // Clearing the list also takes back the grants, within the same run.
  expect(await later.ask(savePlanFile, ['[3]', { path }])).toEqual(notAllowed);
  expect(await new BridgedPage(folder).ask(listRecentPlanFiles)).toEqual([]);
  expect(readFileSync(path, 'utf8')).toBe('[2]');
});

test('of two saves at once the later one stays', async () => {
  page.choice = inFolder('plan.json');
  // About 9 MB, so writing it takes far longer than writing `[2]`. If the two saves were not kept
  // in order, the large one could finish last and replace the newer plan.
  const large = JSON.stringify('x'.repeat(9_000_000));
  await Promise.all([page.ask(savePlanFile, [large]), page.ask(savePlanFile, ['[2]'])]);
  expect(readFileSync(page.choice, 'utf8')).toBe('[2]');
});

test('a recent file opens without a dialog, and leaves the list once it is gone', async () => {
  const path = inFolder('plan.json');
  // The path is refused before the disk is looked at, as it is not on the list yet. The answer
  // would otherwise be `not_found`.
  expect(await page.ask(openRecentPlanFile, [path])).toEqual({ ok: false, reason: 'not_allowed' });
  writeFileSync(path, '{}');
  page.choice = path;
  await page.ask(openPlanFile);
  expect(await page.ask(openRecentPlanFile, [path])).toMatchObject({ ok: true });

  rmSync(path);
  expect(await page.ask(openRecentPlanFile, [path])).toEqual({ ok: false, reason: 'not_found' });
  expect(await page.ask(listRecentPlanFiles)).toEqual([]);
  // The user has chosen this path since the program started, so the plan in the window can still be
  // saved there.
  expect(await page.ask(savePlanFile, ['{}', { path }])).toMatchObject({ ok: true });
});

test('no file is chosen while the windows are locked', async () => {
  page.choice = inFolder('plan.json');
  setInactivityLocked(true);
  const canceled = { ok: false, reason: 'canceled' };
  expect(await page.ask(openPlanFile)).toEqual(canceled);
  expect(await page.ask(savePlanFile, ['{}'])).toEqual(canceled);
  // Shows that the dialogs were never opened, rather than opened and then canceled.
  expect(page.dialogs).toEqual([]);
});
