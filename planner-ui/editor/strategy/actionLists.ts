/*
 * Picks from a plan's recorded actions what the retirement actions card shows: migrated yearly
 * totals and scheduled gifts, each in its own order. `retirementActionsCardParts` combines both
 * with the question whether there are facts to record, and so decides whether the card appears.
 * The plan itself is only read.
 */
import { compareCodeUnits } from '#engine/foundation/codeUnitOrder.ts';
import type {
  Plan,
  QualifiedCharitableDistributionRequest,
  RetirementActionRequest,
} from '#engine/model/plan.ts';
import { contributionDonors } from '../retirement-actions/contributionDonors.ts';
import { classifiableIraAccounts } from '../retirement-actions/eligibilityFacts.ts';

/** A yearly total from an older plan, without accounts. It moves no money. */
type MigratedAction = Extract<
  RetirementActionRequest,
  { kind: 'legacyAggregateWithdrawal' | 'legacyAggregateRothConversion' | 'legacyAggregateQcd' }
>;

interface RetirementActionsCardParts {
  readonly actions: readonly MigratedAction[];
  /** Whether there are IRAs or people whose facts can be recorded. */
  readonly hasFacts: boolean;
  readonly hasGifts: boolean;
  /** Whether the card has anything to show. */
  readonly mounts: boolean;
}

export function retirementActionsCardParts(
  plan: Plan,
  startYear: number,
): RetirementActionsCardParts {
  const actions = migratedRetirementActionsNeedingReview(plan);
  const hasFacts =
    classifiableIraAccounts(plan).length > 0 || contributionDonors(plan, startYear).length > 0;
  const hasGifts = namedQcdActions(plan).length > 0;
  // One reason is enough to mount. A plan with nothing but a scheduled gift has no `actions` and
  // no facts, yet mounts.
  return { actions, hasFacts, hasGifts, mounts: actions.length > 0 || hasFacts || hasGifts };
}

function migratedRetirementActionsNeedingReview({ strategies }: Plan): readonly MigratedAction[] {
  // `filter` returns a new array, so the sort leaves the plan's own order alone. Actions of the
  // same year stay in the order in which they were recorded.
  return strategies.retirementActions.filter(isMigrated).sort((a, b) => a.year - b.year);
}

/**
 * The compiler does not check the body of a type guard, so this prefix and the kinds listed in
 * `MigratedAction` must be kept in step by hand.
 */
function isMigrated(action: RetirementActionRequest): action is MigratedAction {
  return action.kind.startsWith('legacyAggregate');
}

/** The scheduled gifts in chronological order. A gift without a date comes first in its year. */
export function namedQcdActions({
  strategies,
}: Plan): readonly QualifiedCharitableDistributionRequest[] {
  // Each comparison counts only if those before it give 0. The id comes last, so that gifts alike
  // in all else still have a fixed order.
  return strategies.retirementActions
    .filter((action) => action.kind === 'qcd')
    .sort(
      (a, b) =>
        a.year - b.year ||
        compareCodeUnits(a.executionDate ?? '', b.executionDate ?? '') ||
        a.executionSequence - b.executionSequence ||
        compareCodeUnits(a.actionId, b.actionId),
    );
}

/**
 * The record type demands a label for every kind, so a new kind of action does not compile until
 * it has one here.
 */
const REVIEW_LABELS: Readonly<Record<RetirementActionRequest['kind'], string>> = {
  ordinaryWithdrawal: 'Withdrawal',
  legacyAggregateWithdrawal: 'Withdrawal',
  rothConversion: 'Roth conversion',
  legacyAggregateRothConversion: 'Roth conversion',
  qcd: 'Qualified charitable distribution',
  legacyAggregateQcd: 'Qualified charitable distribution',
};

export function retirementActionReviewLabel({
  kind,
}: Pick<RetirementActionRequest, 'kind'>): string {
  return REVIEW_LABELS[kind];
}
