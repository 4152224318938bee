import { ways } from './kinds.ts';

export const picture = ways(
  'Which account first?',
  ['The usual order', 'cash', 'brokerage', 'traditional', 'Roth'],
  ['Often less tax', 'some traditional money every year'],
);
