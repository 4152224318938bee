import { ANNUAL_REVIEW_INPUTS } from '#archive-parser/records/annualReviewBody.ts';
import {
  type AnnualReviewDetector,
  type AnnualReviewTemplate,
  annualReviewTemplateInput,
  isDetectorCheck,
  validAnnualReviewTemplateList,
} from '#archive-parser/records/annualReviewTemplateRules.ts';
import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import { jsonDigest } from '#archive-parser/records/recordDigests.ts';
import { isActor, isRecordId, isRevision } from '#archive-parser/records/recordKinds.ts';
import { MAX_ANNUAL_REVIEW_TEMPLATES } from '#archive-parser/records/recordLimits.ts';
import { namesConflict } from '#archive-parser/records/stencilRules.ts';
import { readAs } from '#archive-parser/records/taxRecordFields.ts';
import { compareCodeUnits } from '#engine/foundation/codeUnitOrder.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { ENGINE_VERSION } from '#engine/version.ts';
import { orNull, unlessTooLarge } from '../../database/corruptRecord.ts';
import { admitListed, type ImportOutcome } from '../../database/importRecords.ts';
import type { StorePort } from '../../database/libraryCore.ts';
import { LIBRARY_META_KEYS } from '../../database/libraryMeta.ts';
import { freshId } from '../../database/recordTable.ts';
import { sealedSetting } from '../../database/sealedColumn.ts';

type Templates = readonly AnnualReviewTemplate[];

/** Who makes a template or a review, and which detectors there are. */
export interface AnnualReviewMaking {
  readonly actor: string | null;
  readonly detectors: readonly AnnualReviewDetector[];
}

const FIRM_ANNUAL_REVIEW_TEMPLATES_BODY_VERSION = 1;

