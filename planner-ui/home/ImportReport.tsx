import { Link } from 'react-router';
import { Button } from '../kit/Button.tsx';
import { Notice } from '../kit/Notice.tsx';
import { planRepairMessage } from '../workspace/planRepairMessage.ts';
import type { OpenedPlan, OpenedPlanFile, Refusal } from './openedPlanFile.ts';

/** The outcome of an attempt to import a file. */
export interface FileImport {
  /** Null if the desktop process refused or could not read the file. */
  readonly name: string | null;
  readonly found: OpenedPlanFile;
  /**
   * Describes what became of the file's plans. By default, the report says how many were imported.
   */
  readonly summary?: string;
}

interface ImportReportProps extends FileImport {
  readonly onDismiss: () => void;
}

export function ImportReport({ name, found, summary, onDismiss }: ImportReportProps) {
  const dismiss = (
    <Button small aria-label="Dismiss notification" onClick={onDismiss}>
      ×
    </Button>
  );
  return (
    <>
      {found.ok ? (
        <Notice kind="good" action={dismiss}>
          {summary ?? `Imported ${found.plans.length} plan(s) from ${name}.`}
        </Notice>
      ) : (
        <Notice kind="bad" action={dismiss}>
          <Reason subject={`${name ? `${name}: ` : ''}The file could not be opened.`} {...found} />
        </Notice>
      )}
      {found.refusedPlans.map((plan, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a backup may hold a plan twice
        <Notice key={index} kind="warn">
          <Reason subject={`“${plan.name}” in it cannot be read.`} {...plan} />
        </Notice>
      ))}
      {found.ok && found.plans.map((opened) => <Repairs key={opened.plan.id} {...opened} />)}
    </>
  );
}

function Repairs({ plan, repairs }: OpenedPlan) {
  if (repairs.length === 0) return null;
  return (
    <Notice kind="warn">
      <p>
        Some of <Link to={`/plan/${plan.id}`}>{plan.name}</Link> was stored in a way that is no
        longer used, and was changed:
      </p>
      <ul>
        {repairs.map((repair, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two accounts may need the same repair
          <li key={index}>{planRepairMessage(repair, plan)}</li>
        ))}
      </ul>
    </Notice>
  );
}

const MOST_FAULTS = 10;

function Reason({ subject, sentence, faults }: Refusal & { readonly subject: string }) {
  const more = faults.length - MOST_FAULTS;
  return (
    <>
      <p>
        {subject} {sentence}
      </p>
      {faults.length > 0 && (
        <ul>
          {faults.slice(0, MOST_FAULTS).map(({ sentence: fault, issue }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two faults of one entry may read the same
            <li key={index} title={issue}>
              {fault}
            </li>
          ))}
          {more > 0 && <li>And {more} more.</li>}
        </ul>
      )}
    </>
  );
}
