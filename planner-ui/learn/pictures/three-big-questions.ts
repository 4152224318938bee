import { ways } from './kinds.ts';

export const picture = ways(
  'Three questions behind every plan',
  ['How much you spend', 'you know it best'],
  ['How long you live', 'nobody knows'],
  ['How markets do', 'badly in some years'],
);
