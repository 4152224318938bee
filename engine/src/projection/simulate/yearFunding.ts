/*
 * Finds out what a year costs if a given need is met by withdrawals. An evaluation draws the need
 * from the accounts, turns the amounts into income and gains, and computes tax, health premiums,
 * penalties and any change in lifestyle; what the cash inflows leave uncovered is the required
 * need. Withdrawals cause costs of their own, so a search has to try several needs before one
 * fits, and the accepted request is then recorded in full. All evaluations share one
 * `YearWithdrawals`, which holds the amounts of the latest draw.
 */
import { applyCapitalLossCarryforward, type CapitalLossNetting } from '../../tax/capitalLoss.ts';
import { withFederalFigures } from '../../tax/federalEnrichment.ts';
import { federalTaxFigures } from '../../tax/federalIncomeTax.ts';
import type { StateTaxInput } from '../../tax/stateTax/stateTaxTypes.ts';
import { normalizeTaxComputation } from '../../tax/taxCalculator.ts';
import type { TaxComputation } from '../../tax/taxComputation.ts';
import type { AssumedCharacter } from '../annualPass/assumedCharacter.ts';
import type { ForcedDistributions } from '../annualPass/forcedDistributions/forcedDistributions.ts';
import type { RunState } from '../annualPass/runState.ts';
import { amortizedLifestyle } from '../annualPass/spending/amortizedLifestyle.ts';
import { stateHsaFacts } from '../annualPass/taxes/stateHsaFacts.ts';
import type { YearTaxBase, YearTaxInput } from '../annualPass/taxes/yearTaxBase.ts';
import {
  recordWithdrawals,
  type WithdrawalPlan,
} from '../annualPass/withdrawals/withdrawalPlan.ts';
import {
  type ResolvedWithdrawalStrategy,
  YearWithdrawals,
} from '../annualPass/withdrawals/yearWithdrawals.ts';
import type { FirstHalf } from './firstHalf.ts';
import type { FundingPrice, FundingRequest, FundingYear } from './fundingYear.ts';
import { type PremiumYear, type PricedHealthcare, priceHealthcare } from './premiumOfYear.ts';
import { StateWithdrawalFacts } from './stateWithdrawalFacts.ts';
import {
  annualFundingWithdrawalEffects,
  type WithdrawalEffects,
  type WithdrawalYear,
} from './withdrawalEffects.ts';
import { type WithdrawalSource, withdrawalSourcesOf } from './withdrawalSources.ts';

/** The withdrawals that meet a need, with the year's taxes, penalties and health costs. */
export interface FundingEvaluation extends PricedHealthcare {
  readonly withdrawalPlan: WithdrawalPlan;
  readonly effects: WithdrawalEffects;
  readonly netting: CapitalLossNetting;
  readonly taxInput: StateTaxInput;
  readonly taxComputation: TaxComputation;
  readonly tax: number;
  readonly penalties: number;
  /**
   * How much the lifestyle differs from the payment of an amortized portfolio. 0 if spending is not
   * amortized.
   */
  readonly lifestyleChange: number;
  /**
   * What the accounts would have to provide, including the tax and penalties that the withdrawals
   * cause themselves. It can differ from the `need` of the request that was priced.
   */
  readonly requiredNeed: number;
}

interface PricedWithdrawals
  extends Omit<FundingEvaluation, 'withdrawalPlan' | 'taxInput' | 'taxComputation'> {
  /**
   * Still contains `householdFactsOf`. `record` passes this full input to the final tax
   * computation and stores a version without the function.
   */
  readonly taxInput: YearTaxInput;
  readonly spendingBeforeTax: number;
}

interface PricedRequest {
  readonly request: FundingRequest;
  readonly evaluation: PricedWithdrawals;
}

export interface YearToFund {
  readonly half: FirstHalf;
  readonly state: RunState;
  readonly forced: ForcedDistributions;
  readonly taxBase: YearTaxBase;
  readonly character: AssumedCharacter;
  /**
   * Raises ordinary income below, but is not added to private retirement income as traditional
   * withdrawals are.
   */
  readonly totalRothConversionTaxable: number;
  readonly strategy: ResolvedWithdrawalStrategy;
  readonly liquidReserve: number;
  /** The year's costs and contributions. */
  readonly spendingUsesBeforeTax: number;
}

/**
 * Prices the withdrawals of one year. `price` only computes figures, because a search calls it many
 * times.
 */
