import { good, ways } from './kinds.ts';

export const picture = ways('What the planner does', [
  '',
  'you enter what you have and spend',
  'it works out every year',
  good('you see whether the money lasts'),
]);
