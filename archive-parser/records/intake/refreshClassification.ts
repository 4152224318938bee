import { hasLanded, reviewToProvenance } from '#engine/imports/importProvenance.ts';
import type { ImportReviewLine } from '#engine/imports/importReview.ts';
import { isProtectedPath, parseTarget, readAtPath } from '#engine/imports/planTargets.ts';
import type { Person } from '#engine/model/household.ts';
import type { Plan } from '#engine/model/planSchema.ts';
import {
  amountFieldOf,
  hasNoLabel,
  type IncomeTargetBinding,
  incomeTargetBindings,
  MAGI_PATH,
  type RefreshableField,
  wagesKey,
} from './refreshTargets.ts';

/** How the figures of a new source were matched with those of a saved plan. */
export interface IntakeRefreshClassification {
  /**
   * Other data refers to a candidate by its index here. The household's recent income is always
   * last.
   */
  readonly candidates: readonly IntakeRefreshCandidate[];
  readonly excluded: readonly {
    readonly sourcePath?: string;
    readonly reason: 'outside_allowlist';
    readonly review: ImportReviewLine;
  }[];
  /** Amounts of the saved plan that may correspond to a new one, but not with certainty. */
  readonly staleTargetPaths: readonly string[];
  readonly protectedPaths: readonly string[];
}

export interface IntakeRefreshCandidate {
  readonly source: IntakeRefreshSource;
  readonly targetPath?: string;
  readonly match: 'exact' | 'ambiguous' | 'unmatched';
  readonly alternativeTargetPaths: readonly string[];
  readonly targetBindings: readonly IncomeTargetBinding[];
  readonly reason?: RefreshMatchReason;
  readonly isProtected: boolean;
}

export interface IntakeRefreshSource {
  readonly path: string;
  readonly field: RefreshableField;
  readonly value: number;
  /** The review line that shows where in the source the value comes from. */
  readonly provenance?: ImportReviewLine;
}

/** Maps the index of each chosen candidate to the path of the saved amount that it refreshes. */
export type IntakeRefreshSelection = ReadonlyMap<number, string>;

export type RefreshMatchReason =
  | 'missing_provenance'
  | 'ambiguous_provenance'
  | 'unreviewed_assumption'
  | 'person_not_proven'
  | 'no_target'
  | 'ambiguous_source'
  | 'ambiguous_target';

/**
 * Matches the amounts of a new source with those of a saved plan. If several could be meant, it
 * does not guess.
 */
export function classifyIntakeRefresh(
  current: Plan,
  incoming: Plan,
  review: readonly ImportReviewLine[],
  { protectedTargets = [] }: { readonly protectedTargets?: readonly string[] } = {},
): IntakeRefreshClassification {
  const landed = review.filter(hasLanded);
  const facts = { current, incoming, landed };
  const candidates = [
    ...incomeMatches('annualGross', facts),
    ...incomeMatches('annualAmount', facts),
    ...incomeMatches('amount', facts),
    magiMatch(facts),
  ].map((match) => candidateOf(match, protectedTargets));
  const matched = new Set(candidates.map(({ targetPath }) => targetPath));
  const found = new Set(candidates.flatMap((candidate) => candidate.alternativeTargetPaths));
  return {
    candidates,
    excluded: landed.filter(({ target }) => !isRefreshable(target, incoming)).map(excludedLine),
    staleTargetPaths: [...found].filter((path) => !matched.has(path)),
    protectedPaths: protectedTargets,
  };
}

interface Facts {
  readonly current: Plan;
  readonly incoming: Plan;
  /** The review lines about values that the incoming plan contains. */
  readonly landed: readonly ImportReviewLine[];
}

interface Match extends Found {
  readonly source: IntakeRefreshSource;
  readonly targetBindings: readonly IncomeTargetBinding[];
}

interface Found {
  /** The matching paths in the saved plan. */
  readonly paths: readonly string[];
  /** Why the match needs a reviewer. Null if it is certain. */
  readonly reason: RefreshMatchReason | null;
}

function incomeMatches(field: RefreshableField, facts: Facts): readonly Match[] {
  const targets = incomeTargetBindings(facts.current, field);
  const sources = incomeTargetBindings(facts.incoming, field);
  return sources.map(({ path, semanticKey }) => {
    const { reason, ...voucher } = reviewForPath(path.slice(0, path.lastIndexOf('.')), facts);
    const value = readAtPath(facts.incoming, path) as number;
    const source = { path, field, value, ...voucher };
    const match = { source, targetBindings: targets };
    if (reason) return { ...match, paths: [], reason };
    const isRepeated = sources.filter((other) => other.semanticKey === semanticKey).length > 1;
    const find = field === 'annualGross' ? findWages : findLabelled;
    return { ...match, ...find(semanticKey, isRepeated, targets, facts) };
  });
}

function magiMatch(facts: Facts): Match {
  const { reason, ...voucher } = reviewForPath(MAGI_PATH, facts);
  const value = facts.incoming.assumptions.recentAnnualMagi;
  return {
    source: { path: MAGI_PATH, field: 'recentAnnualMagi', value, ...voucher },
    targetBindings: [],
    paths: reason ? [] : [MAGI_PATH],
    reason,
  };
}

