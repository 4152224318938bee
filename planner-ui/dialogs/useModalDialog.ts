import { type RefObject, useLayoutEffect, useRef } from 'react';

/**
 * Shows a `dialog` over the page while its component is there. Meanwhile, the page behind it cannot
 * be used. The focus moves to `initialFocus` or else to the dialog itself, and returns afterwards.
 */
export function useModalDialog(initialFocus?: RefObject<HTMLElement | null>) {
  const dialog = useRef<HTMLDialogElement>(null);
  useLayoutEffect(() => {
    const shown = dialog.current;
    shown?.showModal();
    // Otherwise the browser would focus the first control, such as the close button.
    (initialFocus?.current ?? shown)?.focus();
    return () => shown?.close();
  }, [initialFocus]);
  return dialog;
}

const CONTROLS =
  'a[href], button:enabled, input:enabled, select:enabled, textarea:enabled, summary, [tabindex]:not([tabindex="-1"])';

/**
 * Keeps the Tab key cycling within the dialog. Otherwise it would move on to the browser's own
 * controls.
 */
export function keepTabInside(
  event: Pick<KeyboardEvent, 'key' | 'shiftKey' | 'preventDefault'>,
  panel: HTMLElement,
): void {
  if (event.key !== 'Tab') return;
  const controls = [...panel.querySelectorAll<HTMLElement>(CONTROLS)].filter(
    (control) => control.checkVisibility() || control === document.activeElement,
  );
  const [first] = controls;
  const last = controls.at(-1);
  const focused = document.activeElement;
  const isAtEnd = event.shiftKey
    ? focused === first || !controls.some((control) => control === focused)
    : focused === last;
  if (controls.length > 0 && !isAtEnd) return;
  event.preventDefault();
  ((event.shiftKey ? last : first) ?? panel).focus();
}
