import { isPlainRecord, isTextList } from '#engine/foundation/jsonValues.ts';
import { isTextOf } from '../recordKinds.ts';
import {
  MAX_BLOCKS,
  MAX_FIRM_COLOR_CHARS,
  MAX_FIRM_FOOTER_CHARS,
  MAX_FIRM_LOGO_CHARS,
  MAX_FIRM_NAME_CHARS,
} from '../recordLimits.ts';
import { sanitizeIncludedBlocks } from './packetConfigRules.ts';

/** What a firm sets for its reports and client packets, such as its name and logo. */
export interface FirmProfile {
  readonly name: string;
  readonly logoDataUri?: string;
  readonly logoAlt?: string;
  readonly accentColor?: string;
  readonly footerNote?: string;
  /** The blocks that a plan's packet contains until somebody changes that packet. */
  readonly defaultPacket?: { readonly includedBlocks: readonly string[] };
}

export const FIRM_PROFILE_PERSIST_KEYS = [
  'name',
  'logoDataUri',
  'logoAlt',
  'accentColor',
  'footerNote',
  'defaultPacket',
] as const satisfies readonly (keyof FirmProfile)[];

const LOGO = /^data:image\/(?:png|jpeg|webp);base64,[A-Za-z0-9+/=]+$/;
/**
 * Vertical tabs and form feeds, which come with text pasted from word processors. Plan records
 * contain the firm's `footerNote` and refuse these characters. If they were not replaced, the firm
 * could not create plan records.
 */
const WORD_PROCESSOR_BREAKS = /[\v\f]/g;
const OPTIONAL_TEXTS = [
  ['logoAlt', MAX_FIRM_NAME_CHARS],
  ['accentColor', MAX_FIRM_COLOR_CHARS],
  ['footerNote', MAX_FIRM_FOOTER_CHARS],
] as const;

/** Returns the profile in the form in which it is stored. Null if any part of it is invalid. */
export function sanitizeFirmProfile(input: unknown): FirmProfile | null {
  if (!isPlainRecord(input)) return null;
  const { name, logoDataUri, defaultPacket } = input;
  if (!isTextOf(name, 1, MAX_FIRM_NAME_CHARS) || name.trim() === '') return null;
  if (logoDataUri !== undefined && !isLogo(logoDataUri)) return null;

  const texts: Partial<Record<(typeof OPTIONAL_TEXTS)[number][0], string>> = {};
  for (const [member, maxChars] of OPTIONAL_TEXTS) {
    const text = input[member] ?? '';
    if (!isTextOf(text, 0, maxChars)) return null;
    const cleaned = text.replace(WORD_PROCESSOR_BREAKS, '\n').trim();
    if (cleaned !== '') texts[member] = cleaned;
  }

  const packet = defaultPacket === undefined ? undefined : sanitizeDefaultPacket(defaultPacket);
  if (packet === null) return null;
  return {
    name: name.trim(),
    ...(logoDataUri !== undefined && { logoDataUri }),
    ...texts,
    ...(packet && { defaultPacket: packet }),
  };
}

function isLogo(value: unknown): value is string {
  return isTextOf(value, 1, MAX_FIRM_LOGO_CHARS) && LOGO.test(value);
}

function sanitizeDefaultPacket(input: unknown): FirmProfile['defaultPacket'] | null {
  const includedBlocks = isPlainRecord(input)
    ? sanitizeIncludedBlocks(input['includedBlocks'])
    : null;
  if (!includedBlocks) return null;
  // Every packet gets the block `disclosures`, so a full list without it would become too long.
  const isFull = includedBlocks.length >= MAX_BLOCKS;
  return isFull && !includedBlocks.includes('disclosures') ? null : { includedBlocks };
}

/**
 * Checks a stored profile. Less strict than `sanitizeFirmProfile`, so that profiles stored under
 * earlier rules stay readable.
 */
export function isFirmProfileBody(value: unknown): value is FirmProfile {
  if (!isPlainRecord(value) || typeof value['name'] !== 'string') return false;
  const { logoDataUri, logoAlt, accentColor, footerNote, defaultPacket } = value;
  const texts = [logoDataUri, logoAlt, accentColor, footerNote];
  if (!texts.every((text) => text === undefined || typeof text === 'string')) return false;
  if (defaultPacket === undefined) return true;
  return isPlainRecord(defaultPacket) && isTextList(defaultPacket['includedBlocks']);
}
