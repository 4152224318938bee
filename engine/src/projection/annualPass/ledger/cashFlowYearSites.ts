/*
 * Keeps one list for each kind of cash movement in a year, filled through a recorder of its own. A
 * recorder judges whether its row carries an amount, then hands list, row and verdict to
 * `#record`, which alone checks the seal and appends. Recorders work until `seal` is called, and
 * the lists can still be read after that. Some row types come from the modules that calculate
 * them, so a change there also changes what is recorded.
 */
import type { TipsLadderCashRecord } from '../../../income/bondLadderIncome.ts';
import type { OtherIncomeRow } from '../../../income/otherIncome.ts';
import type { AnnuityRow, PensionRow } from '../../../income/pensionAndAnnuityIncome.ts';
import type { PensionLumpSumRollover } from '../../../income/pensionRollovers.ts';
import type { FixedAssetDisposition } from '../../../income/propertySales.ts';
import type { SpendingClassification } from '../../../model/expenses.ts';
import type { TipsLadderPurchase } from '../savings/bondLadderPurchase.ts';

// The rows that the first half of a year's calculation records for the cash-flow statement. All
// amounts are in the year's dollars.

export interface WageSite {
  readonly incomeStreamId: string;
  readonly personId: string;
  readonly amount: number;
}

/**
 * Tax-exempt interest stands beside `taxableGross`, not in it: interest of 10, ordinary dividends
 * of 5 and qualified ones of 15 make 30, whatever `exempt` is.
 */
export interface DistributedYieldSite {
  readonly accountId: string;
  readonly taxableGross: number;
  readonly interest: number;
  readonly ordinaryDividends: number;
  readonly qualified: number;
  readonly exempt: number;
  readonly reinvest: boolean;
}

/**
 * `requested` and `fundedNominal` are kept apart so that a goal that got less than it asked for,
 * or nothing, still shows what was asked.
 */
export interface GoalOutcomeSite {
  readonly goalId: string;
  readonly classification: SpendingClassification;
  readonly outcome: 'funded' | 'partiallyFunded' | 'skipped';
  readonly requested: number;
  readonly fundedNominal: number;
}

/** A year's payments for a debt, or the costs of a property. */
export interface AccountCostSite {
  readonly accountId: string;
  readonly ownerPersonId: string | null;
  readonly amount: number;
}

export interface InsurancePremiumSite {
  readonly policyId: string;
  readonly subjectPersonId: string;
  readonly amount: number;
}

/**
 * Holds the cost before and after insurance, so that care paid for entirely by a policy can still
 * be shown.
 */
export interface LongTermCareSite {
  readonly personId: string;
  readonly careEventIds: readonly string[];
  readonly payingPolicyIds: readonly string[];
  readonly gross: number;
  readonly benefit: number;
  readonly net: number;
}

/**
 * `credited` can be 0 while `requested` is not, and such a row is still recorded.
 */
export interface ContributionSite {
  readonly destinationAccountId: string;
  readonly ownerPersonId: string | null;
  readonly requested: number;
  readonly credited: number;
}

export interface EmployerMatchSite {
  readonly destinationAccountId: string;
  readonly ownerPersonId: string | null;
  readonly amount: number;
}

/**
 * Names both accounts, because the purchase moves money from one to the other. A loss on what was
 * sold is negative.
 */
export interface AnnuityPurchaseSite {
  readonly fundingAccountId: string;
  readonly annuityAccountId: string;
  readonly funded: number;
  readonly capitalGainOrLoss: number;
}

export interface RebalancingGainSite {
  readonly accountId: string;
  readonly realizedCapitalGainOrLoss: number;
}

export class AnnualCashFlowYearSitesSealedError extends Error {
  /**
   * Without this the error would carry the inherited name `Error`.
   */
  override readonly name = 'AnnualCashFlowYearSitesSealedError';

  /**
   * `recorder` is the name of the method that was called too late, so that the message points to
   * the call.
   */
  constructor(recorder: string) {
    super(
      `Annual cash-flow year sites are sealed for this year: ${recorder} must be called before the post-contribution annual pass.`,
    );
  }
}

/**
 * Collects a year's rows for the cash-flow statement. It is sealed before the second half of the
 * year's calculation, which may run several times. Rows without any amount are left out, but losses
 * are recorded.
 */
export class AnnualCashFlowYearSitesBuffer {
  /**
   * Add rows through the recorders only. `readonly` fixes the array but not its contents, and the
   * seal is checked in `#record`.
   */
  readonly wages: WageSite[] = [];
  readonly recurring: OtherIncomeRecord<'recurring'>[] = [];
  readonly oneTime: OtherIncomeRecord<'oneTime'>[] = [];
  readonly pensions: NonNullable<PensionRow['record']>[] = [];
  readonly annuityPayments: NonNullable<AnnuityRow['record']>[] = [];
  readonly tipsLadderCash: TipsLadderCashRecord[] = [];
  readonly distributedYield: DistributedYieldSite[] = [];
  readonly propertySales: FixedAssetDisposition['record'][] = [];
  readonly goals: GoalOutcomeSite[] = [];
  readonly debtService: AccountCostSite[] = [];
  readonly propertyCosts: AccountCostSite[] = [];
  readonly insurancePremiums: InsurancePremiumSite[] = [];
  readonly longTermCare: LongTermCareSite[] = [];
  readonly contributions: ContributionSite[] = [];
  readonly employerMatch: EmployerMatchSite[] = [];
  readonly annuityPurchases: AnnuityPurchaseSite[] = [];
  readonly tipsPurchases: TipsLadderPurchase['record'][] = [];
  readonly pensionRollovers: PensionLumpSumRollover['record'][] = [];
  readonly rebalancingGains: RebalancingGainSite[] = [];
  /**
   * Nothing sets this back to false, so each year needs a buffer of its own.
   */
  #isSealed = false;

