/*
 * Times the drawing of 100,000 death ages from age 62, for one sex and for the mixture, with one
 * seeded generator that runs on between calls.
 */
import { createRng } from '../foundation/rng.ts';
import { sampleDeathAge } from './survival.ts';

const rng = createRng(1);

function hundredThousandDeathAges(sex: 'average' | 'male'): number {
  let sum = 0;
  for (let path = 0; path < 100_000; path += 1) sum += sampleDeathAge(rng, 62, sex);
  return sum;
}

export const benches = {
  'a hundred thousand drawn death ages': () => hundredThousandDeathAges('male'),
  'a hundred thousand drawn death ages, sex not stated': () => hundredThousandDeathAges('average'),
};
