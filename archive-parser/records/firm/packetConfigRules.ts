/*
 * Turns unknown input into a packet configuration that may be stored, or into null. Blocks and
 * recommendations are cleaned separately, and one refused part refuses the whole packet. Each
 * recommendation first passes a shape check and is then trimmed. The block rules also serve the
 * firm's default packet.
 */
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { cleanList, isTextOf } from '../recordKinds.ts';
import {
  MAX_BLOCK_ID_CHARS,
  MAX_BLOCKS,
  MAX_FIRM_NAME_CHARS,
  MAX_RECOMMENDATION_BODY_CHARS,
  MAX_RECOMMENDATION_HEADING_CHARS,
  MAX_RECOMMENDATIONS,
} from '../recordLimits.ts';

/** The content of a plan's printed packet. */
export interface PacketConfig {
  readonly includedBlocks: readonly string[];
  readonly recommendations: readonly PacketRecommendation[];
}

export interface PacketRecommendation {
  readonly heading: string;
  readonly body: string;
  readonly authoredBy: string;
  readonly adoptedAtIso?: string;
}

export const PACKET_CONFIG_PERSIST_KEYS = ['planId', 'config'] as const;

const RECOMMENDATION_FIELDS = [
  ['heading', MAX_RECOMMENDATION_HEADING_CHARS],
  ['body', MAX_RECOMMENDATION_BODY_CHARS],
  ['authoredBy', MAX_FIRM_NAME_CHARS],
] as const;
const MAX_ADOPTED_AT_CHARS = 40;

export function sanitizePacketConfig(input: unknown): PacketConfig | null {
  if (!isPlainRecord(input)) return null;
  const includedBlocks = sanitizeIncludedBlocks(input['includedBlocks']);
  const recommendations = cleanList(
    input['recommendations'],
    MAX_RECOMMENDATIONS,
    sanitizeRecommendation,
  );
  // An empty array is truthy, so a packet without blocks or recommendations passes; only a null
  // list makes the result null.
  return includedBlocks && recommendations && { includedBlocks, recommendations };
}

/**
 * Removes repeated blocks. Unknown ones stay, because a later version of the program may have added
 * them, and saving the packet in this version must not remove them.
 */
export function sanitizeIncludedBlocks(input: unknown): readonly string[] | null {
  const blocks = cleanList(input, MAX_BLOCKS, (id) =>
    isTextOf(id, 1, MAX_BLOCK_ID_CHARS) ? id : null,
  );
  // A set keeps the order of first appearance: `['a', 'b', 'a']` becomes `['a', 'b']`.
  return blocks && [...new Set(blocks)];
}

function sanitizeRecommendation(input: unknown): PacketRecommendation | null {
  if (!isPacketRecommendationShape(input)) return null;
  const { heading, body, authoredBy, adoptedAtIso } = input;
  return {
    heading: heading.trim(),
    body: body.trim(),
    authoredBy: authoredBy.trim(),
    ...(typeof adoptedAtIso === 'string' && { adoptedAtIso }),
  };
}

/**
 * `adoptedAtIso` stays `unknown` here because null passes too. The caller therefore tests for a
 * string, which drops null from the result.
 */
function isPacketRecommendationShape(
  value: unknown,
): value is Omit<PacketRecommendation, 'adoptedAtIso'> & { readonly adoptedAtIso?: unknown } {
  if (!isPlainRecord(value)) return false;
  const hasTexts = RECOMMENDATION_FIELDS.every(([name, maxChars]) => {
    const text = value[name];
    // The length is measured before trimming, so surrounding spaces count towards the limit.
    return isTextOf(text, 1, maxChars) && text.trim() !== '';
  });
  // The default makes a missing date and an explicit null the same case.
  const { adoptedAtIso = null } = value;
  return hasTexts && (adoptedAtIso === null || isTextOf(adoptedAtIso, 0, MAX_ADOPTED_AT_CHARS));
}
