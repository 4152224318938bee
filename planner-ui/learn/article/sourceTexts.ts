/** The longest path that is shown whole. */
const MAX_PATH_LENGTH = 40;

/** Shortens a web address, but keeps its publisher and document recognizable. */
export function sourceLabel(address: string): string {
  const url = URL.parse(address);
  if (!url) return address;
  const host = url.hostname.replace(/^www\./, '');
  const path = url.pathname.replace(/\/+$/, '');
  if (path.length <= MAX_PATH_LENGTH) return host + path + url.search;
  return `${host}/…/${path.slice(path.lastIndexOf('/') + 1)}${url.search}`;
}

const REVIEW_DATE = new Intl.DateTimeFormat('en-US', { dateStyle: 'long', timeZone: 'UTC' });

/** Writes "2026-12-01" as "December 1, 2026". Returns words such as "soon" unchanged. */
export function formatReviewed(date: string): string {
  const [year, month, day] = date.split('-').map(Number);
  return year && month && day ? REVIEW_DATE.format(Date.UTC(year, month - 1, day)) : date;
}
