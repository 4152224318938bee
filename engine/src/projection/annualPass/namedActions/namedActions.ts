import type { LinkedGroupRelease } from '../../../actions/actionPreflight.ts';
import type { QcdExecution } from '../../../actions/charitableGifts/executeAnnualQcds.ts';
import type { QcdPrerequisites } from '../../../actions/charitableGifts/qcdPrerequisites.ts';
import type { RothConversionExecution } from '../../../actions/conversions/executeRothConversions.ts';
import type { LiabilityRun } from '../../../actions/linkedWithdrawals/liabilityRun.ts';
import type { LinkedWithdrawalGroup } from '../../../actions/linkedWithdrawals/linkedGroups.ts';
import type { OrdinaryWithdrawalExecution } from '../../../actions/withdrawals/executeOrdinaryWithdrawals.ts';
import type { UsdCents } from '../../../model/fieldKinds.ts';
import type { RetirementActionRequest } from '../../../model/retirementActions.ts';

/**
 * The planned actions of a year, and what is known about the linked ones: conversions whose tax a
 * planned withdrawal pays, and these withdrawals.
 */
export interface NamedActionRequests {
  readonly actions: readonly RetirementActionRequest[];
  /** The year's taxes and penalties without the linked actions, where they are known. */
  readonly baseline: LiabilityRun | null;
  readonly release: LinkedGroupRelease;
  /**
   * What each linked withdrawal would have to pay, by the action id of its conversion. Has entries
   * only if a trial run found a withdrawal that does not match its conversion's tax.
   */
  readonly requiredFundingAmounts: ReadonlyMap<string, UsdCents>;
}

/** The results of a year's planned actions. A member is null if its step had nothing to do. */
export interface NamedActionResults {
  readonly hasConversionRequest: boolean;
  readonly prerequisites: QcdPrerequisites | null;
  readonly gifts: QcdExecution | null;
  readonly withdrawals: OrdinaryWithdrawalExecution | null;
  readonly conversions: RothConversionExecution | null;
  /**
   * The linked conversions and withdrawals, and which of them may run. No linked conversion may run
   * if a withdrawal that was to pay a conversion's tax was not carried out as a whole.
   */
  readonly effectiveGroups: readonly LinkedWithdrawalGroup[];
}
