import { z } from 'zod';

/** All that a client's display may know: texts as they are shown, and a map without amounts. */
export interface ClientPresentationPayload {
  readonly householdName: string;
  readonly scenarioLabel: string;
  readonly scenarioDescription: string;
  readonly freshness: string;
  readonly householdFacts: readonly PresentationRow[];
  readonly headline: readonly PresentationRow[];
  readonly capacity: readonly PresentationRow[];
  readonly risk: readonly PresentationRow[];
  readonly timeline: readonly PresentationTimelineRow[];
  readonly householdMap?: PresentationHouseholdMap;
}

export interface PresentationRow {
  readonly label: string;
  readonly baseline: string;
  readonly proposal: string;
  readonly change: string;
}

interface PresentationTimelineRow {
  readonly year: number;
  readonly baselineIncome: string;
  readonly proposalIncome: string;
  readonly incomeChange: string;
  readonly proposalSpending: string;
  readonly proposalTax: string;
}

export interface PresentationHouseholdMap {
  readonly width: number;
  readonly height: number;
  readonly nodes: readonly PresentationMapNode[];
  readonly edges: readonly PresentationMapEdge[];
}

export interface PresentationMapNode {
  readonly label: string;
  readonly kind: PresentationMapNodeKind;
  readonly typeLabel: string;
  readonly completeness: 'complete' | 'partial' | 'unknown';
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  /** Whether the node has an amount. The amount itself is never sent to the client's display. */
  readonly amountHidden: boolean;
  readonly relations: readonly string[];
}

type PresentationMapNodeKind =
  | 'person'
  | 'formerSpouse'
  | 'account'
  | 'guaranteedIncome'
  | 'property'
  | 'debt'
  | 'income'
  | 'insurance'
  | 'ladder'
  | 'estate';

export interface PresentationMapEdge {
  /** SVG path data. */
  readonly path: string;
  readonly label?: string;
}

export const MAX_TEXT = 2_000;
export const MAX_FACTS = 50;
export const MAX_TIMELINE = 100;
export const MAX_MAP_NODES = 500;
export const MAX_MAP_EDGES = 2_000;
export const MAX_MAP_RELATIONS = 500;
export const MAX_MAP_PATH = 2_000;
/** The highest coordinate and the largest size on a map, in pixels. */
export const MAX_MAP_GEOMETRY = 100_000;
export const SAFE_SVG_PATH = /^[MLHVCSQTAZ\d., ]+$/i;

const text = z.string().max(MAX_TEXT).refine(isPlainText);

/**
 * Cuts a long name to `MAX_TEXT` instead of refusing it, because a household's name can have any
 * length.
 */
const householdName = z
  .string()
  .transform((name) => [...name.slice(0, 2 * MAX_TEXT)].slice(0, MAX_TEXT).join(''))
  .refine(isPlainText);

const rows = z
  .array(z.object({ label: text, baseline: text, proposal: text, change: text }))
  .max(MAX_FACTS);

const timelineRow = z.object({
  year: z.int().min(1900).max(2300),
  baselineIncome: text,
  proposalIncome: text,
  incomeChange: text,
  proposalSpending: text,
  proposalTax: text,
});

const comparison = z.object({
  householdName,
  scenarioLabel: text,
  scenarioDescription: text,
  freshness: text,
  householdFacts: rows,
  headline: rows,
  capacity: rows,
  risk: rows,
  timeline: z.array(timelineRow).max(MAX_TIMELINE),
});

const place = z.number().min(0).max(MAX_MAP_GEOMETRY);
const size = z.number().min(1).max(MAX_MAP_GEOMETRY);

const householdMap = z.strictObject({
  width: size,
  height: size,
  nodes: z
    .array(
      z.strictObject({
        label: text,
        kind: z.enum([
          'person',
          'formerSpouse',
          'account',
          'guaranteedIncome',
          'property',
          'debt',
          'income',
          'insurance',
          'ladder',
          'estate',
        ]),
        typeLabel: text,
        completeness: z.enum(['complete', 'partial', 'unknown']),
        x: place,
        y: place,
        width: size,
        height: size,
        amountHidden: z.boolean(),
        relations: z.array(text).max(MAX_MAP_RELATIONS),
      }),
    )
    .max(MAX_MAP_NODES),
  edges: z
    .array(
      z.strictObject({
        path: z.string().max(MAX_MAP_PATH).regex(SAFE_SVG_PATH).refine(isOnMap),
        label: z.exactOptional(text),
      }),
    )
    .max(MAX_MAP_EDGES),
});

/**
 * The schema for payloads that a page publishes. Only what `sanitizeClientPresentationPayload`
 * returns gets through.
 */
export const publishedPayload = z
  .custom<ClientPresentationPayload>()
  .transform((value, context) => {
    const payload = sanitizeClientPresentationPayload(value);
    if (!payload) context.addIssue('presentation: invalid payload');
    return payload ?? z.NEVER;
  });

/**
 * Copies only the members that a client may see, so that nothing else gets through. Null if `value`
 * is no payload. An invalid map is left out, and the comparison is shown without it.
 */
export function sanitizeClientPresentationPayload(
  value: unknown,
): ClientPresentationPayload | null {
  const payload = comparison.safeParse(value);
  if (!payload.success) return null;
  const map = householdMap.safeParse((value as Partial<ClientPresentationPayload>).householdMap);
  return map.success ? { ...payload.data, householdMap: map.data } : payload.data;
}

function isPlainText(value: string): boolean {
  return [...value].every((character) => character >= ' ' || '\t\n\r'.includes(character));
}

function isOnMap(path: string): boolean {
  const numbers = path.split(/[a-z ,]+/i).filter((piece) => piece !== '');
  return numbers.every((piece) => place.safeParse(Number(piece)).success);
}
