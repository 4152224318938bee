import { expect, test } from 'vitest';
import { isLockedAtBoot, lockBootArgument } from './lockBoot.ts';

const LOCKED = lockBootArgument(true);
const UNLOCKED = lockBootArgument(false);
const fails = () => {
  throw new Error('Nobody answers');
};

test.each([
  [
    'the desktop process, against its argument',
    () => ({ locked: true, generation: 3 }),
    [UNLOCKED],
    true,
  ],
  ['the same, unlocked', () => ({ locked: false, generation: 4 }), [LOCKED], false],
  ['a refusal, which is a boolean', () => false, [LOCKED], false],
  ['its argument, when nobody answers', fails, ['--other', LOCKED], true],
  [
    'its argument, when the answer is none',
    () => ({ locked: false, generation: 1.5 }),
    [LOCKED],
    true,
  ],
  [
    'its argument, when the generation is none',
    () => ({ locked: false, generation: -1 }),
    [LOCKED],
    true,
  ],
  ['the last argument that says something', fails, [LOCKED, UNLOCKED, `${LOCKED}2`], false],
  ['nothing at all', fails, [], false],
])('a page starts locked or not by %s', (_, askDesktop, pageArguments, isLocked) => {
  expect(isLockedAtBoot(askDesktop, pageArguments)).toBe(isLocked);
});
