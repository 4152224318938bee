import type { ReactNode } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import './theme.css';

const place = document.body.appendChild(document.createElement('div'));
let shown: Root | null = null;

/**
 * Shows an element alone on the page, in place of the previous one. Returns a function that renders
 * the same element with other properties.
 */
export function render(element: ReactNode): (element: ReactNode) => void {
  shown?.unmount();
  const root = createRoot(place);
  shown = root;
  root.render(element);
  return (changed) => root.render(changed);
}
