import type { CSSProperties, ReactNode } from 'react';
import styles from './ChartFrame.module.css';
import { frameH } from './chartStyle.ts';

export interface ChartSeries {
  readonly key: string;
  readonly label: string;
  readonly color: string;
  readonly dashed?: boolean;
  /** For what is missing. */
  readonly hatched?: boolean;
}

interface ChartFrameProps {
  /** Says what the chart shows; read out, not shown. */
  readonly title: string;
  readonly height: number;
  readonly series: readonly ChartSeries[];
  readonly children: ReactNode;
}

/** A chart with its legend, which is text and no part of the drawing. */
export function ChartFrame({ title, height, series, children }: ChartFrameProps) {
  return (
    <figure className={styles['frame']} aria-label={title}>
      <div style={frameH(height)}>{children}</div>
      <ChartLegend series={series} />
    </figure>
  );
}

export function ChartLegend({ series }: Pick<ChartFrameProps, 'series'>) {
  return (
    <ul className={styles['legend']}>
      {series.map(({ key, label, color, dashed, hatched }) => (
        <li key={key}>
          <span
            aria-hidden="true"
            data-dashed={dashed}
            data-hatched={hatched}
            style={{ '--swatch': color } as CSSProperties}
          />
          {label}
        </li>
      ))}
    </ul>
  );
}
