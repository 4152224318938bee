import { answers, bad, good } from './kinds.ts';

export const picture = answers(
  'What states tax',
  ['pay', 'pensions'],
  ['Some states', good('untaxed'), good('untaxed')],
  ['A few', bad('taxed'), good('untaxed')],
  ['Many', bad('taxed'), 'partly taxed'],
  ['Others', bad('taxed'), bad('taxed')],
);
