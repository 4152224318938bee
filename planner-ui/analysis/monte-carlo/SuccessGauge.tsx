import { successBand } from '../../headline/successRate.ts';
import styles from './SuccessGauge.module.css';

interface SuccessGaugeProps {
  /** The share of markets in which the money lasts, from 0 to 1. */
  readonly rate: number;
  readonly pathCount: number;
}

const SIZE = 176;
const RADIUS = 64;
const CIRCUMFERENCE = 2 * Math.PI * RADIUS;

export function SuccessGauge({ rate, pathCount }: SuccessGaugeProps) {
  const { color, severity } = successBand(rate);
  const percent = Math.round(rate * 100);
  const paths = pathCount.toLocaleString('en-US');
  const circle = { cx: SIZE / 2, cy: SIZE / 2, r: RADIUS, fill: 'none', strokeWidth: 16 };
  return (
    <svg
      role="img"
      aria-label={`Success probability ${percent} percent, ${severity}, over ${paths} paths`}
      className={styles['gauge']}
      data-color={color}
      width={SIZE}
      height={SIZE}
      viewBox={`0 0 ${SIZE} ${SIZE}`}
    >
      <circle {...circle} className={styles['track']} />
      {rate > 0 && (
        <circle
          {...circle}
          className={styles['arc']}
          strokeLinecap="round"
          strokeDasharray={`${CIRCUMFERENCE * rate} ${CIRCUMFERENCE}`}
          transform={`rotate(-90 ${SIZE / 2} ${SIZE / 2})`}
        />
      )}
      <text x="50%" y="50%" className={styles['percent']}>
        {percent}%
      </text>
      <text x="50%" y="50%" dy="1.6em" className={styles['paths']}>
        {paths} paths
      </text>
    </svg>
  );
}
