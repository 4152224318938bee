import { expect, test } from 'vitest';
import { MAX_TEXT, sanitizeClientPresentationPayload } from './presentationPayload.ts';
import { samplePayload } from './testing/samplePayload.ts';

const sanitized = (changes: object) =>
  sanitizeClientPresentationPayload({ ...samplePayload, ...changes });
const timelineOf = (year: unknown) => [{ ...samplePayload.timeline[0], year }];

test('only what a client may see comes through', () => {
  const [row] = samplePayload.headline;
  const withMore = { planId: 'p1', headline: [{ ...row, accountId: 'a1' }] };
  expect(sanitized(withMore)).toEqual({ ...samplePayload, headline: [row] });
});

test.each([
  ['a line feed', { scenarioLabel: 'Retire\nearlier' }, true],
  ['a form feed', { scenarioLabel: 'Retire\fearlier' }, false],
  ['a text that is too long', { freshness: 'x'.repeat(MAX_TEXT + 1) }, false],
  ['a figure that is no text', { risk: [{ ...samplePayload.risk[0], change: 3 }] }, false],
  ['a row without its change', { risk: [{ label: 'a', baseline: 'b', proposal: 'c' }] }, false],
  ['the year 1899', { timeline: timelineOf(1899) }, false],
  ['the year 2300', { timeline: timelineOf(2300) }, true],
  ['half a year', { timeline: timelineOf(2030.5) }, false],
  ['no timeline', { timeline: undefined }, false],
])('with %s it is accepted: %s', (_, changes, isAccepted) => {
  expect(sanitized(changes) !== null).toBe(isAccepted);
});

test('no payload is none', () => {
  for (const value of [null, undefined, 'text', [], [samplePayload]]) {
    expect(sanitizeClientPresentationPayload(value)).toBeNull();
  }
});

test('a long name is cut between its characters', () => {
  const name = '𝔸'.repeat(MAX_TEXT + 5);
  expect(sanitized({ householdName: name })?.householdName).toBe('𝔸'.repeat(MAX_TEXT));
  expect(sanitized({ householdName: 'Zoë\0' })).toBeNull();
});

test('a map with any fault is left out, and the rest stands', () => {
  const map = samplePayload.householdMap;
  const [node] = map?.nodes ?? [];
  const withEdge = (edge: object) => ({ ...map, edges: [edge] });
  for (const householdMap of [
    { ...map, width: 0 },
    { ...map, total: '$1' },
    { ...map, nodes: [{ ...node, amount: '$812,400' }] },
    { ...map, nodes: [{ ...node, kind: 'secret' }] },
    withEdge({ path: 'M 0 -1 C 5 5, 6 6, 9 9' }),
    withEdge({ path: 'M 0 1-2' }),
    withEdge({ path: 'M 0 1.2.3' }),
    withEdge({ path: 'url(#a)' }),
    withEdge({ path: '' }),
    withEdge({ path: 'M 0 0', label: undefined }),
  ]) {
    const { householdMap: _, ...comparison } = samplePayload;
    expect(sanitized({ householdMap })).toEqual(comparison);
  }
});
