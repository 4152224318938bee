import { joinNatural } from '#engine/foundation/yearLists.ts';
import { possessiveOf, UNNAMED_PERSON } from '#engine/model/possessiveOf.ts';
import type {
  ComparisonRefusal,
  RetirementActionPromotion,
} from '#engine/optimizer/types/promotion.ts';
import type { RetirementActionReadinessVeto } from '#engine/optimizer/types/vetoes.ts';
import type { ConversionTrim } from '#engine/projection/annualPass/conversions/conversionAllocation.ts';
import { countOf } from './countOf.ts';

// The texts in this file are about promoting schedules. To promote a schedule, the optimizer names
// the person and the accounts of each conversion, and projects the plan with them.

export const PROMOTED_SCHEDULE_HEADING = 'This schedule, account by account';
export const PROMOTED_SCHEDULE_INTRO =
  'Every conversion below names the person it belongs to, the account it comes out of, and the Roth IRA it lands in. Applying installs these named conversions on your plan.';
export const PROMOTED_SCHEDULE_EQUIVALENT_NOTE =
  'Naming the accounts changed nothing your projection does. This schedule and the exploratory schedule it came from produce the same year-by-year projection, to the cent, in every account and every year.';
export const PROMOTED_SCHEDULE_EXPLORATORY_AGGREGATE_HEADING =
  'The exploratory schedule it came from';
export const PROMOTED_SCHEDULE_UNREADABLE_FRAME =
  'This schedule could not be read back onto your plan, so it is not offered for applying.';

export function promotedScheduleRepricedNote({
  aggregateYearCount,
  aggregateTotal,
  namedTotal,
}: {
  readonly aggregateYearCount: number;
  readonly aggregateTotal: string;
  readonly namedTotal: string;
}): string {
  return `The figures on this page are this named schedule's own, from its own run of your full year-by-year projection. The exploratory schedule it came from converts ${aggregateTotal} across ${countOf(aggregateYearCount, 'year')}; this one converts ${namedTotal}. They are two different schedules, so their figures are not interchangeable.`;
}

export function promotedScheduleApplyHint(requestCount: number): string {
  return `Apply installs ${countOf(requestCount, 'named conversion')} on your plan, each one naming its person, source account and Roth destination. Accept as manual is not offered for this schedule, because an aggregate manual schedule cannot carry those names.`;
}

export const PROMOTION_TRIM_FRAME = 'Not everyone in this household has a share in this schedule:';

/** Says why somebody's pre-tax money is not converted. */
export function promotionTrimExplanation(
  ownerName: string,
  reason: ConversionTrim['reason'],
): string {
  return reason === 'ownerHoldsOnlyEmployerDesignatedRoth'
    ? `${possessiveOf(ownerName, 'Your')} only Roth account in this plan sits inside an employer plan. Corvanta models a Roth conversion landing only in the same person's own Roth IRA, so ${possessiveOf(ownerName)} share is not part of this schedule.`
    : `${ownerName === UNNAMED_PERSON ? 'You hold' : `${ownerName} holds`} no Roth account in this plan. A Roth conversion has to land in the same person's own Roth IRA, so ${possessiveOf(ownerName)} share is not part of this schedule.`;
}

/** A link between the prefix and the suffix completes the sentence. */
export const PROMOTION_IRA_FACTS_LINK_PREFIX = 'Record what an IRA needs under ';
export const PROMOTION_IRA_FACTS_LINK_SUFFIX = ', then re-run the optimizer.';

export function promotionIraFactsGapNote(accountNames: readonly string[]): string {
  if (accountNames.length === 0) {
    throw new RangeError('The IRA facts gap note needs at least one account to name');
  }
  const subject = accountNames.length === 1 ? 'this account' : 'these accounts';
  return `Corvanta has no IRA classification on record for ${joinNatural(accountNames)}. A named conversion needs one for the account it comes out of, so ${subject} cannot be named as a source.`;
}

export const PROMOTION_WITHHELD_HEADING = 'Why this schedule stays exploratory';
export const PROMOTION_ENGINE_EVIDENCE_FRAME = 'What your projection reported:';
export const PROMOTION_ISSUE_FRAME = 'What could not be named:';
export const PROMOTION_NO_REASON_GIVEN_FRAME = 'Your projection recorded no reason for this.';

