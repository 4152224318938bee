import type { TipsLadder } from '#engine/model/plan.ts';
import { REAL_YIELD_CURVE_2026 } from '#engine/params/planningFigures.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { usePlan } from '../../form/planContext.ts';
import { addAndFocus } from '../../kit/addAndFocus.ts';
import { Button } from '../../kit/Button.tsx';
import { RecordList } from '../../kit/RecordList.tsx';
import { LearnAboutScreen } from '../../learn/LearnAboutScreen.tsx';
import { LearnLink } from '../../learn/LearnLink.tsx';
import { LEARN } from '../../learn/learnLinks.ts';
import { usePlanPage } from '../../routes/pages.tsx';
import { AddButtons, EditorSection } from '../EditorSection.tsx';
import { newId } from '../newId.ts';
import { Subsection } from '../Subsection.tsx';
import { FundedRatioCard } from './FundedRatioCard.tsx';
import styles from './IncomeFloorSection.module.css';
import { LadderRow } from './LadderRow.tsx';
import { LivePricesCard } from './LivePricesCard.tsx';

export function IncomeFloorSection() {
  const { plan, update } = usePlan();
  const startYear = projectionStartYear(plan, new Date());
  const ladders = plan.incomeFloor?.ladders ?? [];
  const analysis = usePlanPage('social-security-analysis');
  const addLadder = () =>
    update((draft) => {
      draft.incomeFloor ??= { ladders: [] };
      draft.incomeFloor.ladders.push(newLadder(startYear));
    });
  return (
    <EditorSection
      section="income-floor"
      below={
        <>
          <FundedRatioCard />
          {ladders.length > 0 && <LivePricesCard ladders={ladders} startYear={startYear} />}
          <LearnAboutScreen />
        </>
      }
    >
      <Subsection
        title="TIPS ladders"
        hint={
          <>
            A TIPS ladder turns a lump sum into guaranteed, inflation-adjusted income: a DIY real
            pension for a Social Security bridge or an essential-spending floor. Cash flows run
            through your full ledger with real TIPS taxation (federally ordinary, state-exempt,
            accretion taxed as it accrues). <LearnLink {...LEARN.tipsLadders} />
          </>
        }
      >
        <RecordList path="incomeFloor.ladders">
          {ladders.map((ladder, index) => (
            <LadderRow key={ladder.id} ladder={ladder} index={index} startYear={startYear} />
          ))}
        </RecordList>
        <AddButtons>
          <Button small onClick={() => addAndFocus(addLadder)}>
            + TIPS ladder
          </Button>
        </AddButtons>
      </Subsection>
      <p className={styles['provenance']}>
        Curve provenance: {REAL_YIELD_CURVE_2026.source}, as of {REAL_YIELD_CURVE_2026.asOfIso}.{' '}
        {analysis &&
          'Looking for a bridge sized from your own benefit? The Social Security Optimizer has a one-click bridge panel. '}
        <LearnLink {...LEARN.socialSecurityBridge} />
      </p>
    </EditorSection>
  );
}

function newLadder(startYear: number): TipsLadder {
  return {
    id: newId(),
    name: 'Income floor ladder',
    purpose: 'floor',
    startYear: startYear + 1,
    endYear: startYear + 20,
    annualRealAmount: 12_000,
  };
}
