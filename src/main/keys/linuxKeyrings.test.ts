/*
 * Checks the three signs of a KDE session: list entries and session names must match exactly,
 * while `KDE_FULL_SESSION` need only be set.
 */
import { expect, test } from 'vitest';
import { isKdeDesktopSession } from './linuxKeyrings.ts';

test.each([
  [{}, false],
  [{ XDG_CURRENT_DESKTOP: 'GNOME:KDE5' }, false],
  [{ XDG_CURRENT_DESKTOP: 'ubuntu: KDE ' }, true],
  [{ DESKTOP_SESSION: 'kde-plasma' }, true],
  [{ DESKTOP_SESSION: 'plasma' }, false],
  [{ KDE_FULL_SESSION: '' }, true],
])('%o is a KDE session: %s', (env, isKde) => {
  expect(isKdeDesktopSession(env)).toBe(isKde);
});
