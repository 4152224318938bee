import type { TextItem, TextMarkedContent } from 'pdfjs-dist/types/src/display/api.js';
import type { TextLimit } from './documentTextResult.ts';
import type { PdfPage } from './pdfReader.ts';

export interface PageText {
  readonly text: string;
  /** Whether the page has any text, even if none of it was kept. */
  readonly hasText: boolean;
  /** The limit that cut off the text, if any. */
  readonly cutBy: TextLimit | undefined;
}

/**
 * Reads the text of a page. `room` is how many characters the limit of the document still allows.
 */
export async function readPageText(
  page: PdfPage,
  { maxChars, room }: { readonly maxChars: number; readonly room: number },
): Promise<PageText> {
  const text = createPageTextReader(Math.min(maxChars, room));
  for await (const { items } of page.streamTextContent() as AsyncIterable<TextBatch>) {
    for (const item of items) {
      // The other items only mark the beginning or end of a part of the page.
      if ('str' in item) text.take(item.hasEOL ? `${item.str}\n` : item.str);
    }
  }
  const limit = room < maxChars ? 'document_text_cap' : 'page_text_cap';
  return { ...text.read(), cutBy: text.isCut() ? limit : undefined };
}

interface TextBatch {
  readonly items: readonly (TextItem | TextMarkedContent)[];
}

/**
 * Joins the pieces of a text without the blanks around it, and keeps only the first `maxChars`
 * characters.
 */
export function createPageTextReader(maxChars: number) {
  let kept = '';
  let length = 0;
  /** The length up to the last character that is not blank. */
  let trimmedLength = 0;
  const isCut = () => trimmedLength > maxChars;
  return {
    take(piece: string) {
      if (isCut()) return;
      const text = length === 0 ? piece.trimStart() : piece;
      const trimmed = text.trimEnd();
      if (trimmed !== '') trimmedLength = length + trimmed.length;
      kept += text.slice(0, maxChars - kept.length);
      length += text.length;
    },
    isCut,
    read: () => ({ text: isCut() ? kept : kept.trimEnd(), hasText: trimmedLength > 0 }),
  };
}
