import { DefaultZIndexes, useXAxisScale, useYAxisScale, ZIndexLayer } from 'recharts';
import styles from './StepLine.module.css';

interface StepLineProps {
  readonly points: readonly { readonly year: number; readonly value: number }[];
}

/** A line over the bars of a chart: level for each year, and stepping to the next. */
export function StepLine({ points }: StepLineProps) {
  const x = useXAxisScale();
  const y = useYAxisScale();
  if (!x || !y) return null;
  const corners = points.flatMap(({ year, value }) => {
    const [left, right, height] = [
      x(year, { position: 'start' }),
      x(year, { position: 'end' }),
      y(value),
    ];
    return left === undefined || right === undefined || height === undefined
      ? []
      : [`${left},${height}`, `${right},${height}`];
  });
  // The first line is wider and has the color of the card. It sets the second one apart from dark
  // bars.
  return (
    <ZIndexLayer zIndex={DefaultZIndexes.line}>
      <g className={styles['line']}>
        <polyline points={corners.join(' ')} />
        <polyline points={corners.join(' ')} />
      </g>
    </ZIndexLayer>
  );
}
