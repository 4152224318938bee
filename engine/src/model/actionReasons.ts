/*
 * Holds the fixed table of reasons that a retirement action can be given and the schemas that
 * check a reason against it. A code picks an entry: `createActionReason` copies the entry and adds
 * validated ids, and `actionReasonSchema` accepts a reason only if its copy equals the entry. The
 * schemas per outcome narrow that further. The code type, the code list and the code schema are
 * derived from the table, so a new entry reaches them by itself. Order matters when the module
 * loads: the table comes before the code list, and `actionReasonSchema` before the schemas built
 * on it.
 */
import * as z from 'zod';
import { accountIdSchema, allocationIdSchema, personIdSchema, withRules } from './fieldKinds.ts';

/**
 * - adjusted: the money moves, but part of it is taxed otherwise than asked
 * - partial: the source could give only part of the amount
 * - refused: a faulty request, a rule, a missing balance or the order of actions stops the action
 * - unsupported: the case is not modeled, or a fact that decides it is not known
 */
const actionReasonOutcomes = ['adjusted', 'partial', 'refused', 'unsupported'] as const;

/**
 * Derived from the same array that feeds `z.enum` below, so the compiler and the parser cannot
 * disagree about which outcomes exist.
 */
export type ActionReasonOutcome = (typeof actionReasonOutcomes)[number];

/**
 * What the registry stores for a code. The code itself is the key and is not repeated here;
 * `createActionReason` puts it in front of these members.
 */
interface ActionReasonEntry {
  /** The name of the rule or fact that the reason is about. */
  readonly predicate: string;
  /**
   * Follows from the builder function that made the entry, not from the code's name:
   * `conversion-balance-trimmed` is `refused`, because a conversion does not move in part, while
   * `qcd-balance-trimmed` is `partial`.
   */
  readonly outcome: ActionReasonOutcome;
  /**
   * One full sentence, different from that of all other entries, with its only period at the end.
   * It is copied word for word into each reason, so it cannot hold amounts or names of a
   * particular case.
   */
  readonly message: string;
}

/**
 * The reasons why a retirement action does not run, moves only a part or is taxed otherwise than
 * asked. Never change a released entry: stored evaluations contain copies of the entries, and are
 * refused if a copy differs.
 */
