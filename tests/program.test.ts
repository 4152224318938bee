import { mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { filesWith } from '#platform/testing/filesWith.ts';
import { openVirtualDisplay } from '#platform/testing/virtualDisplay.ts';
import { samplePayload } from '#window-bridge/testing/samplePayload.ts';
import manifest from '../package.json' with { type: 'json' };
import { RunningProgram, removeHome } from './runningProgram.ts';

let home: string;
let display: Awaited<ReturnType<typeof openVirtualDisplay>>;
const started: RunningProgram[] = [];

beforeAll(async () => {
  home = mkdtempSync(join(tmpdir(), 'program-'));
  for (const name of ['Alex and Jordan', 'Zoë']) {
    const plan = createEmptyPlan({ name });
    writeFileSync(join(home, `${name}.json`), JSON.stringify({ plan }));
  }
  // Every dialog that opens a file returns Zoë's plan.
  mkdirSync(join(home, 'tools'));
  writeFileSync(join(home, 'tools/zenity'), `#!/bin/sh\necho '${home}/Zoë.json'`, { mode: 0o755 });
  display = await openVirtualDisplay();
});

afterEach(async () => {
  for (const program of started.splice(0)) await program.kill();
});

afterAll(async () => {
  display.close();
  await removeHome(home);
});

function start(startArguments: string[], options = {}): RunningProgram {
  const program = new RunningProgram(startArguments, { home, display: display.name, ...options });
  started.push(program);
  return program;
}

const place = '[screenX, screenY, outerWidth, outerHeight]';
const pageText = (program: RunningProgram) => () => program.evaluate('document.body.innerText');
const soon = { timeout: 20_000, interval: 100 };
const offer = (file: string) => `Import plans from ${file} into your library?`;

test('opens its window with a plan, takes a second start over, and comes back after crashes', async () => {
  const folder = join(home, manifest.productName);
  const state = { bounds: { x: 90, y: 60, width: 1100, height: 760 }, isMaximized: false };
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, 'window-state.json'), JSON.stringify(state));

  const program = start([join(home, 'Alex and Jordan.json')]);
  await expect.poll(pageText(program), soon).toContain(offer('Alex and Jordan.json'));
  await expect.poll(() => program.evaluate(place), soon).toEqual([90, 60, 1100, 760]);
  expect(await pageText(program)()).toContain(manifest.version);
  expect(await program.evaluate('document.visibilityState')).toBe('visible');
  // Nothing is painted until this script has applied the stored theme.
  expect(await program.evaluate('document.scripts[0].blocking.value')).toBe('render');

  const second = start([join(home, 'Zoë.json')], { environment: { ZQ_PROBE_LOG: '1' } });
  expect(await second.ended).toBe(0);
  expect(second.errorOutput).toContain(
    '{"event":"probe.single-instance-lock-refused","fields":{}}',
  );
  expect(second.errorOutput).toContain('{"event":"probe.app-exit","fields":{"exitCode":0}}');
  await expect.poll(pageText(program), soon).toContain(offer('Zoë.json'));

  const onClientDisplay = (script: string) => program.evaluate(script, 'presentation');
  const clientText = () => onClientDisplay('document.body.innerText').catch(() => null);
  const content = JSON.stringify(samplePayload);
  await program.evaluate(`(async () => {
    const { presentation } = desktop;
    const [display] = await presentation.listDisplays();
    await presentation.open(display.id);
  })()`);
  await expect.poll(clientText, soon).toBe('Corvanta');
  await program.evaluate(`desktop.presentation.publish(${content})`);
  await program.evaluate('desktop.presentation.setBlank(false)');
  await expect.poll(clientText, soon).toContain(samplePayload.scenarioLabel);
  // Without a window manager a window ends one pixel short of full screen.
  const coversDisplay = () => onClientDisplay('outerWidth >= screen.width - 1');
  await expect.poll(coversDisplay, soon).toBe(true);

  await program.sleepMachine(20);
  const onlyTheLock = 'Corvanta Kestrix is locked\nUnlock';
  await expect.poll(pageText(program), soon).toBe(onlyTheLock);
  await expect.poll(clientText, soon).toBe(onlyTheLock);
  expect(await program.evaluate('desktop.openPlanFile()')).toEqual({
    ok: false,
    reason: 'canceled',
  });
  await onClientDisplay("document.querySelector('dialog button').click()");
  await expect.poll(pageText(program), soon).toContain(offer('Zoë.json'));
  await expect.poll(clientText, soon).toContain(samplePayload.scenarioLabel);

  await program.crashPage();
  await expect.poll(clientText, soon).toBeNull();
  await expect.poll(pageText(program), soon).toContain(manifest.version);
  const crashLog = readFileSync(join(folder, 'logs/main-crash.log'), 'utf8');
  expect(crashLog).toMatch(
    /"render-process-gone","fields":{"reason":"crashed","exitCode":\d+}}\n$/,
  );

  const path = join(home, 'Zoë.json');
  expect(await program.evaluate('desktop.openPlanFile()')).toMatchObject({
    file: { path, content: readFileSync(path, 'utf8') },
  });

  await program.kill();
  // Two starts at once, as after a double click on two files. The program that started first has to
  // show the file of the other one, too.
  const alex = start([join(home, 'Alex and Jordan.json')]);
  const zoe = start([join(home, 'Zoë.json')]);
  const isAlexSecond = await Promise.race([
    alex.ended.then(() => true),
    zoe.ended.then(() => false),
  ]);
  const first = isAlexSecond ? zoe : alex;
  const other = isAlexSecond ? 'Alex and Jordan' : 'Zoë';
  await expect.poll(pageText(first), soon).toContain(other);
  // Closes the window while a large plan is being saved and the clipboard still has to be checked
  // for a secret.
  const largePlan = `JSON.stringify('é'.repeat(4_000_000))`;
  const closeWhileSaving = `
    desktop.armSensitiveClipboardClear('secret');
    desktop.savePlanFile(${largePlan}, { path: ${JSON.stringify(path)} });
    close();
  `;
  await first.evaluate(`setTimeout(() => { ${closeWhileSaving} }, 50)`);
  expect(await first.ended).toBe(0);
  expect(first.errorOutput).toBe('');
  expect(readFileSync(path, 'utf8')).toBe(`"${'é'.repeat(4_000_000)}"`);
  expect(JSON.parse(readFileSync(join(folder, 'window-state.json'), 'utf8'))).toEqual(state);
}, 90_000);

