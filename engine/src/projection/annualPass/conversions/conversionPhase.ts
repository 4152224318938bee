/*
 * Settles how much the household converts this year, moves the money and reports the result. The
 * target search is given a function that prices trial amounts by planning them and computing the
 * year's tax. The chosen amount goes through the same planning, then the draws are taken from
 * their sources and the Roth IRAs are credited. Balances, run-wide totals and warnings live in the
 * shared `RunState`, while conversions that were already made by name arrive in `forced` and are
 * added to the totals.
 */
import { addAmount } from '../../../foundation/addAmount.ts';
import { stateRetirementEventsFromAccountAmounts } from '../../../ira/stateDistributionFacts.ts';
import {
  type AggregateRothDestinationCredit,
  recordAnnualRetirementRuntimeApplication,
} from '../../../journal/runtimeJournal.ts';
import { UNNAMED_PERSON } from '../../../model/possessiveOf.ts';
import { applyCapitalLossCarryforward } from '../../../tax/capitalLoss.ts';
import type { RetirementDistributionFact } from '../../../tax/retirementDistributionFacts.ts';
import { AGGREGATE_ROTH_CONVERSION_EPSILON_PLAN_DOLLARS as EPSILON } from '../../constants.ts';
import type { BalanceRow } from '../passState.ts';
import type { RunState } from '../runState.ts';
import { stateHsaFacts } from '../taxes/stateHsaFacts.ts';
import { withAcceptedPensionBasis, type YearTaxInput } from '../taxes/yearTaxBase.ts';
import type { YearOfRun } from '../yearFacts.ts';
import { characterizeStateConversionCandidate } from './conversionCharacter.ts';
import type { ConversionPhaseYear } from './conversionPhaseYear.ts';
import {
  type AggregateRothConversionPlan,
  annualAggregateRothConversionPlan,
} from './conversionPlan.ts';
import {
  balancesForConversion,
  conversionTaxableFraction,
  isConvertibleThisYear,
} from './conversionSources.ts';
import { annualAggregateRothConversionTargetPlan } from './conversionTarget.ts';
import { addConversionLayer, takeForConversion } from './convertedMoney.ts';
import type { YearConversions } from './yearConversions.ts';

/**
 * Carries out the year's conversion by the plan's strategy or by
 * `SimulateOptions.additionalBracketFill`. Each owner's money goes into their own Roth IRA.
 */
export function annualAggregateRothConversionPhase(
  converting: ConversionPhaseYear,
  state: RunState,
): YearConversions {
  const { forced } = converting;
  // The result if the strategy converts nothing. Conversions by name still count in the two
  // totals, but not in `rothConversion`.
  const named = {
    rothConversion: 0,
    totalRothConversion: forced.byName.converted.gross,
    totalRothConversionTaxable: forced.byName.converted.gross - forced.byName.converted.nontaxable,
    stateRetirementDistributionFacts: [],
    fillTarget: null,
    additionalBracketFill: null,
  };
  const { facts } = converting.half;
  const isIdle =
    facts.plan.strategies.rothConversion.mode === 'none' && !facts.additionalBracketFill;
  // Must come before the idle return, or an earlier amount would remain in the state.
  state.scalars.conversionNontaxable = 0;
  if (isIdle) return named;

  const target = annualAggregateRothConversionTargetPlan(converting, state, (gross) =>
    taxOfConversion(gross, converting, state),
  );
  // Added before the check for a tiny amount, so these warnings are kept even if nothing is
  // converted.
  for (const warning of target.warnings) state.warnings.add(warning);
  const { desiredPlanDollars: desired, fillTarget } = target;
  const lever = target.additionalBracketFill;
  // Amounts within the tolerance count as no conversion: nothing is planned, and `allocation` is
  // left out of the result.
  if (desired <= EPSILON) {
    return { ...named, fillTarget, additionalBracketFill: lever && { ...lever, ledgerNotes: [] } };
  }
  const plan = planConversion(desired, converting);
  const ledgerNotes = shortfallNotes(desired, plan, converting, state);
  const converted = convert(plan, converting, state);
  state.scalars.conversionNontaxable = converted.nontaxable;
  // If 5,000 were converted by name and the strategy converts 8,000 with 800 of it untaxed,
  // `rothConversion` is 8,000, the total 13,000, and the strategy adds 7,200 to the taxable total.
  return {
    rothConversion: converted.gross,
    totalRothConversion: converted.gross + named.totalRothConversion,
    totalRothConversionTaxable:
      converted.gross - converted.nontaxable + named.totalRothConversionTaxable,
    allocation: { balances: plan.allocationBalances, desired },
    stateRetirementDistributionFacts: converted.stateFacts,
    fillTarget,
    additionalBracketFill: lever && { ...lever, ledgerNotes },
  };
}

/**
 * Shared by the trial and the real conversion, so that both split an amount among owners and
 * accounts by the same rules.
 */
