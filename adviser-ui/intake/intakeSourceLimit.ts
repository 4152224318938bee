/** The desktop process does not read larger files. */
export const MAX_INTAKE_SOURCE_BYTES = 10_000_000;

/**
 * Dividing by 1e6 turns 10,000,000 bytes into “10 MB”. Only an omitted name gives “That file”; an
 * empty one is still put in quotes.
 */
export function intakeSourceTooLargeMessage(sourceName?: string): string {
  const subject = sourceName === undefined ? 'That file' : `“${sourceName}”`;
  return `${subject} is larger than the ${MAX_INTAKE_SOURCE_BYTES / 1e6} MB Corvanta accepts for an intake source, so it was never opened. Split it and bring in the part that matters, or attach a smaller export.`;
}
