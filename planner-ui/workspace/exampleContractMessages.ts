import type { ContractYears, PlanRepair } from '#engine/migration/planRepairs.ts';
import type { Plan } from '#engine/model/plan.ts';

type Repair<Kind extends PlanRepair['kind']> = Extract<PlanRepair, { kind: Kind }>;
type ExampleScenario = NonNullable<Repair<'exampleContractsLeftOut'>['scenario']>;

const GROWN =
  "each year's premium is that amount grown with healthcare inflation, worked out again on every run, including each simulated market in Monte Carlo.";
const EDITING =
  'Changing the premium now reprices the credit rather than removing it. Open Spending to see the premium.';

export function exampleContractsMessage(
  repair: Repair<'exampleContractsFollowPremiumField'>,
  { origin }: Plan,
): string {
  const years = repairYears(repair);
  if (repair.scenario !== undefined) {
    return `${scenarioLabel(repair.scenario)} wrote the example's premium tax credit details for ${years} as fixed amounts. Those years now follow the scenario's pre-65 premium, as the example itself does: ${GROWN} ${exampleRewriteEffect(repair, "the scenario's")}`;
  }
  return origin === 'example'
    ? `This copy of the library example was stored in this browser with its premium tax credit details for ${years} written in as fixed amounts. Those years now follow the example's pre-65 premium, as the library's current version does: ${GROWN} ${exampleRewriteEffect(repair, "the example's")} ${EDITING}`
    : `This plan was saved from a library example and carried the example's premium tax credit details for ${years}, with each year's Marketplace premium written in as a fixed amount. Those years now follow the plan's pre-65 premium instead, as the example itself does: ${GROWN} ${exampleRewriteEffect(repair, "the plan's")} ${EDITING}`;
}

export function exampleContractsLeftOutMessage(
  repair: Repair<'exampleContractsLeftOut'>,
  { origin }: Plan,
): string {
  const years = repairYears(repair);
  if (repair.scenario !== undefined) {
    return `${scenarioLabel(repair.scenario)} wrote the example's premium tax credit details for ${years}, and they no longer matched the scenario's pre-65 premium, so the planner was already leaving them out and counting no credit in those years. They have been removed from the scenario, and none of its figures change.`;
  }
  const copy =
    origin === 'example'
      ? 'This copy of the library example was stored in this browser with'
      : 'This plan was saved from a library example and carried';
  return `${copy} the example's premium tax credit details for ${years}, and they no longer matched the plan's pre-65 premium, so the planner was already leaving them out and counting no credit in those years. They have been removed, and none of the plan's figures change. The credit in those years is not counted until the planner has details for them.`;
}

export function exampleEnteredContractsMessage(
  repair: Repair<'exampleEnteredContractsNowPriced'>,
  { origin }: Plan,
): string {
  const years = repairYears(repair);
  const refused =
    "They did not match the example's pre-65 premium, so the planner was leaving them out and counting no credit in those years.";
  if (repair.scenario !== undefined) {
    return `${scenarioLabel(repair.scenario)} writes premium tax credit details for ${years} that were entered for it, not written by the example. ${refused} They are now priced as entered, so the scenario's figures change.`;
  }
  const copy =
    origin === 'example'
      ? 'This copy of the library example stored in this browser carries'
      : 'This plan was saved from a library example and carries';
  return `${copy} premium tax credit details for ${years} that were entered for it, not written by the example. ${refused} They are now priced as entered, so the credit in those years, and your plan's figures, change.`;
}

export function exampleEditedContractsMessage(
  repair: Repair<'exampleEditedContractsKept'>,
  { origin }: Plan,
): string {
  const years = repairYears(repair);
  const counted =
    'Monte Carlo now counts these details on every simulated market at their entered dollars, which can move the success rate.';
  if (repair.scenario !== undefined) {
    return `${scenarioLabel(repair.scenario)} writes premium tax credit details for ${years} that were changed by hand from the example's. They are kept as entered. The scenario's year-by-year figures stay the same. ${counted}`;
  }
  return origin === 'example'
    ? `This copy of the library example stored in this browser has premium tax credit details for ${years} that were changed by hand. They are kept as entered. The year-by-year figures stay the same. ${counted}`
    : `This plan came from a library example, and some of its premium tax credit details, for ${years}, were changed by hand. They are kept as entered. The year-by-year figures stay the same. ${counted}`;
}

/** Explains which figures change because the credit details now follow the premium field. */
function exampleRewriteEffect(
  { contractCount, previouslyLeftOut }: Repair<'exampleContractsFollowPremiumField'>,
  whose: string,
): string {
  const markets =
    'Monte Carlo now counts the credit on every simulated market wherever it can be priced, which can move the success rate.';
  if (previouslyLeftOut === undefined) {
    return `The year-by-year figures stay the same. ${markets}`;
  }
  if (previouslyLeftOut.contractCount === contractCount) {
    return `The planner had been leaving these details out, because the example's amounts no longer matched ${whose} inflation or state, so the credit is now counted where it can be priced, and the year-by-year figures of those years can change. ${markets}`;
  }
  return `The year-by-year figures stay the same except in ${repairYears(previouslyLeftOut)}, which the planner had been leaving out because the example's amounts no longer matched ${whose} inflation or state: the credit there is now counted where it can be priced, so those figures can change. ${markets}`;
}

/** "2027", "2027 to 2030" or, with gaps between them, "3 years from 2027 to 2030". */
function repairYears({ contractCount, firstYear, lastYear }: ContractYears): string {
  if (firstYear === lastYear) return String(firstYear);
  const isGapless = contractCount === lastYear - firstYear + 1;
  return `${isGapless ? '' : `${contractCount} years from `}${firstYear} to ${lastYear}`;
}

function scenarioLabel({ name }: ExampleScenario): string {
  return name.trim() === '' ? 'A scenario without a name' : `The scenario "${name}"`;
}
