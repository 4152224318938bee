import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import { knownLifeTableEdition } from '#engine/longevity/lifeTableEdition.ts';
import type { LifeTableEdition } from '#engine/model/plan.ts';
import { readLocal, STORAGE_KEYS, writeLocal } from '../../plans/localStore.ts';
import {
  ANSWER_EFFECTS,
  type LevelAnswers,
  type LongevityAnswers,
  type LongevityResult,
} from './longevityModel.ts';

/** A finished questionnaire. The device stores one for the first person and one for the partner. */
export interface LongevityRecord {
  readonly version: 1;
  readonly answers: LongevityAnswers;
  readonly result: LongevityResult;
  readonly updatedAt: string;
  readonly subject: LongevitySubject;
}

/**
 * The person whose answers a record contains. A device may hold the plans of many families, and
 * answers about one person's health must not be used for anyone else.
 */
export interface LongevitySubject {
  readonly planId: string;
  readonly personId: string;
}

export const loadLongevity = (subject: LongevitySubject): LongevityRecord | null =>
  load(STORAGE_KEYS.longevity, subject);
export const loadLongevityPartner = (subject: LongevitySubject): LongevityRecord | null =>
  load(STORAGE_KEYS.longevityPartner, subject);
export const saveLongevity = (record: LongevityRecord): void =>
  writeLocal(STORAGE_KEYS.longevity, JSON.stringify(record));
export const saveLongevityPartner = (record: LongevityRecord): void =>
  writeLocal(STORAGE_KEYS.longevityPartner, JSON.stringify(record));

/** `index` is the person's place in the household. */
export function loadLongevityAt(index: number, subject: LongevitySubject): LongevityRecord | null {
  return index === 0 ? loadLongevity(subject) : loadLongevityPartner(subject);
}

function load(key: string, { planId, personId }: LongevitySubject): LongevityRecord | null {
  let stored: unknown;
  try {
    stored = JSON.parse(readLocal(key) ?? 'null');
  } catch {
    return null;
  }
  const record = parseLongevityPersistedLoose(stored);
  const isTheirs = record?.subject.planId === planId && record.subject.personId === personId;
  return isTheirs ? record : null;
}

/**
 * Reads a stored questionnaire. Null if it is incomplete or invalid, so that it counts as
 * unanswered.
 */
export function parseLongevityPersistedLoose(value: unknown): LongevityRecord | null {
  if (!isPlainRecord(value) || value['version'] !== 1) return null;
  const { updatedAt, subject } = value;
  const answers = parseAnswers(value['answers']);
  const result = parseResult(value['result']);
  if (!answers || !result || typeof updatedAt !== 'string' || updatedAt === '') return null;
  if (!isPlainRecord(subject)) return null;
  const { planId, personId } = subject;
  if (typeof planId !== 'string' || typeof personId !== 'string') return null;
  return { version: 1, answers, result, updatedAt, subject: { planId, personId } };
}

export function parseAnswers(value: unknown): LongevityAnswers | null {
  if (!isPlainRecord(value)) return null;
  const { age, sex } = value;
  if (typeof age !== 'number' || !(age >= 18 && age <= 110)) return null;
  if (sex !== 'male' && sex !== 'female' && sex !== 'average') return null;
  const levels: Partial<Record<keyof LevelAnswers, string>> = {};
  for (const question of Object.keys(ANSWER_EFFECTS) as (keyof LevelAnswers)[]) {
    const answer = value[question];
    if (typeof answer !== 'string' || !Object.hasOwn(ANSWER_EFFECTS[question], answer)) return null;
    levels[question] = answer;
  }
  return { age, sex, ...(levels as LevelAnswers) };
}

const RESULT_FIGURES = [
  'baselineRemainingYears',
  'rawMultiplier',
  'appliedMultiplier',
  'centralRemainingYears',
  'bandLowRemainingYears',
  'bandHighRemainingYears',
  'illustrativePlanningAge',
] as const;

export function parseResult(value: unknown): LongevityResult | null {
  if (!isPlainRecord(value)) return null;
  if (!RESULT_FIGURES.every((name) => Number.isFinite(value[name]))) return null;
  const figures = Object.fromEntries(RESULT_FIGURES.map((name) => [name, value[name]]));
  const tableEdition = parseTableEdition(value['tableEdition']);
  return { ...(figures as unknown as LongevityResult), ...(tableEdition && { tableEdition }) };
}

/** An edition that no life table has, so that `lifeTableCitation` does not recognize it. */
const UNRECOGNIZED_EDITION: LifeTableEdition = { periodYear: 1900, trusteesReportYear: 1900 };

export function parseTableEdition(value: unknown): LifeTableEdition | undefined {
  if (value === undefined) return undefined;
  const { periodYear, trusteesReportYear }: JsonRecord = isPlainRecord(value) ? value : {};
  const known = knownLifeTableEdition({
    periodYear: Number(periodYear),
    trusteesReportYear: Number(trusteesReportYear),
  });
  return known ? { ...known.edition } : UNRECOGNIZED_EDITION;
}
