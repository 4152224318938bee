import type { OwnerRmdPlan } from '../../../ira/required/ownerRmdPlan.ts';
import type { RmdShortfallExcise } from '../../../ira/required/rmdShortfallExcise.ts';
import type { NamedActionPhase } from '../namedActions/namedActionPhase.ts';
import type { YearIncome } from '../yearIncome.ts';
import type { AnnuityBasisReturns } from './annuityContractPayments.ts';
import type { UntaxedDistributions } from './deferredCharacter.ts';
import type { InheritedDistributions } from './inheritedDistributions.ts';
import type { OwnedThisYear } from './ownedThisYear.ts';
import type { OwnerRmds } from './ownerRmds.ts';
import type { CharacterizedGiftDraws, RecurringGifts } from './recurringGiftPhase.ts';
import type { SeppPayments } from './seppPayments.ts';
import type { StateFacts } from './stateCharacterization.ts';

/**
 * The results of the forced-distribution phase: required distributions, periodic payments, gifts
 * out of IRAs, and planned actions. Money is in the year's dollars, but in cents in
 * `byName.results`.
 */
export interface ForcedDistributions {
  readonly owned: OwnedThisYear;
  readonly owners: OwnerRmdPlan;
  readonly rmds: OwnerRmds;
  readonly inherited: InheritedDistributions;
  readonly sepps: SeppPayments;
  readonly gifts: RecurringGifts;
  readonly annuityBasisReturns: AnnuityBasisReturns;
  readonly untaxed: UntaxedDistributions;
  readonly giftDraws: CharacterizedGiftDraws;
  readonly byName: NamedActionPhase;
  readonly forStates: StateFacts;
  /** All gifts out of IRAs, whether recurring or planned for a single year. */
  readonly qcd: number;
  readonly rmdShortfallExciseResults: readonly RmdShortfallExcise[];
  readonly rmdShortfallExciseTax: number;
}

/**
 * The year's cash without the withdrawals that will pay for its costs. Includes planned
 * withdrawals.
 */
export const cashBeforeWithdrawals = (
  income: YearIncome,
  { rmds, gifts, sepps, inherited, byName }: ForcedDistributions,
): number =>
  income.incomes.total -
  income.taxableYieldReinvested +
  rmds.total -
  gifts.qcdFromRmd +
  sepps.total +
  inherited.total +
  income.propertySaleProceedsTotal +
  byName.withdrawn.proceeds;