export const ACTION_REASON_REGISTRY = Object.freeze({
  'person-not-found': refused(
    'personIdentity',
    'The person of this action was not found in the plan.',
  ),
  'person-not-alive': refused(
    'personAlive',
    'The person of this action is no longer alive on its date.',
  ),
  'required-facts-missing': unsupported(
    'requiredFacts',
    'A fact that this action depends on is missing or cannot be used.',
  ),
  'source-account-not-found': refused(
    'sourceIdentity',
    'The source account was not found in the plan.',
  ),
  'duplicate-allocation-id': refused('allocations', 'Two parts of this action have the same ID.'),
  'duplicate-source-account': refused(
    'allocations',
    'Two parts of this action name the same source account.',
  ),
  'allocation-total-mismatch': refused(
    'allocations',
    'The amounts taken from the source accounts do not add up to the amount of this action.',
  ),
  'action-sequence-conflict': refused(
    'executionSchedule',
    'Another action has the same date and the same place in the order of that day.',
  ),
  'action-batch-schedule-conflict': refused(
    'executionSchedule',
    'Other actions of the same year conflict in their order, so this one did not run either.',
  ),
  'optimizer-retirement-action-unsupported': unsupported(
    'optimizerScope',
    'The optimizer presents no schedule for a plan that records retirement actions.',
  ),

  'source-owner-mismatch': refused('sourceOwner', 'The source account belongs to another person.'),
  'joint-source-acting-person-mismatch': unsupported(
    'sourceOwner',
    'The source account is owned jointly, and the plan does not record which owner withdraws.',
  ),
  'source-balance-trimmed': partial(
    'sourceBalance',
    'The source accounts held less than was asked for, so only part of the amount moved.',
  ),
  'source-balance-unavailable': refused(
    'sourceBalance',
    'The source accounts held no money for this withdrawal.',
  ),
  'withdrawal-aggregate-unallocated': unsupported(
    'namedSources',
    'This withdrawal is a total for the year and names no source accounts.',
  ),
  'withdrawal-taxable-basis-unsupported': unsupported(
    'taxCharacter',
    'The cost basis of the taxable source account cannot be established.',
  ),
  'withdrawal-employer-basis-unsupported': unsupported(
    'taxCharacter',
    'The after-tax part of a withdrawal from an employer plan is not modeled.',
  ),
  'withdrawal-roth-ira-character-unsupported': unsupported(
    'taxCharacter',
    'The taxable part of a withdrawal from a Roth IRA cannot be established.',
  ),
  'withdrawal-designated-roth-character-unsupported': unsupported(
    'taxCharacter',
    'The taxable part of a withdrawal from an employer Roth account cannot be established.',
  ),
  'withdrawal-source-not-spendable': refused(
    'sourceAvailability',
    'The source account cannot be spent yet on the date of this withdrawal.',
  ),
  'withdrawal-penalty-evidence-missing': unsupported(
    'earlyWithdrawalPenalty',
    'The facts that decide the early-withdrawal penalty are not known.',
  ),
  'withdrawal-plan-availability-unknown': unsupported(
    'sourceAvailability',
    'It is not known whether the employer plan allows this withdrawal.',
  ),
  'withdrawal-plan-not-available': refused(
    'sourceAvailability',
    'The employer plan does not allow this withdrawal yet.',
  ),
  'withdrawal-rule-of-55-evidence-missing': unsupported(
    'earlyWithdrawalPenalty',
    'It is not known whether the Rule of 55 waives the early-withdrawal penalty.',
  ),
  'withdrawal-sepp-evidence-missing': unsupported(
    'earlyWithdrawalPenalty',
    'The facts of the substantially equal periodic payments from this account are not known.',
  ),
  'withdrawal-inherited-facts-missing': unsupported(
    'inheritedSource',
    'The facts that decide how the inherited source account is paid out are not known.',
  ),
  'withdrawal-spousal-owner-treatment-begun': unsupported(
    'inheritedSource',
    'The surviving spouse already treats the inherited source account as their own.',
  ),
  'withdrawal-spousal-conversion-unsupported': unsupported(
    'inheritedSource',
    "A surviving spouse's conversion of the inherited source account is not modeled.",
  ),
  'withdrawal-hsa-qualification-unknown': unsupported(
    'taxCharacter',
    'It is not known whether this HSA withdrawal pays for qualified medical expenses.',
  ),
  'withdrawal-source-type-unsupported': unsupported(
    'sourceType',
    'Withdrawals from this type of account are not supported.',
  ),

  'conversion-aggregate-unallocated': unsupported(
    'namedSources',
    'This Roth conversion is a total for the year and names no accounts.',
  ),
  'conversion-date-missing': refused('executionDate', 'The Roth conversion has no date.'),
  'conversion-date-invalid': refused(
    'executionDate',
    'The date of the Roth conversion is not a real date.',
  ),
  'conversion-date-outside-action-year': refused(
    'executionDate',
    'The date of the Roth conversion lies outside its tax year.',
  ),
  'conversion-source-owner-mismatch': refused(
    'sourceOwner',
    'The source account does not belong to the converting person alone.',
  ),
  'conversion-source-not-convertible': refused(
    'sourceType',
    'Only a traditional account can be converted to Roth.',
  ),
  'conversion-ira-subtype-unknown': unsupported(
    'iraSubtype',
    'It is not recorded whether the source account is a traditional, SEP or SIMPLE IRA.',
  ),
  'conversion-simple-two-year-rule-unknown': unsupported(
    'simpleTwoYearRule',
    'It is not recorded when the owner first took part in the SIMPLE plan.',
  ),
  'conversion-simple-two-year-period-open': refused(
    'simpleTwoYearRule',
    'A SIMPLE IRA cannot be converted within two years of first taking part in the SIMPLE plan.',
  ),
  'conversion-plan-availability-unknown': unsupported(
    'sourceAvailability',
    'It is not known whether the employer plan allows this conversion.',
  ),
  'conversion-plan-not-available': refused(
    'sourceAvailability',
    'The employer plan does not allow this conversion yet.',
  ),
  'conversion-employer-basis-unsupported': unsupported(
    'taxCharacter',
    'The after-tax part of a conversion from an employer plan is not modeled.',
  ),
  'conversion-inherited-source': unsupported(
    'inheritedSource',
    'Conversions of inherited accounts are not supported.',
  ),
  'conversion-rmd-reserve-unavailable': refused(
    'requiredDistribution',
    "It is not established that the year's required distribution was taken before this conversion.",
  ),
  'conversion-basis-evidence-missing': unsupported(
    'taxCharacter',
    "The after-tax part of the owner's IRAs cannot be established for this conversion.",
  ),
  'conversion-balance-trimmed': refused(
    'sourceBalance',
    'The source account holds less than was asked for, and a conversion never moves in part.',
  ),
  'conversion-balance-unavailable': refused(
    'sourceBalance',
    'The source account holds no money for this conversion.',
  ),
  'conversion-destination-not-found': refused(
    'destinationIdentity',
    'The destination account was not found in the plan.',
  ),
  'conversion-destination-owner-mismatch': refused(
    'destinationOwner',
    'The destination account does not belong to the converting person alone.',
  ),
  'conversion-destination-incompatible': refused(
    'destinationType',
    'The destination account is not a Roth account.',
  ),
  'conversion-employer-destination-unsupported': unsupported(
    'destinationType',
    'Conversions into an employer Roth account are not supported.',
  ),
  'conversion-principal-withholding-unsupported': unsupported(
    'conversionTaxFunding',
    'Withholding tax from the converted amount is not supported.',
  ),
  'conversion-tax-funding-evidence-unsupported': unsupported(
    'conversionTaxFunding',
    'It cannot be established that the money set aside pays the tax of the conversion.',
  ),
  'conversion-tax-funding-unallocated': refused(
    'conversionTaxFunding',
    'The linked withdrawal does not pay exactly the tax of one conversion, so neither moved.',
  ),

  'qcd-aggregate-unallocated': unsupported(
    'namedSources',
    'This charitable distribution is a total for the year and names no donor, IRA or charity.',
  ),
  'qcd-date-missing': refused('executionDate', 'The gift has no date.'),
  'qcd-date-invalid': refused('executionDate', 'The date of the gift is not a real date.'),
  'qcd-date-outside-action-year': refused(
    'executionDate',
    'The date of the gift lies outside its tax year.',
  ),
  'qcd-before-age-70-half': refused(
    'donorAge',
    'The donor has not reached age 70½ on the date of the gift.',
  ),
  'qcd-source-owner-mismatch': refused(
    'sourceOwner',
    'The source IRA does not belong to the donor alone.',
  ),
  'qcd-source-not-ira': refused('sourceType', 'The source account is not an IRA.'),
  'qcd-sep-simple-activity-unknown': unsupported(
    'sepSimpleActivity',
    'It is not recorded whether the source is a SEP or SIMPLE IRA with employer contributions.',
  ),
  'qcd-ongoing-sep-simple': refused(
    'sepSimpleActivity',
    'The source is a SEP or SIMPLE IRA that received an employer contribution for the year.',
  ),
  'qcd-roth-source-unsupported': unsupported(
    'sourceType',
    'Charitable distributions from a Roth IRA are not supported.',
  ),
  'qcd-inherited-basis-unsupported': unsupported(
    'inheritedSource',
    'Charitable distributions from an inherited IRA are not supported.',
  ),
  'qcd-rmd-evidence-missing': unsupported(
    'requiredDistribution',
    "It is not established how the gift counts toward the year's required distribution.",
  ),
  'qcd-contribution-history-unknown': unsupported(
    'contributionHistory',
    "The donor's deductible IRA contributions are not recorded for every year since age 70½.",
  ),
  'qcd-split-interest-unsupported': unsupported(
    'charity',
    'Gifts to a split-interest entity are not supported.',
  ),
  'qcd-direct-charity-unconfirmed': refused(
    'charity',
    'It is not confirmed that the gift goes directly to an eligible public charity.',
  ),
  'qcd-entire-distribution-deductibility-unconfirmed': refused(
    'charity',
    'It is not confirmed that the whole gift would otherwise be deductible.',
  ),
  'qcd-person-limit-trimmed': adjusted(
    'personalLimit',
    "Part of the gift is above the donor's limit for the year and counts as income.",
  ),
  'qcd-contribution-offset-applied': adjusted(
    'contributionHistory',
    'Part of the gift counts as income because of earlier deductible IRA contributions.',
  ),
  'qcd-taxable-amount-trimmed': adjusted(
    'taxCharacter',
    'Part of the gift comes from after-tax money and is not a qualified charitable distribution.',
  ),
  'qcd-balance-trimmed': partial(
    'sourceBalance',
    'The source IRA held less than was asked for, so only part of the gift moved.',
  ),
  'qcd-balance-unavailable': refused('sourceBalance', 'The source IRA held no money for the gift.'),
});

