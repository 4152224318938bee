import { Button } from './Button.tsx';
import styles from './RemovedLine.module.css';

interface RemovedLineProps {
  readonly name: string;
  readonly onPutBack: () => void;
}

/** Says that an item was removed, and lets the user put it back. */
export function RemovedLine({ name, onPutBack }: RemovedLineProps) {
  return (
    <p role="alert" data-removed className={styles['line']}>
      {name} removed.{' '}
      <Button kind="link" aria-label={`Put back ${name}`} onClick={onPutBack}>
        Put back
      </Button>
    </p>
  );
}
