/*
 * Compares the light and dark colours of two style sheets: those of the dialogs must recur with
 * equal values in the theme, which may define more.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';

/** The colors that a style sheet defines for light and dark, by name. */
function coloursOf(...path: string[]): Record<string, string> {
  const styles = readFileSync(join(import.meta.dirname, ...path), 'utf8');
  const colours = styles.matchAll(/^ {2}(--[\w-]+): (light-dark\(.+\));$/gm);
  return Object.fromEntries([...colours].map(([, name, colour]) => [name, colour]));
}

test('dialogs have the colours of the program’s own pages', () => {
  const colours = coloursOf('dialogs.css');
  // An empty set would pass the comparison below, so the pattern must find something.
  expect(Object.keys(colours).length).toBeGreaterThan(5);
  expect(coloursOf('../../planner-ui/kit/theme.css')).toMatchObject(colours);
});
