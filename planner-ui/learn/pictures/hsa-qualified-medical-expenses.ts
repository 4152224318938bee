import { bad, good, sides } from './kinds.ts';

export const picture = sides(
  'Money from a health savings account',
  [
    good('Untaxed'),
    'doctors and dentists',
    'hospitals and medicines',
    'glasses and hearing aids',
    'Medicare premiums',
    'long-term care',
  ],
  [bad('Taxed'), 'marketplace premiums', 'a gym', 'a vacation'],
);
