import { readFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import { plainAnswer, type SchemeAnswer } from '../appScheme.ts';
import type { BrowserWindows } from '../chromium/browserWindows.ts';
import type { ChromiumWindow } from '../chromium/chromiumWindow.ts';
import type { Bounds, Size } from '../windows.ts';
import { type Html, html } from './html.ts';

/**
 * A question that the user answers on one or more pages. Each button leads to another page or to
 * the answer. The pages have no scripts of their own.
 */
export interface Conversation<T> {
  readonly title: string;
  /** Without a height the window is as high as its first page. */
  readonly size: { readonly width: number; readonly height?: number };
  next(given: URLSearchParams): Turn<T>;
}

export type Turn<T> = { readonly page: Html } | { readonly answer: T };

/**
 * A question that has not appeared within this time is given up, because it blocks its parent
 * window. A very busy machine needs some ten seconds to show one.
 */
const APPEARS_WITHIN_MS = 60_000;

/**
 * Asks in a small window in front of `parent`, which takes no input meanwhile. Returns null if the
 * user cancels or closes the window, if `parent` closes, or if `signal` is aborted. Throws if the
 * window cannot be shown.
 */
export async function askInWindow<T>(
  windows: BrowserWindows,
  parent: ChromiumWindow | null,
  around: Bounds,
  { title, size, next }: Conversation<T>,
  signal?: AbortSignal,
): Promise<T | null> {
  if (signal?.aborted) return null;
  const answered = Promise.withResolvers<T | null>();
  const window = windows.createOwn(
    { bounds: { width: size.width, height: size.height ?? size.width }, bridgeScript: KEYS_SCRIPT },
    async ({ pathname, searchParams }) => {
      if (pathname !== '/') return styleFile(pathname);
      const turn = searchParams.has('cancel') ? { answer: null } : next(searchParams);
      if ('page' in turn) return page(title, turn.page);
      answered.resolve(turn.answer);
      // Status 204 makes the browser keep the current page.
      return plainAnswer(204, '');
    },
  );
  const cancel = () => answered.resolve(null);
  const fail = () => answered.reject(new Error('The question could not be shown'));
  using meanwhile = new DisposableStack();
  signal?.addEventListener('abort', cancel);
  let isShown = false;
  window.onClosed(() => (isShown ? cancel() : fail()));
  const tooLate = setTimeout(fail, APPEARS_WITHIN_MS);
  let isOver = false;
  meanwhile.defer(() => {
    isOver = true;
    clearTimeout(tooLate);
  });
  const show = async () => {
    const place = await placeOf(window, size, around);
    // The question may have ended while the page was measured.
    if (isOver) return;
    isShown = true;
    window.setBounds(place);
    await window.show();
    clearTimeout(tooLate);
  };
  window.onReadyToShow(() => void show().catch(fail));
  if (parent) {
    meanwhile.defer(parent.waitBehindDialog());
    meanwhile.defer(parent.onFocused(() => window.focus()));
    meanwhile.defer(parent.onClosed(cancel));
  }
  meanwhile.defer(() => window.close());
  window.load('dialog://window/');
  return await answered.promise;
}

const KEYS_SCRIPT = fileURLToPath(new URL('../page/dialogKeys.js', import.meta.url));

/**
 * Returns the bounds of the window: in the middle of `around`, but a little higher, which is more
 * pleasant to the eye.
 */
async function placeOf(
  window: ChromiumWindow,
  size: Conversation<unknown>['size'],
  around: Bounds,
): Promise<Bounds> {
  const { width, height } = (await window.evaluate(measure(size, window.bounds))) as Size;
  const x = around.x + Math.round((around.width - width) / 2);
  const y = around.y + Math.round((around.height - height) / 3);
  return { x, y, width, height };
}

/**
 * A script that calculates how large the window must be. Without `height`, it measures the page's
 * content. If the user has enlarged the browser's text, the page's pixels are larger than the
 * window's. The window's present size is passed in as `outer`, because a hidden page does not know
 * it.
 */
const measure = ({ width, height }: Conversation<unknown>['size'], outer: Size) => `(() => {
  const zoom = ${outer.width} / innerWidth;
  document.body.style.width = '${width}px';
  const inside = ${height ?? 'document.body.scrollHeight'};
  document.body.style.width = '';
  return {
    width: Math.round(${width} * zoom),
    height: Math.ceil(${outer.height} + (inside - innerHeight) * zoom),
  };
})()`;

function page(title: string, content: Html): SchemeAnswer {
  const { markup } = html`<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8" />
    <title>${title}</title>
    <link rel="stylesheet" href="/inter/index.css" />
    <link rel="stylesheet" href="/source-serif-4/opsz.css" />
    <link rel="stylesheet" href="/dialogs.css" />
  </head>
  <body>${content}</body>
</html>`;
  const headers = {
    'Content-Type': 'text/html; charset=utf-8',
    'Content-Security-Policy': "default-src 'none'; style-src 'self'; font-src 'self'",
  };
  return { status: 200, headers, body: markup };
}

/** Where the style sheets and fonts of the pages are, by the folder in the requested path. */
const STYLE_FOLDERS: Readonly<Record<string, string>> = {
  '': import.meta.url,
  inter: import.meta.resolve('@fontsource-variable/inter/index.css'),
  'source-serif-4': import.meta.resolve('@fontsource-variable/source-serif-4/opsz.css'),
};

async function styleFile(pathname: string): Promise<SchemeAnswer> {
  const [, folder = '', file] = /^\/(?:([^/]+)\/)?(.+)$/.exec(pathname) ?? [];
  const place = STYLE_FOLDERS[folder];
  if (!place || !file) return plainAnswer(404, 'Not found');
  const type = file.endsWith('.css') ? 'text/css; charset=utf-8' : 'font/woff2';
  const body = await readFile(new URL(file, place));
  return { status: 200, headers: { 'Content-Type': type }, body };
}
