/*
 * Asks for the federal exemption count as unknown, zero or a number, and for the reason if it is
 * zero. The mode shown is derived from the recorded count, except while a number is being entered.
 * That state is held by the parent, which passes it in with its setter.
 */
import type { FederalExemptionsQuestion } from '#engine/tax/stateTax/worksheet/question.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { OptionalCountField } from './OptionalNumberFields.tsx';
import type { YearRow } from './yearFacts.ts';

interface FederalExemptionFieldsProps extends YearRow {
  readonly question: FederalExemptionsQuestion;
  /** Whether the field for a count is shown although no count above 0 is recorded. */
  readonly isEntering: boolean;
  readonly setEntering: (isEntering: boolean) => void;
}

export function FederalExemptionFields({
  question: { label, help },
  facts,
  patch,
  isEntering,
  setEntering,
}: FederalExemptionFieldsProps) {
  const { federalExemptionCount, zeroFederalExemptionReason: reason } = facts;
  const count = federalExemptionCount?.known ? federalExemptionCount.value : undefined;
  // Entering comes first, because without a recorded count `modeOf` would answer 'unknown' and
  // hide the number field before anything could be typed.
  const mode = isEntering ? 'count' : modeOf(count);

  const choose = (chosen: Mode) => {
    // Choosing 'count' only opens the field. The row is not patched until a number is committed.
    setEntering(chosen === 'count');
    if (chosen === 'zero') patch({ federalExemptionCount: { known: true, value: 0 } });
    if (chosen === 'unknown') {
      // The reason explains a zero, so it is cleared together with the count.
      patch({ federalExemptionCount: undefined, zeroFederalExemptionReason: undefined });
    }
  };
  // Typing 2 records it and ends the entering, and the mode stays 'count' through `modeOf`. Typing
  // 0 turns the mode into 'zero', so the number field gives way to the reason.
  const enter = (value: number | undefined) => {
    // Keeps the field after its number is deleted, so that the user can type another one.
    setEntering(value === undefined);
    patch({ federalExemptionCount: value === undefined ? undefined : { known: true, value } });
  };

  return (
    <>
      <SelectField label={label} help={help} options={MODES} value={mode} onCommit={choose} />
      {mode === 'count' && (
        <OptionalCountField
          label="Federal exemption count (value)"
          value={count}
          onCommit={enter}
        />
      )}
      {count === 0 && (
        <SelectField
          label="Zero federal exemption reason"
          options={ZERO_FEDERAL_EXEMPTION_OPTIONS}
          value={reason === undefined || reason === 'unknown' ? '' : reason}
          onCommit={(chosen) => patch({ zeroFederalExemptionReason: chosen || undefined })}
        />
      )}
    </>
  );
}

const MODES = [
  { value: 'unknown', label: 'Unknown (not recorded)' },
  { value: 'zero', label: 'Explicitly zero federal exemptions' },
  { value: 'count', label: 'Known count' },
] as const;

type Mode = (typeof MODES)[number]['value'];

function modeOf(count: number | undefined): Mode {
  if (count === undefined) return 'unknown';
  return count === 0 ? 'zero' : 'count';
}

/**
 * A recorded reason of 'unknown' is shown as the first option too, and choosing that option stores
 * undefined.
 */
const ZERO_FEDERAL_EXEMPTION_OPTIONS = [
  { value: '', label: 'Unknown' },
  { value: 'irc151d2', label: 'Claimed as a dependent on another return (§151(d)(2))' },
  { value: 'other', label: 'Another reason' },
] as const;
