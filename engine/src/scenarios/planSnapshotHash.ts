import { canonicalScenarioJson } from '../foundation/canonicalJson.ts';
import { parsePlan } from '../model/parsePlan.ts';
import type { Plan } from '../model/planSchema.ts';
import { editableRoots } from './pointer.ts';

/**
 * The fingerprint of a plan's id, its schema version, and what scenario operations can change in
 * it. Plans that differ only in their name, scenarios or yearly tax facts have the same
 * fingerprint. Throws for an invalid plan.
 */
export function scenarioPlanSnapshotHash(plan: unknown): string {
  const parse = parsePlan(plan);
  if (!parse.ok) throw new Error(`cannot fingerprint invalid plan: ${parse.issues.join('; ')}`);
  return parsedPlanSnapshotHash(parse.plan);
}

/** Like `scenarioPlanSnapshotHash`, for a plan that has just been parsed. */
export function parsedPlanSnapshotHash(plan: Plan): string {
  const sections = editableRoots.map((root) => [root, plan[root]] as const);
  return textFingerprint(
    canonicalScenarioJson({
      planId: plan.id,
      planSchemaVersion: plan.schemaVersion,
      ...Object.fromEntries(sections),
    }),
  );
}

/** 64-bit FNV-1a over the text's UTF-16 code units, the low byte of each first. */
export function textFingerprint(text: string): string {
  // Two halves of 32 bits, because big integers are many times slower.
  let high = 0xcbf29ce4 | 0;
  let low = 0x84222325 | 0;
  for (let index = 0; index < text.length; index += 1) {
    const unit = text.charCodeAt(index);
    for (let shift = 0; shift < 16; shift += 8) {
      low ^= (unit >>> shift) & 0xff;
      // The prime is 2^40 + 435.
      const carry = ((low >>> 16) * 435 + (((low & 0xffff) * 435) >>> 16)) >>> 16;
      high = (Math.imul(high, 435) + (low << 8) + carry) | 0;
      low = Math.imul(low, 435);
    }
  }
  return `fnv1a64:${hex(high)}${hex(low)}`;
}

function hex(half: number): string {
  return (half >>> 0).toString(16).padStart(8, '0');
}
