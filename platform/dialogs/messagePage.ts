/*
 * Shows a message as a page with one form, in which each button submits its own index. The same
 * page is returned until a turn brings an answer.
 */
import type { MessageBoxOptions } from '../system.ts';
import type { Conversation } from './dialogWindow.ts';
import { html } from './html.ts';

/** Asks with the given buttons, and answers with the index of the one that was pressed. */
export function messageConversation(options: MessageBoxOptions): Conversation<number> {
  const { title, kind, message, detail, buttons, defaultButton } = options;
  const page = html`<main class="message" data-kind="${kind}">
  <h1>${message}</h1>
  <p>${detail}</p>
  <footer><form>
    ${buttons.map((label, index) => {
      const isDefault = index === defaultButton ? html` class="main" autofocus` : '';
      return html`<button name="answer" value="${index}"${isDefault}>${label}</button>`;
    })}
  </form></footer>
</main>`;
  return {
    title,
    size: { width: 520 },
    // Fields arrive as text, so pressing the second button turns "1" into 1.
    next: (given) => (given.has('answer') ? { answer: Number(given.get('answer')) } : { page }),
  };
}
