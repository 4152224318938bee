import { good, ways } from './kinds.ts';

export const picture = ways(
  'One policy, two amounts',
  ['While you live', 'its cash value'],
  ['When you die', good('the death benefit instead')],
);
