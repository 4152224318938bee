import type { ConfigPreview } from '#window-bridge/aiConnectionsApi.ts';

/**
 * The new settings of an AI app: the lines that the program writes, and the text before and after
 * them.
 */
interface PartedSettings {
  readonly before: string;
  readonly added: string;
  readonly after: string;
}

type Previewed = Extract<ConfigPreview, { ok: true }>;

export function addedLines({
  action,
  maskedAfterText: text,
}: Pick<Previewed, 'action' | 'maskedAfterText'>): PartedSettings {
  const { start, end } =
    action === 'create'
      ? { start: 0, end: text.length }
      : objectAroundCredential(text, action === 'add-mcpservers' ? 3 : 2);
  const lineStart = text.lastIndexOf('\n', start) + 1;
  const lineEnd = text.indexOf('\n', end);
  const added = lineEnd < 0 ? text.slice(lineStart) : text.slice(lineStart, lineEnd + 1);
  return {
    before: text.slice(0, lineStart),
    added,
    after: text.slice(lineStart + added.length),
  };
}

/**
 * Returns the range of an object around the masked credential. `steps` 1 means the innermost
 * object, 2 the next one around it. If there is no such object, the range is empty and at the end
 * of the text.
 */
function objectAroundCredential(text: string, steps: number) {
  const opened: number[] = [];
  let sought: number | undefined;
  for (const { 0: token, index } of text.matchAll(STRINGS_AND_BRACES)) {
    if (token === '{') opened.push(index);
    else if (token !== '}') sought ??= isMasked(token) ? opened.at(-steps) : undefined;
    else if (opened.pop() === sought) return { start: sought ?? 0, end: index };
  }
  return { start: text.length, end: text.length };
}

const STRINGS_AND_BRACES = /"(?:[^"\\]|\\.)*"|[{}]/g;

/** Whether the token consists only of the dots that stand for the credential in a preview. */
const isMasked = (token: string): boolean => /^"•+"$/.test(token);
