/**
 * Builds small pieces of report markup as strings. Ampersands are replaced first, or those of the
 * later entities would be escaped again: "<" would end as "&amp;lt;".
 */
export function escapeHtml(value: unknown): string {
  return String(value)
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;');
}

/** The cells in `rows` are HTML. `heads` are plain text, which is escaped here. */
export function table(heads: readonly string[], rows: readonly (readonly string[])[]): string {
  const head = heads.map((text) => `<th>${escapeHtml(text)}</th>`).join('');
  const body = rows.map((cells) => `<tr>${cells.map((cell) => `<td>${cell}</td>`).join('')}</tr>`);
  return `<table><thead><tr>${head}</tr></thead><tbody>${body.join('')}</tbody></table>`;
}

/**
 * Takes markup, so plain text has to be escaped by the caller.
 */
export const muted = (markup: string): string => `<p class="muted">${markup}</p>`;

/**
 * Escapes the title only; the content is joined as markup.
 */
export const section = (title: string, ...content: readonly string[]): string =>
  `<section><h2>${escapeHtml(title)}</h2>${content.join('')}</section>`;
