import { Link, useParams } from 'react-router';
import { MAX_ROLLOVER_REVIEW_TEXT_CHARS } from '#archive-parser/records/recordLimits.ts';
import type { RolloverDispositionRow } from '#archive-parser/records/taxRecords/rolloverDispositions.ts';
import type { RolloverReviewRecord } from '#archive-parser/records/taxRecords/rolloverReviewBody.ts';
import { taxYearEnded } from '#archive-parser/records/taxRecords/taxChecklistStatus.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import { NoticeBar } from '#planner-ui/kit/NoticeBar.tsx';
import { StatusPill } from '#planner-ui/kit/StatusPill.tsx';
import { TakesFocus } from '#planner-ui/kit/TakesFocus.tsx';
import { TypeChip } from '#planner-ui/kit/TypeChip.tsx';
import { Pane, Workbench } from '#planner-ui/kit/Workbench.tsx';
import type { SitePageProps } from '#planner-ui/routes/pageRecord.ts';
import { PlanLine, useOwnedPlan } from '#planner-ui/workspace/PlanLine.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { LongTextField } from '../../annual-review/LongTextField.tsx';
import { clientAddress } from '../../library/clientAddress.ts';
import { cockpitAddress } from '../../library/cockpitAddress.ts';
import { useClients } from '../../library/useClients.ts';
import { AsksWhoIsWorking } from '../../shell/AsksWhoIsWorking.tsx';
import { ActionReasons } from '../ActionReasons.tsx';
import { hasLawEngineProvenanceDrift, provenanceDriftNoticeText } from '../lawIdentity.ts';
import styles from './RolloverReviewScreen.module.css';
import {
  DISPOSITION_LABEL,
  freshSide,
  priorSide,
  shortHash,
  storedDispositions,
} from './rolloverRows.ts';
import { type CoveredMemos, useRolloverReview } from './useRolloverReview.ts';

/**
 * The page for a rollover review, which compares the actions of a tax checklist with those of a
 * later build.
 */
export function RolloverReviewScreen({ desktop }: Pick<SitePageProps, 'desktop'>) {
  const { reviewId = '' } = useParams();
  return (
    desktop && (
      <AsksWhoIsWorking adviser={desktop.adviser} title="Annual rollover review">
        <RolloverReview key={reviewId} library={desktop.library} reviewId={reviewId} />
      </AsksWhoIsWorking>
    )
  );
}

interface RolloverReviewProps {
  readonly library: DesktopApi['library'];
  readonly reviewId: string;
}

function RolloverReview({ library, reviewId }: RolloverReviewProps) {
  const screen = useRolloverReview(library, reviewId);
  const { review, loadError, covered } = screen;
  // Null if the plan was deleted. Then the page cannot link to its cockpit.
  const owned = useOwnedPlan(
    review?.planId ?? null,
    review ? { address: clientAddress(review.clientId) } : undefined,
  );
  const client = useClients(library, screen.setNotice)?.find(({ id }) => id === review?.clientId);
  return (
    <Workbench
      left="sheet"
      above={
        <PlanLine
          planId={review?.planId ?? null}
          client={client && { name: client.name, address: clientAddress(client.id) }}
        />
      }
    >
      <Pane label="Review">
        {loadError && (
          <>
            <p role="alert">{loadError}</p>
            <Link to="/">← Back to library</Link>
          </>
        )}
        {review && (
          <div className={styles['sheet']}>
            <h1>Annual rollover review</h1>
            {owned === null ? (
              <Link to={clientAddress(review.clientId)}>← Back to library</Link>
            ) : (
              <Link to={cockpitAddress(review.planId, review.baselineId)}>
                ← Back to tax cockpit
              </Link>
            )}
            <p>
              This review presents modeled differences between a prior sealed checklist and a fresh
              evaluation under the named law identities below. Corvanta does not recommend actions;
              the advisor decides next steps. Available follow-ups may include superseding the prior
              checklist and adopting a fresh one when the modeled differences support that path.
            </p>
            <div className={styles['notice']}>
              <NoticeBar notice={screen.notice} onDismiss={() => screen.setNotice(null)} />
            </div>
            <BothLaws review={review} />
            <Dispositions review={review} />
            <CoveredMemoList covered={covered} />
            <AdvisorNote screen={screen} acknowledgedAtIso={review.acknowledgedAtIso} />
            <p>
              Typical next steps after reviewing modeled differences: supersede the prior checklist
              and adopt a fresh one when appropriate, or draft a new CPA discussion memo from the
              updated model. Those are available actions — not instructions.
            </p>
          </div>
        )}
      </Pane>
    </Workbench>
  );
}

interface OfReview {
  readonly review: RolloverReviewRecord;
}

