import { addAmount } from '../../foundation/addAmount.ts';
import { compareCodeUnits } from '../../foundation/codeUnitOrder.ts';
import { isLogicalBalanceAccount, selectedLogicalAccounts } from '../../model/accountIdentity.ts';
import { isAggregatedIra } from '../../model/aggregatedIra.ts';
import type { Plan } from '../../model/planSchema.ts';
import type { ProjectionResult } from '../../projection/simulate/simulatePlan.ts';
import type { YearResult } from '../../projection/yearResult.ts';
import { signedCents } from '../conversions.ts';
import type { LedgerHorizon, LedgerKey } from '../types/promotion.ts';

/** The figures by which two projections are compared, in whole cents. */
export interface LedgerSnapshot {
  readonly horizon: LedgerHorizon;
  readonly accountIds: readonly string[];
  readonly figures: readonly LedgerFigure[];
}

interface LedgerFigure {
  readonly key: LedgerKey;
  readonly cents: number;
}

/** Null if the projection's figures contradict each other or do not fit the plan's accounts. */
export function ledgerSnapshot(result: ProjectionResult, plan: Plan): LedgerSnapshot | null {
  const { startYear, endYear, years } = result;
  const accountIds = publishedBalanceIds(plan);
  const isSound = years.every(
    (year) => hasBalancesOf(year, accountIds) && totalsFit(year, plan, startYear),
  );
  if (!isSound || !basisFits(result, plan)) return null;
  return {
    horizon: { startYear, endYear, taxYears: years.map(({ year }) => year) },
    accountIds,
    figures: [...years.flatMap((year) => yearFigures(year, accountIds)), ...endingFigures(result)],
  };
}

function publishedBalanceIds({ accounts, insurance }: Plan): string[] {
  const balances = accounts.filter(({ type }) => type !== 'pension' && type !== 'annuity');
  const policies = insurance.filter(({ kind }) => kind === 'permanentLife');
  const ids = new Set([...balances, ...policies].map(({ id }) => id));
  return [...ids].sort(compareCodeUnits);
}

function hasBalancesOf({ balances }: YearResult, accountIds: readonly string[]): boolean {
  const told = Object.keys(balances);
  return told.length === accountIds.length && accountIds.every((id) => Object.hasOwn(balances, id));
}

/**
 * Whether a year's totals fit its balances. Totals may be higher, because the household may have
 * cash without an account, or a bond ladder.
 */
function totalsFit(
  { year, balances, investableTotal, netWorth }: YearResult,
  plan: Plan,
  startYear: number,
): boolean {
  const accounts = selectedLogicalAccounts(plan.accounts);
  const total = (rows: readonly { readonly id: string }[]) =>
    rows.reduce((sum, { id }) => sum + (balances[id] ?? 0), 0);
  const unlisted =
    signedCents(investableTotal) - signedCents(total(accounts.filter(isLogicalBalanceAccount)));
  // If the plan has an account for cash, all cash is in the balances.
  const hasPlaceForCash = accounts.some(({ type }) => type === 'cash' || type === 'taxable');
  if (hasPlaceForCash ? unlisted !== 0 : unlisted < 0) return false;
  const properties = accounts.filter((account) => account.type === 'property');
  const least =
    investableTotal +
    total(properties) -
    total(accounts.filter(({ type }) => type === 'debt')) +
    total(plan.insurance.filter(({ kind }) => kind === 'permanentLife')) -
    // A reverse mortgage never costs more than the home is worth.
    total(properties.filter(({ hecm }) => hecm && Math.max(hecm.openYear, startYear) <= year));
  return signedCents(netWorth) >= signedCents(least);
}

/**
 * Whether the after-tax money in IRAs is possible: it can exceed neither the amount at the start of
 * the plan nor what the IRAs still hold.
 */
function basisFits({ years, endingNondeductibleIraBasis }: ProjectionResult, plan: Plan): boolean {
  const last = years.at(-1);
  // The IRAs of a survivor and of the late spouse count as one.
  const isShared = last?.people.some(({ alive }) => !alive) === true;
  const basis = new Map<string | null, number>();
  const balance = new Map<string | null, number>();
  for (const account of selectedLogicalAccounts(plan.accounts)) {
    if (account.type !== 'traditional' || !isAggregatedIra(account)) continue;
    const owner = isShared ? null : account.ownerPersonId;
    addAmount(basis, owner, account.nondeductibleBasis ?? 0);
    addAmount(balance, owner, last?.balances[account.id] ?? 0);
  }
  const most = Array.from(basis, ([owner, amount]) => Math.min(amount, balance.get(owner) ?? 0));
  return (
    signedCents(endingNondeductibleIraBasis) <=
    signedCents(most.reduce((sum, amount) => sum + amount, 0))
  );
}

function yearFigures(year: YearResult, accountIds: readonly string[]): LedgerFigure[] {
  const { year: taxYear, balances } = year;
  return [
    ...(['tax', 'penalties'] as const).map((field) => ({
      key: { taxYear, kind: 'annualTaxTotal' as const, field },
      cents: signedCents(year[field]),
    })),
    ...(['investableTotal', 'netWorth'] as const).map((field) => ({
      key: { taxYear, kind: 'annualBalanceTotal' as const, field },
      cents: signedCents(year[field]),
    })),
    ...accountIds.map((accountId) => ({
      key: { taxYear, kind: 'accountEndingBalance' as const, accountId },
      cents: signedCents(balances[accountId] ?? 0),
    })),
  ];
}

const endingFigures = (result: ProjectionResult): LedgerFigure[] =>
  (['endingInvestable', 'endingNetWorth', 'endingNondeductibleIraBasis'] as const).map((field) => ({
    key: { taxYear: result.endYear, kind: 'projectionEndingTotal', field },
    cents: signedCents(result[field]),
  }));
