/*
 * Turns a few tax return figures into a draft plan, and the draft into a request that creates or
 * refreshes an intake. The draft comes from the engine's own seeding code, so the plan and its
 * review items belong together. A refresh starts from an ordinary request and moves the review to
 * another place.
 */
import { EMPTY_1040, type TenFortyInputs } from '#engine/imports/form1040Inputs.ts';
import { seedPlanFromTenForty } from '#engine/imports/form1040Seed.ts';
import type { DraftPlan } from '#engine/imports/importReview.ts';
import { readAtPath } from '#engine/imports/planTargets.ts';
import type { IntakeCreateRequest } from '../intake/intakeInputs.ts';

/** The draft that is read from a household's tax return. */
export function sampleReturn(figures: Partial<TenFortyInputs> = {}): DraftPlan {
  const usual = { state: 'KY', primaryDob: '1970-03-02', wages: 90_000, agi: 91_000 };
  // Later spreads win: `wages: 95_000` replaces the usual 90,000, while the state stays KY.
  const draft = seedPlanFromTenForty({ ...EMPTY_1040, ...usual, ...figures });
  // Figures that cannot be seeded stop the caller here, with the seeding message.
  if (!draft.ok) throw new Error(draft.message);
  return draft;
}

/** The window's request to create an intake from a tax return. */
export function sampleIntake(
  clientId: string,
  { plan, review }: DraftPlan = sampleReturn(),
): IntakeCreateRequest {
  // Drops review items whose target finds nothing in the plan. Ids use the position before
  // dropping: if the second of three goes, `cand-0` and `cand-2` remain.
  const candidates = review.flatMap(
    ({ target = '', source, detail, locator, confidence }, index) =>
      readAtPath(plan, target) === undefined
        ? []
        : {
            id: `cand-${index}`,
            target,
            label: source,
            detail,
            locator: locator ?? { kind: 'none' as const, note: source },
            confidence: confidence ?? 'exact',
            normalizedValue: readAtPath(plan, target),
            decision: { state: 'pending' as const },
          },
  );
  return {
    clientId,
    sourceType: 'guided-1040',
    sourceName: 'Guided 1040 entry',
    sourceSha256: '',
    sourceBytes: 0,
    parserVersion: '0.13.0',
    asOfIso: '2026-02-01T09:00:00.000Z',
    draftPlanJson: JSON.stringify(plan),
    candidates,
    notes: [{ label: 'Line 34', detail: 'A refund says nothing of the years to come.' }],
  };
}

/** The window's request if the tax return refreshes a saved plan. */
export function sampleRenewal(
  clientId: string,
  targetPlanId: string,
  { plan, review }: DraftPlan = sampleReturn({ wages: 95_000, agi: 97_500 }),
): IntakeCreateRequest {
  const request = sampleIntake(clientId, { plan, review });
  // The review travels inside `refresh`, so the candidates built from it are emptied.
  return { ...request, candidates: [], notes: [], refresh: { targetPlanId, review } };
}
