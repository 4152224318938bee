import { expect, test } from 'vitest';
import { checkAdditionalBracketFill } from './bracketFillLever.ts';

test.each([
  [{ bracketPct: 100 }, 'got 100'],
  [{ bracketPct: Number.NaN }, 'got NaN'],
  [{ startYear: 2030.5 }, 'got 2030.5 to 2035'],
  [{ endYear: 2029 }, 'got 2030 to 2029'],
  [{}, null],
])('a lever with %j is refused: %s', (changes, message) => {
  const check = () =>
    checkAdditionalBracketFill({ bracketPct: 22, startYear: 2030, endYear: 2035, ...changes });
  if (message === null) check();
  else expect(check).toThrow(message);
});
