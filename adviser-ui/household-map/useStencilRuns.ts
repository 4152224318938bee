import { useEffect, useEffectEvent, useState } from 'react';
import type { HouseholdMapStencilRun } from '#archive-parser/records/householdMaps/stencilRunRules.ts';
import { useOnLeave } from '#planner-ui/kit/useOnLeave.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import type { Discovery } from './readDiscovery.ts';
import {
  createStencilFollowUpInput,
  type EditablePromptState,
  type StencilPromptRow,
  stencilRunErrorText,
} from './stencilRunViews.ts';
import type { useDiscoveryRecords } from './useDiscoveryRecords.ts';
import { type PromptChange, writePrompts } from './writePrompts.ts';

/**
 * How long a note waits to be stored after its field lost the focus. A state chosen in that time is
 * stored together with the note.
 */
const NOTE_WAITS_MS = 150;

/** The checklists of a household, with the notes that are typed and not stored yet. */
export function useStencilRuns(
  { clientId, runs: runsAtFirst }: Discovery,
  library: LibraryApi,
  { change, addAction }: ReturnType<typeof useDiscoveryRecords>,
) {
  const [runs, setRuns] = useState(runsAtFirst);
  const [selectedId, select] = useState<string | null>(null);
  const [typed, setTyped] = useState<TypedNotes>({});
  /** The id of the checklist whose typed notes will be stored once `NOTE_WAITS_MS` have passed. */
  const [leftIn, setLeftIn] = useState<string | null>(null);

  const reload = async () => {
    const listed = await library.listHouseholdMapStencilRuns(clientId);
    const current = listed.ok ? listed.value : [];
    setRuns(current);
    return current;
  };
  const ofChecklist = { textOf: stencilRunErrorText, reload };
  const show = (run: HouseholdMapStencilRun, { promptId, note }: PromptChange) => {
    setRuns((all) => all.map((one) => (one.id === run.id ? run : one)));
    // Keeps the typed text if it was edited during the request.
    setTyped(({ [noteKey(run.id, promptId)]: text, ...others }) =>
      text === undefined || text === note
        ? others
        : { ...others, [noteKey(run.id, promptId)]: text },
    );
  };
  const write = (run: HouseholdMapStencilRun, changes: readonly PromptChange[]) =>
    writePrompts(run, changes, { library, reload, onWritten: show });

  const storeNotes = useEffectEvent((runId: string) => {
    const run = runs.find(({ id }) => id === runId);
    const notes = run ? unstoredNotes(run, typed) : [];
    if (run && notes.length > 0)
      change(
        () => write(run, notes),
        () => {},
        ofChecklist,
      );
  });
  useEffect(() => {
    if (leftIn === null) return;
    const timer = setTimeout(() => {
      setLeftIn(null);
      storeNotes(leftIn);
    }, NOTE_WAITS_MS);
    return () => clearTimeout(timer);
  }, [leftIn]);

  useOnLeave(() => {
    for (const run of runs) write(run, unstoredNotes(run, typed));
  });

  return {
    runs,
    selected: runs.find(({ id }) => id === selectedId) ?? null,
    select,
    start: (stencilId: string) =>
      change(
        () => library.createHouseholdMapStencilRun({ clientId, stencilId }),
        (run) => {
          setRuns((others) => [run, ...others]);
          select(run.id);
        },
        ofChecklist,
      ),

    noteOf: (run: HouseholdMapStencilRun, { promptId, note }: StencilPromptRow) =>
      typed[noteKey(run.id, promptId)] ?? note,
    typeNote: (run: HouseholdMapStencilRun, promptId: string, note: string) =>
      setTyped((notes) => ({ ...notes, [noteKey(run.id, promptId)]: note })),
    leaveNote: (run: HouseholdMapStencilRun) => setLeftIn(run.id),
    setState: (
      run: HouseholdMapStencilRun,
      promptId: string,
      state: EditablePromptState,
      note: string,
    ) => {
      const others = unstoredNotes(run, typed).filter((waiting) => waiting.promptId !== promptId);
      const changes = [...others, { promptId, state, note }];
      // Cancels the delayed storing of notes, because `changes` already contains them.
      if (leftIn === run.id) setLeftIn(null);
      return change(
        () => write(run, changes),
        () => {},
        ofChecklist,
      );
    },
    createFollowUp: (run: HouseholdMapStencilRun, { prompt }: StencilPromptRow, note: string) =>
      change(
        () =>
          library.createHouseholdMapActionForStencilPrompt(
            run.id,
            prompt.id,
            createStencilFollowUpInput(run, prompt, note),
            run.revision,
          ),
        (raised) => {
          show(raised.run, { promptId: prompt.id, note });
          addAction(raised.action);
        },
        ofChecklist,
      ),
  };
}

/** Typed notes by run and prompt, because runs of the same stencil have the same prompts. */
type TypedNotes = Readonly<Partial<Record<string, string>>>;

const noteKey = (runId: string, promptId: string): string => `${runId}/${promptId}`;

function unstoredNotes(run: HouseholdMapStencilRun, typed: TypedNotes): readonly PromptChange[] {
  return run.promptStates.flatMap(({ promptId, note: stored }) => {
    const note = typed[noteKey(run.id, promptId)];
    return note === undefined || note === stored ? [] : [{ promptId, note }];
  });
}
