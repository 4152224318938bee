import { useRef } from 'react';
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

/** Controls the client's display, and says what it shows now. */
export function PresentationControls({
  display,
  hasHouseholdMap,
  setHasHouseholdMap,
}: PresentationControlsProps) {
  const { displays, status, chosenDisplayId, isRevealed, hasPayload, error } = display;
  const isOpen = status?.open === true;
  const firstButton = useRef<HTMLButtonElement>(null);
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
        <Button
          small
          ref={firstButton}
          kind={isOpen ? 'main' : 'plain'}
          // `isWorking` instead of `disabled`, so that the button keeps the focus while figures are
          // calculated.
          isWorking={isOpen && !isRevealed && !hasPayload}
          disabled={!isOpen && chosenDisplayId === ''}
          onClick={isOpen ? display.toggleBlank : display.openDisplay}
        >
          {isOpen
            ? isRevealed
              ? 'Blank client display'
              : 'Show client view'
            : 'Open client display'}
        </Button>
        {isOpen && (
          <Button
            small
            onClick={() => {
              display.closeDisplay();
              firstButton.current?.focus();
            }}
          >
            Close display
          </Button>
        )}
        <p role="status" data-shown={isOpen && !status.blank}>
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
