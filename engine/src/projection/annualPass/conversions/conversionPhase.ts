import type { AssumedCharacter } from '../assumedCharacter.ts';
import type { ForcedDistributions } from '../forcedDistributions/forcedDistributions.ts';
import type { PassCapture } from '../passCapture.ts';
import type { RunState } from '../runState.ts';
import type { YearBeforeConversion, YearTaxBase } from '../taxes/yearTaxBase.ts';
import type { YearConversions } from './yearConversions.ts';

export interface ConversionPhaseYear {
  readonly half: YearBeforeConversion;
  readonly forced: ForcedDistributions;
  readonly taxBase: YearTaxBase;
  readonly character: AssumedCharacter;
  readonly capture: PassCapture | null;
}

export function annualAggregateRothConversionPhase(
  _year: ConversionPhaseYear,
  _state: RunState,
): YearConversions {
  return {
    rothConversion: 0,
    totalRothConversion: 0,
    totalRothConversionTaxable: 0,
    stateRetirementDistributionFacts: [],
  };
}
