import { effectivePropertySaleYear } from '../../../income/effectivePropertySaleYear.ts';
import type { Property } from '../../../model/propertyAndDebt.ts';
import type { PassState } from '../passState.ts';
import type { RunFacts, YearFacts } from '../yearFacts.ts';
import { priceHecmHudMipAssessmentYear } from './hecmInsurancePremium.ts';
import {
  commitHudYearEndFromComputed,
  computeHudYearEndFromServicing,
  growQuotedHecmLine,
  isHudValidatedHecmLine,
} from './hecmLine.ts';
import { annualPermanentLifeTransitions } from './permanentLife.ts';

export const HECM_MODELED_DEBT_TIMING_ISSUE =
  'Modeled HECM draw debt uses an annual planning estimate because draw/accrual timing evidence is unavailable.';

/** Where money is deposited that is not needed for spending. */
export type SurplusDestination =
  | { readonly entityKind: 'account'; readonly accountId: string }
  | { readonly entityKind: 'unassignedCash' };

export interface PropertySaleDeposit {
  readonly propertyAccountId: string;
  readonly amount: number;
  readonly destination: SurplusDestination;
}

export interface DeathBenefitDeposit {
  readonly policyId: string;
  readonly insuredPersonId: string;
  readonly amount: number;
  readonly destination: SurplusDestination;
}

export interface PropertyCloseYear
  extends Pick<RunFacts, 'plan' | 'startYear' | 'personById' | 'lifeAgeOf'>,
    Pick<YearFacts, 'year' | 'stateOf'> {
  readonly inflationRate: number;
  readonly deposit: (amount: number) => void;
  readonly surplusDestination: SurplusDestination;
}

export interface PropertyClose {
  readonly deathBenefitPaid: number;
  readonly legacyPropertySaleDeposited: number;
  readonly hecmIssues: readonly string[];
  /** For the year's cash-flow statement. */
  readonly legacyPropertySaleDeposits: readonly PropertySaleDeposit[];
  readonly deathBenefits: readonly DeathBenefitDeposit[];
}

/**
 * Ends the year of homes, reverse mortgages and life insurance. Money that is paid out here comes
 * after the year's spending has been funded, and so does not reduce the year's shortfall.
 */
export function annualPropertyAndInsuranceClosePhase(
  close: PropertyCloseYear,
  state: PassState,
): PropertyClose {
  const { accounts, insurance } = close.plan;
  const legacyPropertySaleDeposits: PropertySaleDeposit[] = [];
  const hecmIssues: string[] = [];
  let legacyPropertySaleDeposited = 0;
  for (const property of accounts) {
    if (property.type !== 'property') continue;
    const value = (state.propertyValues.get(property.id) ?? 0) * (1 + close.inflationRate);
    const isSold = value > 0 && close.year === effectivePropertySaleYear(property, close.startYear);
    // If the property has a cost basis, its sale was priced with the year's income already, and the
    // proceeds were part of the year's cash.
    if (isSold && property.costBasis === undefined) {
      const amount = proceedsAfterPayoff(property, value, state);
      legacyPropertySaleDeposited += amount;
      close.deposit(amount);
      const destination = close.surplusDestination;
      if (amount > 0) {
        legacyPropertySaleDeposits.push({ propertyAccountId: property.id, amount, destination });
      }
    }
    hecmIssues.push(...growLine(property, close.year, state));
    state.propertyValues.set(property.id, isSold ? 0 : value);
  }
  for (const issue of hecmIssues) state.warnings.add(issue);

  const deathBenefits: DeathBenefitDeposit[] = [];
  let deathBenefitPaid = 0;
  const transitions = annualPermanentLifeTransitions(
    insurance,
    state.insuranceCashValues,
    (personId) => {
      const person = close.personById.get(personId);
      if (person === undefined) return null;
      const { ageAttained } = close.stateOf(personId);
      return { ageAttained, deathAge: close.lifeAgeOf(person) };
    },
  );
  for (const { policyId, insuredPersonId, cashValue, payout } of transitions) {
    state.insuranceCashValues.set(policyId, cashValue);
    if (payout === null || payout <= 0) continue;
    deathBenefitPaid += payout;
    close.deposit(payout);
    const destination = close.surplusDestination;
    deathBenefits.push({ policyId, insuredPersonId, amount: payout, destination });
  }
  return {
    deathBenefitPaid,
    legacyPropertySaleDeposited,
    hecmIssues,
    legacyPropertySaleDeposits,
    deathBenefits,
  };
}

/**
 * What a sale leaves after the reverse mortgage is repaid. The lender gets no more than the home
 * brings.
 */
function proceedsAfterPayoff(
  { id, expectedNetProceeds }: Property,
  value: number,
  { hecmStates }: PassState,
): number {
  const proceeds = expectedNetProceeds ?? value;
  const payoff = Math.min(hecmStates.get(id)?.loanBalance ?? 0, Math.max(0, proceeds));
  hecmStates.delete(id);
  return proceeds - payoff;
}

/**
 * Ends a year of a home's reverse mortgage. Returns the reasons why a debt in the mode
 * `hudValidated` is only estimated.
 */
function growLine({ id, hecm }: Property, year: number, { hecmStates }: PassState): string[] {
  const line = hecmStates.get(id);
  if (line === undefined || hecm === undefined) return [];
  const growth = 1 + hecm.growthRatePct / 100;
  if (!isHudValidatedHecmLine(line)) {
    growQuotedHecmLine(line, growth);
    return [];
  }
  const mip = priceHecmHudMipAssessmentYear(hecm, year, line.annualMipRate);
  const yearEnd = computeHudYearEndFromServicing(line, growth, mip);
  commitHudYearEndFromComputed(line, growth, yearEnd);
  return [
    ...(mip.status === 'complete' ? [] : [mip.reason]),
    ...(yearEnd.modeledDebt > 0 ? [HECM_MODELED_DEBT_TIMING_ISSUE] : []),
  ];
}