function planConversion(
  desiredPlanDollars: number,
  { half: { facts }, forced }: ConversionPhaseYear,
): AggregateRothConversionPlan {
  return annualAggregateRothConversionPlan({
    balances: balancesForConversion(facts),
    desiredPlanDollars,
    primaryPersonId: facts.primary.id,
    isConvertible: (account) => isConvertibleThisYear(facts, account),
    iraRmdUnsatisfiedByOwner: forced.owners.iraRmdUnsatisfiedByOwner,
  });
}

/** The year's income tax if `gross` were converted and nothing more withdrawn. */
function taxOfConversion(gross: number, converting: ConversionPhaseYear, state: RunState): number {
  const { half, forced, taxBase } = converting;
  const { facts } = half;
  const { allocation } = planConversion(gross, converting);
  // A refused conversion has no draws, so its tax is that of a year without one, whatever the
  // amount.
  const draws = allocation.status === 'allocated' ? allocation.draws : [];
  // Prices the after-tax part on copies of the owners' pools. `state.iraProRata` must not be used
  // up here, because the real conversion still needs it.
  const character = characterizeStateConversionCandidate(
    draws.map(({ ownerPersonId, source, amountPlanDollars }) => ({
      accountId: source.account.id,
      ownerPersonId,
      amount: amountPlanDollars,
      aggregatedIra: forced.owned.isAggregatedIraThisYear(source.account),
    })),
    state.iraProRata,
    (ownerId) => conversionTaxableFraction(state.iraProRata.get(ownerId)),
  );
  // The conversion is added to ordinary income before losses are applied, so the netting is redone
  // for the trial amount and cannot be taken from the tax base.
  const netting = applyCapitalLossCarryforward(
    state.scalars.capitalLossPool,
    taxBase.ordinaryIncome + character.taxableTotal,
    taxBase.capitalResult,
    facts.pack.federalTax.capitalLossOrdinaryOffsetLimit,
  );
  // The fields after the spread replace those of the base input, so they must stay below it. State
  // distributions are extended and not replaced, since the year's earlier ones are still taxable
  // events.
  const input: YearTaxInput = {
    ...taxBase.input,
    ordinaryIncome: netting.ordinaryAfter,
    capitalGains: netting.netCapitalGain,
    realizedCapitalGainsBeforeCarryforward: taxBase.capitalResult,
    privateRetirementIncome: taxBase.privateRetirementIncome,
    stateRetirementDistributions: [
      ...taxBase.stateRetirementDistributions,
      ...stateFactsOf('conversion-probe', character.taxable, character.grossAmounts, facts, state),
    ],
    stateHsaAccountYearFacts: stateHsaFacts(half, state, taxBase, []),
  };
  return facts.taxCalculator.compute(input);
}

const REFUSALS = {
  householdHoldsNoRothAccount:
    'A Roth conversion was planned, but nobody in the household has a Roth IRA to convert into; nothing was converted.',
  householdHoldsOnlyEmployerDesignatedRoth:
    'A Roth conversion was planned, but the household has only employer Roth accounts, which cannot receive one; nothing was converted.',
} as const;

/**
 * Says why less was converted than was asked for. Reasons that the user can do something about also
 * become warnings.
 */
function shortfallNotes(
  desired: number,
  { allocation }: AggregateRothConversionPlan,
  { half: { facts } }: ConversionPhaseYear,
  { warnings }: RunState,
): string[] {
  // Nothing was allocated, so there are no trims or draws to explain and the refusal is the one
  // note.
  if (allocation.status === 'refused') {
    warnings.add(REFUSALS[allocation.reason]);
    return [REFUSALS[allocation.reason]];
  }
  const notes = allocation.trims.map(({ ownerPersonId }) => {
    const name = facts.personById.get(ownerPersonId)?.name ?? 'A household member';
    // An unnamed person is addressed as "you", because the placeholder would read badly inside a
    // sentence.
    return name === UNNAMED_PERSON
      ? 'You have no Roth IRA, so your share of the planned Roth conversion was not made.'
      : `${name} has no Roth IRA, so that person's share of the planned Roth conversion was not made.`;
  });
  // Runs before the note about low balances is added, so that one reaches the ledger without
  // becoming a warning.
  for (const note of notes) warnings.add(note);
  const drawn = allocation.draws.reduce((sum, draw) => sum + draw.amountPlanDollars, 0);
  // Compares with the target after trims, so that a trimmed share is not reported a second time as
  // missing money. A target of 8,000 with draws of 5,000 gets the note; a request of 9 cut to 3 by
  // trims and fully drawn does not.
  if (drawn < allocation.convertibleTargetPlanDollars - EPSILON && desired > 0) {
    notes.push('The accounts that can be converted held less than the planned Roth conversion.');
  }
  return notes;
}

/**
 * Handles all draws first and credits the Roth IRAs afterwards, once per destination. A refused
 * allocation has no draws and gives zero totals.
 */
