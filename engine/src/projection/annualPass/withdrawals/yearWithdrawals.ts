import type { BalanceAccount } from '../../../model/balanceAccounts.ts';
import {
  planDollarsMoveNoLedgerCent,
  ANNUAL_FUNDING_TOLERANCE_PLAN_DOLLARS as TOLERANCE,
} from '../../../model/exactCents.ts';
import type { BalanceRow } from '../passState.ts';
import { isSpendableInYear } from './spendableInYear.ts';

type AccountType = BalanceAccount['type'];

export type ResolvedWithdrawalStrategy =
  | { readonly mode: 'sequential' }
  | { readonly mode: 'proportional' }
  /** Pre-tax money first, up to the top of a tax bracket. */
  | { readonly mode: 'bracketTargeted'; readonly traditionalCap: number };

export interface WithdrawalSources {
  /** One for each account. */
  readonly states: readonly Readonly<BalanceRow>[];
  readonly strategy: ResolvedWithdrawalStrategy;
  readonly year: number;
  /**
   * The total that stays in cash, taxable accounts and employer shares as long as other accounts
   * can pay.
   */
  readonly liquidReservePlanDollars: number;
}

const SEQUENTIAL_ORDER: readonly AccountType[] = [
  'cash',
  'taxable',
  'equityComp',
  'traditional',
  'roth',
  'hsa',
];
const PROPORTIONAL_POOL = SEQUENTIAL_ORDER.slice(0, -1);
const MOST_PROPORTIONAL_PASSES = 6;
/** The order in which accounts are held back for the reserve. It is spent in the reverse order. */
const RESERVE_ORDER: readonly AccountType[] = ['equityComp', 'taxable', 'cash'];

/**
 * What the accounts would give for a need. A search tries many needs in a year, so each `draw`
 * overwrites the figures of the last one.
 */
export class YearWithdrawals {
  /** In the order of `states`. */
  readonly amounts: Float64Array;
  shortfall = 0;
  reserveUsed = 0;
  readonly #types: readonly AccountType[];
  readonly #strategy: ResolvedWithdrawalStrategy;
  readonly #spendable: Float64Array;
  readonly #held: Float64Array;
  readonly #available: Float64Array;
  #remaining = 0;

  constructor({ states, strategy, year, liquidReservePlanDollars }: WithdrawalSources) {
    this.#types = states.map(({ account }) => account.type);
    this.#strategy = strategy;
    this.#spendable = Float64Array.from(states, (state) => spendableBalance(state, year));
    this.#held = this.#holdBack(liquidReservePlanDollars);
    this.#available = new Float64Array(states.length);
    this.amounts = new Float64Array(states.length);
  }

  draw(need: number): void {
    this.amounts.fill(0);
    for (const [place, spendable] of this.#spendable.entries()) {
      this.#available[place] = spendable - at(this.#held, place);
    }
    this.#remaining = need;
    switch (this.#strategy.mode) {
      case 'sequential':
        this.#drainInTurn(SEQUENTIAL_ORDER);
        break;
      case 'proportional':
        this.#drainTogether();
        this.#drainInTurn(SEQUENTIAL_ORDER);
        break;
      case 'bracketTargeted':
        this.#drain('traditional', this.#strategy.traditionalCap);
        this.#drainInTurn(['cash', 'taxable', 'equityComp', 'roth', 'traditional', 'hsa']);
        break;
    }
    this.reserveUsed = this.#releaseReserve();
    this.shortfall = Math.max(0, this.#remaining);
  }

  #holdBack(reserve: number): Float64Array {
    const held = new Float64Array(this.#types.length);
    let left = reserve;
    for (const type of RESERVE_ORDER) {
      for (let place = held.length - 1; place >= 0 && left > TOLERANCE; place -= 1) {
        if (this.#types[place] !== type) continue;
        held[place] = Math.min(at(this.#spendable, place), left);
        left -= at(held, place);
      }
    }
    return held;
  }

  #releaseReserve(): number {
    const before = this.#remaining;
    if (before <= TOLERANCE || !this.#held.some((amount) => amount > 0)) return 0;
    for (const [place, held] of this.#held.entries()) {
      this.#available[place] = at(this.#available, place) + held;
    }
    this.#drainInTurn(RESERVE_ORDER.toReversed());
    return before - this.#remaining;
  }

  #drainInTurn(types: readonly AccountType[]): void {
    for (const type of types) this.#drain(type, Number.POSITIVE_INFINITY);
  }

  #drain(type: AccountType, cap: number): void {
    let left = cap;
    for (const [place, ofPlace] of this.#types.entries()) {
      if (this.#remaining <= TOLERANCE || left <= TOLERANCE) return;
      if (ofPlace === type) left -= this.#take(place, left);
    }
  }

  /**
   * Takes from each account but HSAs in proportion to what it can still give. The next pass divides
   * what is still missing.
   */
  #drainTogether(): void {
    for (let pass = 0; pass < MOST_PROPORTIONAL_PASSES && this.#remaining > TOLERANCE; pass += 1) {
      let pool = 0;
      for (const [place, type] of this.#types.entries()) {
        if (PROPORTIONAL_POOL.includes(type)) pool += at(this.#available, place);
      }
      if (pool <= 0) return;
      const target = this.#remaining;
      for (const [place, type] of this.#types.entries()) {
        if (PROPORTIONAL_POOL.includes(type)) {
          this.#take(place, target * (at(this.#available, place) / pool));
        }
      }
    }
  }

  #take(place: number, wanted: number): number {
    const taken = Math.min(at(this.#available, place), wanted, this.#remaining);
    if (taken <= 0) return 0;
    this.#available[place] = at(this.#available, place) - taken;
    this.#remaining -= taken;
    // A distribution of less than half a cent from a traditional account counts as paid, but is not
    // reported.
    if (this.#types[place] === 'traditional' && planDollarsMoveNoLedgerCent(taken)) return 0;
    // Because of rounding, the parts of a balance can add up to slightly more than the whole.
    this.amounts[place] = Math.min(at(this.#spendable, place), at(this.amounts, place) + taken);
    return taken;
  }
}

export function spendableBalance({ account, balance }: Readonly<BalanceRow>, year: number): number {
  return isSpendableInYear(account, year) ? balance : 0;
}

function at(figures: Float64Array, place: number): number {
  return figures[place] ?? 0;
}
