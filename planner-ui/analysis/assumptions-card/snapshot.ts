import { accountAllocation } from '#engine/markets/assetClasses.ts';
import { createEmptyPlan, type Plan } from '#engine/model/plan.ts';
import { PARAMETER_DATA_AS_OF } from '#engine/params/dataEdition.ts';
import { LATEST_PACK_YEAR } from '#engine/params/packForYear.ts';
import {
  projectedParametersFrom,
  projectedParametersSentence,
} from '#report-model/projectedParameterTexts.ts';
import type { AssumptionGroup } from './assumptionRows.ts';
import { accountsGroup, investableAccounts } from './groups/accounts.ts';
import { assetClassGroup } from './groups/assetClasses.ts';
import { economyGroup } from './groups/economy.ts';
import { lawTogglesGroup } from './groups/lawToggles.ts';
import { longevityGroup, type SavedQuestionnaireAges } from './groups/longevity.ts';
import { strategyGroup } from './groups/strategy.ts';
import { taxParametersGroup } from './groups/taxParameters.ts';

export type AssumptionsSnapshot = ReturnType<typeof buildAssumptionsSnapshot>;

/**
 * Collects what the assumptions card shows, and in `machine` the plan's own values for other tools.
 * The user can copy the snapshot as JSON, with the properties in the order in which they are
 * created here.
 */
export function buildAssumptionsSnapshot(
  plan: Plan,
  startYear: number,
  savedAges: SavedQuestionnaireAges = [],
) {
  const { name, assumptions, strategies } = plan;
  const { assumptions: defaults } = createEmptyPlan({ newId: () => 'defaults' });
  const groups: readonly (AssumptionGroup | null)[] = [
    economyGroup(plan, defaults),
    accountsGroup(plan, startYear),
    assetClassGroup(plan),
    longevityGroup(plan, savedAges),
    lawTogglesGroup(plan, defaults),
    strategyGroup(plan),
    taxParametersGroup(),
  ];
  return {
    planName: name,
    packYear: LATEST_PACK_YEAR,
    dataAsOf: PARAMETER_DATA_AS_OF,
    startYear,
    projectedParameters: projectedParametersFrom(startYear).map(
      ({ firstProjectedYear, label, projectedFromYear }) => ({
        fromYear: firstProjectedYear,
        figures: label,
        projectedFrom: projectedFromYear,
      }),
    ),
    projectedParametersNote: projectedParametersSentence(startYear, assumptions),
    groups: groups.flatMap((group) => (group?.rows.length ? group : [])),
    machine: {
      assumptions,
      household: householdFacts(plan),
      accounts: accountFacts(plan),
      strategies,
    },
  };
}

function householdFacts({ household }: Plan) {
  const { filingStatus, state, stateMoves, people } = household;
  return {
    filingStatus,
    state,
    stateMoves,
    people: people.map(({ name, dob, retirementAge, longevity }) => ({
      name,
      dob,
      retirementAge,
      planningAge: longevity.planningAge,
      longevitySource: longevity.source,
    })),
  };
}

function accountFacts(plan: Plan) {
  return investableAccounts(plan).map((account) => {
    const { name, type, balance, annualReturnPct } = account;
    return {
      name,
      type,
      balance,
      annualReturnPct,
      allocation: accountAllocation(account) ?? null,
    };
  });
}
