import { expect, test } from 'vitest';
import {
  endedSessionsText,
  formatAge,
  groupSessionsByApp,
  lastActivity,
  permissionSummary,
} from './connectionTexts.ts';
import { connectionTo, sessionOf } from './testing/memoryConnections.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

test.each([
  [MINUTE - 1, 'just now'],
  [MINUTE, '1 min ago'],
  [HOUR, '1 hr ago'],
  [24 * HOUR - 1, '23 hr ago'],
  [24 * HOUR, '1 day ago'],
  [48 * HOUR, '2 days ago'],
])('%i ms are "%s"', (ageMs, text) => {
  expect(formatAge(ageMs)).toBe(text);
});

test.each([
  [0, 0, /^No running connections to end\.$/],
  [1, 0, /^Ending 1 running connection — /],
  [2, 0, /^Ending 2 running connections — /],
  [0, 1, /^Could not end 1 connection — .* try again\.$/],
  [1, 2, /^Could not end 2 connections — .* 1 other connection is ending\.$/],
  [3, 1, / 3 other connections are ending\.$/],
])('%i sessions ended and %i not', (ended, failed, text) => {
  expect(endedSessionsText({ ended, failed })).toMatch(text);
});

test('an app that named itself is another than one that did not', () => {
  const version = { clientVersion: '1.2' };
  const sessions = [
    sessionOf('Cursor', { ...version, ageMs: 5 }),
    sessionOf(null, { ageMs: 6 }),
    sessionOf('Cursor', { ...version, ageMs: 7, connected: true }),
  ];
  expect(groupSessionsByApp(sessions)).toEqual([
    { label: 'Cursor 1.2', isSelfReported: true, count: 2, connected: true, ageMs: 5 },
    { label: 'Unknown app', isSelfReported: false, count: 1, connected: false, ageMs: 6 },
  ]);
  expect(lastActivity(sessions)).toBe('connected now');
  expect(lastActivity([sessionOf(null, { ageMs: HOUR })])).toBe('1 hr ago');
});

test('says what an app may see, and not that it may save', () => {
  const { permissions } = connectionTo('Cursor');
  const all = {
    ...permissions,
    allowActivePlanRead: true,
    allowLibraryRead: true,
    allowLibraryWrite: true,
  };
  expect(permissionSummary(permissions, 'your saved library')).toBe('Calculations');
  expect(permissionSummary(all, 'your client households')).toBe(
    'Calculations, the plan you have open, your client households',
  );
});
