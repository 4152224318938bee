import { canonicalScenarioJson } from '../../scenarios/canonicalJson.ts';
import type { Account } from '../accounts.ts';
import type { AddIssue } from '../planIssue.ts';
import type { Plan } from '../planSchema.ts';

/**
 * Inherited IRAs of one payee from one decedent are distributed as one pool, so their accounts must
 * tell the same story of the death and the beneficiary.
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
    return {
      index,
      pool: JSON.stringify([payee, facts.decedentId, account.type]),
      story: facts.story,
    };
  });
  for (const pool of Map.groupBy(inherited, (account) => account.pool).values()) {
    const stories = Map.groupBy(pool, ({ story }) => story);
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
  // Two assertions of the same facts may come from different papers.
  const { provenance: _, ...beneficiaryFacts } = beneficiary ?? {};
  const story = canonicalScenarioJson({
    ownerDeathYear,
    decedentHadStartedRmds,
    beneficiary: beneficiary === undefined ? undefined : beneficiaryFacts,
  });
  return { decedentId, story };
}
