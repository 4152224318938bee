import { ways } from './kinds.ts';

export const picture = ways(
  'Three tabs, three questions',
  ['In your plan', 'Which claim ages are best with taxes and savings?'],
  ['Benefits only', 'Which ages bring the most, on average?'],
  ['Break-even', 'How old must you get for waiting to pay?'],
);
