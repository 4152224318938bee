import type { StateTaxYearHouseholdFacts } from '../../../model/householdYearFacts.ts';
import type { PensionStateEligibility } from '../../../model/pensionStateEligibility.ts';

/** Asks the household for facts about one year that state tax returns need. */
export type WorksheetQuestion = FactQuestion | FederalExemptionsQuestion | RecipientAmountsQuestion;

export type FactQuestion =
  | (Words & { readonly kind: 'amount'; readonly fact: FactOf<number> })
  | (Words & { readonly kind: 'count'; readonly fact: FactOf<number> })
  | (Words & { readonly kind: 'yesNo'; readonly fact: FactOf<boolean> })
  | ChoiceQuestion;

interface Words {
  readonly label: string;
  readonly help?: string;
}

type Facts = Omit<StateTaxYearHouseholdFacts, 'year'>;

type FactOf<Answer, Asked = Facts> = {
  [Name in keyof Asked]-?: Asked[Name] extends Answer | undefined ? Name : never;
}[keyof Asked];

type ChoiceQuestion = {
  readonly [Name in FactOf<string>]: Words & {
    readonly kind: 'choice';
    readonly fact: Name;
    readonly unknownLabel: string;
    readonly options: readonly {
      readonly value: NonNullable<Facts[Name]>;
      readonly label: string;
    }[];
  };
}[FactOf<string>];

/**
 * Asks for the number of exemptions on the federal return and, if there are none, for the reason.
 */
export interface FederalExemptionsQuestion extends Required<Words> {
  readonly kind: 'federalExemptions';
}

/** Asks what each person received of Social Security and railroad tier 1. */
export interface RecipientAmountsQuestion extends Required<Words> {
  readonly kind: 'recipientAmounts';
}

/**
 * A question about something that stays the same over the years, so that one answer serves for all
 * of them. The usual answer is filled in, except for `pensionSource`.
 */
export interface StandingQuestion extends Words {
  readonly kind:
    | 'noDependents'
    | 'disabledPeople'
    | 'claimedAsDependent'
    | 'taxedBefore'
    | 'employerPlanType'
    | 'pensionSource';
  /** The fact that is missing for a state's tax until there is an answer. */
  readonly settles: string;
}

/** A question about one pension, to be answered with yes or no. */
export interface PensionQuestion extends Words {
  readonly fact: FactOf<boolean, PensionStateEligibility>;
}
