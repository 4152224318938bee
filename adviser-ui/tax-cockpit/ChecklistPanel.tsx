import { useId } from 'react';
import { Link } from 'react-router';
import type { CpaMemoSummary } from '#archive-parser/records/taxRecords/cpaMemoBody.ts';
import type { TaxChecklistRecord } from '#archive-parser/records/taxRecords/taxChecklistBody.ts';
import {
  isClosedTaxChecklistStatus,
  taxYearEnded,
} from '#archive-parser/records/taxRecords/taxChecklistStatus.ts';
import { countOf } from '#planner-ui/explain/countOf.ts';
import { SelectField } from '#planner-ui/form/SelectField.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import { actionWords, namesInPlan, whoseAndWay } from './actionWords.ts';
import { ChecklistItemEditor } from './ChecklistItemEditor.tsx';
import styles from './ChecklistPanel.module.css';
import type { ChecklistInput } from './checklistInput.ts';
import { groupChecklistItemsByYear } from './checklistItems.ts';
import { taxChecklistErrorText } from './checklistTexts.ts';
import { haveSameDocuments } from './cockpitRun.ts';
import { hasLawEngineProvenanceDrift, provenanceDriftNoticeText } from './lawIdentity.ts';
import { useChecklistOperations } from './useChecklistOperations.ts';

/** Shows which actions of a proposal the household has adopted, and the status of each. */
export function ChecklistPanel(input: ChecklistInput) {
  const { checklists, checklistsRefusal, otherBaselineChecklistCount } = input;
  const { active, setActiveId, restoredMemos } = input;
  const titleId = useId();
  return (
    <section className={styles['panel']} aria-labelledby={titleId}>
      <h2 id={titleId}>Implementation checklist</h2>
      {otherBaselineChecklistCount > 0 && (
        <p>
          {countOf(otherBaselineChecklistCount, 'checklist')} from another baseline — switch
          baseline to view.
        </p>
      )}
      {checklistsRefusal && (
        <div role="alert">
          <Notice kind="bad">{taxChecklistErrorText(checklistsRefusal)}</Notice>
        </div>
      )}
      {checklists.length === 0 ? (
        !checklistsRefusal && <p>No adopted checklist yet.</p>
      ) : (
        <SelectField
          label="Active checklist"
          options={checklists.map((checklist) => ({
            value: checklist.id,
            label: checklistName(checklist),
          }))}
          value={active?.id ?? ''}
          onCommit={setActiveId}
        />
      )}
      {active && <ActiveChecklist input={input} checklist={active} />}
      {restoredMemos.length > 0 && (
        <MemoLinks
          title="Restored memos"
          memos={restoredMemos}
          stateOf={({ provenance, status }) =>
            provenance === 'imported_unverified' ? provenance : status
          }
        />
      )}
    </section>
  );
}

const checklistName = ({ createdAtIso, objectiveLabel, superseded }: TaxChecklistRecord): string =>
  `${createdAtIso.slice(0, 10)} · ${objectiveLabel}${superseded ? ' (superseded)' : ''}`;

interface ActiveChecklistProps {
  readonly input: ChecklistInput;
  readonly checklist: TaxChecklistRecord;
}

function ActiveChecklist({ input, checklist }: ActiveChecklistProps) {
  const { build, clockYear, memos } = input;
  const { isBusy } = input.changes;
  const { evaluationHash, viewHash, tradeoffsHash, superseded, items } = checklist;
  const operations = useChecklistOperations(input, checklist);
  const { createAnnualRolloverReview } = operations;
  const names = namesInPlan(input.proposal);
  const years = groupChecklistItemsByYear(items);
  const firstOpen = years
    .flatMap(([, ofYear]) => ofYear)
    .find(({ status }) => !isClosedTaxChecklistStatus(status));
  return (
    <>
      <p className={styles['hashes']}>
        Pinned hashes: eval {evaluationHash}, view {viewHash}, tradeoffs {tradeoffsHash}
      </p>
      {hasLawEngineProvenanceDrift(checklist) && (
        <div role="status">
          <Notice kind="warn">{provenanceDriftNoticeText(checklist)}</Notice>
        </div>
      )}
      <div className={styles['buttons']}>
        <Button small isWorking={isBusy} disabled={superseded} onClick={operations.supersedeActive}>
          Supersede checklist…
        </Button>
        <Button
          small
          kind="main"
          isWorking={isBusy}
          disabled={superseded}
          onClick={operations.draftCpaMemo}
        >
          Draft CPA memo
        </Button>
        {build && !superseded && !haveSameDocuments(build.result, checklist) && (
          <Button
            small
            isWorking={isBusy}
            disabled={!createAnnualRolloverReview}
            onClick={() => createAnnualRolloverReview?.()}
          >
            Create annual rollover review
          </Button>
        )}
      </div>
      {memos.state === 'pending' && <p>Loading finalized memos for the prior checklist…</p>}
      {memos.state === 'error' && (
        <div role="alert">
          <Notice kind="bad">{memos.text}</Notice>
        </div>
      )}
      {memos.state === 'ok' && memos.memos.length > 0 && (
        <MemoLinks
          title="CPA discussion memos for this checklist"
          memos={memos.memos}
          stateOf={({ status }) => status}
        />
      )}
      {years.map(([year, ofYear]) => (
        <section key={year}>
          <h3>{year}</h3>
          {ofYear.map((item) => (
            <ChecklistItemEditor
              key={`${checklist.id} ${item.actionId}`}
              item={item}
              words={whoseAndWay(actionWords(item, names))}
              isYearEnded={taxYearEnded(item.year, clockYear)}
              isLocked={superseded}
              isBusy={isBusy}
              startsOpen={item === firstOpen}
              onSave={operations.saveItemWorkflow}
              onMove={operations.transitionItem}
            />
          ))}
        </section>
      ))}
    </>
  );
}

interface MemoLinksProps {
  readonly title: string;
  readonly memos: readonly CpaMemoSummary[];
  readonly stateOf: (memo: CpaMemoSummary) => string;
}

function MemoLinks({ title, memos, stateOf }: MemoLinksProps) {
  return (
    <div>
      <p>{title}</p>
      <ul className={styles['links']}>
        {memos.map((memo) => (
          <li key={memo.id}>
            <Link to={`/memo/${memo.id}`}>
              {memo.title} ({stateOf(memo)})
            </Link>
          </li>
        ))}
      </ul>
    </div>
  );
}
