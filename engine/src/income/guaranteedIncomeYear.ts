import { guaranteedIncomeOwnerId } from '../model/accountIdentity.ts';
import type { Account } from '../model/accounts.ts';
import type { Annuity, Pension } from '../model/guaranteedIncome.ts';
import { dobYear, type Person } from '../model/household.ts';
import type { ParameterPack } from '../params/lawPack.ts';

/** The household and its accounts in one year. */
export interface GuaranteedIncomeYear {
  readonly year: number;
  readonly accounts: readonly Account[];
  readonly people: readonly Person[];
  readonly peopleStates: readonly (Omit<Payee, 'person'> & { readonly personId: string })[];
  readonly anyAlive: boolean;
  /** The age that a person attains in the year of death. */
  readonly lifeAgeOf: (person: Person) => number;
  readonly pack: ParameterPack;
}

/** A person whom a pension or an annuity can pay. */
export interface Payee {
  readonly person: Person;
  readonly ageAttained: number;
  readonly alive: boolean;
}

export interface IncomeLives {
  readonly owner: Payee;
  /** The other person of the household. */
  readonly other: Payee | undefined;
  /** The year in which the payments begin. */
  readonly startYear: number;
}

/** The people on whose lives a pension or an annuity depends. */
export function incomeLives(
  account: Pension | Annuity,
  { people, peopleStates }: GuaranteedIncomeYear,
): IncomeLives {
  const ownerId = guaranteedIncomeOwnerId(account);
  const payees = people.map((person): Payee => {
    const state = peopleStates.find(({ personId }) => personId === person.id);
    return { person, ageAttained: state?.ageAttained ?? 0, alive: state?.alive ?? false };
  });
  const owner = payees.find(({ person }) => person.id === ownerId);
  if (owner === undefined) {
    throw new Error(`${account.type} "${account.id}" names an owner who is not in the household`);
  }
  return {
    owner,
    other: payees.find((payee) => payee !== owner),
    startYear: firstPaymentYear(account, owner.person),
  };
}

/** The year of the start age. An annuity that is bought later pays from its purchase on. */
export function firstPaymentYear(
  account: Readonly<Pension | Annuity>,
  { dob }: Readonly<Pick<Person, 'dob'>>,
): number {
  const startYear = dobYear(dob) + account.startAge;
  return account.type === 'annuity' && account.purchase !== undefined
    ? Math.max(startYear, account.purchase.year)
    : startYear;
}

/** The last year in which the owner can still decide for a lump sum or buy an annuity. */
export function ownersLastYear(
  account: Readonly<Pension | Annuity>,
  { people, lifeAgeOf }: Pick<GuaranteedIncomeYear, 'people' | 'lifeAgeOf'>,
): number {
  const owner = people.find(({ id }) => id === guaranteedIncomeOwnerId(account));
  return owner === undefined ? Number.POSITIVE_INFINITY : dobYear(owner.dob) + lifeAgeOf(owner);
}

/**
 * What a pension or annuity pays in a year while its owner lives. The first year counts twelve
 * months, too.
 */
export function fullAnnualPayment(
  { monthlyAmount, colaPct }: Readonly<Pension | Annuity>,
  yearsSinceStart: number,
): number {
  return monthlyAmount * 12 * (1 + colaPct / 100) ** yearsSinceStart;
}
