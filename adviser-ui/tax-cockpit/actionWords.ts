import { charitiesOf } from '#archive-parser/records/taxRecords/cpaMemoClientFacts.ts';
import type { EvaluationAction } from '#engine/compare/taxStrategy/actionShape.ts';
import { joinNatural } from '#engine/foundation/yearLists.ts';
import type { Plan } from '#engine/model/plan.ts';
import { retirementActionReviewLabel } from '#planner-ui/editor/strategy/actionLists.ts';

/** The names of people, accounts and charities, which tax documents mention only by id. */
export interface NamesById {
  readonly people: ReadonlyMap<string, string>;
  readonly accounts: ReadonlyMap<string, string>;
  readonly charities: ReadonlyMap<string, string>;
}

type NamedAction = Pick<
  EvaluationAction,
  'kind' | 'personId' | 'destinationAccountId' | 'charityDesignationId'
> & {
  readonly sourceAllocations: readonly { readonly sourceAccountId: string }[];
};

/** An action in words that people understand. */
export interface ActionWords {
  /** "Roth conversion" */
  readonly what: string;
  /** Null if the action names no person. */
  readonly whose: string | null;
  readonly from: string;
  /** Null where the money goes to the household itself. */
  readonly to: string | null;
}

/**
 * Describes an action in words. A missing name is replaced by its id, so that two of them can still
 * be told apart.
 */
export function actionWords(action: NamedAction, names: NamesById): ActionWords {
  const { personId, sourceAllocations, destinationAccountId, charityDesignationId } = action;
  const sources = sourceAllocations.map(({ sourceAccountId: id }) => names.accounts.get(id) ?? id);
  return {
    what: retirementActionReviewLabel(action),
    whose: nameIn(names.people, personId),
    from: joinNatural(sources),
    to:
      nameIn(names.accounts, destinationAccountId) ?? nameIn(names.charities, charityDesignationId),
  };
}

function nameIn(names: ReadonlyMap<string, string>, id: string | null): string | null {
  return id === null ? null : (names.get(id) ?? id);
}

/** "Martin, from Rollover IRA to Roth IRA" */
export function whoseAndWay({ whose, from, to }: ActionWords): string {
  const way = to === null ? `from ${from}` : `from ${from} to ${to}`;
  return whose === null ? way : `${whose}, ${way}`;
}

export const namesInPlan = ({ household, accounts, strategies }: Plan): NamesById =>
  namesById({ people: household.people, accounts, charities: charitiesOf(strategies) });

interface Named {
  readonly id?: string | undefined;
  readonly name: string;
}

/** Collects names by id. Some memos were sealed without ids, and their entries are left out. */
export function namesById({
  people,
  accounts,
  charities = [],
}: {
  readonly people: readonly Named[];
  readonly accounts: readonly Named[];
  readonly charities?: readonly Named[] | undefined;
}): NamesById {
  const byId = (all: readonly Named[]) =>
    new Map(all.flatMap(({ id, name }) => (id === undefined ? [] : [[id, name] as const])));
  return { people: byId(people), accounts: byId(accounts), charities: byId(charities) };
}
