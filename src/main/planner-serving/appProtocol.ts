import { readFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { type AppScheme, plainAnswer, type SchemeAnswer } from '#platform/appScheme.ts';
import { resolvePlannerRequest } from './resolveRequest.ts';

export const PLANNER_SCHEME = 'planner';
export const PLANNER_HOST = 'app';
export const PLANNER_URL = `${PLANNER_SCHEME}://${PLANNER_HOST}/`;

/** Lets pages load files only from the program itself, and blocks inline scripts and styles. */
export const PLANNER_CSP = [
  "default-src 'self'",
  // The optimizer's solver is a WebAssembly module.
  "script-src 'self' 'wasm-unsafe-eval'",
  "style-src 'self'",
  // A firm's logo is kept as a data address.
  "img-src 'self' data:",
  "font-src 'self'",
  "connect-src 'self'",
  "worker-src 'self'",
  "manifest-src 'self'",
  "base-uri 'self'",
  "form-action 'self'",
  "object-src 'none'",
].join('; ');

const CONTENT_TYPES: Readonly<Record<string, string>> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
  '.txt': 'text/plain; charset=utf-8',
};

export function registerPlannerScheme(appScheme: AppScheme): void {
  appScheme.register(PLANNER_SCHEME);
}

/** Serves the built pages in `distDir` under `PLANNER_URL`. */
export function installPlannerProtocol(appScheme: AppScheme, distDir: string): void {
  appScheme.handle((address) => answerPlannerRequest(address, distDir));
}

export async function answerPlannerRequest(address: URL, distDir: string): Promise<SchemeAnswer> {
  if (address.host !== PLANNER_HOST) return plainAnswer(404, 'Not found');
  const resolution = resolvePlannerRequest(address.pathname);
  if (resolution.kind === 'forbidden') return plainAnswer(403, 'Forbidden');
  const relPath = resolution.kind === 'file' ? resolution.relPath : 'index.html';
  let bytes: Buffer;
  try {
    bytes = await readFile(join(distDir, ...relPath.split('/')));
  } catch {
    return plainAnswer(404, 'Not found');
  }
  const headers = {
    'Content-Type': contentTypeFor(relPath),
    'X-Content-Type-Options': 'nosniff',
  };
  if (!relPath.endsWith('.html')) return { status: 200, headers, body: bytes };
  return {
    status: 200,
    headers: { ...headers, 'Content-Security-Policy': PLANNER_CSP },
    // The page of a nested route must find its files from the root, too.
    body: bytes.toString('utf8').replace('<head>', '<head><base href="/">'),
  };
}

function contentTypeFor(relPath: string): string {
  return CONTENT_TYPES[extname(relPath).toLowerCase()] ?? 'application/octet-stream';
}
