import styles from './PickName.module.css';

interface PickNameProps {
  /** Shown at the end of the line, such as the outcome of a check. */
  readonly state: string;
  /** `waiting` if the item needs attention, `settled` if it needs none any more. */
  readonly look?: 'waiting' | 'settled' | undefined;
  readonly children: string;
}

/** A name in a `PickList`, with the state of the item that it names. */
export function PickName({ state, look, children }: PickNameProps) {
  return (
    <span className={styles['name']} data-look={look}>
      <span>{children}</span>
      <small>{state}</small>
    </span>
  );
}
