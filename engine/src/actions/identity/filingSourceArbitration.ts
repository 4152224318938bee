/*
 * Gathers the ids claimed by the annual filing sources of a plan and looks for two kinds of clash:
 * the same source key on two records, and the same id claimed twice. Both searches run over the
 * whole list before anything is returned, so a rejection names all clashing records. The result is
 * deeply frozen, and its lists are sorted so that their order does not hang on the order of the
 * checks.
 */
import { compareCodeUnits } from '../../foundation/codeUnitOrder.ts';
import { deepFreeze } from '../../foundation/plainData.ts';
import {
  ownedNonRothIraAnnualFilingSourceKey,
  planOwnedNonRothIraAnnualFilingSourceIdentifierClaims,
} from '../../model/iraFilingSources.ts';
import type { Plan } from '../../model/planSchema.ts';

/** The ids that a plan's filing sources claim, or why none of them can be relied on. */
export type FilingSourceReservation =
  | { readonly status: 'rejected'; readonly issues: readonly FilingSourceIssue[] }
  | { readonly status: 'reserved'; readonly identifiers: readonly string[] };

interface FilingSourceIssue {
  readonly kind: 'duplicateOwnerYearSource' | 'duplicateSourceIdentifier';
  readonly detail: string;
  readonly sourceOrigin: 'plan';
  /**
   * The position in the plan's own list, which stays the same when the issues are sorted.
   */
  readonly sourceIndex: number;
  readonly sourceKey: string;
  readonly identifier?: string;
}

/**
 * Collects the ids of the plan's filing sources, which prove the basis of an owner's IRAs in a tax
 * year. If two sources clash, it rejects all of them, because nothing tells which one is right.
 */
export function reservePlanOwnedNonRothIraAnnualFilingSourceIdentifiers({
  retirementActionAnnualTaxFacts: facts,
}: Plan): FilingSourceReservation {
  // A plan without such facts gives an empty list, and so a reservation without ids rather than a
  // rejection.
  const records = facts?.ownedNonRothIraAnnualFilingSourceRecords ?? [];
  const sources = records.map((record, index) => ({
    place: {
      sourceOrigin: 'plan',
      sourceIndex: index,
      sourceKey: ownedNonRothIraAnnualFilingSourceKey(record),
    } as const,
    identifiers: planOwnedNonRothIraAnnualFilingSourceIdentifierClaims(record).map(
      ({ value }) => value,
    ),
  }));
  // Claims of all records go into one list, so an id used twice within one record clashes just as
  // one shared by two records does.
  const claims = sources.flatMap(({ place, identifiers }) =>
    identifiers.map((identifier) => ({ place, identifier })),
  );
  const issues: FilingSourceIssue[] = [
    ...repeated(sources, ({ place }) => place.sourceKey).map(({ place }) => ({
      kind: 'duplicateOwnerYearSource' as const,
      detail:
        'duplicate annual filing source Plan, owner, and tax year is rejected without precedence',
      ...place,
    })),
    ...repeated(claims, ({ identifier }) => identifier).map(({ place, identifier }) => ({
      kind: 'duplicateSourceIdentifier' as const,
      detail: 'duplicate annual filing source identifier is rejected without precedence',
      ...place,
      identifier,
    })),
  ];
  return deepFreeze(
    issues.length > 0
      ? { status: 'rejected', issues: issues.sort(compareIssues) }
      : { status: 'reserved', identifiers: claims.map(({ identifier }) => identifier).sort() },
  );
}

/**
 * Returns every row of a group, including the first. Of the years 2024, 2023 and 2024 for one
 * owner, it returns the first and third record.
 */
function repeated<Row>(rows: readonly Row[], keyOf: (row: Row) => string): Row[] {
  return [...Map.groupBy(rows, keyOf).values()].filter((group) => group.length > 1).flat();
}

function compareIssues(a: FilingSourceIssue, b: FilingSourceIssue): number {
  // Each comparison counts only if those before it gave 0. The source key comes first, so the
  // issues of one owner and year stay together.
  return (
    compareCodeUnits(a.sourceKey, b.sourceKey) ||
    a.sourceIndex - b.sourceIndex ||
    compareCodeUnits(a.kind, b.kind) ||
    compareCodeUnits(a.identifier ?? '', b.identifier ?? '')
  );
}
