import type { ComponentProps } from 'react';
import { Link } from 'react-router';
import styles from './Button.module.css';

interface ButtonLook {
  /**
   * `main` is for the one thing that a card is there to do, `destructive` for what deletes or ends
   * something, `quiet` for what is rarely pressed or stands in every row, `link` for words in a
   * sentence.
   */
  readonly kind?: 'plain' | 'main' | 'destructive' | 'quiet' | 'link';
  /** A smaller button, such as for the rows of a list. */
  readonly small?: boolean;
}

interface WorkLook {
  /**
   * The button's text while `isWorking`, such as "Comparing…". The button is always wide enough for
   * both texts.
   */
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
      // A `disabled` button would lose the focus, so people who use the keyboard would lose their
      // place on the page.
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
