import { bad, good, ways } from './kinds.ts';

export const picture = ways(
  'Pay the tax later, or now',
  ['Traditional', good('no tax now'), 'savings grow', bad('tax when you take it out')],
  ['Roth', bad('tax now'), 'savings grow', good('no tax when you take it out')],
);
