/**
 * What a page contains: lines of text, a scan or nothing. In place of a `broken` page, the PDF has
 * only a string.
 */
export type PdfFilePage = readonly string[] | 'scan' | 'blank' | 'broken';

/** Returns a minimal PDF. If `isLocked` is set, no password opens it. */
export function pdfFile(
  pages: readonly PdfFilePage[],
  { isLocked = false }: { readonly isLocked?: boolean } = {},
): Uint8Array<ArrayBuffer> {
  const kids = pages.map((_, index) => `${5 + 2 * index} 0 R`);
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    `<</Type/Pages/Count ${pages.length}/Kids[${kids.join(' ')}]>>`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
    stream(
      '\x7F',
      '/Type/XObject/Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray',
    ),
    ...pages.flatMap((page, index) => [
      page === 'broken'
        ? '(no page)'
        : `<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]/Contents ${6 + 2 * index} 0 R/Resources<</Font<</F 3 0 R>>/XObject<</I 4 0 R>>>>>>`,
      stream(drawingOf(page)),
    ]),
  ];
  let file = '%PDF-1.4\n';
  const places = objects.map((object, index) => {
    const place = file.length;
    file += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(place).padStart(10, '0')} 00000 n \n`;
  });
  const key = '00'.repeat(32);
  const lock = `/Encrypt<</Filter/Standard/V 1/R 2/P -4/O<${key}>/U<${key}>>>/ID[<00><00>]`;
  const size = objects.length + 1;
  const end = `xref\n0 ${size}\n0000000000 65535 f \n${places.join('')}trailer\n<</Size ${size}/Root 1 0 R${isLocked ? lock : ''}>>\nstartxref\n${file.length}\n%%EOF`;
  return Uint8Array.from(file + end, (character) => character.charCodeAt(0));
}

const stream = (content: string, facts = '') =>
  `<</Length ${content.length}${facts}>>stream\n${content}\nendstream`;

function drawingOf(page: PdfFilePage): string {
  if (page === 'scan') return 'q 612 0 0 792 0 0 cm /I Do Q';
  if (typeof page === 'string') return '';
  const lines = page.map((line) => `(${line.replace(/[\\()]/g, '\\$&')}) Tj T*`);
  return `BT /F 12 Tf 14 TL 72 720 Td ${lines.join(' ')} ET`;
}
