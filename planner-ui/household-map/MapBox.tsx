import type { CSSProperties, ReactNode } from 'react';
import styles from './MapBox.module.css';
import type { MapNodeView } from './mapViewModel.ts';

interface MapBoxProps {
  readonly node: Pick<MapNodeView, 'id' | 'kind'>;
  /**
   * True for the box that the user points at or focuses, and for the boxes that lines connect to
   * it. Meanwhile, `MapDrawing` fades the names of all other boxes.
   */
  readonly isNear?: boolean;
  /** The position and size of the box. */
  readonly style: CSSProperties;
  /** The content, which fills the box: a link, a button or plain text. */
  readonly children: ReactNode;
}

export function MapBox({ node: { id, kind }, isNear = true, style, children }: MapBoxProps) {
  return (
    <div className={styles['box']} data-node={id} data-kind={kind} data-near={isNear} style={style}>
      {children}
    </div>
  );
}
