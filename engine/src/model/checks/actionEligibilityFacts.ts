/*
 * Checks the evidence that a plan may hold about its IRAs and about deducted contributions, both
 * within the three lists and against the accounts and people of the plan. Four checks run one
 * after the other and report through a shared callback that builds the path. Each reads the
 * records as given, even those that an earlier check refused, so one mistake can lead to issues in
 * several lists. Repeats are reported on all rows concerned, since nothing tells which one is
 * right.
 */
import { addCalendarMonths } from '../../params/civilDates.ts';
import type { RetirementActionEligibilityFacts } from '../actionEligibilityFacts.ts';
import type { AddIssue } from '../planIssue.ts';
import type { Plan } from '../planSchema.ts';
import { type PlanCheckContext, planCrossFieldContext } from './context.ts';
import { indexesBy, repeatedRows } from './repeats.ts';

/** Adds an issue about one member of one evidence record. */
type Refuse = (
  list: keyof RetirementActionEligibilityFacts,
  index: number,
  member: string,
  message: string,
) => void;

export function checkRetirementActionEligibilityFacts(
  plan: Plan,
  addIssue: AddIssue,
  context = planCrossFieldContext(plan),
): void {
  const facts = plan.retirementActionEligibilityFacts;
  // The facts are optional, and a plan without them has nothing to check here.
  if (facts === undefined) return;
  const refuse: Refuse = (list, index, member, message) => {
    addIssue(['retirementActionEligibilityFacts', list, index, member], message);
  };
  checkEvidenceIds(facts, refuse);
  checkIraClassifications(facts, refuse, context);
  checkSepSimpleActivities(facts, refuse);
  checkDeductibleContributions(facts, refuse, context);
}

/**
 * The constant type lets each name index the facts. The order also decides the order of the issues
 * for an id that occurs in several lists.
 */
const EVIDENCE_LISTS = [
  'iraClassifications',
  'sepSimpleActivities',
  'deductibleIraContributions',
] as const;

function checkEvidenceIds(facts: RetirementActionEligibilityFacts, refuse: Refuse): void {
  // Evidence ids must be unique across the three lists together, so the rows are joined, each with
  // its list and its index there for the path.
  const evidence = EVIDENCE_LISTS.flatMap((list) =>
    facts[list].map(({ evidenceId }, index) => ({ evidenceId, list, index })),
  );
  // Groups keep the order in which their ids first appear.
  for (const [id, rows] of Map.groupBy(evidence, ({ evidenceId }) => evidenceId)) {
    if (rows.length < 2) continue;
    for (const { list, index } of rows) {
      refuse(list, index, 'evidenceId', `duplicate eligibility evidence id "${id}"`);
    }
  }
}

function checkIraClassifications(
  { iraClassifications }: RetirementActionEligibilityFacts,
  refuse: Refuse,
  { accountById, accountIndexesById }: PlanCheckContext,
): void {
  const refuseSource = (index: number, message: string) => {
    refuse('iraClassifications', index, 'sourceAccountId', message);
  };
  // An account may be classified once only, even if the subtypes agree.
  const rowsBySource = indexesBy(iraClassifications, ({ sourceAccountId }) => sourceAccountId);
  for (const [id, index] of repeatedRows(rowsBySource)) {
    refuseSource(index, `duplicate IRA classification source "${id}"`);
  }
  for (const [index, { sourceAccountId: id }] of iraClassifications.entries()) {
    const source = accountById.get(id);
    // Counts the account rows with this id. None or several are refused here, so the facts below
    // are only read from a single row.
    if (accountIndexesById.get(id)?.length !== 1) {
      refuseSource(index, `IRA classification source "${id}" must resolve uniquely`);
    } else if (
      source?.type !== 'traditional' ||
      source.kind !== 'ira' ||
      source.ownerPersonId === null ||
      source.inherited !== undefined
    ) {
      refuseSource(index, 'IRA classification requires an owned non-inherited traditional IRA');
    }
  }
}

/**
 * Needs no plan context: the account is judged by its classifications alone, and whether it is a
 * suitable IRA is left to `checkIraClassifications`.
 */
function checkSepSimpleActivities(
  { iraClassifications, sepSimpleActivities }: RetirementActionEligibilityFacts,
  refuse: Refuse,
): void {
  const refuseSource = (index: number, message: string) => {
    refuse('sepSimpleActivities', index, 'sourceAccountId', message);
  };
  // Serializing the pair gives a key such as `["ira",2026]`, in which the id and the year cannot
  // run together.
  const rowsByKey = indexesBy(sepSimpleActivities, ({ sourceAccountId, actionTaxYear }) =>
    JSON.stringify([sourceAccountId, actionTaxYear]),
  );
  for (const [, index] of repeatedRows(rowsByKey)) {
    refuseSource(index, 'duplicate SEP/SIMPLE activity source and action tax year');
  }
  for (const [index, { sourceAccountId }] of sepSimpleActivities.entries()) {
    // Collects the subtypes of all classifications of the account, including refused ones.
    const subtypes = iraClassifications
      .filter((classification) => classification.sourceAccountId === sourceAccountId)
      .map(({ subtype }) => subtype);
    // No classification, two of them, or a single `traditional` one are all refused. One `sep`
    // passes, while `sep` and `simple` for the same account do not.
    if (subtypes.length !== 1 || subtypes[0] === 'traditional') {
      refuseSource(index, 'SEP/SIMPLE activity requires exactly one SEP or SIMPLE classification');
    }
  }
}

/**
 * 70½ years. Contributions that were deducted for earlier years do not reduce what a gift excludes
 * from income (IRC § 408(d)(8)(A)).
 */
const DONOR_THRESHOLD_MONTHS = 846;

function checkDeductibleContributions(
  { deductibleIraContributions }: RetirementActionEligibilityFacts,
  refuse: Refuse,
  { personById, personIndexesById }: PlanCheckContext,
): void {
  // One record per donor and tax year. The same donor may have records for other years.
  const rowsByKey = indexesBy(deductibleIraContributions, ({ donorPersonId, taxYear }) =>
    JSON.stringify([donorPersonId, taxYear]),
  );
  for (const [, index] of repeatedRows(rowsByKey)) {
    refuse(
      'deductibleIraContributions',
      index,
      'donorPersonId',
      'duplicate deductible IRA contribution donor and tax year',
    );
  }
  for (const [index, { donorPersonId, taxYear }] of deductibleIraContributions.entries()) {
    const donor = personById.get(donorPersonId);
    // An id that several people share is refused like an unknown one, because it does not settle
    // whose date of birth counts.
    if (donor === undefined || personIndexesById.get(donorPersonId)?.length !== 1) {
      refuse(
        'deductibleIraContributions',
        index,
        'donorPersonId',
        `deductible IRA contribution donor "${donorPersonId}" must resolve uniquely`,
      );
      // Without a single donor there is no date of birth to compare the year with.
      continue;
    }
    // For a birth on 1955-06-30, 846 months lead to December 2025, so 2025 is the first year that
    // passes.
    const threshold = addCalendarMonths(donor.dob, DONOR_THRESHOLD_MONTHS);
    // Only the years are compared, so the whole threshold year is accepted, even if the day falls
    // late in it. Null, as for a birth on February 30, refuses every year.
    if (threshold === null || taxYear < Number(threshold.slice(0, 4))) {
      refuse(
        'deductibleIraContributions',
        index,
        'taxYear',
        'deductible IRA contribution tax year precedes the donor age-70½ threshold year',
      );
    }
  }
}
