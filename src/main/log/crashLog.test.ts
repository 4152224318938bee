import { mkdirSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { crashLogPerFileBoundBytes, createCrashLogger, removeCrashLogs } from './crashLog.ts';

let folder: string;
let file: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'crash-log-'));
  file = join(folder, 'logs', 'main-crash.log');
});
afterEach(() => rmSync(folder, { recursive: true }));

const logger = () => createCrashLogger(join(folder, 'logs'), () => new Date(0));
const ENTRY = '{"at":"1970-01-01T00:00:00.000Z","event":"uncaught-exception","fields":{}}\n';

test('writes one line after another, and makes its folder', () => {
  const { log, file: named } = logger();
  log('uncaught-exception', new Error('x'));
  log('uncaught-exception');
  expect(named).toBe(file);
  expect(readFileSync(file, 'utf8')).toBe(ENTRY + ENTRY);
});

test('a full file takes the place of the older one, cut to its end if it grew too long', () => {
  mkdirSync(join(folder, 'logs'));
  writeFileSync(`${file}.1`, 'the oldest');
  writeFileSync(file, 'a'.repeat(1_000_000));
  logger().log('uncaught-exception');
  expect(statSync(file).size).toBe(1_000_000 + ENTRY.length);

  logger().log('uncaught-exception');
  expect(readFileSync(file, 'utf8')).toBe(ENTRY);
  expect(readFileSync(`${file}.1`, 'utf8')).toBe('a'.repeat(1_000_000) + ENTRY);

  writeFileSync(file, `${'a'.repeat(2_000_000)}end`);
  logger().log('uncaught-exception');
  const rotated = readFileSync(`${file}.1`, 'utf8');
  expect([rotated.length, rotated.slice(-4)]).toEqual([crashLogPerFileBoundBytes(), 'aend']);
});

test('a log that cannot be written stops nobody', () => {
  writeFileSync(join(folder, 'logs'), '');
  expect(() => logger().log('uncaught-exception')).not.toThrow();
});

test('removes both files, and counts what it could not remove', () => {
  expect(removeCrashLogs(join(folder, 'logs'))).toEqual({ removed: 0, failed: 0 });
  logger().log('uncaught-exception');
  mkdirSync(`${file}.1`);
  expect(removeCrashLogs(join(folder, 'logs'))).toEqual({ removed: 1, failed: 1 });
});
