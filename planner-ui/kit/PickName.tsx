import styles from './PickName.module.css';

interface PickNameProps {
  /** A word at its end. */
  readonly state: string;
  /** Whether somebody has to look at it, or nobody any more. */
  readonly look?: 'waiting' | 'settled' | undefined;
  readonly children: string;
}

/** A name in a `PickList` that says how far the thing is. */
export function PickName({ state, look, children }: PickNameProps) {
  return (
    <span className={styles['name']} data-look={look}>
      <span>{children}</span>
      <small>{state}</small>
    </span>
  );
}
