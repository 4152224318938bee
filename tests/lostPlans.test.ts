import { mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openVirtualDisplay } from '#platform/testing/virtualDisplay.ts';
import manifest from '../package.json' with { type: 'json' };
import { RunningProgram, removeHome } from './runningProgram.ts';

let home: string;
let display: Awaited<ReturnType<typeof openVirtualDisplay>>;
let program: RunningProgram;

beforeAll(async () => {
  home = mkdtempSync(join(tmpdir(), 'lost-plans-'));
  display = await openVirtualDisplay();
  start();
});

afterAll(async () => {
  await program.kill();
  display.close();
  await removeHome(home);
});

function start(): void {
  program = new RunningProgram([], { home, display: display.name });
}

const soon = { timeout: 20_000, interval: 100 };
const list = () => program.evaluate('document.querySelector("main")?.innerText').catch(() => null);
const press = (text: string) =>
  program.evaluate(
    `[...document.querySelectorAll('main button')].find((button) => button.innerText === '${text}').click()`,
  );

test('one damaged byte in the storage of the window costs nobody a plan', async () => {
  await expect.poll(list, soon).toContain('No plans yet');
  await press('New plan');
  const copies = join(home, manifest.productName, 'plan-copies');
  // A copy that is still being written has another ending.
  await expect
    .poll(() => readdirSync(copies), soon)
    .toContainEqual(expect.stringMatching(/\.plan$/));
  await program.kill();

  const profile = join(home, manifest.productName, 'browser-profile/Default/IndexedDB');
  const logs = readdirSync(profile, { recursive: true, encoding: 'utf8' });
  const log = join(profile, logs.find((name) => name.endsWith('.log')) ?? '');
  const bytes = readFileSync(log);
  const middle = Math.floor(bytes.length / 2);
  bytes[middle] = 255 - (bytes[middle] ?? 0);
  writeFileSync(log, bytes);

  start();
  await expect.poll(list, soon).toContain('A plan is missing.');
  await press('Bring it back');
  await expect.poll(list, soon).toMatch(/My plan\s/);
  await program.kill();
  start();
  await expect.poll(list, soon).toMatch(/My plan\s/);
  expect(await list()).not.toContain('missing');
}, 90_000);
