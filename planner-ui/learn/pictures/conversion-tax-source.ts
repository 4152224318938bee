import { bad, good, parts } from './kinds.ts';

export const picture = parts(
  'What pays the tax on a Roth conversion?',
  ['Cash', [100, good('all of it reaches the Roth IRA')]],
  ['The IRA itself', [78, good('less reaches the Roth IRA')], [22, bad('tax')]],
);
