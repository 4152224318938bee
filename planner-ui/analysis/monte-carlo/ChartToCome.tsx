import { frameH } from '../../charts/chartStyle.ts';
import styles from './MonteCarloPage.module.css';

/** The height of the line below a chart on which the user opens its figures, in pixels. */
const FOOT_HEIGHT = 40;

/** Holds the place of a chart while its markets are simulated. */
export const ChartToCome = ({ height }: { readonly height: number }) => (
  <div className={styles['toCome']} style={frameH(height + FOOT_HEIGHT)} />
);
