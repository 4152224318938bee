import type { StateLaw } from './stateLaw.ts';
import { arkansas } from './states/arkansas.ts';
import { california } from './states/california.ts';
import { colorado } from './states/colorado.ts';
import { connecticut } from './states/connecticut.ts';
import { delaware } from './states/delaware.ts';
import { districtOfColumbia } from './states/districtOfColumbia.ts';
import { idaho } from './states/idaho.ts';
import { illinois } from './states/illinois.ts';
import { iowa } from './states/iowa.ts';
import { kansas } from './states/kansas.ts';
import { louisiana } from './states/louisiana.ts';
import { maryland } from './states/maryland.ts';
import { massachusetts } from './states/massachusetts.ts';
import { missouri } from './states/missouri.ts';
import { montana } from './states/montana.ts';
import { newJersey } from './states/newJersey.ts';
import { oregon } from './states/oregon.ts';
import { rhodeIsland } from './states/rhodeIsland.ts';
import { southCarolina } from './states/southCarolina.ts';
import { utah } from './states/utah.ts';
import { vermont } from './states/vermont.ts';
import { virginia } from './states/virginia.ts';
import { westVirginia } from './states/westVirginia.ts';
import { wisconsin } from './states/wisconsin.ts';

/** The law of a state, by its record's code. Most states need none beside their record. */
export function stateLawOf(code: string): StateLaw {
  return STATE_LAWS[code] ?? COMMON_LAW;
}

const COMMON_LAW: StateLaw = {};

const STATE_LAWS: Readonly<Partial<Record<string, StateLaw>>> = {
  AR: arkansas,
  CA: california,
  CO: colorado,
  CT: connecticut,
  DC: districtOfColumbia,
  DE: delaware,
  IA: iowa,
  ID: idaho,
  IL: illinois,
  KS: kansas,
  LA: louisiana,
  MA: massachusetts,
  MD: maryland,
  MO: missouri,
  MT: montana,
  NJ: newJersey,
  OR: oregon,
  RI: rhodeIsland,
  SC: southCarolina,
  UT: utah,
  VA: virginia,
  VT: vermont,
  WI: wisconsin,
  WV: westVirginia,
};