/**
 * The keys stay literal types because the registry is not annotated as a record of strings. Such
 * an annotation would widen this type to `string`, and misspelled codes would compile.
 */
export type ActionReasonCode = keyof typeof ACTION_REASON_REGISTRY;

/**
 * In the order in which the registry lists its entries, since `Object.keys` follows insertion
 * order for keys like these. `Object.keys` is typed as returning plain strings, hence the cast; it
 * holds because the registry is frozen and has no other keys.
 */
export const actionReasonCodes = Object.freeze(
  Object.keys(ACTION_REASON_REGISTRY) as ActionReasonCode[],
);
/**
 * Accepts exactly the registry's own keys. Names that objects inherit, such as `constructor` or
 * `toString`, are refused here, which is what makes a later lookup by code sound.
 */
export const actionReasonCodeSchema = z.enum(actionReasonCodes);

/** Whom or what a reason is about. */
const reasonIdentifiersSchema = z.strictObject({
  personId: z.exactOptional(personIdSchema),
  accountId: z.exactOptional(accountIdSchema),
  allocationId: z.exactOptional(allocationIdSchema),
});

/**
 * The form of a complete reason, whether just built or read from storage. The ids are spread in
 * last, so a parsed reason has its members in the same order as one from `createActionReason`:
 * code, predicate, outcome, message, then person, account and allocation. An unknown member is
 * refused, and an id may be absent but not blank.
 */
