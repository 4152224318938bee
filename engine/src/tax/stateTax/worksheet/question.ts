import type { StateTaxYearHouseholdFacts } from '../../../model/householdYearFacts.ts';
import type { PensionStateEligibility } from '../../../model/pensionStateEligibility.ts';

/** A fact of a household's year that state returns ask for, as the household is asked. */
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

/** The count of the federal return, and why it is none. */
export interface FederalExemptionsQuestion extends Required<Words> {
  readonly kind: 'federalExemptions';
}

/** What each person received of Social Security and railroad benefits. */
export interface RecipientAmountsQuestion extends Required<Words> {
  readonly kind: 'recipientAmounts';
}

/**
 * What stays as it is over the years: a household is asked once, with the usual answer filled in.
 */
export interface StandingQuestion extends Words {
  readonly kind:
    | 'noDependents'
    | 'disabledPeople'
    | 'claimedAsDependent'
    | 'taxedBefore'
    | 'employerPlanType'
    | 'pensionSource';
  /** The fact that a state's tax misses until there is an answer. */
  readonly settles: string;
}

/** About one pension, to be answered with yes or no. */
export interface PensionQuestion extends Words {
  readonly fact: FactOf<boolean, PensionStateEligibility>;
}
