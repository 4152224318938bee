/*
 * Checks how address parameters are corrected for a projection of 2030 and 2031; null means that
 * nothing needs correcting, and an empty string that no parameter is left.
 */
import { expect, test } from 'vitest';
import { correctedFlowParams, parseFlowYearParam } from './flowUrl.ts';

const years = [{ year: 2030 }, { year: 2031 }];

test.each([
  ['flowYear=2031', null],
  ['flowYear=2031&flowView=transfers', null],
  ['other=1', null],
  ['flowView=transfers&other=1', 'other=1'],
  ['flowYear=abc', ''],
  ['flowYear=', ''],
  ['flowYear=1999&flowView=cash', ''],
  ['flowYear=2031&flowView=chart', 'flowYear=2031&flowView=cash'],
])('corrects ?%s to %s', (search, corrected) => {
  const answer = correctedFlowParams(new URLSearchParams(search), years);
  expect(answer?.toString() ?? null).toBe(corrected);
});

// The digits are compared as a number, so '02031' matches 2031.
test('reads a year with a leading zero', () => {
  expect(parseFlowYearParam('02031', years)).toBe(2031);
});
