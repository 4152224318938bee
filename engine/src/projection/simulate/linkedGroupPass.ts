import {
  type LinkedGroupRelease,
  REFUSE_ANNUAL_CONVERSION_LINKED_WITHDRAWALS,
} from '../../actions/actionPreflight.ts';
import type { LiabilityRun } from '../../actions/linkedWithdrawals/liabilityRun.ts';
import type { UsdCents } from '../../model/fieldKinds.ts';

/** What a run of a year is told of the actions that belong together. */
export interface LinkedGroupPass {
  readonly omittedActionIds: ReadonlySet<string>;
  readonly baseline: LiabilityRun | null;
  readonly release: LinkedGroupRelease;
  /** What a trial of the year found each conversion's withdrawal would have to be, by conversion. */
  readonly requiredFundingAmounts: ReadonlyMap<string, UsdCents>;
}

export const NO_LINKED_GROUPS: LinkedGroupPass = {
  omittedActionIds: new Set(),
  baseline: null,
  release: REFUSE_ANNUAL_CONVERSION_LINKED_WITHDRAWALS,
  requiredFundingAmounts: new Map(),
};
