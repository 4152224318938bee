/*
 * Lets tests run the retirement adjustment of a state and compare its outcome as one flat list.
 * `recordOf` fetches the record, `retirementRelief` hands it to `characterizedRetirementDelta`
 * with the distributions and household facts, and `reliefAndWarnings` flattens the adjustment.
 */
import type { RetirementDistributionFact } from '../../retirementDistributionFacts.ts';
import type { StateHouseholdFacts } from '../../stateHouseholdFacts.ts';
import { stateParamsFor } from '../records/stateParams.ts';
import type { StateRecord } from '../records/stateRecord.ts';
import { characterizedRetirementDelta } from '../retirementDelta.ts';
import type { StateAdjustment } from '../stateTaxTypes.ts';

export function recordOf(code: string, year = 2026): StateRecord {
  const record = stateParamsFor(code, year);
  if (record === undefined) throw new Error(`no record for ${code}`);
  return record;
}

/**
 * Returns what a state leaves untaxed of a year's distributions, followed by the codes of its
 * warnings.
 */
export function retirementRelief(
  record: StateRecord,
  rows: readonly RetirementDistributionFact[],
  householdFacts: StateHouseholdFacts = {},
  year = 2026,
): readonly (number | string)[] {
  const joint = householdFacts.stateFilingStatus === 'marriedFilingJointly';
  const federal = () => ({ agi: householdFacts.federalAgi ?? 0, seniorDeduction: 0 });
  return reliefAndWarnings(
    characterizedRetirementDelta(
      record,
      rows,
      [],
      { householdFacts },
      { year, joint, married: joint, federal },
    ),
  );
}

export function reliefAndWarnings({
  taxableIncomeDelta,
  warnings,
}: StateAdjustment): readonly (number | string)[] {
  // Relief is the delta with its sign turned: a delta of -5,000 gives 5,000. Subtracting from 0
  // keeps a zero delta at 0, where a plain minus would give -0, which `toStrictEqual` tells apart
  // from 0.
  return [0 - taxableIncomeDelta, ...warnings.map(({ code }) => code)];
}