const SPENDING = `document.querySelector('[data-path="expenses.baseAnnual"]')`;

async function openSpending(program: RunningProgram, place: string): Promise<void> {
  await expect.poll(pageText(program), soon).toContain('New plan');
  await program.evaluate(`history.pushState(null, '', '/${place}')`);
  await program.evaluate("dispatchEvent(new PopStateEvent('popstate'))", place);
  await expect.poll(() => program.evaluate(`${SPENDING}?.value`, place), soon).toMatch(/^\d/);
}

async function typeAndKill(program: RunningProgram, place: string): Promise<void> {
  await program.evaluate(`${SPENDING}.focus()`, place);
  await program.evaluate("document.execCommand('insertText', false, '12345')", place);
  await wait(1000);
  // On a busy machine, it takes longer than a second until the plan is stored.
  const isStored = `document.querySelector('[data-state="saved"]') !== null`;
  await expect.poll(() => program.evaluate(isStored, place), soon).toBe(true);
  await program.kill();
}

test('keeps what was typed a second before it was killed', async () => {
  const surroundings = { home: mkdtempSync(join(home, 'typing-')) };
  const place = 'plan/example:example-couple/spending';
  const program = start([], surroundings);
  await openSpending(program, place);
  await typeAndKill(program, place);

  const restarted = start([], surroundings);
  await openSpending(restarted, place);
  expect(await restarted.evaluate(`${SPENDING}.value`, place)).toBe('12,345');
  // Without this permission, the browser could delete the stored plans when the disk is full.
  expect(await restarted.evaluate('navigator.storage.persisted()', place)).toBe(true);
  // This rate comes from a built worker. The tests of screens load workers from their sources.
  const successRate = `document.querySelector('.kpi-bar').innerText`;
  await expect
    .poll(() => restarted.evaluate(successRate, place), { timeout: 60_000 })
    .toMatch(/Market success\s+\d+%/);
}, 120_000);

test('makes a client library at its first start, and finds it whole after a kill', async () => {
  const libraryHome = mkdtempSync(join(home, 'library-'));
  const environment = { TEST_KEYRING_FILE: join(libraryHome, 'keyring') };
  const surroundings = { home: libraryHome, environment };
  const plan = createEmptyPlan({ name: 'Retire early' });
  const place = `plan/${plan.id}/spending`;
  const program = start([], surroundings);
  await expect.poll(pageText(program), soon).toContain('New plan');
  expect(await program.evaluate('desktop.library.getOpenStatus()')).toEqual({ ok: true });
  await program.evaluate(`(async () => {
    const { value: client } = await desktop.library.createClient({ name: 'Ann Lee' });
    const json = ${JSON.stringify(JSON.stringify(plan))};
    await desktop.library.savePlan({ json, clientId: client.id });
  })()`);
  await openSpending(program, place);
  await typeAndKill(program, place);

  const restarted = start([], surroundings);
  await expect.poll(pageText(restarted), soon).toContain('Retire early');
  const names = 'desktop.library.listClients().then((all) => all.map(({ name }) => name))';
  expect(await restarted.evaluate(names)).toEqual(['Ann Lee']);
  await openSpending(restarted, place);
  expect(await restarted.evaluate(`${SPENDING}.value`, place)).toBe('12,345');
  // Closes the page right after the last key, without waiting until the plan is saved.
  const typeAndClose = `
    ${SPENDING}.focus();
    document.execCommand('insertText', false, '54321');
    close();
  `;
  await restarted.evaluate(`setTimeout(() => { ${typeAndClose} }, 50)`, place);
  // Waits for the end of the browser, which writes to its profile until then.
  expect(await restarted.ended).toBe(0);
  const folder = join(libraryHome, manifest.productName);
  for (const text of ['Retire early', 'Ann Lee']) expect(filesWith(folder, text)).toEqual([]);

  const startedAgain = start([], surroundings);
  await openSpending(startedAgain, place);
  expect(await startedAgain.evaluate(`${SPENDING}.value`, place)).toBe('54,321');
}, 120_000);

test('says in one sentence that there is no display', async () => {
  const program = start([], { display: undefined, home: join(home, 'elsewhere') });
  expect(await program.ended).toBe(1);
  expect(program.errorOutput.trim().split('\n')).toEqual([
    'There is no display to open a window on: start the program from a desktop session.',
  ]);
}, 30_000);
