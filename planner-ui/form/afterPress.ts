/**
 * For whatever comes or goes as a field is left: it moves what is below it, and a button that somebody
 * is pressing would slip away before it is released.
 */
export function afterPress(change: () => void): void {
  const isPressing = document.querySelector(':active') !== null;
  if (!isPressing) change();
  else addEventListener('pointerup', () => setTimeout(change), { once: true, capture: true });
}
