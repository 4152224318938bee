import * as z from 'zod';
import type { Plan } from '#engine/model/plan.ts';

/** Names what a memo's actions name by id alone. Whatever else stands there refuses no memo. */
const idSchema = z.string().optional().catch(undefined);

/**
 * A household as its tax preparer has to know it, at the time when a memo was drafted. Not every memo
 * of another library has ids.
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
    filingState: household.state,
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

/** Each once, as the first gift to it names it. */
export function charitiesOf({ retirementActions }: Plan['strategies']) {
  const gifts = retirementActions.filter((action) => action.kind === 'qcd');
  return [...Map.groupBy(gifts, ({ charity }) => charity.designationId)].map(([id, [first]]) => ({
    id,
    name: first?.charity.name ?? id,
  }));
}
