import type { ImportReviewLine } from '#engine/imports/importReview.ts';
import type { Plan } from '#engine/model/plan.ts';
import { type BalanceRefreshCandidate, classifyRefresh } from './accountMatching.ts';
import { type BalanceRefreshDelta, buildRefreshDelta } from './balanceRefreshDelta.ts';
import type { BrokerFile } from './readBrokerFile.ts';
import { refreshReview } from './refreshReview.ts';

export interface RefreshPreview extends BalanceRefreshDelta {
  /** One for each account in the file. */
  readonly candidates: readonly BalanceRefreshCandidate[];
  readonly review: readonly ImportReviewLine[];
}

/** What becomes of the plan if the open file is applied as it stands. */
export function refreshPreview(
  plan: Plan,
  file: BrokerFile,
  protectedAccountIds: ReadonlySet<string>,
): RefreshPreview {
  const { rows } = file;
  const accounts = rows.map(({ source }) => source);
  const candidates = classifyRefresh(plan, accounts, file);
  const delta = buildRefreshDelta(plan, rows, candidates, protectedAccountIds);
  const review = [...refreshReview(plan, rows, delta, new Date()), ...file.review];
  return { ...delta, candidates, review };
}
