import type { ComponentProps } from 'react';
import { Link } from 'react-router';
import styles from './Button.module.css';

interface ButtonLook {
  /** `main` is for the one thing that a card is there to do, `destructive` for what cannot be undone. */
  readonly kind?: 'plain' | 'main' | 'destructive';
  /** For rows, where a full button would push them apart. */
  readonly small?: boolean;
}

type WithoutLook<Props> = Omit<Props, 'className' | 'style'>;

export function Button({
  kind = 'plain',
  small = false,
  ...button
}: ButtonLook & WithoutLook<ComponentProps<'button'>>) {
  return <button type="button" {...button} className={look({ kind, small })} />;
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
