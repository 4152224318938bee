import type { RunningProgram } from './runningProgram.ts';

/** What a person does in the window. Each thing waits until the one before it has made it possible. */
export type WindowStep =
  /** The first that begins with this text, since buttons also hold what they say while they work. */
  | { readonly press: string }
  /** Types into the field with this label, or chooses there. */
  | { readonly enter: string; readonly into: string }
  | { readonly see: string };

export const press = (...names: string[]): WindowStep[] => names.map((name) => ({ press: name }));
export const enter = (text: string, into: string): WindowStep => ({ enter: text, into });
export const see = (text: string): WindowStep => ({ see: text });

/** Takes these steps in the window that shows the page at this path, and throws where it cannot go on. */
export async function takeSteps(
  program: RunningProgram,
  steps: readonly WindowStep[],
  path = '',
): Promise<void> {
  const stuck = await program.evaluate(`(${takeInPage})(${JSON.stringify(steps)})`, path);
  if (stuck !== null) throw new Error(String(stuck));
}

/** Sent to the window as text, so it holds all that it needs. */
async function takeInPage(steps: readonly WindowStep[]): Promise<string | null> {
  for (const step of steps) {
    const giveUpAt = Date.now() + 30_000;
    while (!take(step)) {
      if (Date.now() > giveUpAt) return `${JSON.stringify(step)} in\n${document.body.textContent}`;
      await new Promise((resolve) => setTimeout(resolve, 20));
    }
  }
  return null;

  function take(step: WindowStep): boolean {
    const shown = document.querySelector('dialog[open]') ?? document.body;
    if ('see' in step) return shown.textContent.includes(step.see);
    if ('press' in step) {
      const target = [
        ...shown.querySelectorAll<HTMLElement>(
          'button:enabled:not([aria-disabled="true"]), a, td, [role="option"]',
        ),
      ].find(({ textContent }) => textContent.trim().startsWith(step.press));
      target?.click();
      return target !== undefined;
    }
    const label = [...shown.querySelectorAll('label')].find(({ textContent }) =>
      textContent.trim().startsWith(step.into),
    );
    const field = label?.control;
    if (field instanceof HTMLSelectElement) {
      const option = [...field.options].find(({ text }) => text.startsWith(step.enter));
      if (!option) return false;
      field.value = option.value;
      return field.dispatchEvent(new Event('change', { bubbles: true }));
    }
    if (!field) return false;
    field.focus();
    // In place of what stands there.
    document.execCommand('selectAll');
    return document.execCommand('insertText', false, step.enter);
  }
}
