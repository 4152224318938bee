/*
 * Keeps the firm's templates as one list under a single meta key and builds each new state of a
 * template from user input. Creating and updating share one builder, which runs inside the list's
 * `add` or `replace` and gets the other templates from there. It pins each detector check to the
 * version in the catalog passed in, and adds digests of the catalog and of the chosen detectors.
 * If the builder returns null, nothing is stored and the caller gets a refusal.
 */
import { type Answer, refuse } from '#archive-parser/records/answers.ts';
import { namesConflict } from '#archive-parser/records/householdMaps/stencilRules.ts';
import { ANNUAL_REVIEW_INPUTS } from '#archive-parser/records/monitoring/annualReviewBody.ts';
import {
  type AnnualReviewDetector,
  type AnnualReviewTemplate,
  annualReviewTemplateInput,
  isDetectorCheck,
  validAnnualReviewTemplateList,
} from '#archive-parser/records/monitoring/annualReviewTemplateRules.ts';
import { jsonDigest } from '#archive-parser/records/recordDigests.ts';
import { isActor, isRecordId, isRevision } from '#archive-parser/records/recordKinds.ts';
import { MAX_ANNUAL_REVIEW_TEMPLATES } from '#archive-parser/records/recordLimits.ts';
import { readAs } from '#archive-parser/records/taxRecords/taxRecordFields.ts';
import { compareCodeUnits } from '#engine/foundation/codeUnitOrder.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { ENGINE_VERSION } from '#engine/version.ts';
import { LIBRARY_META_KEYS } from '../../../sealedDatabase/libraryMeta.ts';
import { firmList } from '../../database/firmList.ts';
import type { StorePort } from '../../database/libraryCore.ts';
import { freshId } from '../../database/recordTable.ts';

type Templates = readonly AnnualReviewTemplate[];

/** The adviser who is acting, and all detectors of the engine. */
export interface AnnualReviewMaking {
  /**
   * Becomes `updatedBy` with each change, but `createdBy` only when the template is created.
   */
  readonly actor: string | null;
  /**
   * A check can only name a detector from this list. The whole list also goes into
   * `registrySha256`, so its order should be stable, as that of the sorted catalog is.
   */
  readonly detectors: readonly AnnualReviewDetector[];
}