export const actionReasonSchema = withRules(
  z.strictObject({
    code: actionReasonCodeSchema,
    predicate: z.string(),
    outcome: z.enum(actionReasonOutcomes),
    message: z.string(),
    ...reasonIdentifiersSchema.shape,
  }),
  (reason, addIssue) => {
    // The entry, not the reason, is the authority. The schema above accepts any string as
    // predicate or message, so this comparison is what ties them to the code.
    const entry = ACTION_REASON_REGISTRY[reason.code];
    // All three members are compared even after one differs, so a reason can get up to three
    // issues, in this order. With the code `person-not-found`, the outcome `partial` differs from
    // the entry's `refused` and gives an issue at the path `outcome`; a correct predicate beside
    // it gives none.
    for (const field of ['predicate', 'outcome', 'message'] as const) {
      if (reason[field] !== entry[field]) {
        addIssue([field], `${field} must match the registry entry for ${reason.code}`);
      }
    }
  },
);

/**
 * The type does not link a code to its outcome: `outcome` is any of the four, whatever the code.
 * Code that needs a certain outcome has to test it or parse with one of the schemas below.
 */
export type ActionReason = z.output<typeof actionReasonSchema>;

/**
 * For reasons where the whole amount moves but part of it is taxed otherwise.
 * `qcd-person-limit-trimmed` passes here and not as a partial reason, although its name speaks of
 * trimming.
 */
