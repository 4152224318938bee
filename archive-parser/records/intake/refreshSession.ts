import { sha256 } from '#engine/foundation/structuralIds.ts';
import type { ImportReviewLine } from '#engine/imports/importReview.ts';
import { readAtPath } from '#engine/imports/planTargets.ts';
import { migratePlanToCurrent } from '#engine/migration/migratePlan.ts';
import type { PlanRepair } from '#engine/migration/planRepairs.ts';
import { parsePlan } from '#engine/model/parsePlan.ts';
import type { Plan } from '#engine/model/planSchema.ts';
import { tellPlanRepairs } from '../plans/planRepairsOnConsole.ts';
import { parseJson } from '../recordKinds.ts';
import type {
  IntakeCandidate,
  IntakeNote,
  IntakeRefreshBinding,
  IntakeRefreshPart,
} from './intakeSessionBody.ts';
import { overrideAmount } from './overrideText.ts';
import {
  classifyIntakeRefresh,
  defaultIntakeRefreshSelection,
  type IntakeRefreshCandidate,
  type IntakeRefreshClassification,
  type RefreshMatchReason,
} from './refreshClassification.ts';
import {
  applyIntakeRefresh,
  buildIntakeRefreshDelta,
  candidateIsSelectable,
} from './refreshDelta.ts';
import { MAGI_PATH } from './refreshTargets.ts';

/** The parts of a new session that refreshes a saved plan. */
export interface PreparedIntakeRefresh {
  readonly binding: IntakeRefreshBinding;
  readonly candidates: readonly IntakeCandidate[];
  readonly notes: readonly IntakeNote[];
  readonly baseRepairs: readonly PlanRepair[];
}

/**
 * Every candidate is stored with the bindings of all incomes of its kind, so the size grows with
 * the square of their number.
 */
const MAX_REFRESH_INCOMES = 100;

/**
 * Null if one of the plans cannot be read or has too many incomes, or if `basePlanJson` has another
 * id than `targetPlanId`.
 */
export function prepareIntakeRefresh(
  targetPlanId: string,
  basePlanJson: string,
  baseUpdatedAtIso: string,
  incomingPlanJson: string,
  review: readonly ImportReviewLine[],
): PreparedIntakeRefresh | null {
  const base = parsePersistedPlanDocument(basePlanJson);
  const incoming = parsePlan(parseJson(incomingPlanJson));
  if (base?.plan.id !== targetPlanId || !incoming.ok) return null;
  const incomeCounts = [base.plan, incoming.plan].map(({ incomes }) => incomes.length);
  if (Math.max(...incomeCounts) > MAX_REFRESH_INCOMES) return null;

  const classification = classifyIntakeRefresh(base.plan, incoming.plan, review);
  const selection = defaultIntakeRefreshSelection(classification);
  const facts = classification.candidates.map((candidate, sourceIndex) => ({
    ...candidate,
    sourceIndex,
    selectedTargetPath: selection.get(sourceIndex),
    targetOptions: targetOptions(candidate, base.plan),
  }));
  return {
    binding: {
      targetPlanId,
      targetPlanName: base.plan.name,
      basePlanJson,
      baseSnapshotHash: intakeRefreshSnapshotHash(basePlanJson),
      baseUpdatedAtIso,
      classification,
    },
    candidates: facts.flatMap(intakeCandidate),
    notes: [
      ...facts.filter((fact) => fact.targetOptions.length === 0).map(informationalNote),
      ...classification.excluded.map(excludedNote),
      ...classification.staleTargetPaths.map(staleNote),
    ],
    baseRepairs: base.repairs,
  };
}

/**
 * The hash of a plan's text. It must always be calculated in this way, because a hash stored at the
 * beginning of a session is compared with one taken at its end.
 */
export function intakeRefreshSnapshotHash(planJson: string): string {
  return sha256(planJson);
}

function parsePersistedPlanDocument(json: string) {
  const document = parseJson(json);
  const read = migratePlanToCurrent(document);
  if (!read.ok) return null;
  tellPlanRepairs(read.repairs);
  return { document, plan: read.plan, repairs: read.repairs };
}

interface Fact extends IntakeRefreshCandidate {
  readonly sourceIndex: number;
  readonly selectedTargetPath: string | undefined;
  readonly targetOptions: IntakeRefreshPart['targetOptions'];
}

/**
 * The saved amounts that a candidate may refresh, beginning with those that it was matched with.
 */
function targetOptions(
  candidate: IntakeRefreshCandidate,
  current: Plan,
): IntakeRefreshPart['targetOptions'] {
  if (!candidateIsSelectable(candidate)) return [];
  const { source, targetPath = [], alternativeTargetPaths, targetBindings } = candidate;
  const paths = [
    targetPath,
    alternativeTargetPaths,
    targetBindings.map(({ path }) => path),
    source.path === MAGI_PATH ? MAGI_PATH : [],
  ].flat();
  return [...new Set(paths)].map((path) => ({
    path,
    currentValue: readAtPath(current, path) as number,
  }));
}

