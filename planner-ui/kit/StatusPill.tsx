import styles from './StatusPill.module.css';

export type Tone = 'good' | 'warn' | 'bad' | 'muted' | 'accent';

export function StatusPill({ tone, children }: { readonly tone: Tone; readonly children: string }) {
  return <span className={`${styles['pill']} ${styles[tone]}`}>{children}</span>;
}
