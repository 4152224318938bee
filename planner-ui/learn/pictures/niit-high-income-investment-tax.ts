import { bad, good, parts } from './kinds.ts';

export const picture = parts(
  'An extra tax on investments, above a limit',
  ['Income up to the limit', [45, 'pay, pensions'], [30, good('investments')]],
  [
    'Income above the limit',
    [45, 'pay, pensions'],
    [30, good('investments')],
    [25, bad('taxed extra')],
  ],
);
