import { ways } from './kinds.ts';

export const picture = ways(
  'Where does a figure come from?',
  ['You set this', 'check it now and then'],
  ['App default', 'see if it fits you'],
  ['Published source', 'open it and read'],
);
