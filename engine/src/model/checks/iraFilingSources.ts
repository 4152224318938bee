/*
 * Judges filing source records in three passes: each record against the plan, then records with
 * the same key against each other, then the identifiers of all records together. The last pass
 * needs the complete list, since an identifier may be repeated across records or be one that the
 * plan reserves.
 */
import {
  ownedNonRothIraAnnualFilingSourceKey,
  planOwnedNonRothIraAnnualFilingSourceIdentifierClaims,
} from '../iraFilingSources.ts';
import { retirementActionPlanReservedIdentifiers } from '../planIdentity.ts';
import type { AddIssue, PlanPath } from '../planIssue.ts';
import type { Plan } from '../planSchema.ts';
import { planCrossFieldContext } from './context.ts';
import { indexesBy, repeatedRows } from './repeats.ts';

/**
 * Checks that each filing source belongs to this plan and one of its people, and covers exactly
 * this person's traditional IRAs, without inherited ones.
 */
export function checkRetirementActionAnnualTaxFacts(
  plan: Plan,
  addIssue: AddIssue,
  { personIndexesById } = planCrossFieldContext(plan),
): void {
  const records = plan.retirementActionAnnualTaxFacts?.ownedNonRothIraAnnualFilingSourceRecords;
  if (records === undefined) return;
  const pathOf = (index: number): PlanPath => [
    'retirementActionAnnualTaxFacts',
    'ownedNonRothIraAnnualFilingSourceRecords',
    index,
  ];

  for (const [index, record] of records.entries()) {
    if (record.planId !== plan.id) {
      addIssue(
        [...pathOf(index), 'planId'],
        'annual filing source record must bind the containing Plan id',
      );
    }
    // Refuses an unknown owner, for whom the lookup gives undefined, as well as an id that several
    // people carry.
    if (personIndexesById.get(record.ownerPersonId)?.length !== 1) {
      addIssue(
        [...pathOf(index), 'ownerPersonId'],
        'annual filing source owner must resolve uniquely in the Plan',
      );
    }
    const pool = ownedIraIds(plan, record.ownerPersonId);
    // The test for an empty pool is needed because a record that lists no accounts would otherwise
    // match an owner without IRAs.
    if (pool.length === 0 || !sameIds(pool, record.reviewedSourceAccountIds)) {
      addIssue(
        [...pathOf(index), 'reviewedSourceAccountIds'],
        'annual filing source must review the exact current owner-wide IRA pool',
      );
    }
  }
  for (const [, index] of repeatedRows(indexesBy(records, ownedNonRothIraAnnualFilingSourceKey))) {
    addIssue(pathOf(index), 'duplicate annual filing source Plan, owner, and tax year');
  }

  // The claims come with paths relative to their record, so the path of the row is put before them
  // to make them valid for the plan.
  const claims = records.flatMap((record, index) =>
    planOwnedNonRothIraAnnualFilingSourceIdentifierClaims(record).map(({ value, path }) => ({
      value,
      path: [...pathOf(index), ...path],
    })),
  );
  const reserved = retirementActionPlanReservedIdentifiers(plan);
  for (const [id, claimants] of Map.groupBy(claims, ({ value }) => value)) {
    // One claim is enough for an issue if the plan reserves the identifier; otherwise it takes
    // two. If both hold, the message names the collision with the plan.
    if (claimants.length < 2 && !reserved.has(id)) continue;
    const message = reserved.has(id)
      ? `annual filing source identifier "${id}" collides with the Plan identity namespace`
      : `duplicate annual filing source identifier "${id}"`;
    for (const { path } of claimants) addIssue(path, message);
  }
}

/**
 * An account without an owner belongs to no pool here, because the ids must be equal.
 */
function ownedIraIds({ accounts }: Plan, ownerPersonId: string): string[] {
  return accounts
    .filter(
      (account) =>
        account.type === 'traditional' &&
        account.kind === 'ira' &&
        account.inherited === undefined &&
        account.ownerPersonId === ownerPersonId,
    )
    .map(({ id }) => id);
}

/**
 * Compares sorted copies, so order does not matter and the lists in the plan stay as they are.
 * Repeats do matter: 'ira' listed twice differs in length from a pool with one 'ira'.
 */
function sameIds(some: readonly string[], others: readonly string[]): boolean {
  const sorted = others.toSorted();
  return (
    some.length === others.length && some.toSorted().every((id, index) => id === sorted[index])
  );
}
