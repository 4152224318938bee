import { CheckboxField } from '#planner-ui/form/CheckboxField.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { FilterSelect } from '#planner-ui/kit/FilterSelect.tsx';
import {
  PRESENTATION_FONT_SCALES,
  type PresentationDisplay,
  type PresentationStatus,
} from '#window-bridge/presentationApi.ts';
import { Alert } from './Alert.tsx';
import styles from './PresentationControls.module.css';
import type { PresentationWindow } from './usePresentationWindow.ts';

interface PresentationControlsProps {
  readonly display: PresentationWindow;
  readonly hasHouseholdMap: boolean;
  readonly setHasHouseholdMap: (hasHouseholdMap: boolean) => void;
}

/** What the adviser does with the client's display, and what is on it now. */
export function PresentationControls({
  display,
  hasHouseholdMap,
  setHasHouseholdMap,
}: PresentationControlsProps) {
  const { displays, status, chosenDisplayId, isRevealed, hasPayload, error } = display;
  return (
    <section className={styles['controls']} aria-label="Client display">
      <h2>Client display</h2>
      <p>
        The second window receives only the client-safe comparison shown below. Notes, account
        details, decision records, and advisor drill-down stay in this window.
      </p>
      <div className={styles['line']}>
        <FilterSelect
          label="Display"
          caption="Display"
          disabled={displays.length === 0}
          options={displays.map((one) => ({ value: one.id, label: displayText(one) }))}
          value={chosenDisplayId}
          onCommit={display.selectDisplay}
        />
        <FilterSelect
          label="Text size"
          caption="Text size"
          options={PRESENTATION_FONT_SCALES.map((scale) => ({
            value: `${scale}`,
            label: `${scale}%`,
          }))}
          value={`${status?.fontScale ?? 100}`}
          onCommit={(scale) => display.chooseFontScale(Number(scale))}
        />
        <CheckboxField
          label="Show household map on client display"
          value={hasHouseholdMap}
          onCommit={setHasHouseholdMap}
        />
      </div>
      <div className={styles['line']}>
        {status?.open ? (
          <>
            <Button
              small
              kind="main"
              disabled={!isRevealed && !hasPayload}
              onClick={display.toggleBlank}
            >
              {isRevealed ? 'Blank client display' : 'Show client view'}
            </Button>
            <Button small onClick={display.closeDisplay}>
              Close display
            </Button>
          </>
        ) : (
          <Button small disabled={chosenDisplayId === ''} onClick={display.openDisplay}>
            Open client display
          </Button>
        )}
        <p role="status" data-shown={status?.open && !status.blank}>
          {statusText(status)}
        </p>
      </div>
      {error !== null && <Alert>{error}</Alert>}
    </section>
  );
}

const displayText = ({ label, width, height, primary }: PresentationDisplay): string =>
  `${label} · ${width}×${height}${primary ? ' (primary)' : ''}`;

function statusText(status: PresentationStatus | null): string {
  if (!status?.open) return 'Client display closed';
  return status.blank ? 'Connected · privacy screen shown' : 'Connected · client view shown';
}
