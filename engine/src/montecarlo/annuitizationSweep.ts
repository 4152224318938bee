import { startingInvestableOf } from '../decisions/spendingSolver.ts';
import { spiaPayoutRate } from '../income/spiaPayout.ts';
import type { Account } from '../model/accounts.ts';
import type { CashAccount, TaxableAccount } from '../model/balanceAccounts.ts';
import { canonicalPeopleOrder, dobYear, lastYearAlive, type Person } from '../model/household.ts';
import type { Plan } from '../model/planSchema.ts';
import { possessiveOf } from '../model/possessiveOf.ts';
import {
  type ComparedPlan,
  comparePlansOnSharedMarketPaths,
  type SharedPathOptions,
} from './sharedMarketPaths.ts';
import { type SweepMetrics, sweepMetricsOf } from './sweepMetrics.ts';

/** The effect of buying an income for life with more or less of the savings. */
export interface AnnuitizationSweep {
  /** The first point buys nothing. Empty if nobody in the household can buy an annuity. */
  readonly points: readonly AnnuitizationSweepPoint[];
  readonly startAge: number;
  readonly payoutRatePct: number;
  readonly rateSource: 'user-quote' | 'default-table';
  /** Whether any point has a `glidepathControl`. */
  readonly attributionAvailable: boolean;
  readonly notes: readonly string[];
}

export interface AnnuitizationSweepPoint {
  /**
   * The percentage of investable assets that the sweep asks for. `effectiveAllocationPct` is lower
   * if the account that pays does not hold enough.
   */
  readonly allocationPct: number;
  readonly effectiveAllocationPct: number;
  readonly premium: number;
  readonly annualIncome: number;
  readonly metrics: SweepMetrics;
  /**
   * The results without the annuity, but with as much money moved from bonds to stocks, as far as
   * the account has bonds. This shows which effects come only from holding fewer bonds.
   */
  readonly glidepathControl?: SweepMetrics;
}

export interface AnnuitizationSweepConfig {
  readonly allocationPcts?: readonly number[];
  readonly quotedPayoutRatePct?: number;
}

const DEFAULT_GRID = [10, 20, 30, 40, 50];
const MAX_FRONTIER_POINTS = 12;
const LOWEST_START_AGE = 65;
const HIGHEST_START_AGE = 95;
const MOST_OF_AN_ACCOUNT = 0.95;
const LEAST_PREMIUM = 5_000;
const LEAST_SHIFT_PCT = 0.5;

const NOBODY_PAYS =
  'The sweep needs a household member and a cash or taxable account to fund purchases from.';
const NO_GLIDEPATH =
  'Glidepath attribution was skipped. It needs a fixed asset allocation on the account funding the annuity, so the model can treat the premium as coming out of bonds.';
const CAPPED =
  'Some grid points were capped by the funding account (the largest cash/taxable balance): the reported share is the premium actually funded ÷ investable assets, not the requested grid value.';

type FundingAccount = CashAccount | TaxableAccount;

/** Who buys an annuity, with money from which account, and from which age on it pays. */
interface Buyer {
  readonly plan: Plan;
  readonly startYear: number;
  readonly annuitant: Person;
  readonly startAge: number;
  readonly funding: FundingAccount;
  readonly investable: number;
  readonly payoutRate: number;
}

interface Purchase {
  readonly percent: number;
  readonly premium: number;
  readonly annualIncome: number;
  readonly plan: Plan;
  readonly control: Plan | null;
}

export function buildAnnuitizationSweep(
  plan: Plan,
  options: SharedPathOptions,
  config: AnnuitizationSweepConfig = {},
): AnnuitizationSweep {
  const rateSource = config.quotedPayoutRatePct === undefined ? 'default-table' : 'user-quote';
  const buyer = buyerOf(plan, options.startYear, config);
  if (buyer === null) {
    return {
      points: [],
      startAge: LOWEST_START_AGE,
      payoutRatePct: 0,
      rateSource: 'default-table',
      attributionAvailable: false,
      notes: [NOBODY_PAYS],
    };
  }
  const { annuitant, startAge, funding, payoutRate } = buyer;
  const notes = [
    `Each annuity in the sweep pays on ${possessiveOf(annuitant.name)} life from age ${startAge}.`,
  ];
  const hasControls = staticAllocationOf(funding) !== null;
  if (!hasControls) notes.push(NO_GLIDEPATH);
  const { allocationPcts = DEFAULT_GRID } = config;
  const wanted = allocationPcts.filter((percent) => percent > 0).sort((a, b) => a - b);
  const mostPoints = Math.floor((MAX_FRONTIER_POINTS - 1) / (hasControls ? 2 : 1));
  const kept = wanted.slice(0, mostPoints);
  if (kept.length < wanted.length) {
    notes.push(
      `The allocation grid was truncated to ${kept.length} points to stay inside the bounded sweep budget.`,
    );
  }
  const purchases = kept
    .map((percent) => purchaseOf(percent, buyer))
    .filter(({ premium }) => premium >= LEAST_PREMIUM);
  const points = comparedPoints(buyer, purchases, options);
  if (points.some((point) => point.effectiveAllocationPct < point.allocationPct - 0.05)) {
    notes.push(CAPPED);
  }
  return {
    points,
    startAge,
    payoutRatePct: payoutRate * 100,
    rateSource,
    attributionAvailable: points.some(({ glidepathControl }) => glidepathControl !== undefined),
    notes,
  };
}

