import { duplicateAccountIdentityFacts } from '../../../model/accountIdentity.ts';
import type { BalanceAccount } from '../../../model/balanceAccounts.ts';
import type { BalanceRow } from '../passState.ts';

/** The accounts of a run, one for each id. Several rows of the plan can make up one account. */
export interface AnnualLogicalBalanceLedger {
  /** In the order of their first rows. */
  readonly groups: readonly AnnualLogicalBalanceGroup[];
  readonly byId: ReadonlyMap<string, AnnualLogicalBalanceGroup>;
}

export function createAnnualLogicalBalanceLedger(
  rows: readonly BalanceRow[],
): AnnualLogicalBalanceLedger {
  const rowsById = Map.groupBy(rows, ({ account }) => account.id);
  const groups = [...rowsById].map(([id, ofId]) => new AnnualLogicalBalanceGroup(id, ofId));
  return { groups, byId: new Map(groups.map((group) => [group.id, group])) };
}

/**
 * One account, with one balance and one cost basis for all its rows. A new value is divided among
 * the rows in proportion to what each of them held. A phase may treat the account like any other
 * balance row.
 */
export class AnnualLogicalBalanceGroup implements BalanceRow {
  readonly id: string;
  /** The account as its last row states it. */
  account: BalanceAccount;
  readonly #rows: readonly BalanceRow[];
  readonly #balance: AggregateFigure;
  readonly #costBasis: AggregateFigure;

  constructor(id: string, rows: readonly BalanceRow[]) {
    const selected = rows.at(-1);
    if (selected === undefined) throw new Error('logical balance group requires a member');
    const identity = duplicateAccountIdentityFacts(selected.account);
    for (const { account, balance, costBasis } of rows) {
      const facts = duplicateAccountIdentityFacts(account);
      if (account.id !== id || facts.some((fact, index) => fact !== identity[index])) {
        throw new Error(`incompatible physical rows for account id "${id}"`);
      }
      requireAmount(balance, 'balance', id);
      requireAmount(costBasis, 'cost basis', id);
    }
    this.id = id;
    this.account = selected.account;
    this.#rows = rows;
    this.#balance = new AggregateFigure(rows, 'balance');
    this.#costBasis = new AggregateFigure(rows, 'costBasis');
  }

  get balance(): number {
    return this.#balance.read();
  }
  set balance(closing: number) {
    this.#balance.write(requireAmount(closing, 'closing balance', this.id));
  }

  get costBasis(): number {
    return this.#costBasis.read();
  }
  set costBasis(closing: number) {
    this.#costBasis.write(requireAmount(closing, 'closing cost basis', this.id));
  }

  debit(amount: number): void {
    const { balance } = this;
    if (requireAmount(amount, 'debit', this.id) > balance) {
      throw new Error(`debit exceeds aggregate capacity for account id "${this.id}"`);
    }
    this.balance = balance - amount;
  }

  credit(amount: number): void {
    this.balance += requireAmount(amount, 'credit', this.id);
  }

  /** How many rows of the plan make up the account. */
  get rowCount(): number {
    return this.#rows.length;
  }
}

/** The balance or cost basis of an account, divided among its rows. */
class AggregateFigure {
  readonly #rows: readonly BalanceRow[];
  readonly #member: 'balance' | 'costBasis';
  /** The total that was written last, and how it was divided among the rows. */
  #written = { total: 0, shares: [] as readonly number[] };

  constructor(rows: readonly BalanceRow[], member: 'balance' | 'costBasis') {
    this.#rows = rows;
    this.#member = member;
  }

  /**
   * Returns the total that was written last, because the sum of the rows can differ from it in the
   * last digit. If a row has changed since, returns the sum.
   */
  read(): number {
    const [only, ...others] = this.#rows;
    if (only !== undefined && others.length === 0) return only[this.#member];
    const values = this.#rows.map((row) => row[this.#member]);
    const { total, shares } = this.#written;
    const isAsWritten =
      shares.length > 0 && values.every((value, index) => value === shares[index]);
    return isAsWritten ? total : values.reduce((sum, value) => sum + value, 0);
  }

  write(total: number): void {
    const shares = sharesProRata(
      total,
      this.read(),
      this.#rows.map((row) => row[this.#member]),
    );
    for (const [index, row] of this.#rows.entries()) row[this.#member] = shares[index] ?? 0;
    this.#written = { total, shares };
  }
}

/**
 * Splits a closing total by what each row held. The last row that held something takes the
 * remainder, and an account that held nothing fills its last row.
 */
function sharesProRata(closing: number, opening: number, values: readonly number[]): number[] {
  if (values.length === 1) return [closing];
  const residual = opening === 0 ? values.length - 1 : values.findLastIndex((value) => value > 0);
  const shares = values.map((value, index) =>
    opening === 0 || index === residual ? 0 : closing * (value / opening),
  );
  const others = shares.reduce((sum, share) => sum + share, 0);
  // Because of rounding, the other shares can add up to slightly more than the closing total.
  shares[residual] = Math.max(0, closing - others);
  return shares;
}

function requireAmount(amount: number, label: string, id: string): number {
  if (!Number.isFinite(amount) || amount < 0) {
    throw new Error(`${label} for account id "${id}" must be finite and nonnegative`);
  }
  return amount;
}
