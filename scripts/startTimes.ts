import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import { browserSwitches } from '#platform/chromium/browserProcess.ts';
import { DevtoolsConnection } from '#platform/chromium/devtoolsConnection.ts';
import { findBrowser } from '#platform/chromium/findBrowser.js';
import { RunningProgram, removeHome } from '../tests/runningProgram.ts';

const STARTS = 15;

const FIRST_PAINT = `(() => {
  const [paint] = performance.getEntriesByName('first-contentful-paint');
  return paint && performance.timeOrigin + paint.startTime;
})()`;

/**
 * Milliseconds from the launch to the first paint, for the program and for a window of the same
 * browser with one word in it. The program cannot open faster than that window. The two take turns,
 * so that the machine is equally busy for both.
 */
export async function startTimes(
  display: string,
): Promise<{ readonly program: readonly number[]; readonly bareWindow: readonly number[] }> {
  const home = mkdtempSync(join(tmpdir(), 'bench-start-'));
  const program: number[] = [];
  const bareWindow: number[] = [];
  try {
    // The first start of each is not measured, because it creates files that later starts find.
    await startProgram(home, display);
    await openBareWindow(home, display);
    for (let start = 0; start < STARTS; start += 1) {
      program.push(await startProgram(home, display));
      bareWindow.push(await openBareWindow(home, display));
    }
  } finally {
    await removeHome(home);
  }
  return { program, bareWindow };
}

async function startProgram(home: string, display: string): Promise<number> {
  const launchedAt = Date.now();
  const program = new RunningProgram([], {
    home,
    display,
    environment: {
      TEST_KEYRING_FILE: join(home, 'keyring'),
      // Otherwise each start would compile anew the modules that tests load ahead of the program.
      NODE_COMPILE_CACHE: join(home, 'compiled'),
    },
    command: [process.execPath, 'src/main/start.js'],
  });
  const paintedAt = await paintTime(() => program.evaluate(FIRST_PAINT));
  // Closes the window instead of killing the program, because a killed browser has more to do at
  // its next start.
  await program.evaluate('setTimeout(close, 50)');
  await program.ended;
  return paintedAt - launchedAt;
}

async function openBareWindow(home: string, display: string): Promise<number> {
  const launchedAt = Date.now();
  const browser = spawn(
    findBrowser() as string,
    [
      ...browserSwitches(join(home, 'bare-window')),
      // Overrides the position in `browserSwitches`. A window off the screen would never be
      // painted.
      '--window-position=0,0',
      '--remote-debugging-pipe',
      '--app=data:text/html,Window',
    ],
    {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
      env: { ...process.env, DISPLAY: display },
    },
  );
  const ended = once(browser, 'exit');
  const [, , , toBrowser, fromBrowser] = browser.stdio;
  const connection = new DevtoolsConnection(toBrowser as Writable, fromBrowser as Readable);
  const paintedAt = await paintTime(async () => {
    const { targetInfos } = await connection.browser.send('Target.getTargets');
    const targetId = targetInfos.find(({ type }) => type === 'page')?.targetId ?? '';
    const attached = { targetId, flatten: true };
    const { sessionId } = await connection.browser.send('Target.attachToTarget', attached);
    const page = connection.session(sessionId);
    return (await page.send('Runtime.evaluate', { expression: FIRST_PAINT })).result.value;
  });
  connection.browser.send('Browser.close').catch(() => {});
  await ended;
  return paintedAt - launchedAt;
}

async function paintTime(ask: () => Promise<unknown>): Promise<number> {
  for (;;) {
    // Asking fails until there is a page.
    const time = await ask().catch(() => null);
    if (typeof time === 'number') return time;
    await wait(50);
  }
}
