import type { ComponentProps } from 'react';
import { Link } from 'react-router';
import styles from './Button.module.css';

interface ButtonLook {
  /**
   * `main` is for the one thing that a card is there to do, `destructive` for what cannot be undone,
   * `quiet` for what is rarely pressed or stands in every row, `link` for a word in a sentence.
   */
  readonly kind?: 'plain' | 'main' | 'destructive' | 'quiet' | 'link';
  /** For rows, where a full button would push them apart. */
  readonly small?: boolean;
}

interface WorkLook {
  /** What the button says while it is at work: "Comparing…". It is as wide as the longer of both. */
  readonly working?: string;
  readonly isWorking?: boolean;
}

type WithoutLook<Props> = Omit<Props, 'className' | 'style'>;

export function Button({
  kind = 'plain',
  small = false,
  working,
  isWorking = false,
  children,
  onClick,
  ...button
}: ButtonLook & WorkLook & WithoutLook<ComponentProps<'button'>>) {
  return (
    <button
      type="button"
      {...button}
      className={look({ kind, small })}
      // One that is disabled outright would lose the focus, and with it the reader's place.
      aria-disabled={isWorking || undefined}
      onClick={isWorking ? undefined : onClick}
    >
      {working === undefined ? (
        children
      ) : (
        <>
          <span data-shown={!isWorking}>{children}</span>
          <span data-shown={isWorking}>{working}</span>
        </>
      )}
    </button>
  );
}

/** For what leads to another page. */
export function ButtonLink({
  kind = 'plain',
  small = false,
  ...link
}: ButtonLook & WithoutLook<ComponentProps<typeof Link>>) {
  return <Link {...link} className={look({ kind, small })} />;
}

function look({ kind, small }: Required<ButtonLook>): string {
  return [styles['button'], styles[kind], small && styles['small']].filter(Boolean).join(' ');
}
