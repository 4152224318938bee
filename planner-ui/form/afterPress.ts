/**
 * Runs `change` once no mouse button is pressed. Fields show or remove messages when they lose the
 * focus, which moves what is below them. A button that is just being pressed would otherwise slip
 * away before it is released.
 */
export function afterPress(change: () => void): void {
  const isPressing = document.querySelector(':active') !== null;
  if (!isPressing) change();
  else addEventListener('pointerup', () => setTimeout(change), { once: true, capture: true });
}
