import { sumOf } from '../foundation/sumOf.ts';
import type { StateHsaYearEvidence, StateIraBasisYearEvidence } from '../model/stateTaxFacts.ts';
import { evidenceComplete, evidenceMark, isSameState } from './evidenceMarks.ts';
import { type KnownMoney, knownAmount, optionalKnownMoney, unknownAmount } from './knownMoney.ts';
import { type PlanWithStateFacts, storedStateFacts } from './storedStateFacts.ts';

type PlanWithStoredFacts = Pick<PlanWithStateFacts, 'stateTaxFacts'>;

/** A year of one health savings account, for the states that tax it like any other account. */
export interface HsaAccountYearFact extends CarriedHsaEvidence {
  readonly accountId: string;
  readonly ownerPersonId: string;
  readonly documentedOtherStateTaxed401aBasis?: KnownMoney;
  readonly federalHsaDeduction: KnownMoney;
  readonly employerContributionExcludedFederally: KnownMoney;
  readonly employerContributionAlreadyInStateWages: KnownMoney;
  readonly interest: KnownMoney;
  readonly dividends: KnownMoney;
  readonly realizedGains: KnownMoney;
  readonly unrealizedAppreciation: KnownMoney;
  readonly qualifiedCashWithdrawals: KnownMoney;
  readonly nonqualifiedCashWithdrawals: KnownMoney;
  readonly nonqualifiedDistributionFederalAmount: KnownMoney;
  readonly stateBasisBeforeYear: KnownMoney;
}

type CarriedHsaEvidence = Readonly<
  Partial<
    Pick<
      StateHsaYearEvidence,
      | 'taxYear'
      | 'state'
      | 'employeePayrollContributions'
      | 'employeeDirectContributions'
      | 'afterTaxContributionsAlreadyInStateIncome'
      | 'grossDistributions'
      | 'stateBasisConsumed'
      | 'stateBasisAfterYear'
      | 'activityCategoriesComplete'
      | 'njAssetDispositions'
      | 'californiaAssetDispositions'
      | 'annualActivityComplete'
      | 'provenance'
    >
  >
>;

/**
 * What a projection knows about an account's year. The withdrawal fields are absent if there was no
 * withdrawal.
 */
export interface ProjectedHsaYear {
  readonly accountId: string;
  readonly ownerPersonId: string;
  /** The modeled contribution. */
  readonly federalHsaDeduction: number;
  readonly grossDistributions?: number;
  readonly qualifiedCashWithdrawals?: number;
  readonly nonqualifiedDistributionFederalAmount?: number;
  readonly nonqualifiedCashWithdrawals?: number;
}

type HsaYearRow = ProjectedHsaYear | StateHsaYearEvidence;

/**
 * The year's accounts as a state taxes them. Undefined if they are unknown, empty if there are
 * none.
 */
export function hsaAccountYearFactsForYear(
  plan: PlanWithStoredFacts,
  year: number,
  residenceState: string | undefined,
  projected?: readonly ProjectedHsaYear[],
): HsaAccountYearFact[] | undefined {
  const state = residenceState?.trim() ?? '';
  if (state === '') return undefined;
  const mark = evidenceMark(plan, year, state, 'hsa');
  if (mark === 'unknown') return undefined;

  const stored = storedStateFacts(plan).hsaEvidence.get(year) ?? [];
  const rows: HsaYearRow[] = stored.filter((row) => isSameState(row.state, state));
  for (const projectedRow of projected ?? []) {
    const index = rows.findIndex(
      ({ accountId, ownerPersonId }) =>
        accountId === projectedRow.accountId && ownerPersonId === projectedRow.ownerPersonId,
    );
    const storedRow = rows[index];
    if (storedRow === undefined) rows.push(projectedRow);
    else rows[index] = withProjection(storedRow, projectedRow);
  }
  if (rows.length === 0 && projected === undefined && mark !== 'complete') return undefined;
  return rows.map(hsaAccountYearFact);
}

/**
 * A projected deduction of 0 only means that no contribution was modeled, so the deduction stored
 * in the plan stays.
 */
function withProjection(row: HsaYearRow, projected: ProjectedHsaYear): HsaYearRow {
  const federalHsaDeduction =
    projected.federalHsaDeduction === 0
      ? (row.federalHsaDeduction ?? 0)
      : projected.federalHsaDeduction;
  return { ...row, ...projected, federalHsaDeduction };
}

