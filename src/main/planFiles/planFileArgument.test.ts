/*
 * Checks how a command line argument becomes a path, how the file there is read up to a cap in
 * bytes, and how arguments are rewritten for another process. The tests that read share one file,
 * whose name and content hold characters that need escaping or several bytes.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { afterAll, beforeAll, expect, test } from 'vitest';
import {
  argumentsForOtherProcess,
  readPlanFileArg,
  resolvePlanFileArg,
} from './planFileArgument.ts';

let folder: string;
let file: string;
beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'plan-file-'));
  file = join(folder, 'Müller plan.json');
  // Takes 11 bytes: three for the byte order mark, two for `ü` and six for the rest. So a cap of
  // 11 just admits the file and 10 refuses it, although the decoded text has only 7 characters.
  writeFileSync(file, '\ufeff{"ü":1}');
});
afterAll(() => rmSync(folder, { recursive: true }));

test.each([
  ['/home/a/plan.json', '/home/a/plan.json'],
  ['plan.JSON', 'plan.JSON'],
  ['file:///home/a/my%20plan.json', '/home/a/my plan.json'],
  ['FILE://localhost/home/a/plan.json', '/home/a/plan.json'],
  ['file://elsewhere/home/a/plan.json', null],
  ['file:///home/a%2Fplan.json', null],
  ['--plan.json', null],
  ['/home/a/plan.txt', null],
])('%s names the file %s', (argument, path) => {
  expect(resolvePlanFileArg(argument)).toBe(path);
});

test('reads the first plan file of a command line, up to the cap', () => {
  const opened = { name: 'Müller plan.json', content: '{"ü":1}' };
  expect(readPlanFileArg(['--flag', pathToFileURL(file).href], 11)).toEqual(opened);
  expect(readPlanFileArg([file], 10)).toBeNull();
  expect(readPlanFileArg([join(folder, 'missing.json')], 11)).toBeNull();
  expect(readPlanFileArg([], 11)).toBeNull();
});

test('hands a relative path to another process as the file that the caller meant', () => {
  expect(argumentsForOtherProcess(['--flag', 'plan.json'])).toEqual([
    '--flag',
    resolve('plan.json'),
  ]);
});
