/**
 * Delays a change that shows or removes something when a field loses the focus. The change would
 * move what is below the field, and a button that is just being pressed would slip away before it
 * is released.
 */
export function afterPress(change: () => void): void {
  const isPressing = document.querySelector(':active') !== null;
  if (!isPressing) change();
  else addEventListener('pointerup', () => setTimeout(change), { once: true, capture: true });
}
