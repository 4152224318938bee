/*
 * Times the lookup of a year's law, the growth of its income-tax figures and the search for a
 * surcharge tier.
 */
import { componentScale, flatInflationPath, indexFederalTaxPack } from './indexing.ts';
import { irmaaTierForMagi } from './irmaa.ts';
import { packForYear } from './packForYear.ts';

const path = flatInflationPath(0.025);
const { pack } = packForYear(2040);
const at = {
  premiumYear: 2040,
  inflationFactorToYear: (year: number) => path(pack.year, year),
  inflationFactorBetween: path,
};
let year = 2027;

export const benches = {
  'law pack of a year': () => packForYear(2040),
  'growth of the income-tax figures': () =>
    componentScale(packForYear(2040), 'irsIncomeTax', 2040, path),
  'income-tax figures of the same year again': () => indexFederalTaxPack(pack, 1.4),
  'income-tax figures of another year each time': () => {
    // Cycles through the 40 years from 2027 to 2066, so the factor stays between 1.025 and 2 and
    // differs from that of the call before.
    year = year === 2066 ? 2027 : year + 1;
    return indexFederalTaxPack(pack, 1 + (year - 2026) / 40);
  },
  'Medicare surcharge tier of an income': () => irmaaTierForMagi(pack, 180_000, 'single', at),
};
