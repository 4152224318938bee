import type { CpaMemoRecord } from '#archive-parser/records/taxRecords/cpaMemoBody.ts';
import { joinNatural } from '#engine/foundation/yearLists.ts';
import { ReportSection } from '#planner-ui/reports/ReportBlock.tsx';
import { ReportSheet } from '#planner-ui/reports/ReportSheet.tsx';
import type { ReportBranding } from '#planner-ui/reports/reportBranding.tsx';
import { formatKestrixCivilDate } from '../../annual-review/formatKestrixCivilDate.ts';
import type { NamesById } from '../actionWords.ts';
import { TradeoffBlock } from '../TradeoffBlock.tsx';
import { leadingRows, leftOutText, tradeoffBlocks } from '../tradeoffRows.ts';
import { MemoActions } from './MemoActions.tsx';
import styles from './MemoDocument.module.css';
import { MemoHousehold } from './MemoHousehold.tsx';
import { MemoSeal } from './MemoSeal.tsx';
import { MemoYears } from './MemoYears.tsx';
import { type MemoWords, questionsIn } from './memoWords.ts';
import type { SealedMemo } from './sealedMemo.ts';

interface MemoDocumentProps {
  readonly memo: CpaMemoRecord;
  readonly words: MemoWords;
  readonly sealed: SealedMemo;
  readonly names: NamesById;
  readonly letterhead: ReportBranding | null;
}

/**
 * The memo for a household's tax preparer, who has little time and does not know this program. It
 * shows the questions first, then the planned actions, then what they are based on.
 */
export function MemoDocument({ memo, words, sealed, names, letterhead }: MemoDocumentProps) {
  const { createdAtIso, finalizedAtIso, objectiveLabel, objectivePolicyId } = memo;
  const { facts, tradeoffs } = sealed;
  const questions = questionsIn(words);
  const annotation = words.annotation.trim();
  const contact = Object.values(words.advisorContact).filter((part) => part.trim() !== '');
  return (
    <ReportSheet letterhead={letterhead} footerNote={letterhead?.footerNote}>
      <header className="report-head">
        <div className="report-head-title">
          <h1>{words.title}</h1>
          <p>
            Written {formatKestrixCivilDate(createdAtIso)} for the tax preparer of{' '}
            {joinNatural(facts.people.map(({ name }) => name))}.{' '}
            {finalizedAtIso === null
              ? 'Draft.'
              : `Finalized ${formatKestrixCivilDate(finalizedAtIso)}.`}
          </p>
          {contact.length > 0 && <p>From {contact.join(', ')}</p>}
        </div>
      </header>
      {(questions.length > 0 || annotation !== '') && (
        <ReportSection title={questions.length > 0 ? 'Questions for you' : 'Note'} flows>
          {questions.length > 0 && (
            <ol className={styles['questions']}>
              {questions.map((question, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: two questions may be alike
                <li key={index}>{question}</li>
              ))}
            </ol>
          )}
          {annotation !== '' && <p className={styles['note']}>{annotation}</p>}
        </ReportSection>
      )}
      <MemoActions sealed={sealed} names={names} aim={objectiveLabel} />
      <ReportSection title="What it changes">
        <TradeoffBlock
          layout="table"
          title={null}
          rows={leadingRows(tradeoffs, objectivePolicyId)}
        />
        <p className="report-note">
          Baseline is the plan that was agreed on before, proposal the plan with these actions and
          all else that has changed in it. Totals run until{' '}
          {tradeoffs.dimensions.lifetimeTax.projectionEndYear.proposal}, in each year’s own dollars.
        </p>
      </ReportSection>
      <MemoYears sealed={sealed} />
      <MemoHousehold facts={facts} names={names} />
      <div className="report-appendix">
        <ReportSection title="All that was compared" flows>
          <div className={styles['compared']}>
            {tradeoffBlocks(tradeoffs).map((block) => (
              <TradeoffBlock key={block.title} layout="table" {...block} />
            ))}
          </div>
          <p className="report-note">{leftOutText(tradeoffs)}</p>
        </ReportSection>
        <MemoSeal memo={memo} />
      </div>
    </ReportSheet>
  );
}