function BothLaws({ review }: OfReview) {
  return (
    <section aria-label="Provenance comparison" className={styles['laws']}>
      <div>
        <h2>Prior (sealed checklist)</h2>
        <LawLines engineVersion={review.priorEngineVersion} law={review.priorLawYearProvenance} />
        <p>
          Checklist {review.priorChecklistId} · rev {review.priorChecklistRevision}
        </p>
        <p>
          Hashes: eval {shortHash(review.priorEvaluationHash)}, view{' '}
          {shortHash(review.priorViewHash)}, tradeoffs {shortHash(review.priorTradeoffsHash)}
        </p>
        <p>Prior created {review.priorCreatedAtIso.slice(0, 10)}</p>
      </div>
      <div>
        <h2>Fresh (current-law model)</h2>
        <LawLines engineVersion={review.freshEngineVersion} law={review.freshLawYearProvenance} />
        <p>
          Hashes: eval {shortHash(review.freshEvaluationHash)}, view{' '}
          {shortHash(review.freshViewHash)}, tradeoffs {shortHash(review.freshTradeoffsHash)}
        </p>
        <p>Plan sha {shortHash(review.freshPlanDocumentSha256)}</p>
      </div>
    </section>
  );
}

interface LawLinesProps {
  readonly engineVersion: string;
  readonly law: RolloverReviewRecord['freshLawYearProvenance'];
}

function LawLines({ engineVersion, law }: LawLinesProps) {
  return (
    <>
      <p>
        Engine {engineVersion} / {law.basis}
      </p>
      <p>Data as of {law.dataAsOf}</p>
      <p>Start year {law.startYear}</p>
    </>
  );
}

function Dispositions({ review }: OfReview) {
  const groups = storedDispositions(review.dispositionsJson);
  return (
    <section aria-label="Disposition table">
      <h2>Disposition of modeled opportunities</h2>
      <p>
        Amounts are copied verbatim from the sealed prior checklist and the fresh opportunity view.
        No dollars are recomputed on this screen.
      </p>
      {groups.length === 0 && <p>No disposition rows.</p>}
      {groups.map(([disposition, rows]) => (
        <section key={disposition}>
          <h3>
            {DISPOSITION_LABEL[disposition]} ({rows.length})
          </h3>
          <ul className={styles['rows']}>
            {rows.map((row) => (
              <DispositionEntry
                key={row.actionId}
                row={row}
                freshStartYear={review.freshLawYearProvenance.startYear}
              />
            ))}
          </ul>
        </section>
      ))}
    </section>
  );
}

interface DispositionEntryProps {
  readonly row: RolloverDispositionRow;
  readonly freshStartYear: number;
}

function DispositionEntry({ row, freshStartYear }: DispositionEntryProps) {
  const { disposition, kind, year, actionId, freshReasons } = row;
  return (
    <li>
      <p className={styles['action']}>
        <TypeChip>{disposition}</TypeChip>
        <span>
          {kind} · {year}
        </span>
        {/* A fresh model that begins in a later year lacks the actions of earlier years, whether
            they were carried out or not. */}
        {disposition === 'missing' && taxYearEnded(year, freshStartYear) && (
          <StatusPill tone="muted">Tax year ended</StatusPill>
        )}
        <span>action {actionId}</span>
      </p>
      <p>Prior: {priorSide(row)}</p>
      <p>Fresh: {freshSide(row)}</p>
      {disposition === 'invalidated' && freshReasons && <ActionReasons reasons={freshReasons} />}
    </li>
  );
}

function CoveredMemoList({ covered }: { readonly covered: CoveredMemos | null }) {
  return (
    <section aria-label="Covered CPA memos">
      <h2>Prior checklist CPA memos</h2>
      {covered === null ? (
        <p>Loading covered memos…</p>
      ) : covered.memos.length + covered.unavailable.length === 0 ? (
        <p>No finalized memos were covered by this review.</p>
      ) : (
        <ul className={styles['rows']}>
          {covered.memos.map((memo) => (
            <li key={memo.id}>
              <Link to={`/memo/${memo.id}`}>
                {memo.title} ({memo.status})
              </Link>
              {hasLawEngineProvenanceDrift(memo) && (
                <div role="status">
                  <Notice kind="warn">{provenanceDriftNoticeText(memo)}</Notice>
                </div>
              )}
            </li>
          ))}
          {covered.unavailable.map((id) => (
            <li key={id}>{id} — referenced memo unavailable / unverified</li>
          ))}
        </ul>
      )}
    </section>
  );
}

interface AdvisorNoteProps {
  readonly screen: ReturnType<typeof useRolloverReview>;
  readonly acknowledgedAtIso: string | null;
}

function AdvisorNote({ screen, acknowledgedAtIso }: AdvisorNoteProps) {
  const { note, setNote, isBusy, saveNote, acknowledge } = screen;
  return (
    <section aria-label="Advisor note">
      <h2>Advisor note and acknowledgment</h2>
      <LongTextField
        label="Note"
        rows={4}
        maxLength={MAX_ROLLOVER_REVIEW_TEXT_CHARS}
        disabled={isBusy}
        value={note}
        onCommit={setNote}
      />
      <div className={styles['action']}>
        <Button isWorking={isBusy} onClick={saveNote}>
          Save note
        </Button>
        {acknowledgedAtIso === null ? (
          <Button kind="main" isWorking={isBusy} onClick={acknowledge}>
            Mark as discussed
          </Button>
        ) : (
          <TakesFocus isWanted={screen.isJustAcknowledged}>
            <span className={styles['discussed']}>Discussed at {acknowledgedAtIso}</span>
          </TakesFocus>
        )}
      </div>
    </section>
  );
}