function intakeCandidate(fact: Fact): IntakeCandidate | readonly [] {
  const { source, sourceIndex, selectedTargetPath, targetOptions } = fact;
  const [firstOption] = targetOptions;
  if (!firstOption) return [];
  return {
    id: `refresh-${sourceIndex}`,
    target: selectedTargetPath ?? firstOption.path,
    ...wordsOf(fact),
    confidence: source.provenance?.confidence ?? 'unmapped',
    normalizedValue: source.value,
    decision: { state: 'pending' },
    refresh: {
      sourceIndex,
      sourcePath: source.path,
      field: source.field,
      proposedValue: source.value,
      ...(selectedTargetPath !== undefined && { selectedTargetPath }),
      targetOptions,
    },
  };
}

const informationalNote = (fact: Fact): IntakeNote => ({
  ...wordsOf(fact),
  confidence: 'unmapped',
});

function wordsOf({ source, reason }: Fact) {
  const { path, provenance } = source;
  return {
    label: provenance?.source ?? path,
    detail: reason ? REASON_TEXTS[reason] : 'Matches one amount of the saved plan, and no other.',
    locator: provenance?.locator ?? { kind: 'none' as const, note: path },
  };
}

const REASON_TEXTS: Readonly<Record<RefreshMatchReason, string>> = {
  missing_provenance: 'The source does not state this amount, so it renews nothing.',
  ambiguous_provenance: 'The source states this amount more than once, so it renews nothing.',
  unreviewed_assumption: 'Part of this was assumed, so it renews nothing by itself.',
  person_not_proven: 'The source does not prove whose wages these are.',
  no_target: 'The saved plan has no amount that this one clearly renews.',
  ambiguous_source: 'The source has several incomes that look the same.',
  ambiguous_target: 'The saved plan has several incomes that look the same.',
};

function excludedNote({
  sourcePath = 'unaddressed source item',
  review,
}: IntakeRefreshClassification['excluded'][number]): IntakeNote {
  return {
    label: review.source,
    detail: `Not refreshed: ${sourcePath} is outside the income/MAGI allowlist.`,
    ...(review.locator && { locator: review.locator }),
    confidence: 'unmapped',
  };
}

const staleNote = (path: string): IntakeNote => ({
  label: path,
  detail:
    'The saved plan has a compatible income field that this intake did not uniquely match. It is informational only and will not be deleted or zeroed.',
  locator: { kind: 'none', note: path },
  confidence: 'unmapped',
});

/**
 * Returns the text of the saved plan after the review. Only the chosen amounts change. If none of
 * them does, the text is exactly the stored one. Null if a decision is missing or invalid, if the
 * data stored with the session does not fit together, or if the result is not a valid plan.
 */
export function buildReviewedIntakeRefreshPlan(
  binding: IntakeRefreshBinding,
  candidates: readonly Pick<IntakeCandidate, 'decision' | 'refresh'>[],
): string | null {
  const { targetPlanId, basePlanJson, baseSnapshotHash } = binding;
  const base = parsePersistedPlanDocument(basePlanJson);
  if (base?.plan.id !== targetPlanId) return null;
  if (intakeRefreshSnapshotHash(basePlanJson) !== baseSnapshotHash) return null;
  const review = reviewedClassification(binding.classification, candidates);
  if (!review) return null;
  const { classification, selection } = review;
  const delta = buildIntakeRefreshDelta(base.plan, classification, selection);
  if (delta.changes.length !== selection.size) return null;
  if (delta.changes.every(({ before, after }) => before === after)) return basePlanJson;

  // Changes the stored document and not the migrated plan, because nothing else in the document may
  // change.
  const { document } = base;
  if (applyIntakeRefresh(document, delta) !== selection.size) return null;
  const renewed = migratePlanToCurrent(document);
  return renewed.ok && renewed.plan.id === targetPlanId ? JSON.stringify(document) : null;
}

/**
 * Applies the decisions to the stored classification: the chosen amounts become the selection, and
 * overrides replace the values. Null if a decision is missing or does not fit.
 */
function reviewedClassification(
  sealed: IntakeRefreshClassification,
  decided: readonly Pick<IntakeCandidate, 'decision' | 'refresh'>[],
) {
  const candidates = [...sealed.candidates];
  const selection = new Map<number, string>();
  for (const { decision, refresh } of decided) {
    if (!refresh || decision.state === 'pending') return null;
    if (decision.state === 'rejected') continue;
    const { sourceIndex, selectedTargetPath, targetOptions, proposedValue } = refresh;
    const candidate = candidates[sourceIndex];
    const isOption = targetOptions.some(({ path }) => path === selectedTargetPath);
    if (selectedTargetPath === undefined || !isOption) return null;
    if (!candidate || !isOfCandidate(refresh, candidate)) return null;
    const value =
      decision.state === 'overridden'
        ? overrideAmount(decision.overrideValue ?? '')
        : proposedValue;
    if (value === null) return null;
    candidates[sourceIndex] = { ...candidate, source: { ...candidate.source, value } };
    selection.set(sourceIndex, selectedTargetPath);
  }
  return { classification: { ...sealed, candidates }, selection };
}

const isOfCandidate = (
  { sourcePath, field, proposedValue }: IntakeRefreshPart,
  { source }: IntakeRefreshCandidate,
) => source.path === sourcePath && source.field === field && source.value === proposedValue;
