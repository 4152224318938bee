import type { BaselineSummary } from '#archive-parser/records/plans/baselineRules.ts';
import type { PlanSummary } from '#archive-parser/records/plans/planRules.ts';
import { SelectField } from '#planner-ui/form/SelectField.tsx';
import { Button, ButtonLink } from '#planner-ui/kit/Button.tsx';
import { Facts } from '#planner-ui/kit/Facts.tsx';
import { FootLine, PaneFoot } from '#planner-ui/kit/PaneFoot.tsx';
import { Pane } from '#planner-ui/kit/Workbench.tsx';
import { useSitePage } from '#planner-ui/routes/pages.tsx';
import { cockpitAddress } from '../../library/cockpitAddress.ts';
import styles from './BaselineCard.module.css';
import { baselineProvenanceText, formatDate } from './baselineTexts.ts';
import type { CopyPurpose } from './useScenarioWorkspace.ts';

interface BaselineCardProps {
  readonly baseline: BaselineSummary;
  readonly plans: readonly PlanSummary[];
  /** Null if the household has no plan. */
  readonly proposal: PlanSummary | null;
  readonly onProposal: (planId: string) => void;
  readonly isBusy: boolean;
  readonly onArchive: (isArchived: boolean) => void;
  readonly onDialog: (dialog: 'compare' | CopyPurpose) => void;
}

/**
 * Details of a locked baseline, with buttons for what can be done with it. If the baseline cannot
 * be read, the card only says so.
 */
export function BaselineCard({
  baseline,
  plans,
  proposal,
  onProposal,
  isBusy,
  onArchive,
  onDialog,
}: BaselineCardProps) {
  const { name, createdAtIso, actor, sourcePlanName, archived, corrupted } = baseline;
  if (corrupted) {
    return (
      <Pane label="Baseline" isCard head={<h2>{name}</h2>}>
        <p>
          This baseline cannot be read, and stayed as it is. A backup may still have it. All others
          can be used.
        </p>
      </Pane>
    );
  }
  return (
    <Pane
      label="Baseline"
      isCard
      head={<h2>{name}</h2>}
      foot={
        <PaneFoot>
          <FootLine
            says={
              <Button kind="quiet" small isWorking={isBusy} onClick={() => onArchive(!archived)}>
                {archived ? 'Restore' : 'Archive'}
              </Button>
            }
          >
            {proposal && <WaysOn planId={proposal.id} baselineId={baseline.id} />}
          </FootLine>
        </PaneFoot>
      }
    >
      <div className={styles['card']}>
        <Facts
          items={[
            {
              term: 'Locked',
              value: formatDate(createdAtIso) + (actor === null ? '' : ` by ${actor}`),
            },
            { term: 'From the plan', value: sourcePlanName },
            { term: 'Basis', value: baselineProvenanceText(baseline) },
          ]}
        />
        {proposal ? (
          <SelectField
            label="Proposal to set against it"
            options={plans.map((plan) => ({ value: plan.id, label: plan.name }))}
            value={proposal.id}
            onCommit={onProposal}
          />
        ) : (
          <p>
            This household has no editable plan left. Restore a copy of this baseline to go on from
            it.
          </p>
        )}
        <div className={styles['ways']}>
          {proposal && (
            <Button small onClick={() => onDialog('compare')}>
              Compare inputs…
            </Button>
          )}
          <Button small onClick={() => onDialog('proposal')}>
            Start a new proposal…
          </Button>
          <Button small onClick={() => onDialog('restore')}>
            Restore an editable copy…
          </Button>
        </div>
      </div>
    </Pane>
  );
}

interface WaysOnProps {
  readonly planId: string;
  readonly baselineId: string;
}

function WaysOn({ planId, baselineId }: WaysOnProps) {
  const against = new URLSearchParams({ baseline: baselineId });
  const cockpit = cockpitAddress(planId, baselineId);
  return (
    <>
      {useSitePage(cockpit) && <ButtonLink to={cockpit}>Tax cockpit</ButtonLink>}
      <ButtonLink kind="main" to={`/meeting/${planId}/view?${against}`}>
        Open meeting
      </ButtonLink>
    </>
  );
}
