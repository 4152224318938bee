import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect } from 'vitest';
import { openVirtualDisplay } from '#platform/testing/virtualDisplay.ts';
import { type ProgramSurroundings, RunningProgram, removeHome } from './runningProgram.ts';

/**
 * Simulates machines that have a keyring but have never run the program. They are removed after the
 * tests of the file.
 */
export function newMachines() {
  const folder = mkdtempSync(join(tmpdir(), 'machines-'));
  const started: RunningProgram[] = [];
  let display: Awaited<ReturnType<typeof openVirtualDisplay>>;
  beforeAll(async () => {
    display = await openVirtualDisplay();
  });
  afterAll(async () => {
    for (const program of started) await program.kill();
    display.close();
    await removeHome(folder);
  });

  return {
    /** Contains a home folder for each machine, named after it. */
    folder,
    /**
     * Starts the program on the machine `name`. Every dialog that opens a file returns
     * `chosenFile`.
     */
    async start(
      name: string,
      chosenFile: string,
      { environment, command }: Pick<ProgramSurroundings, 'environment' | 'command'> = {},
    ): Promise<RunningProgram> {
      const home = join(folder, name);
      mkdirSync(join(home, 'tools'), { recursive: true });
      const chooser = `#!/bin/sh\necho '${chosenFile}'`;
      writeFileSync(join(home, 'tools/zenity'), chooser, { mode: 0o755 });
      const program = new RunningProgram([], {
        home,
        display: display.name,
        environment: { TEST_KEYRING_FILE: join(home, 'keyring'), ...environment },
        ...(command && { command }),
      });
      started.push(program);
      const text = () => program.evaluate('document.body.innerText').catch(() => null);
      await expect.poll(text, { timeout: 30_000 }).toContain('Your library is empty');
      return program;
    },
  };
}
