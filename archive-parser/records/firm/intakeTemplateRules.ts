import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import {
  areDistinct,
  cleanList,
  cleanRequiredText,
  cleanText,
  isRecordId,
  isTextOf,
} from '../recordKinds.ts';
import {
  MAX_DEFAULT_VALUE_CHARS,
  MAX_FIRM_TEMPLATE_FIELDS,
  MAX_FIRM_TEMPLATE_TEXT_CHARS,
  MAX_FIRM_TEMPLATES,
} from '../recordLimits.ts';

/** The data that a firm asks clients for in an intake. */
export interface FirmIntakeTemplate {
  readonly id: string;
  readonly name: string;
  readonly serviceModel: string;
  readonly fields: readonly FirmTemplateField[];
}

export interface FirmTemplateField extends FieldTarget {
  readonly id: string;
  readonly label: string;
  readonly requirement: (typeof REQUIREMENTS)[number];
  /** The value that the firm proposes for the field in new intakes with this template. */
  readonly defaultValue?: string;
}

/** The field of a plan that a template field fills. */
interface FieldTarget {
  readonly role: (typeof ROLES)[number];
  readonly key: string;
}

const ROLES = ['primary', 'spouse', 'household'] as const;
const REQUIREMENTS = ['required', 'optional'] as const;

export const FIRM_INTAKE_TEMPLATE_PERSIST_KEYS = [
  'id',
  'name',
  'serviceModel',
  'fields',
] as const satisfies readonly (keyof FirmIntakeTemplate)[];

const TARGET_PREFIXES = {
  primary: 'household.people[0].',
  spouse: 'household.people[1].',
  household: 'household.',
} as const;

export function firmTemplateFieldTarget({ role, key }: FieldTarget): string {
  return TARGET_PREFIXES[role] + key;
}

export function sanitizeFirmIntakeTemplates(input: unknown): FirmIntakeTemplate[] | null {
  const templates = cleanList(input, MAX_FIRM_TEMPLATES, sanitizeTemplate);
  return templates && areDistinct(templates.map(({ id }) => id)) ? templates : null;
}

function sanitizeTemplate(input: unknown): FirmIntakeTemplate | null {
  if (!isPlainRecord(input) || !isRecordId(input['id'])) return null;
  const { id } = input;
  const name = cleanRequiredText(input['name'], MAX_FIRM_TEMPLATE_TEXT_CHARS);
  const serviceModel = cleanText(input['serviceModel'], MAX_FIRM_TEMPLATE_TEXT_CHARS);
  const fields = cleanList(input['fields'], MAX_FIRM_TEMPLATE_FIELDS, sanitizeField);
  if (name === null || serviceModel === null || !fields) return null;
  const areApart =
    areDistinct(fields.map((field) => field.id)) &&
    areDistinct(fields.map(firmTemplateFieldTarget));
  return areApart ? { id, name, serviceModel, fields } : null;
}

function sanitizeField(input: unknown): FirmTemplateField | null {
  if (!isPlainRecord(input)) return null;
  const { id, role, key, requirement, defaultValue } = input;
  const label = cleanRequiredText(input['label'], MAX_FIRM_TEMPLATE_TEXT_CHARS);
  if (!isRecordId(id) || label === null) return null;
  if (!isOneOf(ROLES, role) || !isOneOf(REQUIREMENTS, requirement)) return null;
  if (!isPlanFieldName(key) || !targetIsAddressable({ role, key })) return null;
  if (defaultValue === undefined) return { id, label, role, key, requirement };
  if (!isTextOf(defaultValue, 0, MAX_DEFAULT_VALUE_CHARS)) return null;
  return { id, label, role, key, requirement, defaultValue };
}

function isOneOf<Word extends string>(words: readonly Word[], value: unknown): value is Word {
  return words.includes(value as Word);
}

export const TEMPLATE_KEY_RE = /^[A-Za-z_][A-Za-z0-9_]*$/;

/**
 * Keys that no template may use, such as `constructor`, because they would lead outside the plan.
 */
export const TEMPLATE_RESERVED_KEYS: ReadonlySet<string> = new Set([
  'prototype',
  ...Object.getOwnPropertyNames(Object.prototype),
]);

function isPlanFieldName(value: unknown): value is string {
  return (
    isTextOf(value, 1, MAX_FIRM_TEMPLATE_TEXT_CHARS) &&
    TEMPLATE_KEY_RE.test(value) &&
    !TEMPLATE_RESERVED_KEYS.has(value)
  );
}

/**
 * Whether a template may fill this field. It cannot fill `people` of the household, because each
 * person has fields of their own.
 */
export function targetIsAddressable({ role, key }: FieldTarget): boolean {
  return role !== 'household' || key !== 'people';
}
