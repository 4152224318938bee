import type { CSSProperties, ReactNode } from 'react';
import { Fold } from '../kit/Fold.tsx';
import styles from './ChartFrame.module.css';
import { frameH } from './chartStyle.ts';

export interface ChartSeries {
  readonly key: string;
  readonly label: string;
  readonly color: string;
  readonly dashed?: boolean;
  /** For amounts that are missing, such as a shortfall. */
  readonly hatched?: boolean;
}

interface ChartFrameProps {
  /** Says what the chart shows; read out, not shown. */
  readonly title: string;
  readonly height: number;
  /** Shown in the legend. Not needed if each line has its name beside it. */
  readonly series?: readonly ChartSeries[];
  /** The chart's rows as a `DataTable`, for whoever wants to read or copy them. */
  readonly figures?: ReactNode;
  readonly children: ReactNode;
}

/** A chart with its legend, which is text and no part of the drawing. */
export function ChartFrame({ title, height, series = [], figures, children }: ChartFrameProps) {
  return (
    <figure className={styles['frame']} aria-label={title}>
      <div className={styles['drawing']} style={frameH(height)}>
        {children}
      </div>
      <div className={styles['foot']}>
        {series.length > 0 && <ChartLegend series={series} />}
        {figures && (
          <div className={styles['figures']}>
            <Fold isLate title="Figures">
              {figures}
            </Fold>
          </div>
        )}
      </div>
    </figure>
  );
}

export function ChartLegend({ series }: { readonly series: readonly ChartSeries[] }) {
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
