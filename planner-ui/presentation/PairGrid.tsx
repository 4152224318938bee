import type { PresentationRow } from '#window-bridge/presentationPayload.ts';
import styles from './PairGrid.module.css';

/** Each figure of the plan as it is and as it is proposed, side by side with the others. */
export function PairGrid({ rows }: { readonly rows: readonly PresentationRow[] }) {
  return (
    <div className={styles['grid']}>
      {rows.map(({ label, baseline, proposal, change }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows have no names of their own.
        <section key={index}>
          <h3>{label}</h3>
          <dl>
            <dt>Baseline</dt>
            <dd>{baseline}</dd>
            <dt>Proposal</dt>
            <dd>{proposal}</dd>
            <dt>Change</dt>
            <dd>{change}</dd>
          </dl>
        </section>
      ))}
    </div>
  );
}
