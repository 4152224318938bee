import type { ComponentProps } from 'react';
import styles from './Button.module.css';

interface ButtonProps extends Omit<ComponentProps<'button'>, 'className' | 'style'> {
  /** `main` is for the one thing that a card is there to do, `destructive` for what cannot be undone. */
  readonly kind?: 'plain' | 'main' | 'destructive';
}

export function Button({ kind = 'plain', ...button }: ButtonProps) {
  return (
    <button type="button" {...button} className={`${styles['button']} ${styles[kind] ?? ''}`} />
  );
}
