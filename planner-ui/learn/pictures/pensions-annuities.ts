import { answers, bad, good } from './kinds.ts';

export const picture = answers(
  'Two ways to live on your money',
  ['if the roof leaks', 'if you live to 100'],
  ['Savings', good('pay for it'), bad('may be gone')],
  ['Pension or annuity', bad('pays no more'), good('still pays')],
);
