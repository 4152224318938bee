import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { RunningProgram, removeHome } from '../tests/runningProgram.ts';

const VISITS = 5;
const EXAMPLE = 'example:example-couple';

/** Times in milliseconds, one for each meeting. */
interface MeetingTimes {
  /**
   * One success rate by itself, calculated by workers that have run before. The other times are
   * compared with it.
   */
  readonly oneRate: number[];
  /**
   * From the click on a card that was never chosen before until the comparison is painted. The same
   * click also starts the times of `spending` and `bothRates`.
   */
  readonly comparison: number[];
  readonly spending: number[];
  readonly bothRates: number[];
  /** From the click on a card that was chosen before until its success rates are painted. */
  readonly again: number[];
}

/** Measures how long a couple waits for figures in a meeting with their adviser. */
export async function meetingTimes(display: string): Promise<MeetingTimes> {
  const home = mkdtempSync(join(tmpdir(), 'bench-meeting-'));
  const environment = { TEST_KEYRING_FILE: join(home, 'keyring') };
  const program = new RunningProgram([], { home, display, environment });
  try {
    while (!(await program.evaluate(`Boolean(document.querySelector('h1'))`).catch(() => null))) {
      await wait(50);
    }
    return (await program.evaluate(HOLD_MEETINGS)) as MeetingTimes;
  } finally {
    await program.kill();
    await removeHome(home);
  }
}

const HOLD_MEETINGS = `(async () => {
  const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  const until = async (find) => {
    for (;;) {
      const found = find();
      if (found) return found;
      await painted();
    }
  };
  const go = (address) => {
    history.pushState(null, '', address);
    dispatchEvent(new PopStateEvent('popstate'));
  };
  const rate = () => document.querySelector('.kpi-bar')?.textContent.includes('%');
  const isCurrent = (phase) => () => [...document.querySelectorAll('main header p')]
    .some(({ textContent }) => textContent.includes(phase + ' current'));
  const cards = () => document.querySelectorAll('[role="radiogroup"] input:enabled');

  go('/plan/${EXAMPLE}/results');
  await until(rate);
  const database = await new Promise((resolve) => {
    const request = indexedDB.open('corvanta.v2');
    request.onsuccess = () => resolve(request.result);
  });
  const example = await new Promise((resolve) => {
    const request = database.transaction('plans').objectStore('plans').get('${EXAMPLE}');
    request.onsuccess = () => resolve(request.result);
  });
  await desktop.adviser.saveIdentity({ displayName: 'Ann Lee', email: 'ann@firm.test' });
  const { value: client } = await desktop.library.createClient({ name: 'Miller family' });

  const times = { oneRate: [], comparison: [], spending: [], bothRates: [], again: [] };
  for (let visit = 0; visit < ${VISITS}; visit += 1) {
    const plan = { ...example, id: 'plan-' + visit, origin: 'user' };
    await desktop.library.savePlan({ json: JSON.stringify(plan), clientId: client.id });
    await desktop.library.lockBaseline(plan.id, 'As agreed');
    go('/');
    await until(() => !document.querySelector('.kpi-bar'));
    let start = performance.now();
    const since = () => performance.now() - start;
    go('/plan/' + plan.id + '/results');
    await until(rate);
    times.oneRate.push(since());

    go('/meeting/' + plan.id + '/view');
    await until(isCurrent('Success'));
    start = performance.now();
    [...cards()].at(-1).click();
    await until(() => !isCurrent('Success')());
    const timeOf = async (phase) => {
      await until(isCurrent(phase));
      return since();
    };
    const [comparison, spending, bothRates] = await Promise.all(
      ['Comparison', 'Spending', 'Success'].map(timeOf),
    );
    times.comparison.push(comparison);
    times.spending.push(spending);
    times.bothRates.push(bothRates);
    start = performance.now();
    cards()[0].click();
    await until(() => cards()[0].checked && isCurrent('Success')());
    times.again.push(since());
  }
  return times;
})()`;
