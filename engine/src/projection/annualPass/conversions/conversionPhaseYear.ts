import type { AssumedCharacter } from '../assumedCharacter.ts';
import type { ForcedDistributions } from '../forcedDistributions/forcedDistributions.ts';
import type { PassCapture } from '../passCapture.ts';
import type { YearBeforeConversion, YearTaxBase } from '../taxes/yearTaxBase.ts';

/** The results of a year so far, before the household's strategy converts anything. */
export interface ConversionPhaseYear {
  readonly half: YearBeforeConversion;
  readonly forced: ForcedDistributions;
  readonly taxBase: YearTaxBase;
  readonly character: AssumedCharacter;
  readonly capture: PassCapture | null;
}
