import styles from './hidden.module.css';

interface LiveStatusProps {
  readonly message: string;
  /** Interrupts what is being read. For errors and refusals. */
  readonly assertive?: boolean;
}

/** Tells screen readers about a change that others can see. */
export function LiveStatus({ message, assertive = false }: LiveStatusProps) {
  return (
    <div role={assertive ? 'alert' : 'status'} className={styles['hidden']}>
      {message}
    </div>
  );
}
