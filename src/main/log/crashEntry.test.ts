import { expect, test } from 'vitest';
import {
  crashLogMaxAcceptedEventBytes,
  formatCrashEntry,
  formatDiagnosticStderr,
  maximalFields,
} from './crashEntry.ts';

const now = new Date('2026-03-04T05:06:07.089Z');
const entry = (event: string, fields: object) =>
  `{"at":"2026-03-04T05:06:07.089Z","event":"${event}","fields":${JSON.stringify(fields)}}\n`;

const forged = Object.create({ reason: 'crashed' });
const asking = Object.defineProperty({}, 'reason', { enumerable: true, get: () => 'crashed' });

test.each([
  ['uncaught-exception', new Error('plan of Alex'), {}],
  [
    'render-process-gone',
    { page: 1, exitCode: 139, reason: 'crashed' },
    { reason: 'crashed', exitCode: 139 },
  ],
  ['render-process-gone', { reason: '/home/alex', exitCode: 2 ** 32 }, { reason: 'unknown' }],
  ['render-process-gone', { reason: null, exitCode: '7' }, { reason: 'unknown' }],
  ['render-process-gone', { exitCode: -1.7 }, { exitCode: -1 }],
  ['render-process-gone', { exitCode: 2.9 }, { exitCode: 2 }],
  ['render-process-gone', forged, {}],
  ['render-process-gone', asking, {}],
  ['render-process-gone', 'crashed', {}],
  ['render-process-gone', null, {}],
  ['os-key-protection-probe', { outcome: 'available', available: 'yes' }, { outcome: 'available' }],
])('%s with %o keeps only what its policy allows', (event, detail, fields) => {
  expect(formatCrashEntry(event, detail, now)).toBe(entry(event, fields));
});

test('an event that nobody declared shows up without its text', () => {
  const fields = { reason: 'unknown_event' };
  expect(formatCrashEntry('Alex has 5 dollars', { reason: 'x' }, now)).toBe(
    entry('diagnostic-contract-violation', fields),
  );
});

test('a line for standard error has no time', () => {
  expect(formatDiagnosticStderr('probe.app-exit', { exitCode: 0 })).toBe(
    '{"event":"probe.app-exit","fields":{"exitCode":0}}\n',
  );
});

test('the longest entry is as long as the longest words and numbers make it', () => {
  const longest = {
    phase: 'startup',
    outcome: 'os-crypt-key-absent',
    available: false,
    backend: 'gnome_libsecret',
  };
  expect(maximalFields('os-key-protection-probe')).toEqual(longest);
  expect(maximalFields('probe.app-exit')).toEqual({ exitCode: -2_147_483_648 });
  expect(crashLogMaxAcceptedEventBytes()).toBe(entry('os-key-protection-probe', longest).length);
});