/** The firm's templates for annual reviews. */
export function annualReviewTemplateStore(port: StorePort) {
  const templates = firmList(port, {
    key: LIBRARY_META_KEYS.firmAnnualReviewTemplates,
    member: 'templates',
    store: 'firm-annual-review-templates',
    unreadable: 'invalid firm annual review templates',
    maxItems: MAX_ANNUAL_REVIEW_TEMPLATES,
    isList: validAnnualReviewTemplateList,
  });

  /** Null if the input is invalid or its name conflicts with that of another template. */
  function buildAnnualReviewTemplate(
    input: unknown,
    others: Templates,
    { actor, detectors }: AnnualReviewMaking,
    current?: AnnualReviewTemplate,
  ): AnnualReviewTemplate | null {
    const next = readAs(annualReviewTemplateInput, input);
    // On an update, `others` does not contain the template itself, so it may keep its name.
    if (!next || others.some(({ name }) => namesConflict(name, next.name))) return null;

    // A check without an id takes over the id of the check that was in its place before, if both
    // are of the same kind and no other check uses this id.
    const taken = new Set(next.checks.map(({ id }) => id));
    // For example, the checks before were A and B, and the new ones are a check without id,
    // another without id, and B. `taken` starts with B, so the first inherits A, the second cannot
    // inherit B and draws a new id, and the third keeps B. Collecting the given ids beforehand is
    // what protects B from the second check.
    const checks = next.checks.map((check, place) => {
      const before = current?.checks[place];
      const inherited = before?.kind === check.kind && !taken.has(before.id) ? before.id : null;
      const id = check.id ?? inherited ?? freshId(port, (drawn) => !taken.has(drawn)) ?? '';
      // Ids that were inherited or drawn count as taken too, so that no later check draws or
      // inherits them again.
      taken.add(id);
      const { label, instructions, requirement } = check;
      const own = { id, label, instructions, requirement };
      if (check.kind === 'manual') return { ...own, kind: check.kind };
      const detector = detectors.find((known) => known.id === check.detectorId);
      // All checks are rebuilt on an update, so a template with a detector that has since been
      // deprecated can only be saved again without that check.
      if (!detector || detector.deprecated) return null;
      // Version and category come from the catalog, so an update also moves a check to the
      // detector's present version.
      const { id: detectorId, version: detectorVersion, category } = detector;
      return { ...own, kind: check.kind, detectorId, detectorVersion, category };
    });
    // One check without a usable detector makes the whole template invalid; it is not dropped
    // silently.
    if (!checks.every((check) => check !== null)) return null;

    const atIso = port.now().toISOString();
    // Id and creation data are carried over from `current`, and the revision goes from 0 to 1 on
    // creation, then up by one. `createdBy` is chosen by whether `current` exists, because `??`
    // would replace a stored null with the present actor.
    const template: AnnualReviewTemplate = {
      id: current?.id ?? freshId(port, (drawn) => others.every(({ id }) => id !== drawn)) ?? '',
      revision: (current?.revision ?? 0) + 1,
      name: next.name,
      description: next.description,
      engineVersion: ENGINE_VERSION,
      registrySha256: jsonDigest(detectors),
      detectorSetSha256: detectorSetSha256(checks),
      checks,
      createdBy: current ? current.createdBy : actor,
      updatedBy: actor,
      createdAtIso: current?.createdAtIso ?? atIso,
      updatedAtIso: atIso,
    };
    // The same function serves as `isList` for the stored list. It sees only this one template
    // here, so a conflict with the name of another has to be found above.
    return validAnnualReviewTemplateList([template]) ? template : null;
  }

  return {
    listFirmAnnualReviewTemplates: templates.list,

    createFirmAnnualReviewTemplate(
      input: unknown,
      making: AnnualReviewMaking,
    ): Answer<AnnualReviewTemplate> {
      if (!isActor(making.actor)) return refuse('invalid_input');
      return templates.add((others) => buildAnnualReviewTemplate(input, others, making));
    },

    /** `input` also contains `expectedRevision`, the revision that the user has seen. */
    updateFirmAnnualReviewTemplate(
      id: unknown,
      input: unknown,
      making: AnnualReviewMaking,
    ): Answer<AnnualReviewTemplate> {
      if (!isRecordId(id) || !isPlainRecord(input) || !isActor(making.actor)) {
        return refuse('invalid_input');
      }
      // `expectedRevision` has to be taken out, because the template input refuses members that it
      // does not know.
      const { expectedRevision, ...content } = input;
      if (!isRevision(expectedRevision)) return refuse('invalid_input');
      // The revision is compared by `replace`; if the template has changed since the user saw it,
      // the answer is a revision conflict.
      return templates.replace(id, expectedRevision, (others, current) =>
        buildAnnualReviewTemplate(content, others, making, current),
      );
    },

    importFirmAnnualReviewTemplate: templates.take,

    /** Deletes a template. Reviews that were started from it keep their copy. */
    deleteFirmAnnualReviewTemplate(id: unknown, input: unknown): Answer<null> {
      const seen = readAs(ANNUAL_REVIEW_INPUTS.settle, input);
      if (!isRecordId(id) || !seen) return refuse('invalid_input');
      return templates.discard(id, seen.expectedRevision);
    },
  };
}

/**
 * Digests which detectors are checked, and in which versions. Manual checks are left out and the
 * rest is sorted by detector id, so moving or relabelling checks keeps the digest, while another
 * detector or version changes it.
 */
function detectorSetSha256(checks: AnnualReviewTemplate['checks']): string {
  const detectors = checks
    .filter(isDetectorCheck)
    .map(({ detectorId, detectorVersion }) => ({ detectorId, detectorVersion }))
    .sort((one, other) => compareCodeUnits(one.detectorId, other.detectorId));
  return jsonDigest(detectors);
}
