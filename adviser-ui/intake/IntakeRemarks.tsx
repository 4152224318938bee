import type { ReactNode } from 'react';
import type {
  IntakeNote,
  IntakeSession,
} from '#archive-parser/records/intake/intakeSessionBody.ts';
import { describeSourceLocator } from '#engine/imports/importProvenance.ts';
import { KeptText } from '#planner-ui/form/KeptText.tsx';
import { Fields } from '#planner-ui/kit/Fields.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import type { FirmChecklistRow } from './firmTemplateChecklist.ts';
import styles from './IntakeReview.module.css';
import type { IntakeChecklist } from './intakeChecklist.ts';
import { fieldKey, isPage, noteKey } from './intakeGlance.ts';
import { MissingMapFacts } from './MissingMapFacts.tsx';
import type { OpenIntake } from './useIntakeSession.ts';

interface IntakeRemarksProps {
  readonly session: IntakeSession;
  readonly intake: OpenIntake;
  readonly checklist: IntakeChecklist | null;
}

/**
 * What belongs to an intake besides its proposed values: notes, the template's checklist, the facts
 * that the household map lacks, and the review.
 */
export function IntakeRemarks({ session, intake, checklist }: IntakeRemarksProps) {
  const { notes, templateName = '', reviewer, followUpNote = '' } = session;
  const remarks = notes
    .map((note, place) => ({ note, key: noteKey(place) }))
    .filter(({ note }) => !isPage(note));
  const isLeftOut = ({ note }: { readonly note: IntakeNote }) => note.confidence === 'unmapped';
  return (
    <div className={styles['remarks']}>
      <Remarks title="Also read" remarks={remarks.filter((remark) => !isLeftOut(remark))} />
      <Remarks title="Left out" remarks={remarks.filter(isLeftOut)} />
      {checklist && (
        <Part title={`${templateName} asks for`}>
          {checklist.state === 'ok' ? (
            <TemplateFields rows={checklist.rows} />
          ) : (
            <Notice kind="warn">{CHECKLIST_PROBLEMS[checklist.state]}</Notice>
          )}
        </Part>
      )}
      {/* A refresh does not list what the map lacks, because the saved plan has its own map and
          knows more than the source that refreshes it. */}
      {!session.refresh && (
        <Part title="The household map still misses">
          <MissingMapFacts draftPlanJson={session.draftPlanJson} />
        </Part>
      )}
      {session.status === 'closed' ? (
        <Part title="Review">
          <p>{[`Reviewed by ${reviewer}.`, followUpNote].filter(Boolean).join('\n')}</p>
        </Part>
      ) : (
        <Part title="Review">
          <Fields>
            <KeptText
              label="Reviewer"
              value={reviewer}
              onKeep={(text) => intake.update({ reviewer: text })}
            >
              {(control) => <input {...control} type="text" autoComplete="off" />}
            </KeptText>
            <KeptText
              label="Follow-up note"
              value={followUpNote}
              keepsWhileTyping
              onKeep={(text) => intake.update({ followUpNote: text })}
            >
              {(control) => <textarea {...control} rows={2} />}
            </KeptText>
          </Fields>
        </Part>
      )}
    </div>
  );
}

const CHECKLIST_PROBLEMS = {
  'templates-unreadable':
    'Your firm’s intake templates could not be read, so nobody can say what is still missing.',
  'template-gone': 'Your firm has deleted this template since.',
  'draft-unreadable': 'The draft cannot be read, so nobody can say what is still missing.',
} as const;

interface PartProps {
  readonly title: string;
  readonly children: ReactNode;
}

function Part({ title, children }: PartProps) {
  return (
    <section aria-label={title}>
      <h2>{title}</h2>
      {children}
    </section>
  );
}

interface RemarksProps {
  readonly title: string;
  readonly remarks: readonly { readonly note: IntakeNote; readonly key: string }[];
}

function Remarks({ title, remarks }: RemarksProps) {
  if (remarks.length === 0) return null;
  return (
    <Part title={title}>
      {remarks.map(({ key, note: { label, detail, locator } }) => (
        <article key={key} id={key} tabIndex={-1}>
          <h3>{label}</h3>
          <p>{detail}</p>
          {locator && <small>{describeSourceLocator(locator)}</small>}
        </article>
      ))}
    </Part>
  );
}

function TemplateFields({ rows }: { readonly rows: readonly FirmChecklistRow[] }) {
  return (
    <dl>
      {rows.map((row) => {
        const isRequired = row.field.requirement === 'required';
        return (
          <div key={row.field.id} id={fieldKey(row)} tabIndex={-1}>
            <dt>
              {row.field.label}
              {isRequired && ' (required)'}
            </dt>
            <dd data-missing={isRequired && row.coverage === 'blank'}>
              {COVERAGE_LABELS[row.coverage]}
            </dd>
          </div>
        );
      })}
    </dl>
  );
}

const COVERAGE_LABELS: Readonly<Record<FirmChecklistRow['coverage'], string>> = {
  answered: 'Answered',
  'proposed-by-firm': 'Firm default proposed',
  blank: 'Missing',
  'not-applicable': 'Not in this plan',
};
