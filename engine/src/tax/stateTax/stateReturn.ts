import type { StateFilingStatus } from '../../model/householdYearFacts.ts';
import type { StateRecord } from '../../params/state/stateRecord.ts';
import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';
import type { StateHouseholdFacts } from '../stateHouseholdFacts.ts';
import { resolvedDistributions } from './callOptions.ts';
import { federalFactsFor } from './federalFacts.ts';
import type {
  FederalFacts,
  PartYearSlice,
  StateTaxInput,
  StateTaxOptions,
} from './stateTaxTypes.ts';

/** One state's return of a year, while its taxable income is worked out. */
export interface StateReturn {
  readonly record: StateRecord;
  readonly input: StateTaxInput;
  readonly options: StateTaxOptions;
  readonly facts: StateHouseholdFacts;
  /** Undefined: the year's retirement income is known in total only. */
  readonly rows: readonly RetirementDistributionFact[] | undefined;
  readonly agesAlive: readonly number[];
  readonly status: StateFilingStatus;
  /** Married and filing together. */
  readonly couple: boolean;
  /** The same, or a surviving spouse. */
  readonly joint: boolean;
  readonly federal: () => FederalFacts;
  readonly slice: PartYearSlice;
}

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
