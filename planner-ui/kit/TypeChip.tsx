import styles from './TypeChip.module.css';

interface TypeChipProps {
  readonly children: string;
  readonly muted?: boolean;
}

/** A short text about the thing beside it, such as its kind. */
export function TypeChip({ children, muted = false }: TypeChipProps) {
  return (
    <span className={styles['chip']} data-muted={muted}>
      {children}
    </span>
  );
}
