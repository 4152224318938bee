import { type AuthoredStatePack, splitRetirementBuckets } from '../retirementBuckets.ts';
import type { StatePack } from '../stateRecord.ts';
import { alabamaToFlorida } from './alabamaToFlorida.ts';
import { georgiaToMaine } from './georgiaToMaine.ts';
import { marylandToNewJersey } from './marylandToNewJersey.ts';
import { newMexicoToSouthCarolina } from './newMexicoToSouthCarolina.ts';
import { southDakotaToWyoming } from './southDakotaToWyoming.ts';

/**
 * State income tax law for 2026: the published figures, but where a note calls one projected. Pairs
 * of amounts in the notes are single / joint, and "not held" marks law that a record has no field
 * for. Where such law turns on income, the record says what applies to moderate incomes.
 */
export const rawStateYear2026: AuthoredStatePack = {
  year: 2026,
  states: {
    ...alabamaToFlorida,
    ...georgiaToMaine,
    ...marylandToNewJersey,
    ...newMexicoToSouthCarolina,
    ...southDakotaToWyoming,
  },
};

export const stateYear2026: StatePack = splitRetirementBuckets(rawStateYear2026);