/**
 * Null if nobody is alive, if there are no savings, or if there is neither a cash nor a taxable
 * account.
 */
function buyerOf(
  plan: Plan,
  startYear: number,
  { quotedPayoutRatePct }: AnnuitizationSweepConfig,
): Buyer | null {
  // On the life of somebody who has died, an annuity would pay nothing.
  const alive = plan.household.people.filter((person) => lastYearAlive(person) >= startYear);
  const [annuitant] = canonicalPeopleOrder(alive);
  const funding = plan.accounts
    .filter((account) => account.type === 'cash' || account.type === 'taxable')
    .reduce<FundingAccount | null>(
      (best, account) => (best === null || account.balance > best.balance ? account : best),
      null,
    );
  const investable = startingInvestableOf(plan);
  if (annuitant === undefined || funding === null || investable <= 0) return null;
  const age = startYear - dobYear(annuitant.dob);
  const startAge = Math.min(HIGHEST_START_AGE, Math.max(LOWEST_START_AGE, age));
  const payoutRate =
    quotedPayoutRatePct === undefined ? spiaPayoutRate(startAge) : quotedPayoutRatePct / 100;
  return { plan, startYear, annuitant, startAge, funding, investable, payoutRate };
}

function purchaseOf(percent: number, buyer: Buyer): Purchase {
  const { plan, startYear, annuitant, startAge, funding, investable, payoutRate } = buyer;
  const premium = Math.min((percent / 100) * investable, MOST_OF_AN_ACCOUNT * funding.balance);
  const annualIncome = premium * payoutRate;
  const annuity: Account = {
    id: `annuitize-sweep-${startYear}-${funding.id}-${percent}`,
    type: 'annuity',
    name: `SPIA sweep ${percent}%`,
    ownerPersonId: annuitant.id,
    annualReturnPct: null,
    startAge,
    monthlyAmount: annualIncome / 12,
    colaPct: 0,
    taxablePct: 100,
    purchase: {
      year: startYear,
      premium,
      fundingAccountId: funding.id,
      taxQualification: 'nonQualified',
    },
  };
  const annuitized = { ...plan, accounts: [...plan.accounts, annuity] };
  const control = controlPlan(plan, funding, premium);
  return { percent, premium, annualIncome, plan: annuitized, control };
}

const staticAllocationOf = (account: FundingAccount) =>
  account.type === 'taxable' && account.allocation?.mode === 'static' ? account.allocation : null;

/**
 * The plan without the annuity, but with the amount of its premium moved from bonds to stocks, as
 * far as the account has bonds. Null if the account has no fixed allocation or hardly any bonds to
 * move.
 */
function controlPlan(plan: Plan, funding: FundingAccount, premium: number): Plan | null {
  const allocation = staticAllocationOf(funding);
  if (allocation === null) return null;
  const { weights } = allocation;
  const shift = Math.min(weights.bonds, (premium / funding.balance) * 100);
  if (!(shift > LEAST_SHIFT_PCT)) return null;
  const shifted = {
    ...weights,
    bonds: weights.bonds - shift,
    usStocks: Math.min(100, weights.usStocks + shift),
  };
  const accounts = plan.accounts.map((account) =>
    account === funding ? { ...account, allocation: { ...allocation, weights: shifted } } : account,
  );
  return { ...plan, accounts };
}

function comparedPoints(
  { plan, investable }: Buyer,
  purchases: readonly Purchase[],
  options: SharedPathOptions,
): AnnuitizationSweepPoint[] {
  const nothing = { percent: 0, premium: 0, annualIncome: 0, plan, control: null };
  const bought = [nothing, ...purchases];
  const variants = bought.flatMap(({ percent, plan: annuitized, control }): ComparedPlan[] => [
    { id: `annuitize-${percent}`, label: `${percent}% annuitized`, plan: annuitized },
    ...(control
      ? [{ id: `glidepath-${percent}`, label: `${percent}% glidepath control`, plan: control }]
      : []),
  ]);
  const { rows } = comparePlansOnSharedMarketPaths(variants, options);
  const metricsOf = new Map(rows.map(({ id, summary }) => [id, sweepMetricsOf(summary)]));
  return bought.flatMap(({ percent, premium, annualIncome }) => {
    const metrics = metricsOf.get(`annuitize-${percent}`);
    const glidepathControl = metricsOf.get(`glidepath-${percent}`);
    if (metrics === undefined) return [];
    return {
      allocationPct: percent,
      effectiveAllocationPct: (premium / investable) * 100,
      premium,
      annualIncome,
      metrics,
      ...(glidepathControl && { glidepathControl }),
    };
  });
}
