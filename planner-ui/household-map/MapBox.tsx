import type { CSSProperties, ReactNode } from 'react';
import styles from './MapBox.module.css';
import type { MapNodeView } from './mapViewModel.ts';

interface MapBoxProps {
  readonly node: Pick<MapNodeView, 'id' | 'kind'>;
  /** False fades its name: somebody asks for a box that it has nothing to do with. */
  readonly isNear?: boolean;
  /** Where it stands. */
  readonly style: CSSProperties;
  /** A link, a button or plain text, which fills it. */
  readonly children: ReactNode;
}

/** The place of one thing on the map, in the colour of its kind. */
export function MapBox({ node: { id, kind }, isNear = true, style, children }: MapBoxProps) {
  return (
    <div className={styles['box']} data-node={id} data-kind={kind} data-near={isNear} style={style}>
      {children}
    </div>
  );
}
