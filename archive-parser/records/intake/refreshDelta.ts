/*
 * Turns the chosen candidates of a classification into amount changes and review lines, and writes
 * those changes into a plan. `buildIntakeRefreshDelta` writes nothing: it reads each saved amount,
 * looks for choices that share a target, and then gives each choice either a refusal text or null.
 * The same judged list feeds `changes` and `review`, so the two cannot disagree.
 * `applyIntakeRefresh` is a separate second step that alters its plan in place. It checks the
 * bindings and old amounts again, because its plan need not be the object that the delta was built
 * from.
 */
import { isSameJson } from '#engine/foundation/canonicalJson.ts';
import { roundedDollars } from '#engine/imports/dollarTexts.ts';
import type { ImportReviewLine } from '#engine/imports/importReview.ts';
import { isProtectedPath, readAtPath, writeAtPath } from '#engine/imports/planTargets.ts';
import type {
  IntakeRefreshCandidate,
  IntakeRefreshClassification,
  IntakeRefreshSelection,
} from './refreshClassification.ts';
import {
  type IncomeTargetBinding,
  incomeTargetBindings,
  MAGI_PATH,
  type RefreshableField,
} from './refreshTargets.ts';

/**
 * The changes that a selection makes to the saved plan, and a review line for each chosen
 * candidate.
 */
export interface IntakeRefreshDelta extends IntakeRefreshClassification {
  readonly changes: readonly IntakeRefreshChange[];
  /** Candidates that were chosen for the same amount. If there are any, nothing is changed. */
  readonly duplicateGroups: readonly {
    readonly targetPath: string;
    /**
     * Positions in `candidates`, which are also the keys of the selection.
     */
    readonly sourceIndexes: readonly number[];
  }[];
  readonly review: readonly ImportReviewLine[];
}

export interface IntakeRefreshChange {
  readonly path: string;
  readonly field: RefreshableField;
  /**
   * The amount read when the delta was built. `applyIntakeRefresh` compares it strictly with the
   * amount it finds before it writes.
   */
  readonly before: number;
  readonly after: number;
  readonly sourcePath: string;
  /** Absent for the household's recent income. */
  readonly targetBinding?: IncomeTargetBinding;
}

export function buildIntakeRefreshDelta(
  current: unknown,
  classification: IntakeRefreshClassification,
  selection: IntakeRefreshSelection,
  protectedTargets: readonly string[] = [],
): IntakeRefreshDelta {
  const { candidates, staleTargetPaths, excluded } = classification;
  // Protection comes from the classification, the caller and the candidates' own flags. A
  // protected candidate without a `targetPath` adds nothing, because `flatMap` flattens the
  // default `[]` away.
  const protectedPaths = [
    ...classification.protectedPaths,
    ...protectedTargets,
    ...candidates.flatMap(({ isProtected, targetPath = [] }) => (isProtected ? targetPath : [])),
  ];
  const choices = choicesOf(candidates, selection, current);
  const duplicateGroups = duplicatesAmong(choices);
  // Refusals need the duplicate groups of all choices, so they cannot be decided while the choices
  // are still being collected.
  const judged = choices.map((choice) => ({
    ...choice,
    refusal: refusalOf(choice, duplicateGroups, protectedPaths),
  }));
  const changes = judged.filter(({ refusal }) => refusal === null).map(changeOf);
  // A stale path leaves the list once a change writes to it, for example when somebody picked it
  // by hand.
  return {
    candidates,
    changes,
    duplicateGroups,
    staleTargetPaths: staleTargetPaths.filter((stale) =>
      changes.every(({ path }) => path !== stale),
    ),
    excluded,
    review: judged.map(reviewLineOf),
    protectedPaths,
  };
}

/** A chosen candidate, with the saved amount that it is to refresh. */
interface Choice {
  readonly candidate: IntakeRefreshCandidate;
  readonly sourceIndex: number;
  readonly path: string;
  /**
   * Unchecked, and possibly not a number. The casts to `number` further down rely on `refusalOf`
   * having returned null.
   */
  readonly before: unknown;
  /** False if `path` may no longer lead to the income that was chosen. */
  readonly isBound: boolean;
}

function choicesOf(
  candidates: readonly IntakeRefreshCandidate[],
  selection: IntakeRefreshSelection,
  current: unknown,
): readonly Choice[] {
  return candidates.flatMap((candidate, sourceIndex) => {
    const path = selection.get(sourceIndex);
    // A chosen candidate without provenance is dropped here, so it gets neither a change nor a
    // review line. A caller can notice this by comparing the number of changes with the size of
    // the selection.
    if (path === undefined || !candidateIsSelectable(candidate)) return [];
    const before = readAtPath(current, path);
    return {
      candidate,
      sourceIndex,
      path,
      before,
      isBound: isStillBound(candidate, path, current),
    };
  });
}

/**
 * Whether a candidate may refresh an amount. It needs a review line that shows where in the source
 * its value comes from.
 */
export function candidateIsSelectable({ source }: IntakeRefreshCandidate): boolean {
  return source.provenance !== undefined;
}

