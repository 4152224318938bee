import {
  cpSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { setTimeout as wait } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { TestDesktop } from '../testing/testDesktop.ts';
import { forgetTypedText } from './browserMemory.ts';

test('a used profile keeps its stored data and preferences, but no record of its pages', () => {
  const profile = mkdtempSync(join(tmpdir(), 'profile-'));
  onTestFinished(() => rmSync(profile, { recursive: true }));
  const file = join(profile, 'Default', 'Preferences');
  for (const name of ['Sessions', 'IndexedDB']) {
    mkdirSync(join(profile, 'Default', name), { recursive: true });
    writeFileSync(join(profile, 'Default', name, 'data'), 'Alex');
  }
  writeFileSync(file, '{"partition":{"zoom":1},"autofill":{"profile_enabled":true,"other":2}}');
  forgetTypedText(profile);
  expect(readdirSync(join(profile, 'Default')).sort()).toEqual(['IndexedDB', 'Preferences']);
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual({
    partition: { zoom: 1 },
    autofill: { profile_enabled: false, other: 2 },
    credentials_enable_service: false,
    download_restrictions: 3,
  });
});

test('the browser stores nothing of what is typed into a form', async () => {
  const desktop = await TestDesktop.open();
  onTestFinished(() => desktop.close());
  const { window } = await desktop.openWindow();
  await desktop.run(
    window,
    `document.body.innerHTML = '<form><input name="client" autofocus></form>';
     const form = document.querySelector('form');
     form.onsubmit = (event) => { event.preventDefault(); form.remove(); };
     form.client.focus();`,
  );
  const { targetInfos } = await desktop.browser.send('Target.getTargets');
  const targetId = targetInfos.find(({ type }) => type === 'page')?.targetId ?? '';
  const { sessionId } = await desktop.browser.send('Target.attachToTarget', {
    targetId,
    flatten: true,
  });
  const page = desktop.connection.session(sessionId);
  for (const text of ['A', 'l', 'e', 'x', '\r']) {
    await page.send('Input.dispatchKeyEvent', { type: 'keyDown', text, key: text });
    await page.send('Input.dispatchKeyEvent', { type: 'keyUp', key: text });
  }
  await expect.poll(() => desktop.run(window, 'return document.forms.length')).toBe(0);
  // It would have written by now.
  await wait(1_000);
  const profile = join(desktop.platform.application.userDataFolder, 'browser-profile/Default');
  const copy = mkdtempSync(join(tmpdir(), 'typed-'));
  onTestFinished(() => rmSync(copy, { recursive: true }));
  cpSync(join(profile, 'Web Data'), join(copy, 'data'));
  const typed = new DatabaseSync(join(copy, 'data'), { readOnly: true });
  expect(typed.prepare('SELECT value FROM autofill').all()).toEqual([]);
  typed.close();
}, 60_000);
