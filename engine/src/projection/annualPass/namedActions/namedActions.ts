import type { LinkedGroupRelease } from '../../../actions/actionPreflight.ts';
import type { QcdExecution } from '../../../actions/charitableGifts/executeAnnualQcds.ts';
import type { QcdPrerequisites } from '../../../actions/charitableGifts/qcdPrerequisites.ts';
import type { RothConversionExecution } from '../../../actions/conversions/executeRothConversions.ts';
import type { LiabilityRun } from '../../../actions/linkedWithdrawals/liabilityRun.ts';
import type { LinkedWithdrawalGroup } from '../../../actions/linkedWithdrawals/linkedGroups.ts';
import type { OrdinaryWithdrawalExecution } from '../../../actions/withdrawals/executeOrdinaryWithdrawals.ts';
import type { UsdCents } from '../../../model/fieldKinds.ts';
import type { RetirementActionRequest } from '../../../model/retirementActions.ts';

/** What a household planned for a year by name, as one run of the year takes it. */
export interface NamedActionRequests {
  readonly actions: readonly RetirementActionRequest[];
  /** The year's tax without the linked actions, where it is known. */
  readonly baseline: LiabilityRun | null;
  readonly release: LinkedGroupRelease;
  /** What each linked withdrawal would have to be, by conversion, where a trial found it. */
  readonly requiredFundingAmounts: ReadonlyMap<string, UsdCents>;
}

/** What became of it. Null: nobody asked for it. */
export interface NamedActionResults {
  readonly hasConversionRequest: boolean;
  readonly prerequisites: QcdPrerequisites | null;
  readonly gifts: QcdExecution | null;
  readonly withdrawals: OrdinaryWithdrawalExecution | null;
  readonly conversions: RothConversionExecution | null;
  /** The groups that could move: none, once a withdrawal of theirs has not moved whole. */
  readonly effectiveGroups: readonly LinkedWithdrawalGroup[];
}
