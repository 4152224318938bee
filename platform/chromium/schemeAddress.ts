/**
 * Nobody can add a scheme to an installed Chromium. Addresses of the program's own scheme are
 * therefore sent as https addresses under a name that no network can ever resolve:
 * `planner://app/x` as `https://app.planner.invalid/x`. The pages' stored data belongs to that
 * origin: it must not change.
 */

const NEVER_RESOLVED = '.invalid';

export function toBrowserAddress(address: string): string {
  const parts = /^([a-z][a-z0-9]*):\/\/([^/?#]*)(.*)$/s.exec(address);
  if (!parts) throw new TypeError(`Not an address of the program's own pages: ${address}`);
  const [, scheme, host, rest = ''] = parts;
  return `https://${host}.${scheme}${NEVER_RESOLVED}${rest.startsWith('/') ? '' : '/'}${rest}`;
}

/** The address as the program knows it; an outside address stays as it is. */
export function fromBrowserAddress(address: string): string {
  const url = URL.parse(address);
  const labels = url?.hostname.endsWith(NEVER_RESOLVED) ? url.hostname.split('.') : [];
  if (url?.protocol !== 'https:' || url.port !== '' || labels.length !== 3) return address;
  const [host, scheme] = labels;
  return `${scheme}://${host}${url.pathname}${url.search}${url.hash}`;
}
