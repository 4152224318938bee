import { classifyInheritedAccounts } from '../../ira/inherited/inheritedClasses.ts';
import { ownedIraFundedAnnuityContracts } from '../../ira/sourceSeries/annuityContracts.ts';
import { isInheritedBySpouse } from '../../ira/spousalElection/inheritedAccountElection.ts';
import { resolveAssetClassParams } from '../../markets/assetClasses.ts';
import { ASSET_CLASS_IDS } from '../../model/accountCommon.ts';
import type { Account } from '../../model/accounts.ts';
import { canonicalPeopleOrder, householdPlanningHorizonYear } from '../../model/household.ts';
import type { Plan } from '../../model/planSchema.ts';
import { resolveStreamPiaMonthly } from '../../socialSecurity/streamPia.ts';
import type { AnnualLogicalBalanceLedger } from '../annualPass/ledger/logicalBalanceLedger.ts';
import type { InheritedBySpouse, RunFacts } from '../annualPass/yearFacts.ts';
import { createGoalScheduler, toSchedulableGoal } from '../goalScheduler.ts';
import { pricesOfRun } from './prices.ts';
import type { SimulateOptions } from './simulateOptions.ts';

/** Works out the facts that the years of a run share. */
export function createRunFacts(
  plan: Plan,
  options: SimulateOptions,
  ledger: AnnualLogicalBalanceLedger,
): RunFacts {
  const { startYear, market, deathAgeByPersonId = {} } = options;
  const { people } = plan.household;
  const [primary] = people;
  if (primary === undefined) throw new Error('a plan has no people');
  const endYear = options.horizonEndYear ?? householdPlanningHorizonYear(plan);
  const balances = ledger.groups;
  return {
    ...ownershipFacts(plan, startYear),
    startYear,
    endYear,
    annualIdKeyedBalances: balances,
    balanceById: ledger.byId,
    personById: new Map(people.map((person) => [person.id, person])),
    primary,
    canonicalPeople: canonicalPeopleOrder(people),
    lifeAgeOf: ({ id, longevity }) => deathAgeByPersonId[id] ?? longevity.planningAge,
    taxCalculator: options.taxCalculator,
    ...pricesOfRun(plan.assumptions, startYear, endYear, market),
    returnShockAt: (year) => market?.returnShockPct[year - startYear] ?? 0,
    classShockAt: (year, classIndex) => {
      const id = ASSET_CLASS_IDS[classIndex];
      return (id && market?.classReturnShockPct?.[id][year - startYear]) ?? 0;
    },
    classParams: resolveAssetClassParams(plan.assumptions.assetClassParams),
    goalScheduler: goalSchedulerOf(plan),
    additionalBracketFill: options.additionalBracketFill,
    convertsOnlyIras: options.convertsOnlyIras ?? false,
    estimatesIraBasis: options.estimatesIraBasis ?? false,
    annualCounterfactual: options.annualCounterfactual,
    isOptimizerProbeWanted: options.captureOptimizerInputs !== undefined,
    rmdFirstYearDeferrals: options.rmdFirstYearDeferrals ?? [],
    resolvedPiaByStreamId: resolvedPias(plan, startYear),
    surplusDepositTarget:
      balances.find(({ account }) => account.type === 'cash') ??
      balances.find(({ account }) => account.type === 'taxable') ??
      null,
    leftByLateSpouse: new Set(),
  };
}

/**
 * The plan, with the facts that depend on who owns its accounts. They are computed again after a
 * spouse's death.
 */
export function ownershipFacts(
  plan: Plan,
  startYear: number,
): Pick<
  RunFacts,
  | 'plan'
  | 'inheritedClasses'
  | 'inheritedBySpouse'
  | 'retirementActionsByYear'
  | 'annuityStagingCandidates'
  | 'annuityContractPoolOwner'
> {
  const { accounts, household, strategies } = plan;
  const annuityStagingCandidates = ownedIraFundedAnnuityContracts(plan);
  return {
    plan,
    inheritedClasses: classifyInheritedAccounts(accounts, household.people[0]?.id ?? '', startYear),
    inheritedBySpouse: inheritedBySpouse(accounts),
    retirementActionsByYear: Map.groupBy(strategies.retirementActions, ({ year }) => year),
    annuityStagingCandidates,
    annuityContractPoolOwner: new Map(
      annuityStagingCandidates.map(({ contract, ownerPersonId }) => [contract.id, ownerPersonId]),
    ),
  };
}

function inheritedBySpouse(accounts: readonly Account[]): readonly InheritedBySpouse[] {
  return accounts.flatMap((account) => {
    if (account.type !== 'traditional' && account.type !== 'roth') return [];
    const { inherited } = account;
    return inherited && isInheritedBySpouse(account) ? { account, inherited } : [];
  });
}

/**
 * Undefined if the `flexibility` of every goal is `fixed`: each goal is then paid in its year, and
 * no scheduler is needed.
 */
function goalSchedulerOf({ expenses }: Plan): RunFacts['goalScheduler'] {
  const goals = expenses.oneTimeGoals.map(toSchedulableGoal);
  const areFixed = goals.every(({ flexibility }) => flexibility === 'fixed');
  return areFixed ? undefined : createGoalScheduler(goals);
}

/** The PIA of each Social Security stream that has one, in dollars of the plan's first year. */
export function resolvedPias(
  { incomes, household, assumptions }: Plan,
  startYear: number,
): ReadonlyMap<string, number> {
  const { ssCola, inflationPct } = assumptions;
  const asOf = {
    startYear,
    colaAssumptionPct: ssCola.mode === 'fixed' ? ssCola.annualPct : inflationPct,
  };
  const pias = new Map<string, number>();
  for (const income of incomes) {
    if (income.type !== 'socialSecurity') continue;
    const person = household.people.find(({ id }) => id === income.personId);
    const resolved = person && resolveStreamPiaMonthly(income, person, asOf);
    if (resolved && 'piaMonthly' in resolved) pias.set(income.id, resolved.piaMonthly);
  }
  return pias;
}
