import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { expect, onTestFinished, test, vi } from 'vitest';
import { filesWith } from '../testing/filesWith.ts';
import { TestDesktop } from '../testing/testDesktop.ts';
import { forbidRecords } from './browserMemory.ts';

/** An image of one pixel. */
const ICON = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///ywAAAAAAQABAAACAUwAOw==';

function newFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'profile-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}

test('a used profile keeps its stored data and preferences, but no record of its pages', () => {
  const profile = newFolder();
  const file = join(profile, 'Default', 'Preferences');
  for (const name of ['Default/Sessions', 'Default/IndexedDB', 'Crash Reports/pending']) {
    mkdirSync(join(profile, name), { recursive: true });
    writeFileSync(join(profile, name, 'data'), 'Alex');
  }
  for (const name of ['History', 'Favicons']) writeFileSync(join(profile, 'Default', name), 'Alex');
  writeFileSync(file, '{"partition":{"zoom":1},"autofill":{"profile_enabled":true,"other":2}}');
  forbidRecords(profile);
  expect(filesWith(profile, 'Alex')).toEqual([join(profile, 'Default/IndexedDB/data')]);
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual({
    partition: { zoom: 1 },
    autofill: { profile_enabled: false, other: 2 },
    credentials_enable_service: false,
    download_restrictions: 3,
    history: { saving_disabled: true },
  });
});

test('the browser writes down nothing of what its pages show, are called and are told', async () => {
  // By default, a browser keeps crash reports in this folder, outside its profile.
  const settings = newFolder();
  vi.stubEnv('XDG_CONFIG_HOME', settings);
  onTestFinished(() => void vi.unstubAllEnvs());
  const desktop = await TestDesktop.open();
  onTestFinished(() => desktop.close());
  const { window } = await desktop.openWindow();
  await desktop.run(
    window,
    `document.title = 'Zebulon';
     history.pushState(null, '', '/?of=Zebulon');
     document.head.innerHTML += '<link rel="icon" href="${ICON}">';
     document.body.innerHTML = '<form><input name="client" autofocus></form>';
     const form = document.querySelector('form');
     form.onsubmit = (event) => { event.preventDefault(); form.remove(); };
     form.client.focus();`,
  );
  const page = await desktop.page();
  for (const text of ['Z', 'e', 'b', 'u', 'l', 'o', 'n', '\r']) {
    await page.send('Input.dispatchKeyEvent', { type: 'keyDown', text, key: text });
    await page.send('Input.dispatchKeyEvent', { type: 'keyUp', key: text });
  }
  await expect.poll(() => desktop.run(window, 'return document.forms.length')).toBe(0);

  const { application } = desktop.platform;
  const gone = new Promise((done) => application.onPageGone(done));
  // A page that crashes never answers this command.
  page.send('Page.crash').catch(() => {});
  expect(await gone).toMatchObject({ reason: 'crashed' });
  await desktop.endBrowser();

  const profile = join(application.userDataFolder, 'browser-profile');
  for (const folder of [profile, settings]) {
    expect(filesWith(folder, 'Zebulon')).toEqual([]);
    // The memory of the crashed page would be in a `.dmp` file.
    const files = readdirSync(folder, { recursive: true }).map(String);
    expect(files.filter((name) => name.endsWith('.dmp'))).toEqual([]);
  }
  const typed = new DatabaseSync(join(profile, 'Default/Web Data'), { readOnly: true });
  expect(typed.prepare('SELECT value FROM autofill').all()).toEqual([]);
  typed.close();
}, 60_000);
