/*
 * Measures what it costs to open a large plan. `largePlan` builds one at a given version, and the
 * benches parse it alone, open it when it is current, and open it from version 1.
 */
import { parsePlan } from '../model/parsePlan.ts';
import { samplePlan } from '../model/testing/samplePlan.ts';
import { migratePlanToCurrent } from './migratePlan.ts';
import { storedScenario } from './testing/storedPlan.ts';

/** Three times the sample's accounts, and ten scenarios that replace them all. */
function largePlan(schemaVersion: number) {
  const plan = samplePlan();
  // The suffix keeps the three copies of an account from sharing an id.
  const accounts = ['a', 'b', 'c'].flatMap((copy) =>
    plan.accounts.map((account) => ({ ...account, id: `${account.id} ${copy}` })),
  );
  const operation = {
    op: 'set',
    path: '/accounts',
    before: { present: true, value: accounts },
    value: accounts.slice(1),
  };
  const scenarios = Array.from({ length: 10 }, () => storedScenario(schemaVersion, [operation]));
  return { ...plan, schemaVersion, accounts, scenarios };
}

/**
 * Both plans are built once, outside the benches, so that building them is not measured.
 */
const current = largePlan(7);
const oldest = largePlan(1);

export const benches = {
  'a current plan parsed, without its migration': () => parsePlan(current),
  'a current plan opened': () => migratePlanToCurrent(current),
  'a plan of the first version opened': () => migratePlanToCurrent(oldest),
};
