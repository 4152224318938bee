import type { StateHouseholdFacts } from '../stateHouseholdFacts.ts';
import { resolvedDistributions } from './callOptions.ts';
import { federalFactsFor } from './federalFacts.ts';
import type { StateRecord } from './records/stateRecord.ts';
import type {
  PartYearSlice,
  StateReturn,
  StateTaxInput,
  StateTaxOptions,
} from './stateTaxTypes.ts';

export function stateReturnOf(
  record: StateRecord,
  input: StateTaxInput,
  options: StateTaxOptions,
): StateReturn {
  const facts = options.householdFacts ?? NO_FACTS;
  const status = facts.stateFilingStatus ?? input.filingStatus;
  const couple = status === 'marriedFilingJointly';
  return {
    record,
    input,
    options,
    facts,
    rows: resolvedDistributions(options),
    agesAlive: input.agesAlive ?? [],
    status,
    couple,
    joint: couple || status === 'qualifyingSurvivingSpouse',
    federal: federalFactsFor(input, options),
    slice: options.partYearSlice ?? WHOLE_YEAR,
  };
}

const NO_FACTS: StateHouseholdFacts = {};

const WHOLE_YEAR: PartYearSlice = { deduction: 1, exemption: 1, undated: 1, capShare: 1 };
