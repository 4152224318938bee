/*
 * Turns what was entered in a review row into the intent of a withdrawal or conversion, or into a
 * list of everything that stands in the way. The checks don't stop at the first problem: each adds
 * to one shared `issues` array, in the order of the form, and the intent is built only if the
 * array is still empty at the end. Year and amount come from the target and can't be changed by
 * the draft. The small exported parsers of date, sequence and slot apply the same rules when
 * called by themselves.
 */
import type { PositiveUsdCents } from '#engine/model/fieldKinds.ts';
import type {
  ConversionTaxFunding,
  Plan,
  RetirementActionRequest,
  WithdrawalPurpose,
} from '#engine/model/plan.ts';
import { parseCivilIsoDate } from '#engine/params/civilDates.ts';
import { positiveDollarsToCents } from './exactCents.ts';
import {
  type ReviewTarget,
  retirementActionManualDestinationSupportIssue,
  retirementActionManualSourceSupportIssue,
} from './manualSupport.ts';
import { type ChoiceWords, soleChoice } from './soleChoice.ts';

/** The entries of a review row. An empty text means that there is no answer yet. */
export interface ManualEditorDraft {
  readonly personId: string;
  readonly sourceAccountId: string;
  /**
   * Must be true before an intent is built, since the whole amount is assigned to the one chosen
   * source.
   */
  readonly fullSourceAmountConfirmed: boolean;
  readonly executionDate: string;
  /** As it was typed. */
  readonly executionSequence: string;
  readonly withdrawalPurpose: WithdrawalPurpose['kind'] | '';
  readonly destinationRothAccountId: string;
  /**
   * A linked withdrawal can't be chosen because it has to name another action, and a draft has no
   * entry for that.
   */
  readonly conversionTaxFunding: Exclude<ConversionTaxFunding['kind'], 'linkedWithdrawal'> | '';
  /**
   * In dollars, and null until it is entered. It is read only when the tax is paid from external
   * cash.
   */
  readonly taxFundingAmountDollars: number | null;
  readonly externalCashAttested: boolean;
}

export const emptyRetirementActionManualEditorDraft: ManualEditorDraft = {
  personId: '',
  sourceAccountId: '',
  fullSourceAmountConfirmed: false,
  executionDate: '',
  executionSequence: '',
  withdrawalPurpose: '',
  destinationRothAccountId: '',
  conversionTaxFunding: '',
  taxFundingAmountDollars: null,
  externalCashAttested: false,
};

/** A withdrawal or conversion as it was chosen, before it has an id. */
type ManualIntent = (WithdrawalFacts | ConversionFacts) & {
  readonly year: number;
  readonly executionDate: string;
  readonly executionSequence: number;
  /**
   * In cents, copied from the target.
   */
  readonly requestedAmount: PositiveUsdCents;
  readonly personId: string;
  readonly provenance: { readonly source: 'manual' };
  /**
   * Built with exactly one entry that carries the full `requestedAmount`, so the parts agree with
   * the total.
   */
  readonly sourceAllocations: readonly {
    readonly sourceAccountId: string;
    readonly requestedAmount: PositiveUsdCents;
  }[];
};

interface WithdrawalFacts {
  readonly kind: 'ordinaryWithdrawal';
  readonly purpose: WithdrawalPurpose;
}

interface ConversionFacts {
  readonly kind: 'rothConversion';
  readonly destinationRothAccountId: string;
  readonly taxFunding: ConversionTaxFunding;
}

type ManualIntentResult =
  | { readonly ok: true; readonly intent: ManualIntent }
  | { readonly ok: false; readonly issues: readonly string[] };

/** The action that a draft describes, or what is missing or wrong. */
export function buildRetirementActionManualIntent(
  target: ReviewTarget,
  draft: ManualEditorDraft,
  plan: Plan,
): ManualIntentResult {
  const { year, requestedAmount } = target;
  const { personId, sourceAccountId, executionDate } = draft;
  const issues: string[] = [];
  // The returned person isn't needed; the call is made for the issue it may add. Later checks use
  // the bare `personId`, even if it names nobody.
  soleChoice(plan.household.people, personId, PERSON_WORDS, issues);
  const source = soleChoice(plan.accounts, sourceAccountId, SOURCE_WORDS, issues);
  if (!draft.fullSourceAmountConfirmed) {
    issues.push('Confirm that the full preserved amount belongs to the selected source account.');
  }
  // Kept for the slot check below, which is skipped for an invalid date so that the user hears
  // about the date alone.
  const isDated = exactDateForYear(executionDate, year);
  if (!isDated) issues.push(`Choose a valid execution date in ${year}.`);
  const executionSequence = exactExecutionSequence(draft.executionSequence);
  const { retirementActions } = plan.strategies;
  if (executionSequence === null) {
    issues.push('Enter a positive whole-number execution sequence.');
  } else if (
    isDated &&
    executionSlotAlreadyUsed(target.actionId, retirementActions, executionDate, executionSequence)
  ) {
    issues.push(
      'Another retirement action already uses this execution date and sequence. Choose an unused sequence.',
    );
  }
  // Needs an actual account. When the choice failed, `soleChoice` has dealt with it and there is
  // nothing to examine.
  if (source !== null) {
    const choice = { plan, target, personId, executionDate };
    issues.push(...listed(retirementActionManualSourceSupportIssue(source, choice)));
  }
  // Any target other than a yearly withdrawal total is handled as a conversion. Both helpers
  // append to `issues`, so this has to run before the array is tested.
  const facts =
    target.kind === 'legacyAggregateWithdrawal'
      ? withdrawalFacts(draft, issues)
      : conversionFacts(draft, plan, issues);
  // Where the sequence or the facts are null, an issue has been added as well. The two null tests
  // are there to let the type checker narrow the values used below.
  if (issues.length > 0 || executionSequence === null || facts === null) {
    return { ok: false, issues };
  }
  return {
    ok: true,
    intent: {
      ...facts,
      year,
      executionDate,
      executionSequence,
      requestedAmount,
      personId,
      provenance: { source: 'manual' },
      sourceAllocations: [{ sourceAccountId, requestedAmount }],
    },
  };
}

