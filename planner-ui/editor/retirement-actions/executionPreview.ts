/*
 * Decides whether saving a reviewed action should be refused, by carrying it out on paper and
 * looking at what it moved. A withdrawal is tried on the present balances first, and the plan is
 * projected to the action's year only if that trial finds nothing to object to. A conversion goes
 * straight to the projection. Each check returns null or one text for the user, so the checks
 * chain and the first objection wins. An engine failure becomes null inside one wrapper, and the
 * callers turn that null into a refusal, so an action that can't be previewed isn't passed as
 * good.
 */
import type { OrdinaryWithdrawalExecution } from '#engine/actions/withdrawals/executeOrdinaryWithdrawals.ts';
import type { UsdCents } from '#engine/model/fieldKinds.ts';
import type { OrdinaryWithdrawalRequest, Plan, RothConversionRequest } from '#engine/model/plan.ts';
import { simulatePlan } from '#engine/projection/simulate/simulatePlan.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import { taxCalculatorFor } from '#engine/tax/taxCalculator.ts';
import { fitsPlanDollars } from './ledgerAmounts.ts';
import { executeOnPresentBalances } from './presentBalances.ts';

const STAYS = 'The migrated row remains under review.';

/**
 * The reason to refuse a reviewed action, such as that it would move no money. Null if there is
 * none. `plan` must already contain the action. Call this when saving and not at every edit,
 * because it projects the plan.
 */
export function retirementActionManualExecutionIssue(
  plan: Plan,
  actionId: string,
  startYear: number,
): string | null {
  // Takes all matches and not just the first. If two actions share the id, `others` isn't empty
  // and the call ends in the last refusal, as it does when no action matches or the match is of
  // another kind.
  const [action, ...others] = plan.strategies.retirementActions.filter(
    (candidate) => candidate.actionId === actionId,
  );
  if (others.length === 0 && action?.kind === 'ordinaryWithdrawal') {
    return presentBalancesIssue(plan, action) ?? projectedWithdrawalIssue(plan, action, startYear);
  }
  if (others.length === 0 && action?.kind === 'rothConversion') {
    return reviewedConversionExecutionIssue(plan, action, startYear);
  }
  return 'The reviewed replacement could not be identified for exact-cent execution preview.';
}

function presentBalancesIssue(plan: Plan, withdrawal: OrdinaryWithdrawalRequest): string | null {
  const execution = unlessFailed(() => executeOnPresentBalances(plan, withdrawal.year));
  if (execution === null) {
    return `The reviewed replacement could not be previewed losslessly. ${STAYS}`;
  }
  // This must come before the question whether money moved, so that an uncommitted run is reported
  // as a clash of date and sequence and not as an empty source.
  if (!execution.committed) {
    return 'The reviewed replacement conflicts with another same-year execution slot. Choose a unique date and sequence.';
  }
  if (!movesMoney(execution, withdrawal)) {
    return 'The reviewed withdrawal would execute no funds after earlier same-year actions. Choose another source, date, or sequence.';
  }
  return planDollarsIssue(execution, withdrawal);
}

function projectedWithdrawalIssue(
  plan: Plan,
  withdrawal: OrdinaryWithdrawalRequest,
  startYear: number,
): string | null {
  // The projection can't reach a year before its start, so this is settled before anything is
  // simulated.
  if (withdrawal.year < startYear) return tooEarly('withdrawal', startYear);
  const year = unlessFailed(() => projectedYear(plan, startYear, withdrawal.year));
  if (year === null) return unprojected('withdrawal');
  // A projected year without any withdrawal execution is treated like one that moved nothing: the
  // optional chain gives undefined, and the refusal follows.
  const execution = year.retirementActionExecution;
  return execution?.committed && movesMoney(execution, withdrawal)
    ? null
    : 'The reviewed withdrawal would execute no funds from its projected action-year source state after prior-year activity. Choose another source or keep the migrated row under review.';
}

