import { compareCodeUnits } from '#engine/foundation/codeUnitOrder.ts';
import type { Account, Plan } from '#engine/model/plan.ts';
import type { Option } from '../../kit/option.ts';
import { accountChoices } from './accountChoices.ts';
import { iraClassificationFor, sepSimpleActivityFor } from './eligibilityFacts.ts';

/** Why an account cannot fund a gift. */
interface SourceExclusion {
  readonly message: string;
  /**
   * Whether the account may be able to fund the gift once a missing fact about the IRA is recorded.
   */
  readonly resolvableInFacts: boolean;
}

/** The accounts that can pay, once the donor and the year are known. */
export function qcdSourceOptions(
  plan: Plan,
  donorPersonId: string,
  year: number | null,
): readonly Option<string>[] {
  if (donorPersonId === '' || year === null) return [];
  return accountChoices(
    candidateSources(plan).filter(
      (account) => qcdSourceSupportIssue(plan, account, donorPersonId, year) === null,
    ),
  );
}

/** The reasons why other retirement accounts cannot fund the gift, without repetitions. */
export function qcdSourceBoundaryIssues(
  plan: Plan,
  donorPersonId: string,
  year: number | null,
): { readonly issues: readonly string[]; readonly resolvableInFacts: boolean } {
  if (donorPersonId === '' || year === null) return { issues: [], resolvableInFacts: false };
  const exclusions = candidateSources(plan).flatMap(
    (account) => qcdSourceSupportIssue(plan, account, donorPersonId, year) ?? [],
  );
  return {
    issues: [...new Set(exclusions.map(({ message }) => message))],
    resolvableInFacts: exclusions.some(({ resolvableInFacts }) => resolvableInFacts),
  };
}

function candidateSources({ accounts }: Plan): readonly Account[] {
  return accounts
    .filter(({ type }) => type === 'traditional' || type === 'roth')
    .sort((a, b) => compareCodeUnits(a.id, b.id));
}

export function qcdSourceSupportIssue(
  plan: Plan,
  account: Account,
  donorPersonId: string,
  year: number,
): SourceExclusion | null {
  const message = accountIssue(account, donorPersonId);
  return message === null
    ? factsIssue(plan, account.id, year)
    : { message, resolvableInFacts: false };
}

function accountIssue(account: Account, donorPersonId: string): string | null {
  if (account.ownerPersonId === null) {
    return 'This jointly owned account does not record the individual owner a charitable gift needs.';
  }
  if (account.ownerPersonId !== donorPersonId) {
    return 'This account is owned by a different household member than the selected donor.';
  }
  if (account.type !== 'traditional' && account.type !== 'roth') {
    return 'Corvanta models a charitable gift only from a traditional IRA.';
  }
  if (account.kind !== 'ira') {
    return 'Corvanta models a charitable gift only from an IRA, not from an employer plan.';
  }
  if (account.type === 'roth') return 'Corvanta does not model a charitable gift from a Roth IRA.';
  return account.inherited === undefined
    ? null
    : 'Corvanta does not model a charitable gift from an inherited IRA.';
}

function factsIssue(plan: Plan, accountId: string, year: number): SourceExclusion | null {
  const classification = iraClassificationFor(plan, accountId);
  if (classification === undefined) {
    return {
      message: 'This IRA needs its type on record before it can fund a charitable gift.',
      resolvableInFacts: true,
    };
  }
  if (classification.subtype === 'traditional') return null;
  const ira = classification.subtype === 'sep' ? 'SEP IRA' : 'SIMPLE IRA';
  const activity = sepSimpleActivityFor(plan, accountId, year);
  if (activity === undefined) {
    return {
      message: `This ${ira} needs an employer-contribution answer for ${year} on record before it can fund a charitable gift.`,
      resolvableInFacts: true,
    };
  }
  return activity.employerContributionMadeForPlanYear
    ? {
        message: `An employer contribution is on record for ${year}, so this ${ira} cannot fund a charitable gift that year.`,
        resolvableInFacts: false,
      }
    : null;
}
