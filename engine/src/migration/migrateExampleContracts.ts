import { isPlainRecord, type JsonRecord } from '../foundation/jsonValues.ts';
import { migrateScenarioExampleContracts } from './migrateExampleScenarios.ts';
import type { ContractYears, PlanRepair } from './planRepairs.ts';
import {
  type ContractSort,
  exampleContextOf,
  migrateExampleHealthcare,
} from './sortExampleContracts.ts';
import { withMember } from './storedScenarios.ts';

/**
 * Migrates the marketplace contracts of a plan from version 5 to 6, if the plan came from a library
 * example. Contracts that the example wrote follow the plan's premium field from now on, or are
 * removed if they no longer match the plan. Contracts that the user entered or edited stay, unless
 * they look like those of the example.
 */
export function exampleMigration(document: JsonRecord): {
  readonly doc: JsonRecord;
  readonly repairs: readonly PlanRepair[];
} {
  const { exampleSourceId, expenses } = document;
  const context = typeof exampleSourceId === 'string' ? exampleContextOf(document) : null;
  if (typeof exampleSourceId !== 'string' || context === null || !isPlainRecord(expenses)) {
    return { doc: document, repairs: [] };
  }
  const base = migrateExampleHealthcare(context.healthcare, context, false);
  const variants = migrateScenarioExampleContracts(document, context, base.healthcare);
  const newExpenses = withMember(expenses, 'healthcare', base.healthcare);
  return {
    doc: withMember(withMember(document, 'expenses', newExpenses), 'scenarios', variants.scenarios),
    repairs: [
      ...repairsOf(base.sorted, exampleSourceId),
      ...variants.facts.flatMap(({ id, name, sorted }) =>
        repairsOf(sorted, exampleSourceId, { id, name }),
      ),
    ],
  };
}

function repairsOf(
  sorted: ContractSort,
  exampleSourceId: string,
  scenario?: { readonly id: string; readonly name: string },
): PlanRepair[] {
  const ofScenario = scenario === undefined ? {} : { scenario };
  const leftOut = contractYears(sorted.rewrittenLeftOutYears);
  const previouslyLeftOut = leftOut === null ? {} : { previouslyLeftOut: leftOut };
  const kinds = [
    ['exampleContractsFollowPremiumField', sorted.rewrittenYears, previouslyLeftOut],
    ['exampleContractsLeftOut', sorted.removedYears, {}],
    ['exampleEnteredContractsNowPriced', sorted.nowPricedYears, {}],
    ['exampleEditedContractsKept', sorted.keptEditedYears, {}],
  ] as const;
  return kinds.flatMap(([kind, list, details]) => {
    const years = contractYears(list);
    return years === null ? [] : [{ kind, exampleSourceId, ...years, ...details, ...ofScenario }];
  });
}

function contractYears(years: readonly number[]): ContractYears | null {
  const [firstYear] = years;
  const lastYear = years.at(-1);
  if (firstYear === undefined || lastYear === undefined) return null;
  return { contractCount: years.length, firstYear, lastYear };
}
