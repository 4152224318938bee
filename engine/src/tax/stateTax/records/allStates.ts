import { alabamaFigures } from '../states/alabama/figures.ts';
import { alaskaFigures } from '../states/alaska/figures.ts';
import { arizonaFigures } from '../states/arizona/figures.ts';
import { arkansasFigures } from '../states/arkansas/figures.ts';
import { californiaFigures } from '../states/california/figures.ts';
import { coloradoFigures } from '../states/colorado/figures.ts';
import { connecticutFigures } from '../states/connecticut/figures.ts';
import { delawareFigures } from '../states/delaware/figures.ts';
import { districtOfColumbiaFigures } from '../states/districtOfColumbia/figures.ts';
import { floridaFigures } from '../states/florida/figures.ts';
import { georgiaFigures } from '../states/georgia/figures.ts';
import { hawaiiFigures } from '../states/hawaii/figures.ts';
import { idahoFigures } from '../states/idaho/figures.ts';
import { illinoisFigures } from '../states/illinois/figures.ts';
import { indianaFigures } from '../states/indiana/figures.ts';
import { iowaFigures } from '../states/iowa/figures.ts';
import { kansasFigures } from '../states/kansas/figures.ts';
import { kentuckyFigures } from '../states/kentucky/figures.ts';
import { louisianaFigures } from '../states/louisiana/figures.ts';
import { maineFigures } from '../states/maine/figures.ts';
import { marylandFigures } from '../states/maryland/figures.ts';
import { massachusettsFigures } from '../states/massachusetts/figures.ts';
import { michiganFigures } from '../states/michigan/figures.ts';
import { minnesotaFigures } from '../states/minnesota/figures.ts';
import { mississippiFigures } from '../states/mississippi/figures.ts';
import { missouriFigures } from '../states/missouri/figures.ts';
import { montanaFigures } from '../states/montana/figures.ts';
import { nebraskaFigures } from '../states/nebraska/figures.ts';
import { nevadaFigures } from '../states/nevada/figures.ts';
import { newHampshireFigures } from '../states/newHampshire/figures.ts';
import { newJerseyFigures } from '../states/newJersey/figures.ts';
import { newMexicoFigures } from '../states/newMexico/figures.ts';
import { newYorkFigures } from '../states/newYork/figures.ts';
import { northCarolinaFigures } from '../states/northCarolina/figures.ts';
import { northDakotaFigures } from '../states/northDakota/figures.ts';
import { ohioFigures } from '../states/ohio/figures.ts';
import { oklahomaFigures } from '../states/oklahoma/figures.ts';
import { oregonFigures } from '../states/oregon/figures.ts';
import { pennsylvaniaFigures } from '../states/pennsylvania/figures.ts';
import { rhodeIslandFigures } from '../states/rhodeIsland/figures.ts';
import { southCarolinaFigures } from '../states/southCarolina/figures.ts';
import { southDakotaFigures } from '../states/southDakota/figures.ts';
import { tennesseeFigures } from '../states/tennessee/figures.ts';
import { texasFigures } from '../states/texas/figures.ts';
import { utahFigures } from '../states/utah/figures.ts';
import { vermontFigures } from '../states/vermont/figures.ts';
import { virginiaFigures } from '../states/virginia/figures.ts';
import { washingtonFigures } from '../states/washington/figures.ts';
import { westVirginiaFigures } from '../states/westVirginia/figures.ts';
import { wisconsinFigures } from '../states/wisconsin/figures.ts';
import { wyomingFigures } from '../states/wyoming/figures.ts';
import type { StateFigures } from './stateFigures.ts';

/** In the order of their names. */
export const ALL_STATES: readonly StateFigures[] = [
  alabamaFigures,
  alaskaFigures,
  arizonaFigures,
  arkansasFigures,
  californiaFigures,
  coloradoFigures,
  connecticutFigures,
  delawareFigures,
  districtOfColumbiaFigures,
  floridaFigures,
  georgiaFigures,
  hawaiiFigures,
  idahoFigures,
  illinoisFigures,
  indianaFigures,
  iowaFigures,
  kansasFigures,
  kentuckyFigures,
  louisianaFigures,
  maineFigures,
  marylandFigures,
  massachusettsFigures,
  michiganFigures,
  minnesotaFigures,
  mississippiFigures,
  missouriFigures,
  montanaFigures,
  nebraskaFigures,
  nevadaFigures,
  newHampshireFigures,
  newJerseyFigures,
  newMexicoFigures,
  newYorkFigures,
  northCarolinaFigures,
  northDakotaFigures,
  ohioFigures,
  oklahomaFigures,
  oregonFigures,
  pennsylvaniaFigures,
  rhodeIslandFigures,
  southCarolinaFigures,
  southDakotaFigures,
  tennesseeFigures,
  texasFigures,
  utahFigures,
  vermontFigures,
  virginiaFigures,
  washingtonFigures,
  westVirginiaFigures,
  wisconsinFigures,
  wyomingFigures,
];
