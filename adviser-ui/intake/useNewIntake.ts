import { useEffect, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { refuse } from '#archive-parser/records/answers.ts';
import type { TenFortyInputs } from '#engine/imports/form1040Inputs.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { intakeErrorNotice } from './intakeErrorNotice.ts';
import { type IntakeChoice, intakeRequest } from './intakeRequest.ts';
import { TARGET_PLAN_CHANGED } from './intakeTexts.ts';
import { type ReadSource, readIntakeFile, readTypedReturn } from './readIntakeSource.ts';

interface Reading {
  /** Null until a file is chosen. */
  readonly fileName: string | null;
}

/**
 * Creates an intake from a source and opens it. Reads one source at a time: the reading is canceled
 * by a new source, by `stop`, and when the form is closed. If an intake is created in spite of
 * that, `onLateSession` is called.
 */
export function useNewIntake(desktop: DesktopApi, onLateSession: () => void) {
  const navigate = useNavigate();
  const [reading, setReading] = useState<Reading | null>(null);
  const [error, setError] = useState<string | null>(null);
  const underWay = useRef<AbortController>(null);
  useEffect(() => () => underWay.current?.abort(), []);

  async function take(
    choice: IntakeChoice,
    read: (signal: AbortSignal) => ReadSource | Promise<ReadSource>,
  ): Promise<void> {
    underWay.current?.abort();
    const work = new AbortController();
    underWay.current = work;
    setError(null);
    setReading({ fileName: null });
    const source = await read(work.signal);
    if (work.signal.aborted) return;
    const end = (message: string | null) => {
      setReading(null);
      setError(message);
    };
    if (!source.ok) return end(source.message);
    const created = await desktop.intake
      .createSession(intakeRequest(choice, source))
      .catch(() => refuse('storage_error'));
    if (work.signal.aborted) {
      if (created.ok) onLateSession();
    } else if (created.ok) {
      navigate(`/intake/${created.value.id}`);
    } else {
      const conflict = choice.aim.kind === 'refresh' ? TARGET_PLAN_CHANGED : undefined;
      end(intakeErrorNotice(created.reason, 'create the intake session', conflict));
    }
  }

  return {
    reading,
    error,
    forgetError: () => setError(null),
    async takeFile(choice: IntakeChoice): Promise<void> {
      const { sourceType } = choice;
      if (sourceType === 'guided-1040') return;
      await take(choice, (signal) =>
        readIntakeFile(sourceType, desktop, signal, (fileName) => setReading({ fileName })),
      );
    },
    takeReturn: (choice: IntakeChoice, inputs: TenFortyInputs) =>
      take(choice, () => readTypedReturn(inputs)),
    stop(): void {
      underWay.current?.abort();
      setReading(null);
    },
  };
}

export type NewIntake = ReturnType<typeof useNewIntake>;