/** Says why a conversion would not be carried out. It moves either its whole amount or nothing. */
function reviewedConversionExecutionIssue(
  plan: Plan,
  { actionId, year: actionYear, requestedAmount }: RothConversionRequest,
  startYear: number,
): string | null {
  if (actionYear < startYear) return tooEarly('conversion', startYear);
  const year = unlessFailed(() => projectedYear(plan, startYear, actionYear));
  if (year === null) return unprojected('conversion');
  // `record` is undefined both when the year has no conversion execution at all and when its
  // evidence lacks this action. Either way there is nothing to judge by.
  const record = year.rothConversionActionExecution?.evidence.find(
    (evidence) => evidence.actionId === actionId,
  );
  if (record === undefined) {
    return `The projection published no execution record for the reviewed conversion in ${actionYear}. ${STAYS}`;
  }
  // Equality is enough because a conversion is all or nothing. For a request of 500 cents, an
  // actionable record with 500 passes, and one with 0 goes on to the refusal, which can therefore
  // say that no funds would move.
  if (record.readiness === 'actionable' && record.executedAmount === requestedAmount) return null;
  // A set keeps the first occurrence of each message, so two reasons with the same wording are
  // shown once, in their original order.
  const reasons = new Set(record.reasons.map(({ message }) => message));
  return [`The reviewed conversion would move no funds in ${actionYear}.`, ...reasons].join(' ');
}

function tooEarly(action: 'withdrawal' | 'conversion', startYear: number): string {
  return `The reviewed ${action} is scheduled before the current projection starts in ${startYear}, so its action-year source state cannot be established. ${STAYS}`;
}

function unprojected(action: 'withdrawal' | 'conversion'): string {
  return `The reviewed ${action} could not be previewed through its projected action-year source state. ${STAYS}`;
}

/**
 * Stops the simulation at the wanted year and takes its last entry as that year. Null if there are
 * no entries, which callers treat like a failure.
 */
function projectedYear(plan: Plan, startYear: number, horizonEndYear: number): YearResult | null {
  const taxCalculator = taxCalculatorFor(plan);
  return simulatePlan(plan, { startYear, horizonEndYear, taxCalculator }).years.at(-1) ?? null;
}

/**
 * A partial withdrawal counts: one cent moved out of 500 requested is enough, whereas a conversion
 * must move the exact amount.
 */
function movesMoney(
  { evidence }: OrdinaryWithdrawalExecution,
  { actionId }: OrdinaryWithdrawalRequest,
): boolean {
  return evidence.some(
    (record) =>
      record.actionId === actionId &&
      record.readiness === 'actionable' &&
      record.executedAmount > 0,
  );
}

/** Refuses a withdrawal after which amounts would be too large for a plan to store exactly. */
function planDollarsIssue(
  { balances, taxableBases, evidence }: OrdinaryWithdrawalExecution,
  { allocations }: OrdinaryWithdrawalRequest,
): string | null {
  const sources = new Set<string>(allocations.map(({ sourceAccountId }) => sourceAccountId));
  // Looks only at accounts this withdrawal draws on, so an oversized amount elsewhere in the plan
  // isn't blamed on it.
  const isLost = (accountId: string, cents: UsdCents) =>
    sources.has(accountId) && !fitsPlanDollars(cents);
  if (taxableBases.some((row) => isLost(row.accountId, row.closingCostBasis))) {
    return 'The reviewed taxable withdrawal would leave a cost basis that cannot be represented exactly in the Plan. Choose another source or amount.';
  }
  if (balances.some((row) => isLost(row.accountId, row.closingBalance))) {
    return 'The reviewed withdrawal would leave a source balance that cannot be represented exactly in the Plan. Choose another source or amount.';
  }
  const moved = evidence.flatMap(({ penaltyCoverage }) => penaltyCoverage);
  // The classes that this withdrawal's own sources belong to. The next step then picks up parts of
  // the same classes taken from other accounts too, since they add to the same total.
  const classes = new Set(
    moved.filter((part) => sources.has(part.sourceAccountId)).map((part) => part.sourceClass),
  );
  const ofClasses = moved.filter(({ sourceClass }) => classes.has(sourceClass));
  // Checks two sums: everything moved in the year, and the part from this withdrawal's classes
  // taken together. They are added as bigint because number addition may round above
  // 9007199254740991 cents, which would spoil a test of exactness. An empty list sums to 0n.
  const totals = [moved, ofClasses].map((parts) =>
    parts.reduce((sum, { executedAmount }) => sum + BigInt(executedAmount), 0n),
  );
  return totals.every(fitsPlanDollars)
    ? null
    : 'This withdrawal would make a same-year retirement-action total that cannot be represented exactly in the Plan. Choose another source or amount.';
}

/**
 * A null returned by `run` looks the same as a thrown error. That suits `projectedYear`, whose
 * null also means that there is no preview.
 */
function unlessFailed<Result>(run: () => Result): Result | null {
  try {
    return run();
  } catch {
    return null;
  }
}
