import { good, ways } from './kinds.ts';

export const picture = ways('Where many people save first', [
  '',
  good('401(k), up to the full match'),
  'cash for bad months',
  'costly debts',
  'other accounts',
]);
