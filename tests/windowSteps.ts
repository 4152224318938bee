import type { RunningProgram } from './runningProgram.ts';

/**
 * One action of a user in the window, or a text that must appear. Each step waits until it is
 * possible.
 */
export type WindowStep =
  /**
   * Clicks the first enabled button, link, cell or option whose text begins with this. Only the
   * beginning has to match, because a button's text also contains what it shows while it works.
   */
  | { readonly press: string }
  /**
   * Types `enter` into the field whose label begins with `into`, or chooses the option that begins
   * with `enter`.
   */
  | { readonly enter: string; readonly into: string }
  | { readonly see: string };

export const press = (...names: string[]): WindowStep[] => names.map((name) => ({ press: name }));
export const enter = (text: string, into: string): WindowStep => ({ enter: text, into });
export const see = (text: string): WindowStep => ({ see: text });

/**
 * Carries out the steps in the page at `path`. Throws if a step is still impossible after 30
 * seconds.
 */
export async function takeSteps(
  program: RunningProgram,
  steps: readonly WindowStep[],
  path = '',
): Promise<void> {
  const stuck = await program.evaluate(`(${takeInPage})(${JSON.stringify(steps)})`, path);
  if (stuck !== null) throw new Error(String(stuck));
}

/** Sent to the page as text, so it can use nothing from outside this function. */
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
    // Selects the old text, which the new one then replaces.
    document.execCommand('selectAll');
    return document.execCommand('insertText', false, step.enter);
  }
}
