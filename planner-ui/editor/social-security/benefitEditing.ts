import type { Person, SocialSecurityIncome } from '#engine/model/plan.ts';

/** Changes a benefit in the plan. */
export type SetStream = (mutator: (stream: SocialSecurityIncome) => void) => void;

/** Props that components in a person's card share. */
export interface BenefitEditing {
  readonly person: Person;
  readonly stream: SocialSecurityIncome;
  /** The stream's place among the plan's incomes. */
  readonly streamIndex: number;
  readonly setStream: SetStream;
}
