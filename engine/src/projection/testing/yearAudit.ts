import type { RuntimeApplication, SimulatorPhase } from '../../journal/runtimeJournal.ts';
import type { YearResult } from '../yearResult.ts';

/** The order in which money moves through IRAs. */
const PHASES: readonly SimulatorPhase[] = [
  'annuityPurchaseFunding',
  'annuityPurchaseContractCredit',
  'pensionLumpSumRollover',
  'annuityContractDistribution',
  'employeeContribution',
  'ownerRmdDistribution',
  'automaticSeppDistribution',
  'legacyQcdDistribution',
  'namedQcdDistribution',
  'namedRothConversionDebit',
  'namedRothConversionDestinationCredit',
  'legacyRothConversion',
  'legacyRothConversionAggregateDestinationCredit',
  'legacyNeedBasedWithdrawal',
];

const CENT = 0.01;

/** Checks that a year's journal explains its figures. Returns a sentence for each problem. */
export function problemsOfYear(year: YearResult): string[] {
  return [...problemsOfBalances(year), ...problemsOfTotals(year)].map(
    (problem) => `${year.year}: ${problem}`,
  );
}

/**
 * Checks that each IRA's movements lead from its opening balance to the one before growth, without
 * a gap.
 */
function problemsOfBalances(year: YearResult): string[] {
  const balances = new Map<string, number>();
  for (const row of year.ownedNonRothIraPhysicalOpeningBalances) {
    const earlier = balances.get(row.sourceAccountId) ?? 0;
    balances.set(row.sourceAccountId, earlier + row.balancePlanDollars);
  }
  const problems: string[] = [];
  let rank = 0;
  const { applications } = year.retirementRuntimeApplicationSource;
  for (const [index, application] of applications.entries()) {
    const { simulatorPhase, mutationOrdinal } = application;
    const ownRank = PHASES.indexOf(simulatorPhase);
    if (ownRank < rank) problems.push(`${simulatorPhase} comes too late`);
    if (mutationOrdinal !== index + 1) problems.push(`${simulatorPhase} has another number`);
    rank = ownRank;
    const moved = movementOf(application);
    const before = moved === null ? undefined : balances.get(moved.accountId);
    if (moved === null || before === undefined) continue;
    if (moved.before !== null && Math.abs(moved.before - before) > CENT) {
      problems.push(`${simulatorPhase} finds ${moved.before} where ${before} is`);
    }
    balances.set(moved.accountId, before + moved.amount);
  }
  for (const [accountId, balance] of Object.entries(year.ownedNonRothIraBalancesBeforeGrowth)) {
    if (Math.abs((balances.get(accountId) ?? 0) - balance) > CENT) {
      problems.push(`${accountId} ends with ${balance} in place of ${balances.get(accountId)}`);
    }
  }
  return problems;
}

function movementOf(application: RuntimeApplication) {
  if (application.applicationKind === 'debit') {
    const { sourceAccountId: accountId, sourceBalanceBeforePlanDollars: before } = application;
    return { accountId, before, amount: -application.appliedAmountPlanDollars };
  }
  if (application.applicationKind !== 'credit') return null;
  const { sourceAccountId: accountId, creditedAmountPlanDollars: amount } = application;
  // A contribution records the balance of its own row only, and an account can have several rows.
  return { accountId, before: null, amount };
}

function problemsOfTotals(year: YearResult): string[] {
  const sums: Record<string, number> = {};
  for (const { kind, grossAmountPlanDollars } of year.retirementRuntimeSource.runtimeOccurrences) {
    sums[kind] = (sums[kind] ?? 0) + grossAmountPlanDollars;
  }
  const of = (...kinds: readonly string[]) =>
    kinds.reduce((total, kind) => total + (sums[kind] ?? 0), 0);
  const totals: Readonly<Record<string, readonly [journal: number, published: number]>> = {
    rmd: [of('ownedIraRmd', 'employerPlanRmd'), year.rmd],
    sepp: [of('automaticSeppDistribution'), year.sepp],
    inherited: [of('inheritedIraRmd'), year.inheritedDistribution],
    conversions: [of('legacyRothConversion', 'namedRothConversion'), year.rothConversion],
    contributions: [of('ownedIraContribution'), year.ownedNonRothIraContributions],
  };
  return Object.entries(totals).flatMap(([name, [journal, published]]) =>
    Math.abs(journal - published) > CENT
      ? [`${name} are ${published}, and ${journal} in the journal`]
      : [],
  );
}