/** What the firm looks at once a year, one list that is always written whole. */
export function annualReviewTemplateStore(port: StorePort) {
  const stored = sealedSetting(port, LIBRARY_META_KEYS.firmAnnualReviewTemplates, {
    read: (value) => (isTemplatesBody(value) ? value : null),
    unreadable: 'invalid firm annual review templates',
  });

  const listFirmAnnualReviewTemplates = (): Answer<Templates, 'corrupted'> =>
    orNull(() => answer(stored.get()?.templates ?? [])) ?? refuse('corrupted');

  /** The rule answers the list as it shall be, and what to answer with. */
  function change<Value>(
    rule: (
      templates: Templates,
    ) => Answer<{ readonly templates: Templates; readonly value: Value }>,
  ): Answer<Value> {
    return port.transact(() => {
      const current = listFirmAnnualReviewTemplates();
      if (!current.ok) return current;
      const changed = rule(current.value);
      if (!changed.ok) return changed;
      const { templates, value } = changed.value;
      return unlessTooLarge(() => {
        stored.set({ bodyVersion: FIRM_ANNUAL_REVIEW_TEMPLATES_BODY_VERSION, templates });
        return answer(value);
      });
    });
  }

  /** Null where the input makes no template that may stand beside the others. */
  function buildAnnualReviewTemplate(
    input: unknown,
    others: Templates,
    { actor, detectors }: AnnualReviewMaking,
    current?: AnnualReviewTemplate,
  ): AnnualReviewTemplate | null {
    const next = readAs(annualReviewTemplateInput, input);
    if (!next || others.some(({ name }) => namesConflict(name, next.name))) return null;

    // A check that moved keeps its id, so whoever now stands in its place cannot have it.
    const taken = new Set(next.checks.map(({ id }) => id));
    const checks = next.checks.map((check, place) => {
      const before = current?.checks[place];
      const inherited = before?.kind === check.kind && !taken.has(before.id) ? before.id : null;
      const id = check.id ?? inherited ?? freshId(port, (drawn) => !taken.has(drawn)) ?? '';
      taken.add(id);
      const { label, instructions, requirement } = check;
      const own = { id, label, instructions, requirement };
      if (check.kind === 'manual') return { ...own, kind: check.kind };
      const detector = detectors.find((known) => known.id === check.detectorId);
      if (!detector || detector.deprecated) return null;
      const { id: detectorId, version: detectorVersion, category } = detector;
      return { ...own, kind: check.kind, detectorId, detectorVersion, category };
    });
    if (!checks.every((check) => check !== null)) return null;

    const atIso = port.now().toISOString();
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
    return validAnnualReviewTemplateList([template]) ? template : null;
  }

  /** The template that a caller has seen as it is now. */
  function find(templates: Templates, id: string, expectedRevision: number) {
    const template = templates.find((listed) => listed.id === id);
    if (!template) return refuse('not_found');
    return template.revision === expectedRevision ? answer(template) : refuse('revision_conflict');
  }

  return {
    listFirmAnnualReviewTemplates,

    createFirmAnnualReviewTemplate(
      input: unknown,
      making: AnnualReviewMaking,
    ): Answer<AnnualReviewTemplate> {
      if (!isActor(making.actor)) return refuse('invalid_input');
      return change((templates) => {
        if (templates.length >= MAX_ANNUAL_REVIEW_TEMPLATES) return refuse('cap_reached');
        const value = buildAnnualReviewTemplate(input, templates, making);
        return value
          ? answer({ templates: [...templates, value], value })
          : refuse('invalid_input');
      });
    },

    /** The input also names the revision that it changes. */
    updateFirmAnnualReviewTemplate(
      id: unknown,
      input: unknown,
      making: AnnualReviewMaking,
    ): Answer<AnnualReviewTemplate> {
      if (!isRecordId(id) || !isPlainRecord(input) || !isActor(making.actor)) {
        return refuse('invalid_input');
      }
      const { expectedRevision, ...content } = input;
      if (!isRevision(expectedRevision)) return refuse('invalid_input');
      return change((templates) => {
        const current = find(templates, id, expectedRevision);
        if (!current.ok) return current;
        const others = templates.filter((listed) => listed !== current.value);
        const value = buildAnnualReviewTemplate(content, others, making, current.value);
        if (!value) return refuse('invalid_input');
        const next = templates.map((listed) => (listed === current.value ? value : listed));
        return answer({ templates: next, value });
      });
    },

    /** Takes over one template of an archive. */
    importFirmAnnualReviewTemplate: (entry: unknown): ImportOutcome =>
      admitListed({
        store: 'firm-annual-review-templates',
        entry,
        listed: listFirmAnnualReviewTemplates(),
        isList: validAnnualReviewTemplateList,
        set: (templates) =>
          stored.set({ bodyVersion: FIRM_ANNUAL_REVIEW_TEMPLATES_BODY_VERSION, templates }),
      }),

    /** Reviews that were begun with it keep it as it was. */
    deleteFirmAnnualReviewTemplate(id: unknown, input: unknown): Answer<null> {
      const seen = readAs(ANNUAL_REVIEW_INPUTS.settle, input);
      if (!isRecordId(id) || !seen) return refuse('invalid_input');
      return change((templates) => {
        const current = find(templates, id, seen.expectedRevision);
        if (!current.ok) return current;
        const others = templates.filter((listed) => listed !== current.value);
        return answer({ templates: others, value: null });
      });
    },
  };
}

function detectorSetSha256(checks: AnnualReviewTemplate['checks']): string {
  const detectors = checks
    .filter(isDetectorCheck)
    .map(({ detectorId, detectorVersion }) => ({ detectorId, detectorVersion }))
    .sort((one, other) => compareCodeUnits(one.detectorId, other.detectorId));
  return jsonDigest(detectors);
}

interface TemplatesBody {
  readonly bodyVersion: number;
  readonly templates: Templates;
}

function isTemplatesBody(value: unknown): value is TemplatesBody {
  return (
    isPlainRecord(value) &&
    value['bodyVersion'] === FIRM_ANNUAL_REVIEW_TEMPLATES_BODY_VERSION &&
    validAnnualReviewTemplateList(value['templates'])
  );
}
