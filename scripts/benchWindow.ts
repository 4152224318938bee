/**
 * Measures how long users wait in the program's own window, and AI applications for its answers. As
 * with `bench.ts`, compare a figure with that of the previous commit on the same machine.
 */

import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { openVirtualDisplay } from '#platform/testing/virtualDisplay.ts';
import { RunningProgram, removeHome } from '../tests/runningProgram.ts';
import { aiAnswerTimes } from './aiAnswerTimes.ts';
import { intakeTimes } from './intakeTimes.ts';
import { meetingTimes } from './meetingTimes.ts';
import { startTimes } from './startTimes.ts';

/** The example with the most accounts. */
const PLAN = 'example:example-couple';
const ACCOUNTS = `plan/${PLAN}/accounts`;
const BALANCE = `document.querySelector('[data-path="accounts.0.balance"]')`;
const PLANS = 500;
const PLAN_DATABASE = `new Promise((resolve) => {
  const request = indexedDB.open('corvanta.v2');
  request.onsuccess = () => resolve(request.result);
})`;
const FORGET_RATES = `${PLAN_DATABASE}.then((database) => {
  database.transaction('rates', 'readwrite').objectStore('rates').clear();
})`;

const home = mkdtempSync(join(tmpdir(), 'bench-window-'));
const display = await openVirtualDisplay();
const program = new RunningProgram([], { home, display: display.name });
try {
  await until(`document.querySelector('main h1')`, '');
  await go('', ACCOUNTS);
  await until(BALANCE, ACCOUNTS);
  await wait(3_000);
  for (const gap of [400, 80, 33]) {
    tell(`key to paint in an account, a key each ${gap} ms`, await keyTimes(gap));
  }
  await go(ACCOUNTS, 'examples');
  await until(`document.querySelector('main h1')`, 'examples');
  tell(`list of ${PLANS} plans`, await listTimes());
  tell('success rate of a plan never opened', await rateTimes({ isKept: false }));
  tell('success rate of a plan opened again', await rateTimes({ isKept: true }));
  await program.kill();
  const intakes = await intakeTimes(display.name);
  tell('queue of 200 intakes', intakes.queue);
  tell('a decision about a value', intakes.decision);
  tell('a document of 300 pages, until it can be read', intakes.document);
  tell('the longest that the window was silent meanwhile', intakes.silence);
  const meetings = await meetingTimes(display.name);
  tell('one success rate by itself, to hold a meeting against', meetings.oneRate);
  tell('a card at the table, until its comparison stands', meetings.comparison);
  tell('until what they may spend stands', meetings.spending);
  tell('until both success rates stand', meetings.bothRates);
  tell('a card that was chosen before', meetings.again);
  const starts = await startTimes(display.name);
  tell('start, until the first page is painted', starts.program);
  tell('the same of a bare window', starts.bareWindow);
  const answers = await aiAnswerTimes();
  tell('start of an AI application, until it has the clients of a closed planner', answers.first);
  tell('a later question of it', answers.later);
} finally {
  await program.kill();
  display.close();
  await removeHome(home);
}

async function keyTimes(gap: number): Promise<readonly number[]> {
  await program.evaluate(
    `(() => {
      globalThis.times = [];
      globalThis.onkeydown = ({ timeStamp }) => afterPaint(() => times.push(performance.now() - timeStamp));
      globalThis.afterPaint = (then) => requestAnimationFrame(() => {
        const { port1, port2 } = new MessageChannel();
        port1.onmessage = then;
        port2.postMessage(0);
      });
      for (const record of document.querySelectorAll('main details')) record.open = true;
      ${BALANCE}.focus();
    })()`,
    ACCOUNTS,
  );
  for (let key = 0; key < 60; key += 1) {
    // The gap varies, because keys at regular intervals could fall into step with the frames.
    const next = wait(gap * (0.75 + Math.random() / 2));
    // Selects the balance now and then, so that the next key replaces it. Otherwise it would get
    // more digits than the plan accepts.
    if (key % 6 === 0) await program.evaluate(`${BALANCE}.select()`, ACCOUNTS);
    await program.pressKey(String(1 + (key % 9)), ACCOUNTS);
    await next;
  }
  await wait(1_000);
  return (await program.evaluate('times', ACCOUNTS)) as number[];
}

