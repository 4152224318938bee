import { type Plan, type PlanParse, parsePlan } from '#engine/model/plan.ts';
import { boundToItself } from '#engine/scenarios/patch.ts';
import { EXAMPLE_PLAN_ID_PREFIX } from './examplePlanId.ts';
import { duplicateNameDefault } from './planNames.ts';

export interface SaveOptions {
  /** The first year of the projection. If given, a plan with `asOfIssues` is refused. */
  readonly asOfYear?: number;
  /**
   * Whether the plan was opened from the store that it is saved to. If it is missing there now, it
   * was deleted, and a client library does not create it again.
   */
  readonly isEdit?: boolean;
  /** Whether the plan was made from an example, whose household is invented. */
  readonly isOfExample?: boolean;
}

/** The plan as it is to be stored, or why it cannot be. */
export function checkPlanForSave(
  plan: Plan,
  now: Date = new Date(),
  { asOfYear }: SaveOptions = {},
): PlanParse {
  const parse = parsePlan({ ...plan, updatedAtIso: now.toISOString() });
  if (!parse.ok || asOfYear === undefined) return parse;
  const issues = asOfIssues(parse.plan, asOfYear);
  return issues.length > 0 ? { ok: false, issues } : parse;
}

/**
 * Issues with lump sums that were to replace a pension before the projection starts. The projection
 * would contain neither the lump sum nor the pension.
 */
export function asOfIssues({ accounts }: Plan, asOfYear: number): readonly string[] {
  return accounts.flatMap((account, index) => {
    if (account.type !== 'pension' || !account.lumpSumElection || !account.lumpSumOffer) return [];
    const { electionYear } = account.lumpSumOffer;
    if (electionYear >= asOfYear) return [];
    const { rolloverAccountId } = account.lumpSumElection;
    const receiving =
      accounts.find(({ id }) => id === rolloverAccountId)?.name ?? 'the receiving account';
    return `accounts.${index}.lumpSumOffer.electionYear: The lump-sum election is dated ${electionYear}, before this plan starts in ${asOfYear}. If you took the lump sum, remove the pension and add the rollover to ${receiving}'s balance. If you did not, clear the election (the pension then pays) or move it to ${asOfYear} or later.`;
  });
}

export interface CopyOptions {
  readonly name?: string;
  readonly now?: Date;
  readonly newId?: () => string;
}

/** A plan of the user's own with the content of another. */
export function cloneAsUserPlan(
  source: Plan,
  { name = '', now = new Date(), newId = () => crypto.randomUUID() }: CopyOptions = {},
): Plan {
  const nowIso = now.toISOString();
  const clone: Plan = {
    ...structuredClone(source),
    id: newId(),
    name: name.trim() || duplicateNameDefault(source.name),
    origin: 'user',
    createdAtIso: nowIso,
    updatedAtIso: nowIso,
  };
  return boundToItself(clone);
}

/** Makes a plan of the user's own out of an example. */
export function convertedFromExample(
  example: Plan,
  { now = new Date(), newId = () => crypto.randomUUID() }: Omit<CopyOptions, 'name'> = {},
): PlanParse {
  const converted: Plan = {
    ...example,
    id: newId(),
    origin: 'user',
    exampleSourceId: example.exampleSourceId ?? example.id.replace(EXAMPLE_PLAN_ID_PREFIX, ''),
    updatedAtIso: now.toISOString(),
  };
  return parsePlan(boundToItself(converted));
}