function convert(
  { allocation }: AggregateRothConversionPlan,
  { half: { facts }, forced, character, capture }: ConversionPhaseYear,
  state: RunState,
) {
  const draws = allocation.status === 'allocated' ? allocation.draws : [];
  const taxableByAccount = new Map<string, number>();
  const grossByAccount = new Map<string, number>();
  const credits = new Map<BalanceRow, DestinationCredit>();
  let gross = 0;
  let nontaxable = 0;
  for (const { ownerPersonId, source, destination, amountPlanDollars: amount } of draws) {
    const row = source.sourceState;
    const { id: accountId } = row.account;
    const kind = 'legacyRothConversion';
    const { producerOccurrenceKey, nontaxable: untaxed } = takeForConversion(
      state,
      character,
      {
        row,
        ownerPersonId,
        isOwnersIra: forced.owned.isAggregatedIraThisYear(row.account),
        kind,
        simulatorPhase: kind,
      },
      amount,
    );
    gross += amount;
    nontaxable += untaxed;
    // The same account may be drawn from more than once, so amounts are added up by id. A draw of
    // 4,000 with 800 untaxed adds 3,200 here and 4,000 to the gross.
    addAmount(taxableByAccount, accountId, amount - untaxed);
    addAmount(grossByAccount, accountId, amount);
    capture?.aggregateConversionDraws.push({
      ownerPersonId,
      sourceAccountId: accountId,
      destinationAccountId: destination.account.id,
      amount,
      nontaxable: untaxed,
    });
    const to = destination.sourceState;
    // Draws into the same Roth IRA are merged: 2,000 and 7,000 from two accounts become one credit
    // of 9,000. `keys` and `owners` get one entry per draw, in the same order.
    const credit = credits.get(to) ?? { amount: 0, taxable: 0, keys: [], owners: [] };
    credit.amount += amount;
    credit.taxable += amount - untaxed;
    credit.keys.push(producerOccurrenceKey);
    // The owner as the account states it, which can be null, and not the primary person who stands
    // in for it in `ownerPersonId`.
    credit.owners.push(row.account.ownerPersonId);
    credits.set(to, credit);
  }
  // One draw from an aggregated IRA is enough for all the credits of the year to be recorded,
  // including those fed from other accounts.
  const isEvidenced = draws.some(({ source }) =>
    forced.owned.isAggregatedIraThisYear(source.account),
  );
  for (const [row, credit] of credits) {
    creditRothIra(row, credit, facts.year, facts.primary.id, isEvidenced, state);
  }
  const stateFacts = stateFactsOf('conversion', taxableByAccount, grossByAccount, facts, state);
  return { gross, nontaxable, stateFacts };
}

/**
 * The facts that state taxes need about conversions. `taxable` is what federal income includes of
 * each account, `gross` what was converted.
 */
function stateFactsOf(
  eventPrefix: string,
  taxable: ReadonlyMap<string, number>,
  gross: ReadonlyMap<string, number>,
  facts: YearOfRun,
  state: RunState,
): readonly RetirementDistributionFact[] {
  const { plan, year } = facts;
  // The prefix keeps the events of a trial apart from those of the real conversion.
  const converted = stateRetirementEventsFromAccountAmounts(
    plan,
    year,
    taxable,
    eventPrefix,
    gross,
    'wholeEvent',
  );
  return withAcceptedPensionBasis(converted, state, facts);
}

/**
 * Collects what one Roth IRA receives. `taxable` is the part of `amount` that was taxed on
 * conversion, so it does not exceed it as long as no untaxed part is negative.
 */
interface DestinationCredit {
  amount: number;
  taxable: number;
  readonly keys: string[];
  readonly owners: (string | null)[];
}

function creditRothIra(
  row: BalanceRow,
  { amount, taxable, keys, owners }: DestinationCredit,
  year: number,
  primaryId: string,
  isEvidenced: boolean,
  state: RunState,
): void {
  const { account } = row;
  // Read before the credit, because the journal entry below reports the balance on both sides of
  // it.
  const balanceBefore = row.balance;
  row.balance += amount;
  addConversionLayer(state, row, primaryId, year, amount, taxable);
  // Skips just the journal entry. The balance and the conversion layer are updated in either case.
  if (!isEvidenced) return;
  // The fields for a single source are null because a credit can combine several draws. The two
  // lists name them instead.
  recordAnnualRetirementRuntimeApplication<AggregateRothDestinationCredit>(state, {
    applicationKind: 'aggregateRothDestinationCredit',
    simulatorPhase: 'legacyRothConversionAggregateDestinationCredit',
    producerOccurrenceKey: null,
    ownerPersonId: null,
    sourceAccountId: null,
    sourceBalanceBeforePlanDollars: null,
    sourceBalanceAfterPlanDollars: null,
    producerOccurrenceKeys: keys,
    sourceOwnerPersonIds: owners,
    destinationRothAccountId: account.id,
    destinationOwnerPersonId: account.ownerPersonId,
    destinationBalanceBeforePlanDollars: balanceBefore,
    destinationCreditedAmountPlanDollars: amount,
    destinationBalanceAfterPlanDollars: row.balance,
  });
}
