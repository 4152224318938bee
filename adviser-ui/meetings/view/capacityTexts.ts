/*
 * Turns a spending capacity result into sentences and cells that also hold when the result is
 * rounded, unfinished or absent. For the credit notes, each side's fields are gathered into one
 * shape and worded by the same function, and the two texts are then compared to decide whether
 * they can be told as one.
 */
import type { SpendingCapacityComparison } from '#engine/compare/spendingCapacity.ts';
import type { Plan } from '#engine/model/plan.ts';
import { unpricedCreditReasons } from '#planner-ui/explain/unpricedCreditTexts.ts';
import { capacityAmount, yearRuns } from './meetingFormats.ts';
import type { MeetingSide } from './meetingPaths.ts';

/**
 * Says how far the proposal's spending capacity exceeds its current spending. The capacity is
 * rounded down, so it can be slightly below the current spending although the money lasts.
 */
export function proposalSlackCell({
  spendingSlack: { proposal: slack },
  proposalConverged,
  proposalSustainsCurrentBase,
}: Pick<
  SpendingCapacityComparison,
  'spendingSlack' | 'proposalConverged' | 'proposalSustainsCurrentBase'
>): string {
  // All four conditions are needed: the text may replace an amount only if the search finished and
  // the current spending is confirmed, not merely unknown. A slack of −60 that meets them becomes
  // "Under $100 a year"; if the last flag is null, the cell shows −$60.
  return proposalConverged && slack !== null && slack < 0 && proposalSustainsCurrentBase === true
    ? 'Under $100 a year (current spending holds)'
    : capacityAmount(slack, proposalConverged);
}

/**
 * Names the years in which the spending capacity leaves out the premium tax credit, with the
 * reasons and the effect on the capacity.
 */
export function unpricedCreditNotes(
  capacity: SpendingCapacityComparison,
  plans: Readonly<Record<MeetingSide, Plan>>,
): string[] {
  const baseline = unpricedCreditNote(
    {
      years: capacity.baselineAcaGrossPremiumYears,
      codes: capacity.baselineAcaGrossPremiumReasons,
      direction: capacity.baselineAcaGrossPremiumDirection,
      hasMaximum: capacity.maxBaseAnnual.baseline !== null,
    },
    plans.baseline,
  );
  const proposal = unpricedCreditNote(
    {
      years: capacity.proposalAcaGrossPremiumYears,
      codes: capacity.proposalAcaGrossPremiumReasons,
      direction: capacity.proposalAcaGrossPremiumDirection,
      hasMaximum: capacity.maxBaseAnnual.proposal !== null,
    },
    plans.proposal,
  );
  // Compares the finished sentences, so the sides merge only if years, reasons and effect all read
  // the same. The null test keeps two absent notes from merging into one that says "null".
  if (baseline !== null && baseline === proposal) return [`Baseline and proposal: ${baseline}`];
  return [
    ...(baseline === null ? [] : [`Baseline: ${baseline}`]),
    ...(proposal === null ? [] : [`Proposal: ${proposal}`]),
  ];
}

interface UnpricedCredit {
  readonly years: readonly number[];
  readonly codes: readonly string[];
  readonly direction: SpendingCapacityComparison['baselineAcaGrossPremiumDirection'];
  /**
   * False if the search found no maximum, in which case the note cannot refer to a figure.
   */
  readonly hasMaximum: boolean;
}

function unpricedCreditNote(credit: UnpricedCredit, { expenses }: Plan): string | null {
  const { years, codes } = credit;
  // Null means that this side has nothing to tell, and the caller then leaves it out.
  if (years.length === 0) return null;
  const reasons = unpricedCreditReasons(codes, years, expenses.healthcare);
  // One reason fits in the brackets as it is. Several are joined by semicolons, with a lead-in
  // that does not claim that all of them apply in every year.
  const reason =
    reasons.length === 1
      ? reasons[0]
      : `in each of those years at least one of these applies: ${reasons.join('; ')}`;
  return `The premium tax credit is not counted in ${yearRuns(years)} (${reason}). The solve budgets the full Marketplace premium in those years, so ${effectOf(credit)}.`;
}

function effectOf({ direction, hasMaximum }: UnpricedCredit): string {
  // Comes before the direction, because the sentences below speak of "this figure". Here "that
  // cost" is the full premium named just before in the note.
  if (!hasMaximum) return 'a credit there would lower that cost';
  switch (direction) {
    case 'uncertain':
      return 'a credit there could move this figure up or down, because guardrail spending responds to healthcare costs';
    case 'conservative':
      return 'with a credit there the household could likely spend somewhat more than this figure';
    // Includes a null direction.
    default:
      return 'a credit there could change this figure';
  }
}
