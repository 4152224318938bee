import type { Account } from '../accounts.ts';
import type { AddIssue } from '../planIssue.ts';
import type { Plan } from '../planSchema.ts';

/**
 * Inherited IRAs of one type that one payee has from one decedent are distributed as one pool. So
 * their accounts must agree on the facts about the death and the beneficiary.
 */
export function checkInheritedIraAggregationFacts(
  { accounts, household }: Plan,
  addIssue: AddIssue,
): void {
  const firstPersonId = household.people[0]?.id ?? null;
  const inherited = accounts.flatMap((account, index) => {
    const facts = poolFacts(account);
    if (facts === null) return [];
    const payee = account.ownerPersonId ?? firstPersonId;
    const pool = JSON.stringify([payee, facts.decedentId, account.type]);
    return { index, pool, story: facts.story };
  });
  for (const members of Map.groupBy(inherited, ({ pool }) => pool).values()) {
    const stories = Map.groupBy(members, ({ story }) => story);
    if (stories.size < 2) continue;
    for (const { index } of [...stories.values()].flat()) {
      addIssue(
        ['accounts', index, 'inherited', 'decedentId'],
        'inherited IRAs in the same payee/decedent/type aggregation pool must carry consistent death and beneficiary schedule facts',
      );
    }
  }
}

function poolFacts(account: Account): { decedentId: string; story: string } | null {
  if (account.type !== 'traditional' && account.type !== 'roth') return null;
  if (account.kind !== 'ira' || account.inherited?.decedentId === undefined) return null;
  const { decedentId, ownerDeathYear, decedentHadStartedRmds, beneficiary } = account.inherited;
  // `beneficiary.provenance` is not compared, because the same facts may come from different
  // documents.
  const schedule = beneficiary && { ...beneficiary, provenance: undefined };
  // Members of a parsed record stand in one order, so equal facts give equal texts.
  const story = JSON.stringify([ownerDeathYear, decedentHadStartedRmds, schedule]);
  return { decedentId, story };
}
