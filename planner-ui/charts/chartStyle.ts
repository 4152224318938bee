import type { CSSProperties } from 'react';

/** The colors of charts, by their place in the palette. */
export const dataColor = (slot: 1 | 2 | 3 | 4 | 5 | 6 | 7 | 8 | 'muted'): string =>
  `var(--data-${slot})`;

/** The `style` that gives a chart its height. */
export const frameH = (px: number): CSSProperties => ({ height: px });

/** The style of the tooltip box in all charts. */
export const chartTooltipStyle: CSSProperties = {
  padding: 'var(--space-8) var(--space-12)',
  border: '1px solid var(--line-strong)',
  borderRadius: 'var(--radius)',
  background: 'var(--card)',
  color: 'var(--ink)',
  fontSize: 'var(--size-small)',
};
