const NOT_MODELED = 'estates, trusts, and other entities are not modeled';
const SUCCESSOR = 'accounts already inherited from a prior beneficiary are not modeled';
const WORKPLACE = 'inherited workplace-plan schedules are not modeled';
const BEFORE_SECURE = 'death before 2020 predates the modeled rules';
const INCOMPLETE = 'facts are contradictory or incomplete';

const REFUSAL_CAUSE_BY_CODE: ReadonlyMap<string | null, string> = new Map([
  ['entity-beneficiary', NOT_MODELED],
  ['successor-beneficiary', SUCCESSOR],
  ['employer-plan', WORKPLACE],
  ['multiple-beneficiaries', INCOMPLETE],
  ['needs-review', INCOMPLETE],
  ['successor-clock-out-of-scope', INCOMPLETE],
]);

/** For refusals without a known code: words in the reason, and the cause that they point to. */
const CAUSE_BY_WORDS: readonly (readonly [words: RegExp, cause: string])[] = [
  [/estate|trust|entity|non-individual/, NOT_MODELED],
  [/before 2020|pre-secure/, BEFORE_SECURE],
  [/successor-beneficiary/, SUCCESSOR],
  [/employer-plan|scopes inherited support to iras/, WORKPLACE],
];

/** Says in plain words why the model does not cover the facts of an inheritance. */
export function plainRefusalCause(refusalReason: string, refusalCode: string | null): string {
  const reason = refusalReason.toLowerCase();
  return (
    REFUSAL_CAUSE_BY_CODE.get(refusalCode) ??
    CAUSE_BY_WORDS.find(([words]) => words.test(reason))?.[1] ??
    INCOMPLETE
  );
}
