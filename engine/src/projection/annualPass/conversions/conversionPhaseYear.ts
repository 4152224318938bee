import type { AssumedCharacter } from '../assumedCharacter.ts';
import type { ForcedDistributions } from '../forcedDistributions/forcedDistributions.ts';
import type { PassCapture } from '../passCapture.ts';
import type { YearBeforeConversion, YearTaxBase } from '../taxes/yearTaxBase.ts';

/** What a year has come to before anything is converted by the household's strategy. */
export interface ConversionPhaseYear {
  readonly half: YearBeforeConversion;
  readonly forced: ForcedDistributions;
  readonly taxBase: YearTaxBase;
  readonly character: AssumedCharacter;
  readonly capture: PassCapture | null;
}
