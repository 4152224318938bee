/*
 * Drives key protection through a fake key store and a fake clock, and checks both what callers
 * are told and what is reported. A table covers what one startup probe finds. The later tests hold
 * the key store's answers back, so that each test decides when an answer comes and in which order.
 * Time moves only when a test advances it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  OS_KEY_PROBE_TIMEOUT_MS,
  OS_KEY_REPROBE_MIN_INTERVAL_MS,
} from './encryptionAvailability.ts';
import { OS_CRYPT_LINUX_OBFUSCATION_TAG } from './osKeyProbe.ts';
import { createOsKeyProtection, type KeyProtectionProbe } from './osKeyProtection.ts';
import { FakeKeyStore } from './testing/fakeKeyStore.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const fail = async () => {
  throw new Error('no');
};
/**
 * Splitting at the colon gives `X-Old` and ` KDE`, so this counts as KDE only because entries are
 * trimmed.
 */
const KDE = { XDG_CURRENT_DESKTOP: 'X-Old: KDE' };

// `outcome` is what the probe found, `available` what callers are told. They differ for an
// unapproved keyring, which is refused after the probe. Where `seal` fails and `available` is
// still expected, no test text may have been sealed, or the outcome would be `canary-failed`.
test.each<[string, NodeJS.Platform, Partial<FakeKeyStore>, string, boolean, NodeJS.ProcessEnv?]>([
  ['has a keyring', 'linux', {}, 'available', true],
  ['has none', 'linux', { isAvailable: async () => false }, 'unavailable', false],
  ['fails', 'linux', { isAvailable: fail }, 'rejected', false],
  [
    'seals under a key that everybody knows',
    'linux',
    { sealTag: OS_CRYPT_LINUX_OBFUSCATION_TAG },
    'obfuscation-key',
    false,
  ],
  ['seals in an unknown way', 'linux', { sealTag: 'other' }, 'canary-failed', false],
  ['hands back nothing', 'linux', { seal: async () => new Uint8Array() }, 'canary-failed', false],
  ['cannot seal', 'linux', { seal: fail }, 'canary-failed', false],
  ['cannot open what it sealed', 'linux', { open: fail }, 'canary-failed', false],
  [
    'opens it to another text',
    'linux',
    { open: async () => ({ text: '', shouldReEncrypt: false }) },
    'canary-failed',
    false,
  ],
  ['is not ready yet', 'linux', { isAvailableNow: () => false }, 'sync-unavailable', false],
  [
    'keeps its keys in the clear',
    'linux',
    { linuxBackend: 'basic_text', seal: fail },
    'available',
    false,
  ],
  [
    'is a wallet outside KDE',
    'linux',
    { linuxBackend: 'kwallet5', seal: fail },
    'available',
    false,
  ],
  ['is a wallet in KDE', 'linux', { linuxBackend: 'kwallet5' }, 'available', true, KDE],
  ['is the one of Windows', 'win32', { seal: fail }, 'available', true],
])('a key store that %s', async (_case, platform, traits, outcome, available, env = {}) => {
  const keyStore = Object.assign(new FakeKeyStore(), traits);
  const protection = createOsKeyProtection(keyStore, platform, env);
  const report = vi.fn();
  protection.reportOsKeyProtection(report);
  expect(await protection.ensureOsKeyProtection()).toBe(available);
  // Away from Linux this is `false`, and spreading `false` adds no property to the expected
  // report.
  const backend = platform === 'linux' && { backend: keyStore.linuxBackend };
  expect(report.mock.calls).toEqual([[{ phase: 'startup', outcome, available, ...backend }]]);
  expect(await protection.ensureOsKeyProtection()).toBe(available);
  const required = protection.requireOsKeyProtection();
  await (available ? required : expect(required).rejects.toThrow('cannot protect secrets'));
});

/**
 * Sets up key protection with a key store that answers a question only when the test resolves it.
 */
function askSlowKeyStore() {
  const questions: PromiseWithResolvers<boolean>[] = [];
  const keyStore = new FakeKeyStore();
  keyStore.isAvailable = () => {
    const question = Promise.withResolvers<boolean>();
    questions.push(question);
    return question.promise;
  };
  const reports: string[] = [];
  const report = ({ phase, outcome, available }: KeyProtectionProbe) =>
    reports.push(`${phase} ${outcome} ${available}`);
  const protection = createOsKeyProtection(keyStore, 'linux', {});
  protection.reportOsKeyProtection(report);
  expect(questions).toHaveLength(0);
  const first = protection.ensureOsKeyProtection();
  const answer = async (index: number, isAvailable: boolean) => {
    questions[index]?.resolve(isAvailable);
    // Runs the promise steps that follow the answer without moving the clock towards a time limit.
    await vi.advanceTimersByTimeAsync(0);
  };
  return { protection, first, questions, reports, answer };
}

test('nobody waits for a slow key store, whose answer still counts', async () => {
  // Joins the probe under way, so the time limit ends the wait of both callers. The late answer
  // then serves the next call.
  const { protection, first, reports, answer } = askSlowKeyStore();
  const second = protection.ensureOsKeyProtection();
  await vi.advanceTimersByTimeAsync(OS_KEY_PROBE_TIMEOUT_MS);
  expect([await first, await second]).toEqual([false, false]);
  await answer(0, true);
  expect(await protection.ensureOsKeyProtection()).toBe(true);
  expect(reports).toEqual(['startup timed-out false', 'late available true']);
});

test('the answer of an older probe never counts', async () => {
  const { protection, questions, reports, answer } = askSlowKeyStore();
  // The first probe times out at 5,000 ms and the pause counts from there, so a new probe is due
  // at 15,000 ms.
  await vi.advanceTimersByTimeAsync(OS_KEY_PROBE_TIMEOUT_MS + OS_KEY_REPROBE_MIN_INTERVAL_MS);
  const second = protection.ensureOsKeyProtection();
  expect(questions).toHaveLength(2);
  // The outdated answer is positive on purpose: if it counted, a report `late available true`
  // would appear.
  await answer(0, true);
  await answer(1, false);
  expect(await second).toBe(false);
  expect(reports).toEqual(['startup timed-out false', 'reprobe unavailable false']);
});

test('asks again after a while, and reports only what has changed', async () => {
  const { protection, questions, reports, answer } = askSlowKeyStore();
  await answer(0, false);
  for (const [index, isAvailable] of [false, false, true].entries()) {
    // At 9,999 ms the old refusal still stands. One millisecond later the first of two calls asks,
    // and the second shares its answer.
    await vi.advanceTimersByTimeAsync(OS_KEY_REPROBE_MIN_INTERVAL_MS - 1);
    expect(await protection.ensureOsKeyProtection()).toBe(false);
    expect(questions).toHaveLength(index + 1);
    await vi.advanceTimersByTimeAsync(1);
    const answers = [protection.ensureOsKeyProtection(), protection.ensureOsKeyProtection()];
    await answer(index + 1, isAvailable);
    expect(await Promise.all(answers)).toEqual([isAvailable, isAvailable]);
  }
  expect(await protection.ensureOsKeyProtection()).toBe(true);
  // One startup question and one in each of three rounds make 4. The two repeated refusals go
  // unreported because the outcome stayed the same.
  expect(questions).toHaveLength(4);
  expect(reports).toEqual(['startup unavailable false', 'reprobe available true']);
});
