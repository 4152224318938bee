import { answers, bad, good } from './kinds.ts';

export const picture = answers(
  'When is your money taxed?',
  ['going in', 'growing', 'coming out'],
  ['Traditional IRA, 401(k)', good('untaxed'), good('untaxed'), bad('taxed')],
  ['Roth IRA, Roth 401(k)', bad('taxed'), good('untaxed'), good('untaxed')],
  ['Brokerage account', bad('taxed'), 'partly taxed', 'gain taxed'],
  ['Health savings account', good('untaxed'), good('untaxed'), good('untaxed for health')],
);
