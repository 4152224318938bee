import styles from './PickName.module.css';

interface PickNameProps {
  /** A word at the end of the line, such as the state of a task. */
  readonly state: string;
  /** `waiting` if somebody has to look at the thing, `settled` if nobody has to any more. */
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
