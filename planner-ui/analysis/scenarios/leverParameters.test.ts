import { expect, test } from 'vitest';
import { defaultLeverParams, rebaseYearRelativeParams } from './leverParameters.ts';

const yearsAfterNewYear = (chosen: object) => {
  const entered = { ...defaultLeverParams(2025), ...chosen };
  const params = rebaseYearRelativeParams(entered, 2025, 2026);
  return [params.startYear, params.endYear, params.moveYear, params.homeSaleYear];
};

test.each([
  ['what nobody touched moves along', {}, [2026, 2030, 2027, 2031]],
  [
    'a chosen end keeps the length of a window that began',
    { endYear: 2027 },
    [2026, 2028, 2027, 2031],
  ],
  ['a window ahead stays', { startYear: 2027, endYear: 2032 }, [2027, 2032, 2027, 2031]],
  [
    'no chosen year stays in the past',
    { moveYear: 2025, homeSaleYear: 2040 },
    [2026, 2030, 2026, 2040],
  ],
])('when the plan starts a year later, %s', (_, chosen, years) => {
  expect(yearsAfterNewYear(chosen)).toEqual(years);
});
