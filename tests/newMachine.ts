import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from 'vitest';
import { RunningProgram } from './runningProgram.ts';

/**
 * The first start on a machine that has a keyring and no library. Dialogs that open a file choose this
 * one.
 */
export async function startOnNewMachine(
  { home, display }: { readonly home: string; readonly display: string | undefined },
  chosenFile: string,
): Promise<RunningProgram> {
  mkdirSync(join(home, 'tools'), { recursive: true });
  const chooser = `#!/bin/sh\necho '${chosenFile}'`;
  writeFileSync(join(home, 'tools/zenity'), chooser, { mode: 0o755 });
  const environment = { TEST_KEYRING_FILE: join(home, 'keyring') };
  const program = new RunningProgram([], { home, display, environment });
  const text = () => program.evaluate('document.body.innerText').catch(() => null);
  await expect.poll(text, { timeout: 30_000 }).toContain('Your library is empty');
  return program;
}
