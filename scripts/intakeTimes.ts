import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { sampleIntake } from '#archive-parser/records/testing/sampleIntake.ts';
import { RunningProgram, removeHome } from '../tests/runningProgram.ts';
import { pdfFile } from '../workers/documentText/testing/pdfFile.ts';

const INTAKES = 200;
const PAGES = 300;
const LINES_OF_A_PAGE = 45;
const VISITS = 5;

/** Times in milliseconds, one for each visit to the intakes. */
interface IntakeTimes {
  /** From the press on "Intake" until the queue is painted. */
  readonly queue: number[];
  /** From the press on "Accept" until the decision is painted. */
  readonly decision: number[];
  /** From the press on "Choose a file" until the first page of the file is painted. */
  readonly document: number[];
  /** The longest time for which the page was blocked while the document was opened. */
  readonly silence: number[];
}

/** Measures how long an adviser waits while taking a client's papers into a plan. */
export async function intakeTimes(display: string): Promise<IntakeTimes> {
  const home = mkdtempSync(join(tmpdir(), 'bench-intake-'));
  const file = join(home, 'statement.pdf');
  const page = Array.from({ length: LINES_OF_A_PAGE }, (_, line) => `Holding ${line}  $1,234.56`);
  writeFileSync(file, pdfFile(Array.from({ length: PAGES }, () => page)));
  // Replaces the desktop's own file dialog by a script that always chooses `file`.
  mkdirSync(join(home, 'tools'));
  writeFileSync(join(home, 'tools/zenity'), `#!/bin/sh\necho '${file}'`, { mode: 0o755 });
  const environment = { TEST_KEYRING_FILE: join(home, 'keyring') };
  const program = new RunningProgram([], { home, display, environment });
  try {
    while (!(await program.evaluate(`document.querySelector('h1') !== null`).catch(() => null))) {
      await wait(50);
    }
    return (await program.evaluate(VISIT_INTAKES)) as IntakeTimes;
  } finally {
    await program.kill();
    await removeHome(home);
  }
}

const VISIT_INTAKES = `(async () => {
  const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  const until = async (find) => {
    const giveUpAt = performance.now() + 30_000;
    while (performance.now() < giveUpAt) {
      const found = find();
      if (found) return found;
      await painted();
    }
    throw new Error(find + ' in ' + document.body.innerText);
  };
  const named = (name) => () => [...document.querySelectorAll('nav a, button:enabled')]
    .find((one) => (one.ariaLabel ?? one.textContent).startsWith(name));
  const press = async (name) => (await until(named(name))).click();
  const timed = async (work) => {
    const start = performance.now();
    await work();
    await painted();
    return performance.now() - start;
  };

  await desktop.adviser.saveIdentity({ displayName: 'Ann Lee', email: 'ann@firm.test' });
  const { value: client } = await desktop.library.createClient({ name: 'Miller family' });
  const intake = { ...${JSON.stringify(sampleIntake(''))}, clientId: client.id };
  for (let number = 0; number < ${INTAKES}; number += 1) await desktop.intake.createSession(intake);

  const times = { queue: [], decision: [], document: [], silence: [] };
  for (let visit = 0; visit < ${VISITS}; visit += 1) {
    await press('Library');
    await until(named('New client'));
    times.queue.push(await timed(async () => {
      await press('Intake');
      await until(() => document.querySelector('[role="grid"] td'));
    }));
    // Nobody has decided about this one yet, and a document has nothing to decide.
    [...document.querySelectorAll('[role="grid"] td')]
      .filter(({ textContent }) => textContent.startsWith('Form 1040'))[visit].click();
    const accept = await until(named('Accept From'));
    times.decision.push(await timed(async () => {
      accept.click();
      await until(() => accept.closest('tr').textContent.includes('Accepted'));
    }));
    await press('Intake');
    await press('New intake');
    await press('PDF document');
    let last = performance.now();
    let silence = 0;
    const clock = setInterval(() => {
      silence = Math.max(silence, performance.now() - last);
      last = performance.now();
    });
    times.document.push(await timed(async () => {
      await press('Choose a file');
      await until(() => document.querySelector('article'));
    }));
    clearInterval(clock);
    times.silence.push(silence);
  }
  return times;
})()`;
