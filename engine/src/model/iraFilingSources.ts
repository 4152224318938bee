/*
 * Adds rules across the fields of a filing source on top of its structural schema. The source
 * passes through four independent checks over its year and dates, its account pool, its
 * contributions and its ids. They share no state and none stops at a fault, so one bad source can
 * report several issues, each with the path of the field at fault. The list of ids serves both the
 * collision check here and callers that compare a source with the rest of the plan.
 */
import {
  formatCivilDate,
  isCivilIsoDate,
  ordinaryFederalFilingDeadline,
} from '../params/civilDates.ts';
import { withRules } from './fieldKinds.ts';
import {
  type PlanOwnedNonRothIraAnnualFilingSourceRecord,
  planOwnedNonRothIraAnnualFilingSourceRecordStructuralSchema,
} from './iraFilingSourceRecord.ts';
import type { AddIssue, PlanPath } from './planIssue.ts';

type FilingSource = PlanOwnedNonRothIraAnnualFilingSourceRecord;

/**
 * An id that a filing source gives to a record or a piece of evidence, with its path in the filing
 * source.
 */
export interface IdentifierClaim {
  readonly value: string;
  readonly path: PlanPath;
}

const CONTRIBUTION_FACTS = 'nondeductibleContributionFacts';
const DEADLINE: PlanPath = [CONTRIBUTION_FACTS, 'deadlineAuthority'];
const CONTRIBUTIONS: PlanPath = [CONTRIBUTION_FACTS, 'contributions'];

/**
 * The rules see one source alone. Whether its key or ids clash with those of another source has to
 * be checked where the whole plan is at hand.
 */
export const persistedPlanOwnedNonRothIraAnnualFilingSourceRecordSchema = withRules(
  planOwnedNonRothIraAnnualFilingSourceRecordStructuralSchema,
  (source, addIssue) => {
    checkYear(source, addIssue);
    checkReviewedAccounts(source, addIssue);
    checkPostYearContributions(source, addIssue);
    checkIdentifiers(source, addIssue);
  },
);

/** The key of a filing source. A plan holds at most one filing source under a key. */
export function ownedNonRothIraAnnualFilingSourceKey({
  planId,
  ownerPersonId,
  taxYear,
}: Pick<FilingSource, 'planId' | 'ownerPersonId' | 'taxYear'>): string {
  // JSON keeps the borders between the parts: the ids "a,b" and "c" give another key than "a" and
  // "b,c", which a plain join with commas would confuse.
  return JSON.stringify([planId, ownerPersonId, taxYear]);
}

/**
 * The ids of a filing source. None of them may be in `retirementActionPlanReservedIdentifiers` or
 * in another filing source.
 */
export function planOwnedNonRothIraAnnualFilingSourceIdentifierClaims(
  source: FilingSource,
): IdentifierClaim[] {
  // The order decides which of two equal ids is reported: checkIdentifiers blames the later one.
  // The account ids of contributions are left out, because two contributions to one account would
  // then count as a collision.
  const { deadlineAuthority, contributions } = source.nondeductibleContributionFacts;
  return [
    { value: source.sourceRecordId, path: ['sourceRecordId'] },
    { value: source.sourceEvidenceId, path: ['sourceEvidenceId'] },
    { value: source.authority.sourceId, path: ['authority', 'sourceId'] },
    { value: source.openingBasis.sourceEvidenceId, path: ['openingBasis', 'sourceEvidenceId'] },
    { value: source.rolloverFacts.sourceEvidenceId, path: ['rolloverFacts', 'sourceEvidenceId'] },
    { value: deadlineAuthority.authoritySourceId, path: [...DEADLINE, 'authoritySourceId'] },
    ...contributions.flatMap(({ sourceRecordId, sourceEvidenceId }, index) => [
      { value: sourceRecordId, path: [...CONTRIBUTIONS, index, 'sourceRecordId'] },
      { value: sourceEvidenceId, path: [...CONTRIBUTIONS, index, 'sourceEvidenceId'] },
    ]),
  ];
}