/** Times from the click on the link to the list until the list is painted. */
async function listTimes(): Promise<readonly number[]> {
  await program.evaluate(
    `(async () => {
      const database = await ${PLAN_DATABASE};
      const change = database.transaction(database.objectStoreNames, 'readwrite');
      const plans = change.objectStore('plans');
      const reading = plans.get('${PLAN}');
      reading.onsuccess = () => {
        for (let number = 0; number < ${PLANS}; number += 1) {
          const plan = { ...reading.result, id: 'plan' + number, origin: 'user' };
          const { id, name, updatedAtIso, origin } = plan;
          plans.put(plan);
          change.objectStore('summaries').put({ id, name, updatedAtIso, origin });
        }
      };
      await new Promise((resolve) => { change.oncomplete = resolve; });
    })()`,
    'examples',
  );
  // The first visit is left out, because the program then also makes copies of the new plans.
  return (await program.evaluate(
    `(async () => {
      const pause = (ms) => new Promise((resolve) => setTimeout(resolve, ms));
      const follow = (address) => document.querySelector('nav a[href="' + address + '"]').click();
      const times = [];
      for (let visit = 0; visit < 12; visit += 1) {
        const start = performance.now();
        follow('/');
        while (document.querySelectorAll('main li').length < ${PLANS}) await pause(0);
        await new Promise(afterPaint);
        times.push(performance.now() - start);
        await pause(visit === 0 ? 10_000 : 300);
        follow('/examples');
        await pause(300);
      }
      return times.slice(1);
    })()`,
    'examples',
  )) as number[];
}

/**
 * Times from opening the plan's address until its success rate is painted. The page is loaded anew
 * each time, so its workers have not run before.
 */
async function rateTimes({ isKept }: { readonly isKept: boolean }): Promise<readonly number[]> {
  const times: number[] = [];
  for (let visit = 0; visit < 5; visit += 1) {
    if (!isKept) await program.evaluate(FORGET_RATES, 'examples');
    await program.evaluate('setTimeout(() => location.reload())', 'examples');
    await wait(1_000);
    await until(`document.querySelector('main h1')`, 'examples');
    const time = await program.evaluate(
      `(async () => {
        const start = performance.now();
        history.pushState(null, '', '/${ACCOUNTS}');
        dispatchEvent(new PopStateEvent('popstate'));
        while (!document.querySelector('.kpi-bar')?.textContent.includes('%')) {
          await new Promise(requestAnimationFrame);
        }
        return performance.now() - start;
      })()`,
      'examples',
    );
    times.push(time as number);
    await go(ACCOUNTS, 'examples');
  }
  return times;
}

async function go(from: string, to: string): Promise<void> {
  await program.evaluate(`history.pushState(null, '', '/${to}')`, from);
  await program.evaluate("dispatchEvent(new PopStateEvent('popstate'))", to);
}

async function until(condition: string, path: string): Promise<void> {
  for (let attempt = 0; ; attempt += 1) {
    const isMet = await program.evaluate(`Boolean(${condition})`, path).catch((error) => {
      if (attempt > 600) throw error;
    });
    if (isMet) return;
    await wait(50);
  }
}

function tell(what: string, times: readonly number[]): void {
  const sorted = times.toSorted((a, b) => a - b);
  const at = (share: number) => sorted[Math.floor((sorted.length - 1) * share)]?.toFixed(0);
  console.log(`${at(0.5)} ms (nine in ten: ${at(0.9)}, longest: ${at(1)})  ${what}`);
}
