import { Button } from './Button.tsx';
import styles from './RemovedLine.module.css';

interface RemovedLineProps {
  readonly name: string;
  readonly onPutBack: () => void;
}

/** Stands where an item was, for whoever did not mean to remove it. */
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
