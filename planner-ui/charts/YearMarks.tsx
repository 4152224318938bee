import { DefaultZIndexes, usePlotArea, useXAxisScale, ZIndexLayer } from 'recharts';
import styles from './YearMarks.module.css';

// The components in this file belong inside a chart whose x-axis has a band for each year.

interface MarkedYearProps {
  readonly year: number;
  /** Stands above the drawing. */
  readonly label: string;
}

/** A dotted line through a year that the page mentions. */
export function MarkedYear({ year, label }: MarkedYearProps) {
  const area = usePlotArea();
  const x = useXAxisScale()?.(year, { position: 'middle' });
  if (!area || x === undefined) return null;
  const isLeft = x > area.x + area.width / 2;
  return (
    <ZIndexLayer zIndex={DefaultZIndexes.line}>
      <g className={styles['mark']}>
        <line x1={x} x2={x} y1={area.y - 14} y2={area.y + area.height} />
        <text x={isLeft ? x - 4 : x + 4} y={area.y - 6} textAnchor={isLeft ? 'end' : 'start'}>
          {label}
        </text>
      </g>
    </ZIndexLayer>
  );
}

/** Colors the background of the years `from` to `to`, in which something is wrong. */
export function BadYears({ from, to }: { readonly from: number; readonly to: number }) {
  const area = usePlotArea();
  const scale = useXAxisScale();
  const left = scale?.(from, { position: 'start' });
  const right = scale?.(to, { position: 'end' });
  if (!area || left === undefined || right === undefined) return null;
  return (
    <rect x={left} y={area.y} width={right - left} height={area.height} className={styles['bad']} />
  );
}
