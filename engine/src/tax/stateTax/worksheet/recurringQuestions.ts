/*
 * Defines the questions that belong to no single state's module. `ASKED_EVERYWHERE` opens the
 * worksheet of every state, and the other questions are constants for the lists that need them.
 * Lists should share these objects instead of copying them, because `worksheetQuestions` drops
 * repetitions by identity: an equal copy would be shown twice.
 */
import type { RecipientAmountsQuestion, StandingQuestion, WorksheetQuestion } from './question.ts';

/** The questions that are asked whatever the state. */
export const ASKED_EVERYWHERE: readonly WorksheetQuestion[] = [
  {
    kind: 'choice',
    fact: 'stateFilingStatus',
    label: 'State filing status (override)',
    help: 'Leave unknown to use the household filing status from the Household screen for this year.',
    unknownLabel: 'Unknown (use household default)',
    options: [
      { value: 'single', label: 'Single' },
      { value: 'marriedFilingJointly', label: 'Married filing jointly' },
      { value: 'marriedFilingSeparately', label: 'Married filing separately' },
      { value: 'headOfHousehold', label: 'Head of household' },
      { value: 'qualifyingSurvivingSpouse', label: 'Qualifying surviving spouse' },
    ],
  },
  {
    kind: 'count',
    fact: 'exemptionTaxpayerCount',
    label: 'Personal exemption count',
    help: 'Taxpayers claiming a personal exemption on the state return. Blank stays unknown; enter 0 when none apply.',
  },
  {
    kind: 'count',
    fact: 'exemptionDependentCount',
    label: 'Dependent exemption count',
    help: 'Dependents claimed on the state return. Blank stays unknown; enter 0 when none apply.',
  },
  {
    kind: 'count',
    fact: 'age65EligibleCount',
    label: 'Age 65+ exemption count',
    help: 'Household members age 65 or older qualifying for a state age exemption (Massachusetts, Illinois, Wisconsin, and similar). Derived from dates of birth when left blank.',
  },
];

/**
 * Starts in lower case because it continues a sentence. The quoted words repeat the label of the
 * `exemptionDependentCount` question above, so the two have to change together.
 */
export const EXEMPTION_COUNTS_NOTE =
  'exemptions are counted for each of you who files, and none for dependents. If you have dependents, enter “Dependent exemption count”.';

/**
 * Settles the same fact that the dependent count above asks for. `standingQuestions` therefore
 * offers it only while `exemptionDependentCount` is among the missing facts.
 */
export const NO_DEPENDENTS: StandingQuestion = {
  kind: 'noDependents',
  settles: 'exemptionDependentCount',
  label: 'Nobody claims you as a dependent, and you claim none',
};

/**
 * Asked if a state leaves some kinds of pension untaxed, and the plan does not say of which kind a
 * pension is.
 */
export const PENSION_SOURCE: StandingQuestion = {
  kind: 'pensionSource',
  settles: 'sourceKind',
  label: 'What pays this pension?',
  help: 'It can lower the tax. The plan documents say it.',
};

/**
 * One object for whichever states list it, so that the worksheet of all states shows it once.
 */
export const SECTION_63F_COUNT: WorksheetQuestion = {
  kind: 'count',
  fact: 'section63fQualificationCount',
  label: '§63(f) qualification count',
  help: 'Vermont and Massachusetts age-blindness §63(f) qualifications. Blank stays unknown.',
};

/**
 * Has no `fact`, unlike the count and choice questions, because the answer is a set of amounts per
 * person and not one value of the household.
 */
export const RECIPIENT_AMOUNTS: RecipientAmountsQuestion = {
  kind: 'recipientAmounts',
  label: 'Per-person Social Security and Railroad Tier I (VT / OR)',
  help: 'Enter gross and federally included amounts per recipient. Leave a money field blank to keep it unknown; enter 0 when the return shows zero.',
};
