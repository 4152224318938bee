/**
 * For messages that change as a field is left: they move what is below them, and a button that somebody
 * is pressing would slip away before it is released.
 */
export function afterPress(showMessages: () => void): void {
  const isPressing = document.querySelector(':active') !== null;
  if (!isPressing) showMessages();
  else addEventListener('pointerup', () => setTimeout(showMessages), { once: true, capture: true });
}
