/*
 * Renders the pane in which a user sets up an intake, and swaps the whole pane for a guided form
 * while a tax return is typed by hand. `useIntakeChoice` holds the client, plan, template, mode
 * and source, and the controls report changes to it through `choose`. Starting, stopping and
 * errors belong to `useNewIntake`. Both views share that one `intake` object, so switching between
 * them first ends a running read and clears the old error. The source type decides whether the
 * main button opens the guided form or takes a file with the current choice.
 */
import { useState } from 'react';
import { EMPTY_1040 } from '#engine/imports/form1040Inputs.ts';
import { SearchSelectField } from '#planner-ui/form/SearchSelectField.tsx';
import { SelectField } from '#planner-ui/form/SelectField.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { ChoiceButtons } from '#planner-ui/kit/ChoiceButtons.tsx';
import { optionsByName } from '#planner-ui/kit/option.ts';
import { SegmentedSwitch } from '#planner-ui/kit/SegmentedSwitch.tsx';
import { TakesFocus } from '#planner-ui/kit/TakesFocus.tsx';
import { Pane } from '#planner-ui/kit/Workbench.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { choicesByName } from '../library/libraryChoices.ts';
import { GuidedReturnForm } from './GuidedReturnForm.tsx';
import styles from './IntakeQueue.module.css';
import { NewIntakeFoot } from './NewIntakeFoot.tsx';
import { type IntakeOffer, useIntakeChoice } from './useIntakeChoice.ts';
import { useNewIntake } from './useNewIntake.ts';

/**
 * The card takes out `desktop` and the two callbacks; whatever else the props hold goes to
 * `useIntakeChoice` unchanged as the offer.
 */
interface NewIntakeCardProps extends IntakeOffer {
  readonly desktop: DesktopApi;
  /** Called if an intake was still created after the user had stopped it. */
  readonly onLateSession: () => void;
  readonly onClose: () => void;
}

/**
 * `as const` keeps the values as literal types, so that `choose({ mode: next })` receives one of
 * these two and not just some string.
 */
const MODES = [
  { value: 'new-plan', label: 'New plan' },
  { value: 'refresh', label: 'Refresh a plan' },
] as const;

/**
 * The form for a new intake: the client, the template for a new plan or the saved plan to refresh,
 * and the source.
 */
export function NewIntakeCard({ desktop, onLateSession, onClose, ...offer }: NewIntakeCardProps) {
  const intake = useNewIntake(desktop, onLateSession);
  // `client`, `plan` and `template` can be missing. The fields then fall back to an empty value,
  // and without a client both main buttons are disabled.
  const { clients, client, plans, plan, template, mode, sources, choice, choose } =
    useIntakeChoice(offer);
  const [isTyping, setTyping] = useState(false);
  // Kept here and not inside the guided form, so the lines typed so far are still there after the
  // user goes back and opens the form again.
  const [taxReturn, setTaxReturn] = useState(EMPTY_1040);
  const typeReturn = (next: boolean) => {
    // Stops reading the source. Otherwise its intake would open although the user has gone to
    // another form.
    intake.stop();
    // The error lives in the shared `intake`, so it would otherwise still stand in the foot when
    // the user returns to this view.
    intake.forgetError();
    setTyping(next);
  };

  // This early return has to stay below the hooks above, because React needs the same hooks in the
  // same order on each render.
  if (isTyping) {
    return (
      <GuidedReturnForm
        clientName={client?.name ?? ''}
        inputs={taxReturn}
        onChange={setTaxReturn}
        intake={intake}
        onBack={() => typeReturn(false)}
        onSubmit={() => intake.takeReturn(choice, taxReturn)}
      />
    );
  }
  // Tests `reading` itself and not its file name: the foot prints a name only if there is one, but
  // Stop has to be offered in either case.
  const isWorking = intake.reading !== null;
  return (
    <Pane
      label="New intake"
      isCard
      head={
        <div className={styles['head']}>
          <h2>New intake</h2>
          <SegmentedSwitch
            label="What it becomes"
            options={MODES}
            value={mode}
            onCommit={(next) => choose({ mode: next })}
          />
          <Button kind="quiet" small onClick={onClose}>
            Close
          </Button>
        </div>
      }
      foot={
        <NewIntakeFoot intake={intake}>
          {isWorking && <Button onClick={intake.stop}>Stop</Button>}
          {choice.sourceType === 'guided-1040' ? (
            <Button kind="main" disabled={!client} onClick={() => typeReturn(true)}>
              Enter the lines
            </Button>
          ) : (
            <Button
              kind="main"
              disabled={!client}
              isWorking={isWorking}
              onClick={() => intake.takeFile(choice)}
            >
              Choose a file…
            </Button>
          )}
        </NewIntakeFoot>
      }
    >
      <TakesFocus>
        <SearchSelectField
          label="Client"
          placeholder="Choose a household"
          options={choicesByName(clients)}
          value={client?.id ?? ''}
          onCommit={(clientId) => choose({ clientId })}
        />
        {mode === 'refresh' && (
          <SelectField
            label="Plan"
            placeholder="This household has no plan yet"
            disabled={!plan}
            options={optionsByName(plans)}
            value={plan?.id ?? ''}
            onCommit={(planId) => choose({ planId })}
          />
        )}
        {mode === 'new-plan' && offer.templates.length > 0 && (
          <SelectField
            label="Template"
            options={[{ value: '', label: 'None' }, ...optionsByName(offer.templates)]}
            value={template?.id ?? ''}
            onCommit={(templateId) => choose({ templateId })}
          />
        )}
        <ChoiceButtons
          label="Source"
          options={sources}
          value={choice.sourceType}
          onCommit={(sourceType) => choose({ sourceType })}
        />
      </TakesFocus>
    </Pane>
  );
}
