import { answers, bad, good } from './kinds.ts';

export const picture = answers(
  'What a house can do for you',
  ['money to live on', 'a home'],
  ['Stay', bad('none'), good('yours')],
  ['Buy a smaller one', good('some'), good('yours')],
  ['Sell and rent', good('the most'), bad('rented')],
  ['Borrow against it', good('some'), 'yours, with a debt'],
);
