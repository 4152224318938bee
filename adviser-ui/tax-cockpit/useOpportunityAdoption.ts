/*
 * Puts a modeled action on a checklist once the adviser has agreed. The checklist to extend is
 * found by comparing documents with the build, and `adoptedItem` searches that same checklist, so
 * what counts as adopted agrees with where the next action goes. Whether an item is added or a
 * checklist created, the returned record is stored, made active and then announced.
 */
import type { TaxChecklistItem } from '#archive-parser/records/taxRecords/taxChecklistItems.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import type { ChecklistInput } from './checklistInput.ts';
import { cockpitYearStaleText } from './checklistTexts.ts';
import { COCKPIT_COPY } from './cockpitCopy.ts';
import { buildCreateTaxChecklistInput, haveSameDocuments } from './cockpitRun.ts';
import type { CockpitData } from './readCockpit.ts';
import type { useCockpitBuild } from './useCockpitBuild.ts';
import type { useTaxChecklists } from './useTaxChecklists.ts';

interface AdoptionInput extends Pick<ChecklistInput, 'changes' | 'tell' | 'questions'> {
  readonly library: LibraryApi;
  readonly data: CockpitData;
  readonly cockpit: ReturnType<typeof useCockpitBuild>;
  readonly records: ReturnType<typeof useTaxChecklists>;
}

/**
 * Adopts actions of the last build. They are added to the checklist that is based on the same
 * documents as the build. If there is none, or it is superseded, a new checklist is created.
 */
export function useOpportunityAdoption({
  library,
  data: { clientId, planId, baselineId, planSha },
  cockpit: { build, objectivePolicyId, liveStartYear },
  records,
  changes,
  tell,
  questions,
}: AdoptionInput) {
  // The first match in list order is taken, and new checklists are put in front. Without a build
  // there is no match, so `adoptedItem` finds nothing.
  const checklist =
    build &&
    records.checklists.find((one) => !one.superseded && haveSameDocuments(one, build.result));
  const adoptedItem = (actionId: string): TaxChecklistItem | undefined =>
    checklist?.items.find((item) => item.actionId === actionId);

  async function adoptAction(actionId: string) {
    if (!build || !objectivePolicyId) return;
    const isAgreed = await questions.confirm({
      title: 'Adopt this modeled opportunity into a checklist',
      body: COCKPIT_COPY.adoptChecklist,
      confirmLabel: 'Adopt',
    });
    if (!isAgreed) return;
    const { result, startYear } = build;
    // The dialog may have stayed open over New Year.
    const liveYear = liveStartYear();
    // Ends before anything is sent if, for example, the build is for 2025 and the plans would now
    // start in 2026.
    if (startYear !== liveYear) return tell(cockpitYearStaleText(startYear, liveYear));
    tell(null);
    if (checklist) {
      const { id: checklistId, revision: expectedRevision } = checklist;
      await changes.change(
        () => library.addTaxChecklistItem({ checklistId, expectedRevision, actionId }),
        (stored) => {
          // The checklist that received the action may not be the one on screen, so it is made
          // active as well.
          records.replaceChecklist(stored);
          records.setActiveId(stored.id);
          tell('Modeled opportunity added to the existing checklist.');
        },
      );
      return;
    }
    // The new checklist is created from the whole run but starts with this one action.
    const run = { clientId, planId, baselineId, planSha, result, objectivePolicyId };
    await changes.change(
      () => library.createTaxChecklist(buildCreateTaxChecklistInput(run, [actionId])),
      (created) => {
        records.addChecklist(created);
        records.setActiveId(created.id);
        tell('Checklist adopted for the selected modeled opportunity.');
      },
    );
  }
  return { adoptedItem, adoptAction };
}