type Outcome = RetirementActionPromotion['outcome'];
type Withheld = Exclude<Outcome, 'equivalent' | 'repriced'>;

export function promotionWithheldFrame({ outcome }: { readonly outcome: Withheld }): string {
  return WITHHELD_FRAME[outcome];
}

const WITHHELD_FRAME: Readonly<Record<Withheld, string>> = {
  notComparable:
    'Corvanta named the people, source IRAs and Roth destinations this schedule implies, ran the result through your full year-by-year projection, and your plan did not execute it as written. The schedule above keeps its exact figures and stays exploratory.',
  notPromoted:
    'Corvanta could not name the people, source IRAs and Roth destinations this schedule implies, so there was nothing to run. The schedule above keeps its exact figures and stays exploratory.',
  repricedNotRecommended:
    'Naming the people, source IRAs and Roth destinations produced a different schedule, and on its own run of your full year-by-year projection it did not rank ahead of what it would have replaced. The schedule above keeps its exact figures and stays exploratory.',
};

export function promotionComparabilityFrame(reason: ComparisonRefusal): string {
  return COMPARABILITY_FRAME[reason];
}

const COMPARABILITY_FRAME: Readonly<Record<ComparisonRefusal, string>> = {
  allocatedRankingNotComparable:
    'The run of the named schedule left open questions, so it could not be ranked against the others.',
  acaEvidenceNonActionable:
    'A marketplace premium tax credit could not be priced in one of the two runs, so their figures leave out different things.',
  horizonMismatch: 'The two runs do not cover the same years.',
  aggregateProjectionNotComparable:
    'The run of the exploratory schedule lacks figures that the comparison needs.',
  allocatedProjectionNotComparable:
    'The run of the named schedule lacks figures that the comparison needs.',
};

/** Marks a withheld schedule in the optimizer's table. */
export const RETIREMENT_ACTION_READINESS_VETO_ROW_NOTE =
  'calculated winner; withheld pending account allocation';

/** Says why a schedule is withheld: without named accounts, nobody can carry it out. */
export function retirementActionReadinessVetoExplanation(
  {
    vetoedWinnerSource,
    vetoedCandidateLabel,
  }: Pick<RetirementActionReadinessVeto, 'vetoedWinnerSource' | 'vetoedCandidateLabel'>,
  promotion: { readonly outcome: Outcome } | null = null,
): string {
  const source =
    vetoedWinnerSource === 'milp'
      ? "The solver's calculated schedule"
      : (vetoedCandidateLabel ?? 'The calculated candidate');
  const clause = promotionWithheldClause(promotion);
  return `${source} cleared the selected objective, but its aggregate conversions do not identify the owner, source IRA, and Roth destination. It remains diagnostic-only until those account identities are allocated.${clause === null ? '' : ` ${clause}`}`;
}

/** Says why no promoted schedule can be applied. Null if one can, or if promoting was not tried. */
export function promotionWithheldClause(
  promotion: { readonly outcome: Outcome } | null,
): string | null {
  return promotion && WITHHELD_CLAUSE[promotion.outcome];
}

const WITHHELD_CLAUSE: Readonly<Record<Outcome, string | null>> = {
  equivalent: null,
  repriced: null,
  notComparable:
    'Naming the people, source IRAs and Roth destinations produced a schedule your projection did not execute as written.',
  notPromoted:
    'The people, source IRAs and Roth destinations this schedule implies could not be named from what the plan records.',
  repricedNotRecommended:
    'Naming the people, source IRAs and Roth destinations produced a different schedule, and it did not rank ahead of what it would have replaced.',
};

/** Follows the name of a winner whose schedule was promoted. Empty for other winners. */
export function promotedWinnerLabelSuffix(promotion: { readonly outcome: Outcome } | null): string {
  if (promotion?.outcome === 'equivalent') return ' (named account schedule)';
  return promotion?.outcome === 'repriced'
    ? ' (named account schedule, priced on its own projection)'
    : '';
}
