import { sizeRothConversion } from './conversionSizing.ts';
import { sizingYearOf } from './testing/sizingYear.ts';

const year = sizingYearOf({ ssBenefits: 40_000, peopleAged65Plus: 2 });

export const benches = {
  'a conversion sized to a bracket': () =>
    sizeRothConversion({ target: 'topOfBracket', targetValue: 22 }, year),
};
