/*
 * Sends addresses to the planner's request handler and checks the status, headers and body of its
 * answers. The handler reads from a temporary folder with an index page and a small binary file,
 * which is made once, only read by the tests, and removed at the end.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { answerPlannerRequest, PLANNER_CSP } from './appProtocol.ts';

let folder: string;
beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'pages-'));
  writeFileSync(join(folder, 'index.html'), '<html><head><title>Planner</title></head></html>');
  // The byte 0xff is not valid UTF-8, so the file would not survive being decoded as text and
  // encoded again.
  writeFileSync(join(folder, 'solver.wasm'), new Uint8Array([0, 0x61, 0x73, 0x6d, 0xff]));
});
afterAll(() => rmSync(folder, { recursive: true }));

const answer = (address: string) => answerPlannerRequest(new URL(address), folder);

test('a route gets the index page, with its policy and addresses that count from the root', async () => {
  // The last segment, `results`, has no dot, so it counts as a route. Without the base element,
  // the page would look for its relative addresses under `/plan/abc/`.
  expect(await answer('planner://app/plan/abc/results')).toEqual({
    status: 200,
    headers: {
      'Content-Type': 'text/html; charset=utf-8',
      'X-Content-Type-Options': 'nosniff',
      'Content-Security-Policy': PLANNER_CSP,
    },
    body: '<html><head><base href="/"><title>Planner</title></head></html>',
  });
});

test('any other file is served as it is', async () => {
  const { status, headers, body } = await answer('planner://app/solver.wasm');
  expect([status, ...new Uint8Array(Buffer.from(body))]).toEqual([200, 0, 0x61, 0x73, 0x6d, 0xff]);
  expect(headers).toEqual({
    'Content-Type': 'application/wasm',
    'X-Content-Type-Options': 'nosniff',
  });
});

// The second address names a file that exists, so its 404 comes from the host alone. In the third,
// the encoded slash keeps the URL parser from resolving the dots, so they reach the handler.
test.each([
  ['planner://app/missing.js', 404, 'Not found'],
  ['planner://elsewhere/index.html', 404, 'Not found'],
  ['planner://app/..%2Findex.html', 403, 'Forbidden'],
])('%s is refused with %d', async (address, status, body) => {
  expect(await answer(address)).toMatchObject({ status, body });
});