function hsaAccountYearFact(
  row: Partial<StateHsaYearEvidence> & Pick<StateHsaYearEvidence, 'accountId' | 'ownerPersonId'>,
): HsaAccountYearFact {
  return {
    ...row,
    documentedOtherStateTaxed401aBasis: optionalKnownMoney(row.documentedOtherStateTaxed401aBasis),
    federalHsaDeduction: optionalKnownMoney(row.federalHsaDeduction),
    employerContributionExcludedFederally: optionalKnownMoney(
      row.employerContributionExcludedFederally,
    ),
    employerContributionAlreadyInStateWages: optionalKnownMoney(
      row.employerContributionAlreadyInStateWages,
    ),
    interest: optionalKnownMoney(row.interest),
    dividends: optionalKnownMoney(row.dividends),
    realizedGains: optionalKnownMoney(row.realizedGains),
    unrealizedAppreciation: optionalKnownMoney(row.unrealizedAppreciation),
    qualifiedCashWithdrawals: optionalKnownMoney(row.qualifiedCashWithdrawals),
    nonqualifiedCashWithdrawals: optionalKnownMoney(row.nonqualifiedCashWithdrawals),
    nonqualifiedDistributionFederalAmount: optionalKnownMoney(
      row.nonqualifiedDistributionFederalAmount,
    ),
    stateBasisBeforeYear: optionalKnownMoney(row.stateBasisBeforeYear),
  };
}

/**
 * All traditional IRAs of one owner together. Contributions that New Jersey taxed when they were
 * made are not taxed again when they are paid out.
 */
export interface NjIraOwnerPool {
  readonly ownerPersonId: string;
  readonly december31IraValue: number;
  readonly allAnnualDistributions: number;
  readonly unrecoveredNjTaxedContributions: KnownMoney;
  readonly exemptObligationIncome?: number;
  readonly fullLiquidation?: boolean;
  readonly accounts?: readonly StateIraBasisYearEvidence[];
  /**
   * False: some of the figures above are missing, or contradict each other or the year's
   * distributions.
   */
  readonly annualInputsComplete?: boolean;
}

/**
 * The year's traditional IRAs as New Jersey taxes them, one pool per owner. Undefined if they are
 * unknown, empty if there are none.
 */
export function njIraOwnerPoolsForYear(
  plan: PlanWithStoredFacts,
  year: number,
): NjIraOwnerPool[] | undefined {
  const rows = (storedStateFacts(plan).iraBasisEvidence.get(year) ?? []).filter(({ state }) =>
    isNjState(state),
  );
  if (rows.length === 0) return evidenceComplete(plan, year, 'NJ', 'iraBasis') ? [] : undefined;
  const byOwner = Map.groupBy(rows, ({ ownerPersonId }) => ownerPersonId);
  return Array.from(byOwner, ([ownerPersonId, accounts]) => ownerPool(ownerPersonId, accounts));
}

export function isNjState(state: string | undefined): boolean {
  return state?.toUpperCase() === 'NJ';
}

function ownerPool(
  ownerPersonId: string,
  accounts: readonly StateIraBasisYearEvidence[],
): NjIraOwnerPool {
  const complete = coversAllIras(accounts) && accounts.every(isCompleteIraYear);
  const december31IraValue = sumOf(
    accounts.map(
      ({ yearEndAccountValue = 0, postYearContributionsThroughFilingDeadline = 0 }) =>
        yearEndAccountValue + postYearContributionsThroughFilingDeadline,
    ),
  );
  const allAnnualDistributions = sumOf(
    accounts.map(({ distributionsDuringYear = 0 }) => distributionsDuringYear),
  );
  const exemptObligationIncome = exemptIncome(accounts);
  const liquidated = accounts.flatMap(({ fullLiquidation }) => fullLiquidation ?? []);
  const emptied = complete && december31IraValue === 0 && allAnnualDistributions > 0;
  return {
    ownerPersonId,
    december31IraValue,
    allAnnualDistributions,
    unrecoveredNjTaxedContributions: complete
      ? knownAmount(sumOf(accounts.map(({ unrecoveredStateBasis = 0 }) => unrecoveredStateBasis)))
      : unknownAmount(),
    ...(exemptObligationIncome !== undefined && { exemptObligationIncome }),
    fullLiquidation: liquidated.length > 0 ? !liquidated.includes(false) : emptied,
    accounts,
    annualInputsComplete: complete && new Set(liquidated).size < 2,
  };
}

/** A row without an account is about all of the owner's IRAs, so it can only stand alone. */
function coversAllIras(accounts: readonly StateIraBasisYearEvidence[]): boolean {
  const ids = new Set(accounts.map(({ accountId }) => accountId));
  return ids.size === accounts.length && (accounts.length === 1 || !ids.has(undefined));
}

function isCompleteIraYear(row: StateIraBasisYearEvidence): boolean {
  return (
    row.yearEndAccountValue !== undefined &&
    row.distributionsDuringYear !== undefined &&
    row.postYearContributionsThroughFilingDeadline !== undefined &&
    row.unrecoveredStateBasis !== undefined &&
    row.annualDistributionsComplete === true
  );
}

/**
 * A negative adjustment is passed on unchanged, so that New Jersey's worksheet rejects the pool.
 */
function exemptIncome(accounts: readonly StateIraBasisYearEvidence[]): number | undefined {
  const adjustments = accounts.flatMap((row) => row.exemptObligationAdjustment ?? []);
  if (adjustments.length === 0) return undefined;
  return adjustments.find((adjustment) => adjustment < 0) ?? sumOf(adjustments);
}
