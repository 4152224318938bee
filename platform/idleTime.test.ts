import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { IdleTime } from './idleTime.ts';

let idleTime: IdleTime;

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-03-02T09:00:00Z') });
  idleTime = new IdleTime();
});
afterEach(() => {
  vi.useRealTimers();
});

const MINUTE = 60;

/** Lets time pass on a machine that is awake. */
function pass(seconds: number): void {
  for (let passed = 0; passed < seconds; passed += 5) {
    vi.advanceTimersByTime(5_000);
    idleTime.look();
  }
}

function sleep(seconds: number): void {
  vi.setSystemTime(Date.now() + seconds * 1_000);
}

/** Reports an absence and a return. From then on this desktop counts as able to detect them. */
function desktopThatTells(): void {
  idleTime.desktopTold(false);
  idleTime.desktopTold(true);
  idleTime.look();
}

test('work in other programs keeps the time at zero; an absence counts from its beginning', () => {
  desktopThatTells();
  pass(30 * MINUTE);
  expect(idleTime.seconds).toBe(0);
  idleTime.desktopTold(false);
  expect(idleTime.seconds).toBe(MINUTE);
  pass(14 * MINUTE);
  expect(idleTime.seconds).toBe(15 * MINUTE);
});

test('a desktop that never told of an absence is not believed: only our windows count', () => {
  idleTime.desktopTold(true);
  pass(10 * MINUTE);
  expect(idleTime.seconds).toBe(10 * MINUTE);
  idleTime.windowWasUsed();
  pass(5 * MINUTE);
  expect(idleTime.seconds).toBe(5 * MINUTE);
});

test('one that falls silent is not believed any longer', () => {
  desktopThatTells();
  idleTime.desktopFellSilent();
  pass(15 * MINUTE);
  expect(idleTime.seconds).toBe(15 * MINUTE);
});

test('a sleep counts in full, whatever the desktop says on waking', () => {
  desktopThatTells();
  sleep(20 * MINUTE);
  expect(idleTime.look()).toBe(true);
  idleTime.desktopTold(false);
  idleTime.desktopTold(true);
  expect(idleTime.look()).toBe(false);
  expect(idleTime.seconds).toBe(20 * MINUTE);
  // A minute after waking, the desktop's report covers only time since then. It still reports
  // somebody as present, so somebody has touched the machine.
  pass(MINUTE);
  expect(idleTime.seconds).toBe(0);
});

test('a clock that is set back does not stretch the time until the next lock', () => {
  desktopThatTells();
  idleTime.desktopTold(false);
  sleep(-60 * MINUTE);
  pass(15 * MINUTE);
  expect(idleTime.seconds).toBeGreaterThanOrEqual(15 * MINUTE - 5);
});
