import * as z from 'zod';
import { stateForYear } from '#engine/model/household.ts';
import type { Plan } from '#engine/model/plan.ts';

/**
 * The id by which a memo's actions refer to a person or an account. An invalid id counts as absent,
 * so that the memo stays readable.
 */
const idSchema = z.string().optional().catch(undefined);

/**
 * The facts about a household that its tax preparer needs, as they were when the memo was drafted,
 * or imported as a draft. Stored memos may lack the ids and the charities.
 */
export const clientFactsSchema = z.object({
  planName: z.string(),
  people: z.array(z.object({ name: z.string(), dob: z.string(), id: idSchema })),
  filingStatus: z.string(),
  filingState: z.string(),
  accounts: z.array(
    z.object({
      name: z.string(),
      type: z.string(),
      ownerPersonId: z.string().nullable(),
      balance: z.number().nullable(),
      id: idSchema,
    }),
  ),
  assumptions: z.object({ inflationPct: z.number(), startYear: z.int() }),
  incomeSources: z.array(
    z.object({ type: z.string(), personId: z.string().nullable(), label: z.string().nullable() }),
  ),
  charities: z
    .array(z.object({ id: z.string(), name: z.string() }))
    .optional()
    .catch(undefined),
});

export type CpaMemoClientFacts = z.output<typeof clientFactsSchema>;

export function buildCpaMemoClientFacts(
  { name: planName, household, accounts, assumptions, incomes, strategies }: Plan,
  startYear: number,
): CpaMemoClientFacts {
  return {
    planName,
    people: household.people.map(({ name, dob, id }) => ({ name, dob, id })),
    filingStatus: household.filingStatus,
    filingState: stateForYear(household, startYear),
    accounts: accounts.map((account) => ({
      name: account.name,
      type: account.type,
      ownerPersonId: account.ownerPersonId ?? null,
      balance: 'balance' in account ? account.balance : null,
      id: account.id,
    })),
    assumptions: { inflationPct: assumptions.inflationPct, startYear },
    incomeSources: incomes.map((income) => ({
      type: income.type,
      personId: 'personId' in income ? (income.personId ?? null) : null,
      label: 'label' in income ? (income.label ?? null) : null,
    })),
    charities: charitiesOf(strategies),
  };
}

/** Returns each charity once, with the name that the first gift to it contains. */
export function charitiesOf({ retirementActions }: Plan['strategies']) {
  const gifts = retirementActions.filter((action) => action.kind === 'qcd');
  return [...Map.groupBy(gifts, ({ charity }) => charity.designationId)].map(([id, [first]]) => ({
    id,
    name: first?.charity.name ?? id,
  }));
}
