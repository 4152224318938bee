/*
 * Tests the recovery of a lost or hanging page with effects that the tests control. The clock
 * moves only when a test moves it, reloads and quits are noted in `done`, and a dialog stays open
 * until the test answers it or lets it fail. The limits are two automatic reloads within 1000 ms.
 * A window is announced before each test, so that a loss is acted on from the start.
 */
import { beforeEach, expect, test } from 'vitest';
import {
  createRendererRecovery,
  describeRendererGone,
  type RendererRecovery,
  type RendererRecoveryEffects,
} from './rendererRecovery.ts';

/**
 * A dialog that the recovery has opened. Both methods settle it and then wait until the recovery
 * has reacted, so await them before looking at `done`.
 */
interface OpenDialog {
  readonly text: string;
  answer(answer: 'reload' | 'quit' | 'dismiss' | 'wait'): Promise<void>;
  fail(): Promise<void>;
}

let now: number;
let done: string[];
let dialogs: OpenDialog[];
let recovery: RendererRecovery;

beforeEach(() => {
  now = 1_000_000;
  done = [];
  dialogs = [];
  // Stands in for both dialogs. A promise of `never` fits the answer type of either, which is why
  // `answer` needs a cast.
  const show = (text: string): Promise<never> => {
    const { promise, resolve, reject } = Promise.withResolvers<never>();
    // `setImmediate` runs after the pending promise callbacks, so the recovery has dealt with the
    // answer by then.
    const settled = () => new Promise<void>((next) => setImmediate(next));
    dialogs.push({
      text,
      answer: (answer) => {
        resolve(answer as never);
        return settled();
      },
      fail: () => {
        reject(new Error('no display'));
        return settled();
      },
    });
    return promise;
  };
  const effects: RendererRecoveryEffects = {
    now: () => now,
    reload: () => done.push('reload'),
    quit: () => done.push('quit'),
    showCrashDialog: show,
    showHangDialog: () => show('hang'),
  };
  recovery = createRendererRecovery(effects, { windowMs: 1000, maxAutomaticReloads: 2 });
  recovery.windowCreated();
});

const crash = () => recovery.rendererGone('crashed', 139);
/**
 * The first two losses use up the automatic reloads and the third opens the dialog. `done` is then
 * emptied, so that it shows only what follows from the answer.
 */
const crashUntilAsked = () => {
  for (let time = 0; time < 3; time += 1) crash();
  done = [];
};

test('reloads a lost page twice within the time, then asks', async () => {
  crash();
  now += 500;
  crash();
  // A clean exit is not a loss, so it causes no reload.
  recovery.rendererGone('clean-exit', 0);
  expect(done).toEqual(['reload', 'reload']);
  // The clock is now 999 ms past the first reload and 499 ms past the second. Both still count, so
  // the person is asked.
  now += 499;
  crash();
  expect(dialogs.map(({ text }) => text)).toEqual([describeRendererGone('crashed', 139)]);
  await dialogs[0]?.answer('dismiss');
  // Makes the first reload exactly `windowMs` old, so that it no longer counts.
  now += 1;
  // Only the reload at 500 ms counts now. The loss at 999 ms led to a question, not to a reload,
  // and uses up nothing.
  crash();
  expect(done).toEqual(['reload', 'reload', 'reload']);
  expect(dialogs).toHaveLength(1);
});

test.each([
  ['reload', ['reload']],
  ['quit', ['quit']],
  ['dismiss', []],
] as const)('does what the person answers: %s', async (answer, effects) => {
  crashUntilAsked();
  await dialogs[0]?.answer(answer);
  expect(done).toEqual(effects);
});

test.each([
  ['another loss', () => crash()],
  ['a clean exit', () => recovery.rendererGone('clean-exit', 0)],
  ['a new window', () => recovery.windowCreated()],
  ['the closing of the window', () => recovery.windowClosing()],
  ['the end of the program', () => recovery.quitting()],
])('%s voids the answer of an open dialog', async (_what, happens) => {
  crashUntilAsked();
  happens();
  // The answer was given about a state that has passed, so it must not reload anything.
  await dialogs[0]?.answer('reload');
  expect(done).toEqual([]);
});

test('shows one dialog at a time, and the newest loss once that one is closed', async () => {
  recovery.unresponsive();
  crashUntilAsked();
  // While the hang dialog is open, this loss takes the place of the earlier ones, and the second
  // report of a hang opens nothing.
  recovery.rendererGone('oom', 5);
  recovery.unresponsive();
  expect(dialogs.map(({ text }) => text)).toEqual(['hang']);
  // A dialog that fails counts as closed. Otherwise the waiting question would never be shown.
  await dialogs[0]?.fail();
  expect(dialogs.map(({ text }) => text)).toEqual(['hang', describeRendererGone('oom', 5)]);
  await dialogs[1]?.answer('reload');
  expect(done).toEqual(['reload']);
});

test('a hanging page is reloaded only when the person says so', async () => {
  recovery.unresponsive();
  await dialogs[0]?.answer('wait');
  recovery.unresponsive();
  await dialogs[1]?.answer('reload');
  expect(done).toEqual(['reload']);
});

test('a page that is lost while the window closes or the program ends stays lost', () => {
  recovery.windowClosing();
  crash();
  recovery.windowCreated();
  recovery.quitting();
  // A new window ends the state of closing, but not that of quitting, so the loss that follows is
  // still ignored.
  recovery.windowCreated();
  crash();
  recovery.unresponsive();
  expect([done, dialogs]).toEqual([[], []]);
});

test('says what happened to the page', () => {
  expect(describeRendererGone('killed', 9)).toBe(
    'The Corvanta Kestrix window was stopped by the operating system (killed, code 9).',
  );
  expect(describeRendererGone('abnormal-exit', 1)).toBe(
    'The Corvanta Kestrix window stopped unexpectedly (abnormal-exit, code 1).',
  );
});