/**
 * Finds the review line that states where the value at `path` comes from. For an income, only a
 * line on the whole record counts, not one on a single field.
 */
function reviewForPath(
  path: string,
  { landed }: Facts,
): { readonly provenance?: ImportReviewLine; readonly reason: RefreshMatchReason | null } {
  const [provenance, another] = landed.filter(({ target }) => target === path);
  if (!provenance) return { reason: 'missing_provenance' };
  if (another) return { reason: 'ambiguous_provenance' };
  return {
    provenance,
    reason: provenanceCanAutoMatch(provenance) ? null : 'unreviewed_assumption',
  };
}

function provenanceCanAutoMatch(line: ImportReviewLine): boolean {
  const [mapping] = reviewToProvenance([line]).mappings;
  return mapping?.confidence === 'exact' || mapping?.confidence === 'derived';
}

type Find = (
  semanticKey: string,
  isRepeated: boolean,
  targets: readonly IncomeTargetBinding[],
  facts: Facts,
) => Found;

/**
 * Finds wages by their earner. A person is the same in both plans if the source states the date of
 * birth and nobody else in either plan has it.
 */
const findWages: Find = (semanticKey, isRepeated, targets, facts) => {
  const dob = personDobProvenance(semanticKey, facts);
  if (dob === null) return { paths: [], reason: 'person_not_proven' };
  const [earner, another] = facts.current.household.people.filter((person) => person.dob === dob);
  if (!earner || another) return { paths: [], reason: 'no_target' };
  const paths = pathsOf(wagesKey(earner.id, dob), targets);
  const isMissing = paths.length === 0;
  return { paths, reason: ambiguityOf(isRepeated, paths) ?? (isMissing ? 'no_target' : null) };
};

function personDobProvenance(semanticKey: string, { incoming, landed }: Facts): string | null {
  const { people } = incoming.household;
  const index = people.findIndex(({ id, dob }) => wagesKey(id, dob) === semanticKey);
  const [line, another] = landed.filter(
    ({ target }) => target === `household.people[${index}].dob`,
  );
  if (!line || another || !provenanceCanAutoMatch(line)) return null;
  const { dob } = people[index] as Person;
  return people.filter((person) => person.dob === dob).length === 1 ? dob : null;
}

const findLabelled: Find = (semanticKey, isRepeated, targets) => {
  const paths = pathsOf(semanticKey, targets);
  const isMissing = paths.length === 0 || hasNoLabel(semanticKey);
  return { paths, reason: isMissing ? 'no_target' : ambiguityOf(isRepeated, paths) };
};

const pathsOf = (semanticKey: string, targets: readonly IncomeTargetBinding[]) =>
  targets.filter((target) => target.semanticKey === semanticKey).map(({ path }) => path);

function ambiguityOf(isRepeated: boolean, paths: readonly string[]): RefreshMatchReason | null {
  if (isRepeated) return 'ambiguous_source';
  return paths.length > 1 ? 'ambiguous_target' : null;
}

function candidateOf(
  { source, targetBindings, paths, reason }: Match,
  protectedTargets: readonly string[],
): IntakeRefreshCandidate {
  const [targetPath] = reason ? [] : paths;
  return {
    source,
    ...(targetPath !== undefined && { targetPath }),
    match: matchKindOf(reason),
    alternativeTargetPaths: reason ? paths : [],
    targetBindings,
    ...(reason && { reason }),
    isProtected: targetPath !== undefined && isProtectedPath(targetPath, protectedTargets),
  };
}

function matchKindOf(reason: RefreshMatchReason | null): IntakeRefreshCandidate['match'] {
  if (reason === null) return 'exact';
  return reason.startsWith('ambiguous') ? 'ambiguous' : 'unmatched';
}

/**
 * Whether a refresh covers the value at `path`: an income other than Social Security, its amount,
 * or the household's recent income.
 */
function isRefreshable(path: string | undefined, incoming: Plan): boolean {
  if (path === MAGI_PATH) return true;
  const target = path === undefined ? null : parseTarget(path);
  if (target?.kind !== 'record' && target?.kind !== 'arrayScalar') return false;
  const income = target.array === 'incomes' ? incoming.incomes[target.index] : undefined;
  const field = income && amountFieldOf(income);
  return field !== undefined && (target.kind === 'record' || target.key === field);
}

function excludedLine(review: ImportReviewLine): IntakeRefreshClassification['excluded'][number] {
  const { target } = review;
  return {
    ...(target !== undefined && { sourcePath: target }),
    reason: 'outside_allowlist',
    review,
  };
}

/** Selects the candidates with a certain match, except protected ones. */
export function defaultIntakeRefreshSelection({
  candidates,
}: IntakeRefreshClassification): IntakeRefreshSelection {
  return new Map(
    candidates.flatMap(({ targetPath, isProtected }, index) =>
      targetPath === undefined || isProtected ? [] : [[index, targetPath]],
    ),
  );
}
