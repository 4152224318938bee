import * as z from 'zod';
import type { Plan } from '#engine/model/plan.ts';

/** A household as its tax preparer has to know it, at the time when a memo was drafted. */
export const clientFactsSchema = z.object({
  planName: z.string(),
  people: z.array(z.object({ name: z.string(), dob: z.string() })),
  filingStatus: z.string(),
  filingState: z.string(),
  accounts: z.array(
    z.object({
      name: z.string(),
      type: z.string(),
      ownerPersonId: z.string().nullable(),
      balance: z.number().nullable(),
    }),
  ),
  assumptions: z.object({ inflationPct: z.number(), startYear: z.int() }),
  incomeSources: z.array(
    z.object({ type: z.string(), personId: z.string().nullable(), label: z.string().nullable() }),
  ),
});

export type CpaMemoClientFacts = z.output<typeof clientFactsSchema>;

export function buildCpaMemoClientFacts(
  { name: planName, household, accounts, assumptions, incomes }: Plan,
  startYear: number,
): CpaMemoClientFacts {
  return {
    planName,
    people: household.people.map(({ name, dob }) => ({ name, dob })),
    filingStatus: household.filingStatus,
    filingState: household.state,
    accounts: accounts.map((account) => ({
      name: account.name,
      type: account.type,
      ownerPersonId: account.ownerPersonId ?? null,
      balance: 'balance' in account ? account.balance : null,
    })),
    assumptions: { inflationPct: assumptions.inflationPct, startYear },
    incomeSources: incomes.map((income) => ({
      type: income.type,
      personId: 'personId' in income ? (income.personId ?? null) : null,
      label: 'label' in income ? (income.label ?? null) : null,
    })),
  };
}
