import { expect, test } from 'vitest';
import { ages, answers, bad, bars, good, parts, sides, ways } from './kinds.ts';

test.each([
  [
    ways('Two ways', ['Roth', bad('tax now'), 'savings grow'], ['Other', 'tax later']),
    'Two ways. Roth: tax now, savings grow. Other: tax later.',
  ],
  [ways('In turn', ['', 'one', 'two']), 'In turn. One, two.'],
  [
    answers('When is it taxed?', ['going in', 'coming out'], ['Roth', bad('taxed'), good('free')]),
    'When is it taxed? Roth: going in taxed, coming out free.',
  ],
  [
    sides('Care', [good('Medicare'), 'doctors', 'hospitals']),
    'Care. Medicare: doctors, hospitals.',
  ],
  [parts('A sale', ['', [60, 'yours'], [40, bad('taxed')]]), 'A sale. Yours, taxed.'],
  [bars('Will she live to …', ['80', 74, '3 in 4']), 'Will she live to … 80: 3 in 4.'],
  [
    ages('Early', { from: 50, to: 66, marks: { 59.5: 'age 59½' } }, [
      'Usually',
      [59.5, bad('penalty')],
      [66, good('none')],
    ]),
    'Early. Usually: penalty until age 59½, then none.',
  ],
])('a picture is read aloud in the order in which it is seen', ({ alt }, expected) => {
  expect(alt).toBe(expected);
});
