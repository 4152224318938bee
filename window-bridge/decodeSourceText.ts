/**
 * Returns the text of a client's or broker's file: as UTF-8 if possible, otherwise as Windows-1252,
 * which older programs write. The desktop process and the pages share this function, because both
 * read such files and must decode them alike.
 */
export function decodeSourceText(bytes: Uint8Array): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder('windows-1252').decode(bytes);
  }
}
