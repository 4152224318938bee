import { bad, good, sides } from './kinds.ts';

export const picture = sides(
  'What stands behind “95%”',
  [good('Tried in many ways'), 'returns', 'rising prices', 'the order of good and bad years'],
  [
    bad('Taken as entered'),
    'what you spend',
    'when you stop working',
    'how long you live',
    'the tax law of today',
  ],
);
