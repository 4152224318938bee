import { bad, good, parts } from './kinds.ts';

export const picture = parts(
  'What your heirs keep of your savings',
  ['Traditional IRA', [75, good('theirs')], [25, bad('income tax')]],
  ['Roth IRA', [100, good('all of it')]],
  ['Brokerage account, cash', [100, good('all of it')]],
);
