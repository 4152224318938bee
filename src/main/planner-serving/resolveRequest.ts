export type PlannerResolution =
  | { readonly kind: 'forbidden' }
  | { readonly kind: 'spa-fallback' }
  | { readonly kind: 'file'; readonly relPath: string };

/**
 * Tells whether a path of the planner's address is a file of the build, a route of its pages, or
 * forbidden.
 */
export function resolvePlannerRequest(pathname: string): PlannerResolution {
  let path: string;
  try {
    // Decodes the path before splitting it, so that an encoded slash or dot segment is treated like
    // a plain one.
    path = decodeURIComponent(pathname);
  } catch {
    return { kind: 'forbidden' };
  }
  if (path.includes('\\') || path.includes('\0')) return { kind: 'forbidden' };
  const segments = path.split('/').filter((segment) => segment !== '');
  if (segments.includes('.') || segments.includes('..')) return { kind: 'forbidden' };
  const last = segments.at(-1);
  if (last === undefined || !last.includes('.') || path.endsWith('/')) {
    return { kind: 'spa-fallback' };
  }
  return { kind: 'file', relPath: segments.join('/') };
}