  /**
   * Calling it again changes nothing.
   */
  seal(): void {
    this.#isSealed = true;
  }

  recordWages(row: WageSite): void {
    this.#record('recordWages', this.wages, row, row.amount > 0);
  }
  recordRecurringIncome(row: OtherIncomeRecord<'recurring'>): void {
    this.#record('recordRecurringIncome', this.recurring, row, row.amount > 0);
  }
  recordOneTimeIncome(row: OtherIncomeRecord<'oneTime'>): void {
    this.#record('recordOneTimeIncome', this.oneTime, row, row.amount > 0);
  }
  recordPension(row: NonNullable<PensionRow['record']>): void {
    this.#record('recordPension', this.pensions, row, row.amount > 0);
  }
  recordAnnuityPayment(row: NonNullable<AnnuityRow['record']>): void {
    this.#record('recordAnnuityPayment', this.annuityPayments, row, row.paid > 0);
  }
  recordTipsLadderCash(row: TipsLadderCashRecord): void {
    const { cash, coupons, maturingPrincipal, accretion } = row;
    // Any one of the four is enough: a year with accretion alone is recorded although it pays no
    // cash.
    const moves = cash > 0 || coupons > 0 || maturingPrincipal > 0 || accretion > 0;
    this.#record('recordTipsLadderCash', this.tipsLadderCash, row, moves);
  }
  recordDistributedYield(row: DistributedYieldSite): void {
    // Both are tested because an account that pays only tax-exempt interest has a `taxableGross`
    // of 0.
    const moves = row.taxableGross > 0 || row.exempt > 0;
    this.#record('recordDistributedYield', this.distributedYield, row, moves);
  }
  recordPropertySaleProceeds(row: FixedAssetDisposition['record']): void {
    // The capital gain is compared with `!==` and the others with `>`, so a loss of 5,000 keeps
    // the row even if the sale brings in no money.
    const moves = row.netProceedsAfterHecm > 0 || row.ordinaryGain > 0 || row.capitalGain !== 0;
    this.#record('recordPropertySaleProceeds', this.propertySales, row, moves);
  }
  recordGoalOutcome(row: GoalOutcomeSite): void {
    // A skipped goal has no funding but is kept for what it requested.
    const moves = row.requested > 0 || row.fundedNominal > 0;
    this.#record('recordGoalOutcome', this.goals, row, moves);
  }
  recordDebtService(row: AccountCostSite): void {
    this.#record('recordDebtService', this.debtService, row, row.amount > 0);
  }
  recordPropertyCosts(row: AccountCostSite): void {
    // The row type is the same as for debt service, so only the choice of recorder tells the two
    // kinds of cost apart.
    this.#record('recordPropertyCosts', this.propertyCosts, row, row.amount > 0);
  }
  recordInsurancePremium(row: InsurancePremiumSite): void {
    this.#record('recordInsurancePremium', this.insurancePremiums, row, row.amount > 0);
  }
  recordLongTermCare(row: LongTermCareSite): void {
    // `net` is 0 when the benefit covers the whole cost, and `gross` then keeps the row.
    this.#record('recordLongTermCare', this.longTermCare, row, row.net > 0 || row.gross > 0);
  }
  recordContribution(row: ContributionSite): void {
    const moves = row.requested > 0 || row.credited > 0;
    this.#record('recordContribution', this.contributions, row, moves);
  }
  recordEmployerMatch(row: EmployerMatchSite): void {
    this.#record('recordEmployerMatch', this.employerMatch, row, row.amount > 0);
  }
  recordAnnuityPurchase(row: AnnuityPurchaseSite): void {
    // As with property sales, a loss counts as an amount. Only a gain of exactly 0 leaves the
    // decision to `funded`.
    const moves = row.funded > 0 || row.capitalGainOrLoss !== 0;
    this.#record('recordAnnuityPurchase', this.annuityPurchases, row, moves);
  }
  recordTipsLadderPurchase(row: TipsLadderPurchase['record']): void {
    const moves = row.funded > 0 || row.capitalGainOrLoss !== 0;
    this.#record('recordTipsLadderPurchase', this.tipsPurchases, row, moves);
  }
  recordPensionRollover(row: PensionLumpSumRollover['record']): void {
    this.#record('recordPensionRollover', this.pensionRollovers, row, row.amount > 0);
  }
  recordRebalancingGain(row: RebalancingGainSite): void {
    // Rebalancing has no other amount here, so the sign must not matter: -200 is kept and 0 is
    // dropped.
    const moves = row.realizedCapitalGainOrLoss !== 0;
    this.#record('recordRebalancingGain', this.rebalancingGains, row, moves);
  }

  /**
   * Throws for a row after `seal` even if it moves nothing, because the call itself is the mistake.
   */
  #record<Row>(recorder: string, rows: Row[], row: Row, moves: boolean): void {
    // Comes before the test of `moves`. In the other order, a late call would go unnoticed in
    // every year in which its amount happened to be 0.
    if (this.#isSealed) throw new AnnualCashFlowYearSitesSealedError(recorder);
    // Keeps the object itself, not a copy, so a caller must not change a row after recording it.
    if (moves) rows.push(row);
  }
}

/**
 * Picks the record type of one kind of other income, so that a one-time row whose type differs
 * cannot be put among the recurring ones.
 */
type OtherIncomeRecord<Kind extends OtherIncomeRow['kind']> = Extract<
  OtherIncomeRow,
  { readonly kind: Kind }
>['record'];
