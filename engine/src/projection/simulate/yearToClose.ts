import type { AssumedCharacter } from '../annualPass/assumedCharacter.ts';
import type { YearConversions } from '../annualPass/conversions/yearConversions.ts';
import type { ForcedDistributions } from '../annualPass/forcedDistributions/forcedDistributions.ts';
import type { PassCapture } from '../annualPass/passCapture.ts';
import type { YearTaxBase } from '../annualPass/taxes/yearTaxBase.ts';
import type { FirstHalf } from './firstHalf.ts';

/** A year whose distributions and conversions are done, and whose costs are still to be paid. */
export interface YearToClose {
  readonly half: FirstHalf;
  readonly forced: ForcedDistributions;
  readonly conversions: YearConversions;
  readonly taxBase: YearTaxBase;
  readonly character: AssumedCharacter;
  readonly capture: PassCapture | null;
}
