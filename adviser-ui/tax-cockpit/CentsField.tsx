import { isUsdCents, type UsdCents } from '#engine/model/fieldKinds.ts';
import { formatUsdCents } from '#planner-ui/editor/retirement-actions/exactCents.ts';
import { useLocalText } from '#planner-ui/form/useLocalText.ts';
import { FieldShell } from '#planner-ui/kit/FieldShell.tsx';

interface CentsFieldProps {
  readonly label: string;
  readonly value: UsdCents | null;
  readonly disabled: boolean;
  readonly onFocus?: () => void;
  readonly onCommit: (cents: UsdCents | null) => void;
}

/**
 * A field for an amount in cents. The same amount in dollars is shown below it, so that people
 * notice if they typed dollars.
 */
export function CentsField({ label, value, disabled, onFocus, onCommit }: CentsFieldProps) {
  const { text, setText, setFocused } = useLocalText(value === null ? '' : String(value));
  const isAmount = value === null || isUsdCents(value);
  return (
    <FieldShell
      label={label}
      error={isAmount ? null : 'Enter an amount from 0 up.'}
      note={value === null ? null : formatUsdCents(value)}
    >
      {(control) => (
        <input
          {...control}
          type="number"
          inputMode="numeric"
          min={0}
          disabled={disabled}
          value={text}
          onFocus={() => {
            setFocused(true);
            onFocus?.();
          }}
          onChange={({ target }) => {
            setText(target.value);
            onCommit(wholeCents(target.value));
          }}
          onBlur={() => {
            setFocused(false);
            setText(value === null ? '' : String(value));
          }}
          // Otherwise scrolling the page with the pointer over the field would change its number.
          onWheel={({ currentTarget }) => currentTarget.blur()}
        />
      )}
    </FieldShell>
  );
}

/** Cuts off fractions of a cent. Other invalid amounts are left for the library to refuse. */
const wholeCents = (entry: string): UsdCents | null =>
  entry === '' ? null : (Number.parseInt(entry, 10) as UsdCents);
