/// <reference path="./pdfWorker.d.ts" />
import type * as pdfjs from 'pdfjs-dist';
import type { PDFDocumentLoadingTask, PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import type { DocumentTextFailureReason } from './documentTextResult.ts';

/** The parts of the PDF package that are used here. */
export type PdfExtractor = Pick<typeof pdfjs, 'getDocument' | 'OPS' | 'VerbosityLevel'>;
export type PdfDocument = PDFDocumentProxy;
export type PdfPage = PDFPageProxy;

export async function loadHostExtractor(): Promise<PdfExtractor | DocumentTextFailureReason> {
  const scope = globalThis as { window?: unknown };
  // Without a `window`, `pdf.worker.mjs` would handle the messages that are sent to this worker.
  scope.window = globalThis;
  const [extractor, processing] = await Promise.allSettled([
    import('pdfjs-dist'),
    import('pdfjs-dist/build/pdf.worker.mjs'),
  ]);
  delete scope.window;
  if (extractor.status === 'rejected') return 'reader_unavailable';
  return processing.status === 'rejected' ? 'reader_worker_unavailable' : extractor.value;
}

/** Lists needed parts that the installed version of the PDF package does not have. */
export function missingFrom({ getDocument, OPS, VerbosityLevel }: PdfExtractor): string[] {
  const needed = {
    getDocument,
    'VerbosityLevel.ERRORS': VerbosityLevel?.ERRORS,
    'OPS.paintImageXObject': OPS?.paintImageXObject,
    'OPS.paintInlineImageXObject': OPS?.paintInlineImageXObject,
    'OPS.paintImageMaskXObject': OPS?.paintImageMaskXObject,
  };
  return Object.entries(needed).flatMap(([name, value]) => (value === undefined ? [name] : []));
}

/**
 * Opens a document without downloading anything for it or installing its fonts. Takes over `data`,
 * which the caller must not use afterwards.
 */
export function openPdf(
  { getDocument, VerbosityLevel }: PdfExtractor,
  data: Uint8Array,
): PDFDocumentLoadingTask {
  return getDocument({
    data,
    useWorkerFetch: false,
    useSystemFonts: false,
    disableFontFace: true,
    // If this were `true`, each bit of a black and white scan would become four bytes.
    isOffscreenCanvasSupported: false,
    verbosity: VerbosityLevel.ERRORS,
  });
}

const IMAGE_OPERATIONS = [
  'paintImageXObject',
  'paintImageXObjectRepeat',
  'paintInlineImageXObject',
  'paintInlineImageXObjectGroup',
  'paintImageMaskXObject',
  'paintImageMaskXObjectGroup',
  'paintImageMaskXObjectRepeat',
  'paintSolidColorImageMask',
] as const;

export async function showsImage(page: PdfPage, { OPS }: PdfExtractor): Promise<boolean> {
  const { fnArray, argsArray } = await page.getOperatorList();
  const needed = fnArray.flatMap((code, index): string[] =>
    code === OPS.dependency ? argsArray[index] : [],
  );
  // Waits until the page's images are decoded, which the package has already begun to do. Otherwise
  // the images of many pages would be decoded at once and fill the memory.
  await Promise.all(needed.map((name) => arrivalOf(name, page)));
  const imageOperations = new Set<number>(IMAGE_OPERATIONS.map((name) => OPS[name]));
  return fnArray.some((code) => imageOperations.has(code));
}

function arrivalOf(name: string, page: PdfPage): Promise<unknown> {
  const objects = name.startsWith('g_') ? page.commonObjs : page.objs;
  return new Promise((resolve) => objects.get(name, resolve));
}

/** Returns the reason to report for an error of the PDF package. */
export function failureReasonOf(error: unknown): DocumentTextFailureReason {
  if (!(error instanceof Error)) return 'extraction_failed';
  switch (error.name) {
    case 'PasswordException':
      return 'encrypted';
    case 'InvalidPDFException':
    case 'ResponseException':
      return 'corrupt';
  }
  if ('details' in error && String(error.details).startsWith('FormatError')) return 'corrupt';
  return /workerSrc|Setting up fake worker/.test(error.message)
    ? 'reader_worker_unavailable'
    : 'extraction_failed';
}
