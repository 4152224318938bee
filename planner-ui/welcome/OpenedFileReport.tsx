import { Notice } from '../kit/Notice.tsx';
import { OpenedPlanReport } from './OpenedPlanReport.tsx';
import type { OpenedPlanFile, Refusal } from './openedPlanFile.ts';

interface OpenedFileReportProps {
  /** Null where the file could not even be reached. */
  readonly name: string | null;
  readonly found: OpenedPlanFile;
}

export function OpenedFileReport({ name, found }: OpenedFileReportProps) {
  const file = name === null ? 'The file' : `“${name}”`;
  const plans = found.ok ? found.plans : [];
  return (
    <>
      {found.ok ? (
        <Notice kind="good">
          {file} holds {plans.length === 1 ? 'one plan' : `${plans.length} plans`}.
        </Notice>
      ) : (
        <Notice kind="bad">
          <Reason subject={`${file} could not be opened.`} {...found} />
        </Notice>
      )}
      {found.refusedPlans.map((plan, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a backup may hold a plan twice
        <Notice key={index} kind="warn">
          <Reason subject={`“${plan.name}” in it cannot be read.`} {...plan} />
        </Notice>
      ))}
      {plans.map((opened, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a backup may hold a plan twice
        <OpenedPlanReport key={index} {...opened} />
      ))}
    </>
  );
}

/** More than this helps nobody: what is mended first often mends the rest. */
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
            // biome-ignore lint/suspicious/noArrayIndexKey: one entry may break two rules alike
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
