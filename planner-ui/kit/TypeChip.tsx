import styles from './TypeChip.module.css';

interface TypeChipProps {
  readonly children: string;
  readonly muted?: boolean;
}

/** Says in a word of what kind the thing beside it is. */
export function TypeChip({ children, muted = false }: TypeChipProps) {
  return (
    <span className={styles['chip']} data-muted={muted}>
      {children}
    </span>
  );
}
