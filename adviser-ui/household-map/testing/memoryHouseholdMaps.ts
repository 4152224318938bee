/*
 * Stands in for the library in tests, with notes, follow-ups and checklist runs held in three maps
 * by record id. A create or update first builds the changed body with the shared rule functions,
 * then passes it to `keep`, which stores it or turns it into a refusal. Ids, actor and time are
 * predictable, so tests can compare whole records. The maps are public, so a test can also look at
 * or prepare what is stored without going through `api`.
 */
import {
  type Answer,
  answer,
  type RefusalReason,
  refuse,
} from '#archive-parser/records/answers.ts';
import {
  BUILT_IN_HOUSEHOLD_MAP_STENCILS,
  findBuiltInHouseholdMapStencil,
} from '#archive-parser/records/householdMaps/builtInStencils.ts';
import {
  applyHouseholdMapActionUpdate,
  createHouseholdMapActionBody,
  type HouseholdMapActionBody,
  type ListedHouseholdMapAction,
} from '#archive-parser/records/householdMaps/householdMapActionRules.ts';
import {
  applyHouseholdMapAnnotationUpdate,
  createHouseholdMapAnnotationBody,
  type HouseholdMapAnnotationBody,
  type ListedHouseholdMapAnnotation,
} from '#archive-parser/records/householdMaps/householdMapAnnotationRules.ts';
import {
  applyHouseholdMapStencilRunPromptUpdate,
  createHouseholdMapStencilRunBody,
  type HouseholdMapStencilRunBody,
} from '#archive-parser/records/householdMaps/stencilRunRules.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';

/**
 * The notes, follow-ups and checklists of a library in memory. They are changed by the same
 * functions as in the real library.
 */
export class MemoryHouseholdMaps {
  readonly annotations = new Map<string, HouseholdMapAnnotationBody>();
  readonly actions = new Map<string, HouseholdMapActionBody>();
  readonly runs = new Map<string, HouseholdMapStencilRunBody>();
  /**
   * Entries that a test adds here are listed after the stored notes. Saving does not find them,
   * because it searches `annotations` only.
   */
  readonly unreadable: (ListedHouseholdMapAnnotation & ListedHouseholdMapAction)[] = [];
  #made = 0;

  readonly api = {
    listHouseholdMapAnnotations: async () =>
      answer([...this.annotations.values(), ...this.unreadable]),
    upsertHouseholdMapAnnotation: async (save) => {
      // A map item has one note: a second save with the same `nodeKey` updates the first record
      // instead of adding another.
      const stored = [...this.annotations.values()].find(({ nodeKey }) => nodeKey === save.nodeKey);
      return stored
        ? keep(this.annotations, applyHouseholdMapAnnotationUpdate(stored, save, ...this.#by))
        : keep(this.annotations, createHouseholdMapAnnotationBody(this.#newId, save, ...this.#by));
    },
    listHouseholdMapActions: async () => answer([...this.actions.values()]),
    createHouseholdMapAction: async (action) =>
      keep(this.actions, createHouseholdMapActionBody(this.#newId, action, ...this.#by)),
    updateHouseholdMapAction: async (id, update) => {
      const stored = this.actions.get(id);
      if (!stored) return refuse('not_found');
      return keep(this.actions, applyHouseholdMapActionUpdate(stored, update, ...this.#by));
    },
    // Firm checklists always fail to load here, while the built-in ones are answered. Callers
    // therefore have to cope with one list without the other.
    listHouseholdMapStencils: async () => refuse('corrupted'),
    listBuiltInHouseholdMapStencils: async () => answer(BUILT_IN_HOUSEHOLD_MAP_STENCILS),
    listHouseholdMapStencilRuns: async () => answer([...this.runs.values()]),
    createHouseholdMapStencilRun: async ({ clientId, stencilId }) => {
      const stencil = findBuiltInHouseholdMapStencil(stencilId);
      if (!stencil) return refuse('not_found');
      return keep(
        this.runs,
        createHouseholdMapStencilRunBody(this.#newId, clientId, stencil, ...this.#by),
      );
    },
    updateHouseholdMapStencilRunPrompt: async (id, update) => {
      const stored = this.runs.get(id);
      if (!stored) return refuse('not_found');
      return keep(this.runs, applyHouseholdMapStencilRunPromptUpdate(stored, update, ...this.#by));
    },
  } satisfies Partial<LibraryApi>;

  /**
   * Each read uses up a number, so read it once per record. A create that is refused has already
   * taken its id: after a refused `record-2`, the next record is `record-3`.
   */
  get #newId(): string {
    this.#made += 1;
    return `record-${this.#made}`;
  }

  /**
   * Spread as the last two arguments of the rule functions. Both values are constant, so equal
   * steps give equal records.
   */
  get #by(): readonly [actor: string, atIso: string] {
    return ['ann@firm.example', '2026-01-05T10:00:00.000Z'];
  }
}

function keep<Body extends { readonly id: string }>(
  records: Map<string, Body>,
  changed: Body | RefusalReason,
): Answer<Body> {
  // A rule function returns either the new body or the reason as a plain string. On a refusal the
  // map stays as it was.
  if (typeof changed === 'string') return refuse(changed);
  records.set(changed.id, changed);
  return answer(changed);
}
