import {
  type LinkedGroupRelease,
  REFUSE_ANNUAL_CONVERSION_LINKED_WITHDRAWALS,
} from '../../actions/actionPreflight.ts';
import type { LiabilityRun } from '../../actions/linkedWithdrawals/liabilityRun.ts';
import type { UsdCents } from '../../model/fieldKinds.ts';

/**
 * How a run of a year treats linked actions: conversions whose tax a withdrawal pays, and these
 * withdrawals.
 */
export interface LinkedGroupPass {
  readonly omittedActionIds: ReadonlySet<string>;
  readonly baseline: LiabilityRun | null;
  readonly release: LinkedGroupRelease;
  /**
   * What each withdrawal would have to pay, by the action id of its conversion. Has entries only if
   * a trial run found a withdrawal that does not match its conversion's tax.
   */
  readonly requiredFundingAmounts: ReadonlyMap<string, UsdCents>;
}

export const NO_LINKED_GROUPS: LinkedGroupPass = {
  omittedActionIds: new Set(),
  baseline: null,
  release: REFUSE_ANNUAL_CONVERSION_LINKED_WITHDRAWALS,
  requiredFundingAmounts: new Map(),
};
