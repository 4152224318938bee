import { isQcdDonor } from '../../actions/charitableGifts/recurringGift.ts';
import { dobMonth } from '../../model/household.ts';
import { hsaLimitsForYear } from '../../params/lookups.ts';
import type { AnnualCashFlowYearSitesBuffer } from '../annualPass/ledger/cashFlowYearSites.ts';
import { hecmLineOpeningsWithHudValidation } from '../annualPass/property/hecmOpening.ts';
import type { RunState } from '../annualPass/runState.ts';
import { annualContributionLimits } from '../annualPass/savings/contributionLimits.ts';
import {
  annualContributionReconciliationPhase,
  type YearSavings,
} from '../annualPass/savings/contributionReconciliation.ts';
import {
  employerPlanKey,
  type PriorElectiveDeferrals,
} from '../annualPass/savings/electiveDeferrals.ts';
import {
  annualExpenseAssemblyPhase,
  type YearSpending,
} from '../annualPass/spending/expenseAssembly.ts';
import type { RunFacts, YearOfRun } from '../annualPass/yearFacts.ts';
import { deposit } from './deposit.ts';
import { resolveMagiFor } from './resolveMagi.ts';
import { collectYearIncomes, type YearIncomes } from './yearIncomes.ts';

/**
 * The results of the first half of a year's calculation. Every run of the second half starts from
 * them.
 */
export interface FirstHalf extends YearIncomes {
  readonly facts: YearOfRun;
  readonly spending: YearSpending;
  readonly savings: YearSavings;
  readonly hecmOpeningIssues: readonly string[];
  /** Null in a run that records no cash flow. */
  readonly yearSites: AnnualCashFlowYearSitesBuffer | null;
}

/**
 * Runs the first half of a year's calculation: income, expenses and contributions, as far as they
 * do not depend on withdrawals.
 */
export function runFirstHalf(
  facts: YearOfRun,
  state: RunState,
  yearSites: AnnualCashFlowYearSitesBuffer | null,
): FirstHalf {
  const hecmOpeningIssues = openReverseMortgages(facts, state);
  const incomes = collectYearIncomes(facts, state, yearSites);
  const { taxableYield, taxExemptInterest } = incomes.income.incomes;
  const spending = annualExpenseAssemblyPhase(
    {
      ...facts,
      taxExemptInterest,
      paidOutYield: taxableYield + taxExemptInterest - incomes.income.taxableYieldReinvested,
      resolveMagiFor: (year) => resolveMagiFor(facts.plan, state.magiHistory, year),
    },
    state,
    yearSites,
  );
  const savings = save(facts, state, incomes, spending, yearSites);
  incomes.income.ordinaryIncome += savings.rothEmployerMatch;
  yearSites?.seal();
  return { facts, ...incomes, spending, savings, hecmOpeningIssues, yearSites };
}

function openReverseMortgages(facts: YearOfRun, state: RunState): readonly string[] {
  const { accounts } = facts.plan;
  if (!accounts.some((account) => account.type === 'property' && account.hecm)) return [];
  const ages = facts.peopleStates.filter(({ alive }) => alive).map((person) => person.ageAttained);
  const { rows, warnings, refusals } = hecmLineOpeningsWithHudValidation({
    ...facts,
    ...state,
    accounts,
    startYear: facts.startYear,
    youngestAge: ages.length > 0 ? Math.min(...ages) : null,
  });
  for (const { propertyAccountId, state: line, borrowerAdvanceCashReceipt } of rows) {
    state.hecmStates.set(propertyAccountId, line);
    deposit(facts, state, borrowerAdvanceCashReceipt);
  }
  for (const warning of [...warnings, ...refusals]) state.warnings.add(warning);
  return refusals;
}

function save(
  facts: YearOfRun,
  state: RunState,
  { income }: YearIncomes,
  spending: YearSpending,
  yearSites: AnnualCashFlowYearSitesBuffer | null,
): YearSavings {
  const { plan, startYear, primary, personById } = facts;
  const { year, stateOf } = facts;
  return annualContributionReconciliationPhase(
    {
      ...facts,
      startYear,
      balances: state.balances,
      personIds: plan.household.people.map(({ id }) => id),
      primaryPersonId: primary.id,
      wagesByPerson: income.wagesByPerson,
      limits: annualContributionLimits(facts.pack.contributionLimits, facts.limitGrowth),
      hsaLimits: hsaLimits(facts, year),
      marketplaceMonths: spending.healthcareExpenses.marketplaceMonthsByPerson,
      employerPriorElectiveByPlanKey: priorDeferrals(facts, year),
      isQcdDonor: (personId) =>
        isQcdDonor({
          ageAttained: stateOf(personId).ageAttained,
          birthMonth: dobMonth(personById.get(personId)?.dob ?? ''),
        }),
    },
    state,
    yearSites,
  );
}

/**
 * A year's HSA limits. Until they are published, the latest ones grow with inflation, each to the
 * nearest 50 (IRC § 223(g)).
 */
function hsaLimits({ inflFactorFrom }: RunFacts, year: number) {
  const { selfOnly, family, year: publishedYear } = hsaLimitsForYear(year).params;
  const growth = inflFactorFrom(publishedYear, year);
  const grown = (limit: number) => limit + Math.round((limit * (growth - 1)) / 50) * 50;
  return { selfOnly: grown(selfOnly), family: grown(family) };
}

function priorDeferrals({ plan }: RunFacts, year: number): Map<string, PriorElectiveDeferrals> {
  return new Map(
    (plan.employerElectiveDeferralHistory ?? [])
      .filter(({ contributionYear }) => contributionYear === year)
      .map((row) => [
        employerPlanKey(row.ownerPersonId, row.employerPlanId),
        { status: 'known', ...row },
      ]),
  );
}
