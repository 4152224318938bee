/**
 * The text of a file that somebody brings. Those of older programs are in the encoding of Western
 * Windows. The desktop process and the pages both read files, and must read them alike.
 */
export function decodeSourceText(bytes: Uint8Array): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder('windows-1252').decode(bytes);
  }
}
