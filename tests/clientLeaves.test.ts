import { mkdtempSync, readdirSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openVirtualDisplay } from '#platform/testing/virtualDisplay.ts';
import { OFFBOARDING_TYPED_ACKNOWLEDGMENT } from '#window-bridge/library/offboardingTexts.ts';
import manifest from '../package.json' with { type: 'json' };
import { startOnNewMachine } from './newMachine.ts';
import { type RunningProgram, removeHome } from './runningProgram.ts';
import { enter, press, see, takeSteps } from './windowSteps.ts';

let folder: string;
let display: Awaited<ReturnType<typeof openVirtualDisplay>>;
const started: RunningProgram[] = [];

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'client-leaves-'));
  display = await openVirtualDisplay();
});

afterAll(async () => {
  for (const program of started) await program.kill();
  display.close();
  await removeHome(folder);
});

async function startOn(name: string, chosenFile: string): Promise<RunningProgram> {
  const machine = { home: join(folder, name), display: display.name };
  const program = await startOnNewMachine(machine, chosenFile);
  started.push(program);
  return program;
}

test('a client leaves with an export, from which another machine brings everything back', async () => {
  const archive = join(folder, 'leaving.zqcomplete');
  const program = await startOn('first', archive);
  await takeSteps(program, [
    ...press('New client'),
    enter('Miller family', 'Name'),
    ...press('Create client'),
    see('No plans yet'),
    ...press('New plan'),
    see('Getting started'),
    ...press('Library'),
    see('Last changed'),
  ]);
  const backups = join(folder, 'first', manifest.productName, 'backups');
  const madeBackups = () => readdirSync(backups).filter((name) => name.endsWith('.zqcomplete'));
  await expect.poll(madeBackups, { timeout: 30_000 }).toHaveLength(1);

  await takeSteps(program, [
    ...press('Settings'),
    see('Last backup today'),
    ...press('Choose what to remove', 'Show what would be deleted'),
    see(backups),
    enter('this firm', 'Type the name of your firm'),
    ...press('Export and continue'),
  ]);
  await program.saveAs(archive);
  const deletion = [
    see('leaving.zqcomplete'),
    enter('Miller family', 'Type the name of the client'),
    enter(OFFBOARDING_TYPED_ACKNOWLEDGMENT, 'And type this'),
    ...press('Delete Miller family'),
    see('Deleted from this computer.'),
    ...press('Library'),
    see('Your library is empty'),
  ];
  await takeSteps(program, deletion, 'settings/offboarding');
  await program.kill();

  const other = await startOn('second', archive);
  await takeSteps(other, [
    ...press('Settings', 'Preview and restore'),
    see('will be added.'),
    ...press('Restore'),
    see('The complete backup was restored.'),
    ...press('Close', 'Library'),
    see('Miller family'),
    see('Last changed'),
  ]);
}, 120_000);