export const adjustedActionReasonSchema = reasonOf(
  ['adjusted'],
  'Expected an adjusted action reason',
);
/**
 * Only a shortfall in the source counts here, that is, less money moved than was asked for. At
 * present these are `source-balance-trimmed` and `qcd-balance-trimmed`.
 */
export const partialActionReasonSchema = reasonOf(
  ['partial'],
  'Expected a physical trim action reason',
);
export const refusedActionReasonSchema = reasonOf(['refused'], 'Expected a refused action reason');
export const unsupportedActionReasonSchema = reasonOf(
  ['unsupported'],
  'Expected an unsupported action reason',
);
/**
 * For a place that must explain why nothing moved, whichever of the two outcomes is to blame. An
 * adjusted or partial reason fails, since money moves in both of those cases.
 */
export const blockingActionReasonSchema = reasonOf(
  ['unsupported', 'refused'],
  'Expected an unsupported or refused action reason',
);

/**
 * Builds a reason from the registry, so its predicate, outcome and message match the entry by
 * construction and need no second check. It throws a Zod error, and returns nothing, if the code
 * is unknown or an id is blank or not one of the three that the schema knows. Without ids the
 * reason has just the code and the members of its entry.
 */
export function createActionReason(
  code: ActionReasonCode,
  identifiers: z.input<typeof reasonIdentifiersSchema> = {},
): ActionReason {
  // The code is parsed although its type is already narrow, because a cast can bring in any
  // string. With `constructor`, a plain lookup would yield an inherited function, and spreading
  // that would give a reason without predicate, outcome or message.
  const entry = ACTION_REASON_REGISTRY[actionReasonCodeSchema.parse(code)];
  // A new object with copies of the entry's members, so changing the reason cannot change the
  // registry. Parsing also puts the ids in schema order, whatever order the caller used, which
  // keeps the serialized form of equal reasons equal.
  return { code, ...entry, ...reasonIdentifiersSchema.parse(identifiers) };
}

/**
 * Builds a schema that accepts only reasons with one of the given outcomes. It adds to
 * `actionReasonSchema` instead of replacing it, so a reason must still match its registry entry. A
 * refused reason relabeled as `partial` therefore does not pass the partial schema.
 */
function reasonOf(outcomes: readonly ActionReasonOutcome[], refusal: string) {
  return withRules(actionReasonSchema, ({ outcome }, addIssue) => {
    // The empty path puts the issue on the reason as a whole and not on `outcome`: the reason may
    // well be valid, just not of the kind wanted in this place.
    if (!outcomes.includes(outcome)) addIssue([], refusal);
  });
}

/**
 * This builder and the three after it must stay function declarations. The registry calls them
 * while the module loads, far above this point, and that works only because declarations are
 * hoisted; a `const` arrow function would throw there.
 */
function adjusted(predicate: string, message: string): ActionReasonEntry {
  // Each entry is frozen here because the `Object.freeze` around the registry is shallow: it
  // protects the set of codes but not the members of an entry.
  return Object.freeze({ predicate, outcome: 'adjusted', message });
}

/**
 * For entries where a smaller amount still moves. An action that must move in full or not at all
 * needs `refused` for the same shortage, as the conversion entries show.
 */
function partial(predicate: string, message: string): ActionReasonEntry {
  return Object.freeze({ predicate, outcome: 'partial', message });
}

/**
 * For entries where the facts are known and the answer is no. `conversion-plan-not-available`
 * belongs here: the plan is known not to allow the conversion yet.
 */
function refused(predicate: string, message: string): ActionReasonEntry {
  return Object.freeze({ predicate, outcome: 'refused', message });
}

/**
 * For entries where no answer can be given, because a fact is missing or the case is not modeled.
 * `conversion-plan-availability-unknown` is the counterpart of the refused example: nobody
 * recorded whether the plan allows the conversion.
 */
function unsupported(predicate: string, message: string): ActionReasonEntry {
  return Object.freeze({ predicate, outcome: 'unsupported', message });
}
