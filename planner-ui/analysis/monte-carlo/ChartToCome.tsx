import { frameH } from '../../charts/chartStyle.ts';
import styles from './MonteCarloPage.module.css';

/** The line below a chart that opens its figures. */
const FOOT_HEIGHT = 40;

/** Keeps the place of a chart whose markets are still worked out. */
export const ChartToCome = ({ height }: { readonly height: number }) => (
  <div className={styles['toCome']} style={frameH(height + FOOT_HEIGHT)} />
);