function isStillBound(
  { source, targetBindings }: IntakeRefreshCandidate,
  path: string,
  plan: unknown,
): boolean {
  // This amount belongs to no income, so there are no bindings to compare and just the one fixed
  // path is valid.
  if (source.field === 'recentAnnualMagi') return path === MAGI_PATH;
  // The whole list must match, not just the chosen binding. Paths count positions: if an income is
  // inserted at the front, `incomes[0].annualGross` leads to another income. An added income or a
  // changed id of the same kind therefore unbinds every choice for that field.
  return (
    targetBindings.some((binding) => binding.path === path) &&
    isSameJson(incomeTargetBindings(plan, source.field), targetBindings)
  );
}

/**
 * Choices that are no longer bound are left out, as their paths prove nothing; they get their own
 * refusal. If candidates 0 and 2 both choose `incomes[1].annualGross`, the result is one group
 * with `sourceIndexes` [0, 2].
 */
function duplicatesAmong(choices: readonly Choice[]): IntakeRefreshDelta['duplicateGroups'] {
  const bound = choices.filter(({ isBound }) => isBound);
  return [...Map.groupBy(bound, ({ path }) => path)]
    .filter(([, same]) => same.length > 1)
    .map(([targetPath, same]) => ({
      targetPath,
      sourceIndexes: same.map(({ sourceIndex }) => sourceIndex),
    }));
}

/**
 * The first reason that applies wins. Once there is a duplicate group, every choice is refused by
 * one of the first three checks, which keeps `changes` empty.
 */
function refusalOf(
  { candidate, path, before, isBound }: Choice,
  duplicateGroups: IntakeRefreshDelta['duplicateGroups'],
  protectedPaths: readonly string[],
): string | null {
  if (!isBound) {
    return 'The current plan identities changed after classification, so intake refresh requires reclassification.';
  }
  if (duplicateGroups.some(({ targetPath }) => targetPath === path)) {
    return 'More than one incoming fact targets the same plan field, so the entire refresh is blocked.';
  }
  if (duplicateGroups.length > 0) {
    return 'Another selected field has a duplicate target, so the entire refresh is blocked.';
  }
  if (isProtectedPath(path, protectedPaths)) {
    return 'This fact is protected, so intake refresh left it unchanged.';
  }
  // The saved value must be an amount too, so a refresh replaces an existing number and does not
  // fill in a missing one.
  return isAmount(before) && isAmount(candidate.source.value)
    ? null
    : 'This fact is not a finite, non-negative amount, so intake refresh left it unchanged.';
}

/**
 * `Number.isFinite` converts nothing, so the text '90000', null and NaN all fail, while 0 passes.
 * `Number(value)` is there for the type checker.
 */
const isAmount = (value: unknown): value is number => Number.isFinite(value) && Number(value) >= 0;

function changeOf({ candidate, path, before }: Choice): IntakeRefreshChange {
  const { source } = candidate;
  const targetBinding = bindingOf(candidate, path);
  return {
    path,
    field: source.field,
    before: before as number,
    after: source.value,
    sourcePath: source.path,
    ...(targetBinding && { targetBinding }),
  };
}

/**
 * Undefined if no binding has this path. The spread in `changeOf` then leaves the property out
 * instead of storing it as undefined.
 */
const bindingOf = ({ targetBindings }: IntakeRefreshCandidate, path: string) =>
  targetBindings.find((binding) => binding.path === path);

function reviewLineOf({
  candidate,
  path,
  before,
  refusal,
}: Choice & { readonly refusal: string | null }): ImportReviewLine {
  const { path: sourcePath, value, provenance } = candidate.source;
  const source = provenance?.source ?? sourcePath;
  const locator = provenance?.locator ?? { kind: 'none', note: sourcePath };
  // A refused line has no `target`, so it does not look as if the amount had been written.
  if (refusal !== null) {
    return { status: 'skipped', source, detail: refusal, locator, confidence: 'unmapped' };
  }
  return {
    status: 'mapped',
    source,
    detail: `Refreshed ${path} from ${roundedDollars(before as number)} to ${roundedDollars(value)}.`,
    target: path,
    locator,
    confidence: provenance?.confidence ?? 'exact',
  };
}

/**
 * Writes the changes into a stored plan of any version, and returns their number. If one of them
 * does not fit the plan, it writes none and returns 0.
 */
export function applyIntakeRefresh(
  plan: unknown,
  { candidates, changes }: IntakeRefreshDelta,
): number {
  // Everything is checked before the first write, so a mismatch in the last change cannot leave
  // the plan half refreshed. An empty list passes and also returns 0, so 0 alone does not tell a
  // mismatch from nothing to do.
  const fits = changes.every(({ path, before, sourcePath }) => {
    const candidate = candidates.find(({ source }) => source.path === sourcePath);
    return candidate && isStillBound(candidate, path, plan) && readAtPath(plan, path) === before;
  });
  if (!fits) return 0;
  for (const { path, after } of changes) writeAtPath(plan, path, after);
  return changes.length;
}
