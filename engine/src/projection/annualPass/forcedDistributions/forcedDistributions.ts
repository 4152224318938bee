import type { OwnerRmdPlan } from '../../../ira/required/ownerRmdPlan.ts';
import type { RmdShortfallExcise } from '../../../ira/required/rmdShortfallExcise.ts';
import type { LegacyQcdCharacterization } from '../../../ira/sourceSeries/capturedYear.ts';
import type { NamedMovements } from '../namedActions/namedActionPhase.ts';
import type { AnnuityBasisReturns } from './annuityContractPayments.ts';
import type { UntaxedDistributions } from './deferredCharacter.ts';
import type { InheritedDistributions } from './inheritedDistributions.ts';
import type { OwnedThisYear } from './ownedThisYear.ts';
import type { OwnerRmds } from './ownerRmds.ts';
import type { RecurringGifts } from './recurringGiftPhase.ts';
import type { StateFacts } from './stateCharacterization.ts';

/**
 * What leaves retirement accounts in a year whether or not the household wants it to, and what it gives
 * or converts by name: what each step of the phase found. Money is in the year's dollars.
 */
export interface ForcedDistributions
  extends OwnedThisYear,
    Readonly<
      Pick<OwnerRmdPlan, 'rmdTakeByAccount' | 'rmdObligationByAccount' | 'iraRmdUnsatisfiedByOwner'>
    >,
    OwnerRmds,
    InheritedDistributions,
    UntaxedDistributions,
    RecurringGifts,
    AnnuityBasisReturns,
    NamedMovements,
    StateFacts {
  readonly seppTotal: number;
  /** All gifts out of IRAs, also those by name. */
  readonly qcd: number;
  readonly legacyQcdCharacterizations: readonly LegacyQcdCharacterization[];
  readonly rmdShortfallExciseResults: readonly RmdShortfallExcise[];
  readonly rmdShortfallExciseTax: number;
}
