import { MAX_HOUSEHOLD_MAP_STENCILS } from '#archive-parser/records/recordLimits.ts';
import { useModalPrompt } from '#planner-ui/dialogs/useModalPrompt.ts';
import { addAndFocus } from '#planner-ui/kit/addAndFocus.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Card, CardPart } from '#planner-ui/kit/Card.tsx';
import { EmptyState } from '#planner-ui/kit/EmptyState.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import { RecordList } from '#planner-ui/kit/RecordList.tsx';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { DeletionQuestion } from './DeletionQuestion.tsx';
import firmPanel from './FirmPanel.module.css';
import styles from './HouseholdMapStencilsPanel.module.css';
import { StencilRecord } from './StencilRecord.tsx';
import type { StencilDraft } from './stencilDrafts.ts';
import { useFirmStencils } from './useFirmStencils.ts';

interface HouseholdMapStencilsPanelProps {
  readonly library: LibraryApi;
  readonly onNotice: (notice: string | null) => void;
}

/** Edits the firm's stencils: lists of questions to ask one kind of household. */
export function HouseholdMapStencilsPanel({ library, onNotice }: HouseholdMapStencilsPanelProps) {
  const stencils = useFirmStencils(library, onNotice);
  const { drafts, starters, isRead, isUnreadable, isBusy, savingId } = stencils;
  const removal = useModalPrompt<StencilDraft, true>();
  const isClosed = !isRead || isUnreadable || drafts.length >= MAX_HOUSEHOLD_MAP_STENCILS;

  const askToRemove = async (draft: StencilDraft) => {
    if (await removal.ask(draft)) await stencils.remove(draft);
  };
  return (
    <div className={firmPanel['panel']} aria-busy={!isRead}>
      <Card
        title="Household discovery stencils"
        hint="Discovery prompt checklists this firm uses on the household map. Each item is a question for the advisor to raise — never client data, never a plan default, and never a pre-created account or entity. Copying a built-in starter creates an editable firm copy through the ordinary save path; the starter itself is not stored as a client record."
      >
        {isUnreadable && (
          <Notice kind="bad">
            The saved discovery stencils could not be read. This is not an empty stencil list;
            saving is disabled so the unreadable configuration cannot be overwritten.
          </Notice>
        )}
        {isRead && !isUnreadable && drafts.length === 0 && (
          <EmptyState>No firm discovery stencils yet.</EmptyState>
        )}
        {isRead && (
          <RecordList path="household-map-stencils" startsFolded>
            {drafts.map((draft) => (
              <StencilRecord
                key={draft.localId}
                draft={draft}
                stencils={stencils}
                onRemove={() => askToRemove(draft)}
              />
            ))}
          </RecordList>
        )}
        <div className={firmPanel['add']}>
          <Button disabled={isClosed} onClick={() => addAndFocus(stencils.add)}>
            Add discovery stencil
          </Button>
        </div>
        {starters.length > 0 && (
          <CardPart title="Copy a built-in starter">
            <p className={styles['hint']}>
              Four persona starters ship with the app (business owner, retiree, widow/widower,
              blended family). Copying one creates an editable firm checklist of discovery prompts —
              the starter is not written as client data.
            </p>
            <ul className={styles['starters']}>
              {starters.map((starter) => (
                <li key={starter.id}>
                  <span>
                    <strong>{starter.name}</strong> · {starter.persona} · {starter.prompts.length}{' '}
                    prompts
                  </span>
                  <Button
                    small
                    aria-label={`Copy built-in starter: ${starter.name}`}
                    working="Copying…"
                    isWorking={savingId === starter.id}
                    disabled={isClosed || (isBusy && savingId !== starter.id)}
                    onClick={() => stencils.copyBuiltIn(starter)}
                  >
                    Copy built-in starter
                  </Button>
                </li>
              ))}
            </ul>
          </CardPart>
        )}
      </Card>
      <DeletionQuestion removal={removal} title="Delete discovery stencil" noun="stencil">
        Client checklist runs already started keep the prompts they snapped; this only removes the
        firm template.
      </DeletionQuestion>
    </div>
  );
}
