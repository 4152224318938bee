import { packForYear } from '../../params/packForYear.ts';
import {
  conformStateStandardDeduction,
  statutorilyIndexedStandardDeduction,
} from './records/standardDeduction.ts';
import { LATEST_STATE_PACK_YEAR } from './records/statePackYear.ts';
import { stateParamsFor } from './records/stateParams.ts';
import type { StateRecord } from './records/stateRecord.ts';
import type { StateTaxInput } from './stateTaxTypes.ts';

/**
 * A state's law for the input's year, its deduction at that year's level. Undefined: no such state.
 */
export function resolvedStateParams(
  code: string,
  { year, inflationScale, stateIndexingScale }: StateTaxInput,
  mapParams?: (record: StateRecord) => StateRecord,
): StateRecord | undefined {
  const published = stateParamsFor(code, year);
  if (published === undefined) return undefined;
  const { federalTax } = packForYear(year).pack;
  const record = statutorilyIndexedStandardDeduction(
    conformStateStandardDeduction(
      published,
      federalTax.age65Addition,
      inflationScale,
      federalTax.standardDeduction,
    ),
    {
      year,
      packYear: LATEST_STATE_PACK_YEAR,
      inflationScale: stateIndexingScale ?? inflationScale,
    },
  );
  return mapParams === undefined ? record : mapParams(record);
}
