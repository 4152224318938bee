/*
 * Collects what the inherited accounts of one year owed and paid, as obligations on which a
 * shortfall can be taxed. An assessment that was completed beforehand is taken as it is. Accounts
 * under the five-year rule are assessed one by one, and the others are summed by the plan they
 * belong to, so one obligation may cover several accounts. An assessment that ends in a refusal
 * becomes a deadline issue instead of an obligation.
 */
import { formatCivilDate } from '../../params/civilDates.ts';
import {
  type RmdApplicablePlan,
  rmdApplicablePlanForAccount,
  rmdApplicablePlanKey,
} from '../required/applicablePlan.ts';
import {
  type RmdShortfallObligation,
  rmdShortfallObligationId,
} from '../required/rmdShortfallExcise.ts';
import { inheritedFiveYearFacts } from './fiveYearRule.ts';
import type {
  InheritedAccountEvidence,
  InheritedAccountYear,
  InheritedYear,
} from './inheritedAccountYear.ts';
import {
  coordinateInheritedDeadlineAnnualRuntime,
  type InheritedDeadlineAssessment,
} from './inheritedDeadline.ts';

type RequirementKind = RmdShortfallObligation['requirementKind'];

export interface InheritedObligations {
  readonly obligations: readonly RmdShortfallObligation[];
  /**
   * Accounts under the five-year rule whose requirement could not be determined, with the reason.
   */
  readonly deadlineIssues: readonly { readonly accountId: string; readonly reason: string }[];
}

/**
 * What a year's inherited accounts had to distribute, and what they did distribute, so that a
 * shortfall can be taxed. IRAs of one type that one person inherited from one owner may pay for
 * each other.
 */
export function inheritedShortfallObligations(
  year: InheritedYear,
  accounts: readonly InheritedAccountYear[],
): InheritedObligations {
  const obligations: RmdShortfallObligation[] = [];
  const deadlineIssues: { accountId: string; reason: string }[] = [];
  const add = (accountId: string, assessment: InheritedDeadlineAssessment) => {
    if (assessment.status === 'coordinated') obligations.push(assessment.obligation);
    else deadlineIssues.push({ accountId, reason: assessment.reason });
  };
  // Accounts listed for their election year are dropped before both loops, so they yield neither
  // an obligation nor an issue.
  const own = accounts.filter(({ account }) => !year.electionYearAccountIds.has(account.id));
  for (const { account, completed } of own) if (completed) add(account.id, completed);

  const pooled = new Map<string, PooledRequirement>();
  for (const row of own) {
    const { account, evidence, completed } = row;
    // A completed assessment was added above, and going on would count the account twice. An
    // account that owed nothing or whose requirement was waived is left out entirely, so its
    // distributions do not count toward the others of its plan.
    if (completed || evidence.requiredAmount <= 0 || evidence.noticeWaived === true) continue;
    if (evidence.regime === 'non-designated-five-year') {
      add(account.id, fiveYearAssessment(year, row));
    } else {
      pool(pooled, rmdApplicablePlanForAccount(account, year.primaryPersonId), evidence);
    }
  }
  for (const { applicablePlan, kinds, requiredAmount, distributedByDeadline } of pooled.values()) {
    // An entry receives a kind before it is stored, so the set has a first element here. That kind
    // names the obligation if it is the only one, while an annual and a final requirement together
    // become a mixed one.
    const [kind = 'inheritedLegacy'] = kinds;
    obligations.push({
      obligationId: rmdShortfallObligationId(applicablePlan, year.year),
      distributionCalendarYear: year.year,
      taxYear: year.year,
      taxImposedOn: formatCivilDate({ year: year.year, month: 12, day: 31 }),
      applicablePlan,
      requirementKind: kinds.size > 1 ? 'mixedInheritedRequirements' : kind,
      requiredAmount,
      distributedByDeadline,
    });
  }
  return { obligations, deadlineIssues };
}

interface PooledRequirement {
  readonly applicablePlan: RmdApplicablePlan;
  readonly kinds: Set<RequirementKind>;
  requiredAmount: number;
  distributedByDeadline: number;
}

/**
 * Adds one account to the running sums of its plan. Accounts that owed 3,000 and 10,000 and paid
 * 3,000 and 8,000 become one requirement of 13,000 with 11,000 paid, which leaves a shortfall of
 * 2,000.
 */
function pool(
  pooled: Map<string, PooledRequirement>,
  applicablePlan: RmdApplicablePlan,
  { requirementKind, requiredAmount, executedRequiredAmount }: InheritedAccountEvidence,
): void {
  const key = rmdApplicablePlanKey(applicablePlan);
  const requirement = pooled.get(key) ?? {
    applicablePlan,
    kinds: new Set(),
    requiredAmount: 0,
    distributedByDeadline: 0,
  };
  requirement.kinds.add(OBLIGATION_KINDS[requirementKind] ?? 'inheritedLegacy');
  requirement.requiredAmount += requiredAmount;
  requirement.distributedByDeadline += executedRequiredAmount;
  pooled.set(key, requirement);
}

/**
 * Kinds absent here count as inheritedLegacy, so two different ones of them in a plan do not make
 * it mixed.
 */
const OBLIGATION_KINDS: Partial<
  Record<InheritedAccountEvidence['requirementKind'], RequirementKind>
> = {
  'annual-rmd': 'inheritedAnnualLifeExpectancy',
  'year-of-death-rmd': 'inheritedYearOfDeath',
  'final-sweep': 'inheritedFinalSweep',
};

function fiveYearAssessment(
  { year: taxYear, primaryPersonId, startOfYearBalance }: InheritedYear,
  { account, inherited, evidence }: InheritedAccountYear,
): InheritedDeadlineAssessment {
  // Without these facts no deadline can be set, and the refusal reaches the caller as a deadline
  // issue.
  const facts = inheritedFiveYearFacts(inherited);
  if (facts === undefined) return { status: 'refusal', reason: 'fiveYearFactsMissing' };
  const applicablePlan = rmdApplicablePlanForAccount(account, primaryPersonId);
  return coordinateInheritedDeadlineAnnualRuntime({
    facts,
    taxYear,
    openingBenefit: startOfYearBalance.get(account.id) ?? 0,
    distributedByDeadline: evidence.executedRequiredAmount,
    obligationId: rmdShortfallObligationId(applicablePlan, taxYear),
    applicablePlan,
  });
}
