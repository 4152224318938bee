import type { TextItem, TextMarkedContent } from 'pdfjs-dist/types/src/display/api.js';
import type { TextLimit } from './documentTextResult.ts';
import type { PdfPage } from './pdfReader.ts';

export interface PageText {
  readonly text: string;
  /** There is some, though none of it may have been kept. */
  readonly hasText: boolean;
  /** The limit that has cut it, if one has. */
  readonly cutBy: TextLimit | undefined;
}

/** Reads what a page says. `room` is what the document's limit leaves for it. */
export async function readPageText(
  page: PdfPage,
  { maxChars, room }: { readonly maxChars: number; readonly room: number },
): Promise<PageText> {
  const text = createPageTextReader(Math.min(maxChars, room));
  for await (const { items } of page.streamTextContent() as AsyncIterable<TextBatch>) {
    for (const item of items) {
      // Others mark where a part of the page begins and ends.
      if ('str' in item) text.take(item.hasEOL ? `${item.str}\n` : item.str);
    }
  }
  const limit = room < maxChars ? 'document_text_cap' : 'page_text_cap';
  return { ...text.read(), cutBy: text.isCut() ? limit : undefined };
}

interface TextBatch {
  readonly items: readonly (TextItem | TextMarkedContent)[];
}

/** Keeps the beginning of a text that comes in pieces, without the blanks around it. */
export function createPageTextReader(maxChars: number) {
  let kept = '';
  let length = 0;
  /** Up to the last character that is no blank. */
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
