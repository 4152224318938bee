import { startRothFiveYearPeriod } from '../../../ira/basis/rothFiveYearPeriod.ts';
import { annualRothBasisPoolKey } from '../../../ira/basis/rothPoolKey.ts';
import type { RuntimeDebit } from '../../../journal/runtimeJournal.ts';
import type { AssumedCharacter } from '../assumedCharacter.ts';
import { debitAccount, debitOwnedIra } from '../forcedDistributions/forcedDebits.ts';
import type { BalanceRow, PassState } from '../passState.ts';

/** Money on its way from a traditional account into a Roth one. */
export interface ConvertedMoney {
  readonly producerOccurrenceKey: string;
  readonly amount: number;
  /** The part of `amount` that was taxed before. */
  readonly nontaxable: number;
}

export interface ConversionSource {
  readonly row: BalanceRow;
  readonly ownerPersonId: string;
  /**
   * Whether the account is one of its owner's traditional IRAs, which share their after-tax money.
   */
  readonly isOwnersIra: boolean;
  readonly kind: 'legacyRothConversion' | 'namedRothConversion';
  readonly simulatorPhase: RuntimeDebit['simulatorPhase'];
  /** Further parts of the movement's key in the year's journal, besides its source. */
  readonly producer?: readonly string[];
}

export function takeForConversion(
  state: PassState,
  character: AssumedCharacter,
  { row, ownerPersonId, isOwnersIra, kind, simulatorPhase, producer = [] }: ConversionSource,
  amount: number,
): ConvertedMoney {
  if (!isOwnersIra) {
    const { producerOccurrenceKey } = debitAccount(state, row, amount, kind, ...producer);
    return { producerOccurrenceKey, amount, nontaxable: 0 };
  }
  const debit = debitOwnedIra(state, row, amount, kind, simulatorPhase, ...producer);
  const { producerOccurrenceKey } = debit;
  const pool = state.iraProRata.get(ownerPersonId);
  if (pool === undefined) {
    character.noteTaxable(ownerPersonId, amount, 'conversions');
    return { producerOccurrenceKey, amount, nontaxable: 0 };
  }
  const { next, nontaxable } = character.split(pool, amount, {
    ...debit,
    ownerPersonId,
    calculationScope: 'form8606Line8NetConversions',
    occurrenceKind: kind,
  });
  state.iraProRata.set(ownerPersonId, next);
  return { producerOccurrenceKey, amount, nontaxable };
}

/**
 * Adds a conversion to the Roth pool that received it. The first money in a pool begins its
 * five-year period.
 */
export function addConversionLayer(
  { rothBasis }: PassState,
  { account }: BalanceRow,
  primaryPersonId: string,
  year: number,
  amount: number,
  taxableAmount: number,
): void {
  if (account.type !== 'roth') return;
  const pool = rothBasis.get(annualRothBasisPoolKey(account, primaryPersonId));
  if (pool === undefined) return;
  startRothFiveYearPeriod(pool, year);
  pool.conversionLayers = [...pool.conversionLayers, { year, amount, taxableAmount }];
}