const PERSON_WORDS: ChoiceWords = {
  unchosen: 'Choose the person responsible for this action.',
  gone: 'The selected person is no longer available in this Plan. Choose a current household member.',
  repeated: 'The selected person ID is duplicated in this Plan. Choose a unique household member.',
};

const SOURCE_WORDS: ChoiceWords = {
  unchosen: 'Choose the exact source account.',
  gone: 'The selected source account is no longer available in this Plan. Choose the exact source account again.',
  repeated:
    'The selected source account ID is duplicated in this Plan. Choose a unique source account.',
};

const DESTINATION_WORDS: ChoiceWords = {
  unchosen: 'Choose the exact Roth destination account.',
  gone: 'The selected Roth destination account is no longer available in this Plan. Choose the exact destination account again.',
  repeated:
    'The selected Roth destination account ID is duplicated in this Plan. Choose a unique destination account.',
};

/**
 * A text that doesn't parse gives undefined, which equals no year. So 2028-02-30 is refused for
 * 2028, just like a real day of 2029.
 */
export function exactDateForYear(text: string, year: number): boolean {
  return parseCivilIsoDate(text)?.year === year;
}

export function exactExecutionSequence(text: string): number | null {
  // Signs, points and exponents fail the pattern and become 0, which the next line refuses along
  // with a typed 0. Blanks around the digits are harmless, as `Number` ignores them too, and
  // leading zeros are accepted: 007 gives 7.
  const sequence = /^[0-9]+$/.test(text.trim()) ? Number(text) : 0;
  // Digits beyond 9007199254740991 may be rounded by `Number`, so two different texts could end up
  // as the same sequence. The safe-integer test refuses them.
  return Number.isSafeInteger(sequence) && sequence > 0 ? sequence : null;
}

/** Whether another action has the same date and sequence. */
export function executionSlotAlreadyUsed(
  targetActionId: string,
  actions: readonly RetirementActionRequest[],
  date: string,
  sequence: number,
): boolean {
  // The target itself is skipped, so that it may keep its own slot. Actions without a sequence,
  // such as yearly totals, can't occupy one.
  return actions.some(
    (action) =>
      action.actionId !== targetActionId &&
      'executionSequence' in action &&
      action.executionDate === date &&
      action.executionSequence === sequence,
  );
}

function withdrawalFacts(
  { withdrawalPurpose: kind }: ManualEditorDraft,
  issues: string[],
): WithdrawalFacts | null {
  // Records the kind alone, so a purpose chosen here carries no reference to another action.
  if (kind !== '') return { kind: 'ordinaryWithdrawal', purpose: { kind } };
  issues.push('Choose the withdrawal purpose.');
  return null;
}

function conversionFacts(
  draft: ManualEditorDraft,
  { accounts }: Plan,
  issues: string[],
): ConversionFacts | null {
  const { personId, destinationRothAccountId } = draft;
  // A failed choice of destination doesn't end the function. The tax funding is still checked, so
  // both problems are reported together, and the issue added here keeps the facts from being used.
  const destination = soleChoice(accounts, destinationRothAccountId, DESTINATION_WORDS, issues);
  if (destination !== null) {
    issues.push(...listed(retirementActionManualDestinationSupportIssue(destination, personId)));
  }
  const taxFunding = taxFundingOf(draft, issues);
  return taxFunding && { kind: 'rothConversion', destinationRothAccountId, taxFunding };
}

function taxFundingOf(
  { conversionTaxFunding, taxFundingAmountDollars, externalCashAttested }: ManualEditorDraft,
  issues: string[],
): ConversionTaxFunding | null {
  switch (conversionTaxFunding) {
    case '':
      issues.push('Choose how conversion taxes are funded.');
      return null;
    case 'conversionPrincipalWithholding':
      // Belongs to the choices that a draft can hold, but ends in an issue and no funding.
      issues.push(
        'Conversion-principal withholding is not supported. Choose external cash or no tax funding expected.',
      );
      return null;
    case 'noneExpected':
      return { kind: 'noneExpected' };
    case 'externalCash': {
      // Amount and confirmation are judged separately, so a row that lacks both gets two messages.
      const amount = positiveDollarsToCents(taxFundingAmountDollars);
      if (amount === null) issues.push('Enter a positive exact-cent tax-funding amount.');
      if (!externalCashAttested) {
        issues.push('Confirm that the external cash is available for conversion taxes.');
      }
      // A valid amount is above zero, so the truth test fails for null alone.
      return amount && externalCashAttested
        ? { kind: 'externalCash', amount, attested: true }
        : null;
    }
  }
}

/**
 * Lets a check that returns one text or null be spread into `issues`, where null adds nothing.
 */
const listed = (issue: string | null): readonly string[] => (issue === null ? [] : [issue]);
