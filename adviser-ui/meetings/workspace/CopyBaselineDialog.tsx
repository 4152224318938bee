/*
 * Asks for the name of the plan that is made from a baseline, and hands it to `onCopy`; the caller
 * does the copying. The purpose picks one entry of `TEXTS`, which sets the wording and the
 * suggested name. A blank name cannot be confirmed, but a name is passed on as typed, without
 * trimming.
 */
import { useRef, useState } from 'react';
import type { BaselineSummary } from '#archive-parser/records/plans/baselineRules.ts';
import { BaselineDialog, type StoringDialogProps } from './BaselineDialog.tsx';
import { BaselineNameField } from './BaselineNameField.tsx';
import type { CopyPurpose } from './useScenarioWorkspace.ts';

interface CopyBaselineDialogProps extends StoringDialogProps {
  readonly baseline: BaselineSummary;
  readonly purpose: CopyPurpose;
  readonly onCopy: (name: string) => void;
}

/** Copies a locked baseline to a new plan that can be edited. */
export function CopyBaselineDialog({
  baseline,
  purpose,
  onCopy,
  ...dialog
}: CopyBaselineDialogProps) {
  const { title, hint, confirmLabel, nameEnd } = TEXTS[purpose];
  // A suggestion for the first render only: “Agreed” becomes “Agreed, copy” for a restore. Later
  // renders keep what was typed.
  const [name, setName] = useState(baseline.name + nameEnd);
  const entry = useRef<HTMLInputElement>(null);
  return (
    <BaselineDialog
      {...dialog}
      title={title}
      initialFocus={entry}
      confirmLabel={confirmLabel}
      working="Copying…"
      isComplete={name.trim() !== ''}
      onConfirm={() => onCopy(name)}
    >
      <p>{hint} The baseline stays as it is.</p>
      <BaselineNameField ref={entry} label="Name of the new plan" value={name} onChange={setName} />
    </BaselineDialog>
  );
}

/**
 * `satisfies` makes a purpose without an entry here a type error.
 */
const TEXTS = {
  proposal: {
    title: 'Start a new proposal',
    hint: 'A new plan begins as this baseline is, and opens on its scenarios.',
    confirmLabel: 'Start proposal',
    nameEnd: ', new proposal',
  },
  restore: {
    title: 'Restore an editable copy',
    hint: 'A new plan takes over this baseline, and opens on its results.',
    confirmLabel: 'Restore copy',
    nameEnd: ', copy',
  },
} as const satisfies Record<CopyPurpose, object>;
