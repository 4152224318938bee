import type { Account, Plan } from '#engine/model/plan.ts';
import type { Option } from '../../kit/option.ts';
import { accountChoices } from './accountChoices.ts';
import {
  type ReviewChoice,
  retirementActionManualDestinationCandidate,
  retirementActionManualDestinationSupportIssue,
  retirementActionManualSourceCandidate,
  retirementActionManualSourceSupportIssue,
} from './manualSupport.ts';

/** The accounts that can pay, once a person is chosen. */
export function sourceOptions(choice: ReviewChoice): readonly Option<string>[] {
  return accountChoices(
    candidates(choice).filter(
      (account) => retirementActionManualSourceSupportIssue(account, choice) === null,
    ),
  );
}

/** The reasons why other accounts of a suitable type cannot pay, without repetitions. */
export function sourceBoundaryIssues(choice: ReviewChoice): readonly string[] {
  const issues = candidates(choice).map((account) =>
    retirementActionManualSourceSupportIssue(account, choice),
  );
  return [...new Set(issues)].filter((issue) => issue !== null);
}

function candidates({ plan, target, personId }: ReviewChoice): readonly Account[] {
  if (personId === '') return [];
  return plan.accounts.filter((account) => retirementActionManualSourceCandidate(target, account));
}

export function destinationOptions(plan: Plan, personId: string): readonly Option<string>[] {
  if (personId === '') return [];
  return accountChoices(
    plan.accounts.filter(
      (account) =>
        retirementActionManualDestinationCandidate(account) &&
        retirementActionManualDestinationSupportIssue(account, personId) === null,
    ),
  );
}
