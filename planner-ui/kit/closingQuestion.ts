/**
 * Returns a function that sets whether closing the window asks first, because something would be
 * lost. Each caller gets a question of its own, so that none can switch off another's.
 */
export function closingQuestion(): (isNeeded: boolean) => void {
  const ask = (event: BeforeUnloadEvent) => event.preventDefault();
  return (isNeeded) => {
    if (isNeeded) addEventListener('beforeunload', ask);
    else removeEventListener('beforeunload', ask);
  };
}
