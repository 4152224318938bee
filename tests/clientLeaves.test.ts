import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { OFFBOARDING_TYPED_ACKNOWLEDGMENT } from '#window-bridge/library/offboardingTexts.ts';
import manifest from '../package.json' with { type: 'json' };
import { newMachines } from './newMachines.ts';
import { enter, press, see, takeSteps } from './windowSteps.ts';

const machines = newMachines();

test('a client leaves with an export, from which another machine brings everything back', async () => {
  const archive = join(machines.folder, 'leaving.zqcomplete');
  const program = await machines.start('first', archive);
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
  const backups = join(machines.folder, 'first', manifest.productName, 'backups');
  const madeBackups = () => readdirSync(backups).filter((name) => name.endsWith('.zqcomplete'));
  await expect.poll(madeBackups, { timeout: 30_000 }).toHaveLength(1);

  await takeSteps(program, [
    ...press('Settings'),
    see('Last backup today'),
    ...press('Remove a client', 'Show what would be deleted'),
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

  const other = await machines.start('second', archive);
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
