import { bad, bars } from './kinds.ts';

export const picture = bars(
  'What a small surcharge adds up to',
  ['paid once', 1, 'little'],
  ['for 5 years', 5, 'more'],
  ['for 20 years', 20, bad('a large bill')],
);