// Dates are compared as texts, which sort as their days do.
function checkYear(source: FilingSource, addIssue: AddIssue): void {
  const { taxYear, authority, openingBasis, reviewedSourceAccountIds } = source;
  const { completedThroughDate, deadlineAuthority } = source.nondeductibleContributionFacts;
  const { deadlineDate, designatedTaxYear } = deadlineAuthority;
  const finalizedPath = ['authority', 'finalizedDate'];
  const completedThroughPath = [CONTRIBUTION_FACTS, 'completedThroughDate'];
  const deadlinePath = [...DEADLINE, 'deadlineDate'];

  // An unreal day does not end the check, so the comparisons below also run on such a text and may
  // add a second issue for the same field.
  checkRealDay(authority.finalizedDate, finalizedPath, addIssue);
  checkRealDay(completedThroughDate, completedThroughPath, addIssue);
  checkRealDay(deadlineDate, deadlinePath, addIssue);
  if (reviewedSourceAccountIds.length === 0) {
    addIssue(['reviewedSourceAccountIds'], 'reviewed IRA account pool must not be empty');
  }
  if (openingBasis.asOfDate !== formatCivilDate({ year: taxYear, month: 1, day: 1 })) {
    addIssue(
      ['openingBasis', 'asOfDate'],
      'opening basis must be evidenced on January 1 of the tax year',
    );
  }
  if (designatedTaxYear !== taxYear) {
    addIssue(
      [...DEADLINE, 'designatedTaxYear'],
      'contribution deadline must designate the source record tax year',
    );
  }
  // The deadline is recomputed from the tax year, so a stored date that is merely later, as under
  // an extension, is refused too.
  if (deadlineDate !== ordinaryFederalFilingDeadline(taxYear)) {
    addIssue(
      deadlinePath,
      'ordinary contribution deadline must exact-match the supported federal calendar',
    );
  }
  // Equality is required: an inventory that runs past the deadline fails just as one that stops
  // short of it.
  if (completedThroughDate !== deadlineDate) {
    addIssue(
      completedThroughPath,
      'contribution inventory must be complete through the authoritative deadline',
    );
  }
  // Finalizing on the day of the deadline itself passes.
  if (authority.finalizedDate < deadlineDate) {
    addIssue(
      finalizedPath,
      'source record cannot be finalized before the contribution window closes',
    );
  }
}

function checkReviewedAccounts(
  { reviewedSourceAccountIds }: FilingSource,
  addIssue: AddIssue,
): void {
  // The first use of an id is accepted and each repeat is reported at its own index: for a, b, a
  // the issue is at index 2.
  const reviewed = new Set<string>();
  for (const [index, id] of reviewedSourceAccountIds.entries()) {
    if (reviewed.has(id)) {
      addIssue(['reviewedSourceAccountIds', index], `duplicate reviewed IRA account id "${id}"`);
    }
    reviewed.add(id);
  }
}

function checkPostYearContributions(source: FilingSource, addIssue: AddIssue): void {
  const { taxYear, reviewedSourceAccountIds, nondeductibleContributionFacts } = source;
  const { contributions, deadlineAuthority } = nondeductibleContributionFacts;
  const yearEnd = formatCivilDate({ year: taxYear, month: 12, day: 31 });
  // Subtracted one by one, because a sum of cents could exceed `Number.MAX_SAFE_INTEGER`.
  let centsLeft = Number.MAX_SAFE_INTEGER;
  for (const [index, contribution] of contributions.entries()) {
    const { contributionDate, designatedTaxYear, sourceAccountId } = contribution;
    const path = [...CONTRIBUTIONS, index];
    checkRealDay(contributionDate, [...path, 'contributionDate'], addIssue);
    if (designatedTaxYear !== taxYear) {
      addIssue(
        [...path, 'designatedTaxYear'],
        'post-year contribution must designate the source record tax year',
      );
    }
    // With an empty pool each contribution fails here, in addition to the issue that checkYear
    // raises for the pool.
    if (!reviewedSourceAccountIds.includes(sourceAccountId)) {
      addIssue(
        [...path, 'sourceAccountId'],
        'post-year contribution account must belong to the reviewed IRA pool',
      );
    }
    // The window leaves out December 31 and includes the deadline. For tax year 2024 and a
    // deadline of 2025-04-15, 2025-01-01 and 2025-04-15 pass, while 2024-12-31 and 2025-04-16
    // fail.
    if (contributionDate <= yearEnd || contributionDate > deadlineAuthority.deadlineDate) {
      addIssue(
        [...path, 'contributionDate'],
        'post-year contribution must occur after December 31 through the deadline',
      );
    }
    centsLeft -= contribution.nondeductibleContributionAmount;
  }
  // A total equal to the limit leaves 0 and passes; one cent more leaves -1. The issue belongs to
  // the whole list, since no single contribution is at fault.
  if (centsLeft < 0) {
    addIssue(CONTRIBUTIONS, 'post-year contribution total exceeds exact safe-integer cents');
  }
}

function checkIdentifiers(source: FilingSource, addIssue: AddIssue): void {
  // Keeps the path of the first use only, so a third use of an id is also reported as colliding
  // with the first.
  const firstPaths = new Map<string, PlanPath>();
  for (const { value, path } of planOwnedNonRothIraAnnualFilingSourceIdentifierClaims(source)) {
    const firstPath = firstPaths.get(value);
    if (firstPath === undefined) firstPaths.set(value, path);
    else addIssue(path, `source identifier collides with ${firstPath.join('.')}`);
  }
}

/**
 * The comparisons of dates as texts rely on this form; a text in another form would not sort by
 * day.
 */
function checkRealDay(date: string, path: PlanPath, addIssue: AddIssue): void {
  if (!isCivilIsoDate(date)) addIssue(path, 'expected a real canonical civil date');
}