export class YearFunding implements FundingYear<FundingEvaluation> {
  readonly sources: readonly WithdrawalSource[];
  readonly #year: YearToFund;
  readonly #withdrawals: YearWithdrawals;
  readonly #withdrawalYear: WithdrawalYear;
  readonly #premiums: PremiumYear;
  readonly #stateFacts: StateWithdrawalFacts;
  /**
   * The gain in each dollar sold, by position in the balances. It is computed once in the
   * constructor, so balances and cost bases must not change before the year is recorded.
   */
  readonly #gainShare: Float64Array;
  /** Spares `record` an evaluation if the accepted request is the one that was priced last. */
  #lastPriced: PricedRequest | null = null;

  constructor(year: YearToFund) {
    const { half, state, forced } = year;
    const { facts, income, spending } = half;
    const states = facts.annualIdKeyedBalances;
    this.#year = year;
    this.sources = withdrawalSourcesOf(facts, (accountId) => {
      const account = facts.balanceById.get(accountId)?.account;
      return account !== undefined && forced.owned.isOwnersThisYear(account);
    });
    this.#withdrawals = new YearWithdrawals({
      states,
      strategy: year.strategy,
      year: facts.year,
      liquidReservePlanDollars: year.liquidReserve,
    });
    this.#withdrawalYear = {
      year: facts.year,
      sources: this.sources,
      state,
      character: year.character,
      hsaQualifiedCap: state.scalars.hsaQualifiedCap,
    };
    this.#premiums = {
      facts,
      healthcareExpenses: spending.healthcareExpenses,
      generatedTaxExemptInterest: income.incomes.taxExemptInterest,
      grossSocialSecurity: income.incomes.socialSecurity,
    };
    this.#stateFacts = new StateWithdrawalFacts(facts, state, this.sources);
    this.#gainShare = Float64Array.from(states, ({ account, balance, costBasis }) => {
      const isSold = account.type === 'taxable' || account.type === 'equityComp';
      // Nothing can be sold from an empty account, and its balance would be a zero divisor below.
      if (!isSold || balance <= 0) return 0;
      // A balance of 10,000 with a basis of 6,000 gives 0.4, so a sale of 5,000 realizes 2,000. A
      // basis of 12,000 gives -0.2, which is a loss in a taxable account but is raised to 0 for
      // employer shares.
      const share = 1 - costBasis / balance;
      return account.type === 'equityComp' ? Math.max(0, share) : share;
    });
  }

  price(request: FundingRequest): FundingPrice {
    const evaluation = this.#evaluate(request);
    this.#lastPriced = { request, evaluation };
    // The shortfall belongs to the draw that `#evaluate` has just made, so it is read here, before
    // another request can draw again.
    return {
      requiredNeed: evaluation.requiredNeed,
      shortfall: this.#withdrawals.shortfall,
      spendingBeforeTax: evaluation.spendingBeforeTax,
      healthcare: evaluation.healthcare,
      overCliff: evaluation.acaQuote?.overCliff ?? null,
      hasSupportCodes: evaluation.acaSupportCodes.length > 0,
    };
  }

  record(request: FundingRequest): FundingEvaluation {
    // Requests are compared by identity, so a new object with equal figures is evaluated again.
    // For an older request, this also draws its amounts anew, which `recordWithdrawals` below
    // reads.
    const evaluation =
      this.#lastPriced?.request === request ? this.#lastPriced.evaluation : this.#evaluate(request);
    const { facts } = this.#year.half;
    return {
      ...evaluation,
      taxInput: withoutCalls(evaluation.taxInput),
      taxComputation: normalizeTaxComputation(facts.taxCalculator, evaluation.taxInput),
      withdrawalPlan: recordWithdrawals({ states: facts.annualIdKeyedBalances }, this.#withdrawals),
    };
  }

  #evaluate({ need, cashInflows, forceGrossAca }: FundingRequest): PricedWithdrawals {
    const { half, forced, spendingUsesBeforeTax } = this.#year;
    // Comes first because it replaces the amounts of the previous draw, and both the effects and
    // the gains below are computed from these amounts.
    this.#withdrawals.draw(need);
    const effects = annualFundingWithdrawalEffects(this.#withdrawalYear, this.#withdrawals.amounts);
    const { netting, taxInput } = this.#taxInputOf(effects);
    const tax = half.facts.taxCalculator.compute(taxInput);
    const { healthcareExpenses } = half.spending;
    // The ACA credit depends on income, which the withdrawals change, so an active credit is
    // priced anew in each evaluation. Otherwise the planned healthcare cost stands.
    const priced = healthcareExpenses.acaActive
      ? priceHealthcare(this.#premiums, federalTaxFigures(taxInput), forceGrossAca)
      : { ...NO_PREMIUM_CREDIT, healthcare: healthcareExpenses.healthcare };
    const penalties = effects.penalty + forced.rmdShortfallExciseTax;
    // The planned healthcare is already in `spendingUsesBeforeTax`, so only the difference is
    // added. If uses of 50,000 contain 12,000 for healthcare and the priced cost is 9,000, 47,000
    // remains.
    const withCredit = spendingUsesBeforeTax + (priced.healthcare - healthcareExpenses.healthcare);
    // Has to follow tax, penalties and premiums, because an amortized lifestyle responds to all of
    // them.
    const lifestyleChange = this.#lifestyleChange(withCredit + tax + penalties);
    const spendingBeforeTax = withCredit + lifestyleChange;
    // Costs of 70,000 with inflows of 30,000 require 40,000 from the accounts. With inflows of
    // 80,000 the need is 0 and does not turn negative.
    const costs = spendingBeforeTax + tax + penalties;
    return {
      ...priced,
      effects,
      netting,
      taxInput,
      tax,
      penalties,
      lifestyleChange,
      spendingBeforeTax,
      requiredNeed: Math.max(0, costs - cashInflows),
    };
  }

  /**
   * How much an amortized lifestyle differs from the portfolio's payment because of the year's
   * income and other costs. These costs include gifts out of IRAs, which the portfolio pays as
   * well.
   */
  #lifestyleChange(costs: number): number {
    const { half, forced } = this.#year;
    const { amortizedPayment: payment } = half.spending;
    if (payment === null) return 0;
    // `costs` includes the payment itself, so it is taken out to leave the other costs. With costs
    // of 65,000, a payment of 40,000 and gifts of 5,000, these come to 30,000.
    return amortizedLifestyle(payment, half.income, costs - payment + forced.qcd) - payment;
  }

  #taxInputOf(effects: WithdrawalEffects): {
    readonly netting: CapitalLossNetting;
    readonly taxInput: YearTaxInput;
  } {
    const { half, state, taxBase, totalRothConversionTaxable } = this.#year;
    const { facts } = half;
    const { amounts } = this.#withdrawals;
    const traditionalIncome = effects.traditional - effects.nontaxable;
    let capitalResult = taxBase.capitalResult;
    // Adds the gains from the sales to what the year has realized already. Accounts that are not
    // sold at a gain or loss have a share of 0 and change nothing.
    for (const [place, share] of this.#gainShare.entries()) {
      capitalResult += share * (amounts[place] ?? 0);
    }
    // A loss that exceeds the gains can lower ordinary income up to a limit. The ordinary income
    // therefore has to be complete before the netting, and the tax input takes `ordinaryAfter`
    // instead of the sum.
    const netting = applyCapitalLossCarryforward(
      state.scalars.capitalLossPool,
      taxBase.ordinaryIncome +
        totalRothConversionTaxable +
        traditionalIncome +
        effects.rothTaxableOrdinary +
        effects.hsaTaxableOrdinary,
      capitalResult,
      facts.pack.federalTax.capitalLossOrdinaryOffsetLimit,
    );
    const withdrawn = this.#stateFacts.factsOf(amounts, this.sources, effects);
    // Makes new objects and lists instead of adding to `taxBase`, from which each evaluation
    // starts. Otherwise the withdrawals of one trial would still be there in the next.
    return {
      netting,
      taxInput: {
        ...taxBase.input,
        ordinaryIncome: netting.ordinaryAfter,
        capitalGains: netting.netCapitalGain,
        realizedCapitalGainsBeforeCarryforward: capitalResult,
        privateRetirementIncome: taxBase.privateRetirementIncome + traditionalIncome,
        stateRetirementDistributions: [...taxBase.stateRetirementDistributions, ...withdrawn],
        stateHsaAccountYearFacts: stateHsaFacts(half, state, taxBase, effects.hsa),
      },
    };
  }
}

/**
 * Gives an evaluation without an active credit the same fields as one with it, so `price` can read
 * both alike.
 */
const NO_PREMIUM_CREDIT = {
  acaQuote: null,
  acaMagi: null,
  acaSupportCodes: [],
} as const;

/**
 * The input as plain data, which can be stored and sent. Instead of the function
 * `householdFactsOf`, it contains the facts that this function returns.
 */
function withoutCalls(input: YearTaxInput): StateTaxInput {
  // The function is dropped only after `withFederalFigures` has received the complete input.
  const { householdFactsOf: _, ...plain } = withFederalFigures(input, federalTaxFigures(input));
  return plain;
}
