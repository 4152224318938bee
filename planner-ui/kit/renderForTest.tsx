import type { ReactNode } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import './theme.css';

const place = document.body.appendChild(document.createElement('div'));
let shown: Root | null = null;

/** Shows an element alone on the page, in place of what was shown before. */
export function render(element: ReactNode): void {
  shown?.unmount();
  shown = createRoot(place);
  shown.render(element);
}
