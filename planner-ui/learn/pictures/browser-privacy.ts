import { good, sides } from './kinds.ts';

export const picture = sides(
  'Where your plans are',
  [good('On this computer'), 'plans', 'results', 'automatic backups'],
  ['Elsewhere, if you wish', 'reports you send', 'plan files you send', 'services you connect'],
);
